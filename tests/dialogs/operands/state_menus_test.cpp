#include "dialogs/operands/module_menu.h"
#include "dialogs/operands/state_menus.h"
#include "drawing/sheet_commands.h"
#include "names/sequences.h"
#include "support/blocks.h"
#include "support/printers.h"
#include "support/test_workbench.h"
#include "tasks/sequences.h"
#include "workbench/navigation.h"

namespace {

struct StateMenus : testing::Test, TestWorkbench {
    void declare(const QString &name, const QStringList &states = {}) {
        appendSequence(sistema, name);
        for (const QString &state : states)
            appendState(sistema, sequencesIn(sistema) - 1, state);
    }
    void pointAt(const PlacedBlock &block) {
        workbench.cursor.Puntero = addBlock(programa, segment::normalTasks, block);
    }
    void answer(const QString &item, const QList<ScriptedPrompts::Reply> &replies = {}) {
        prompts.reply(QStringList{item});
        for (const ScriptedPrompts::Reply &reply : replies)
            prompts.reply(reply);
    }
    QString lastMenu() const {
        QStringList shown;
        for (const Prompts::Item &item : prompts.menus.last())
            if (item.shown)
                shown += item.text;
        return shown.join(u'|');
    }

    Sistema61 &sistema = workbench.open.sistema;
    Programa61 &programa = workbench.open.programa;
    static constexpr Prompts::Answer ok = Prompts::Answer::Ok;
};

} // namespace

TEST_F(StateMenus, ANewSequenceGetsItsCounterAndStatesAndNothingElseChanges) {
    declare(u"A_SEC_1"_s);
    declare(u"B_SEC_2"_s);
    sistema.set(cell::stateForms, u"I,R,N,N,N,N,N,N,"_s);
    Armaarbol(workbench); // counts the tasks, as after any change
    Sistema61 expected = sistema;
    expected.Interfaz(26, 41, u"MOTOR_SEC_3"_s);
    expected.Interfaz(0, 23, u"1: CONT_SEC"_s);
    expected.Interfaz(4, 46, u"I,R,I,N,N,N,N,N,"_s);
    expected.Interface(0, 2, u"A_SEC_3"_s);
    expected.Interface(1, 2, u"B_SEC_3"_s);

    answer(u"Agregar Secuencia ..."_s, {u" motor "_s, u"cont"_s, u"a"_s, u"b"_s, QString()});
    EXPECT_EQ(chooseSequence(workbench), u"[MOTOR_SEC_3]"_s);
    EXPECT_TRUE(sistema == expected);
    EXPECT_EQ(prompts.asked.last(),
              u"Digite el Nombre del Siguiente Estado de la Secuencia motor_sec_3"_s);
}

TEST_F(StateMenus, ATakenStateEndsTheDialogueAndACounterIsDeclaredOnce) {
    sistema.Interfaz(0, row::ramVariables, u"1: CONT_SEC"_s);
    answer(u"Agregar Secuencia ..."_s, {u"motor"_s, u"cont"_s, u"a"_s, u"A"_s, ok});
    EXPECT_EQ(chooseSequence(workbench), std::nullopt);
    EXPECT_EQ(Listaestados(sistema, 0), QStringList{u"A_SEC_1"_s});
    EXPECT_EQ(sistema.Interfaz(1, row::ramVariables), QString());
}

TEST_F(StateMenus, OnlyTheLastSequenceIsRemovedAndOnlyWithoutStates) {
    declare(u"A"_s, {u"UNO"_s});
    declare(u"B"_s);
    declare(u"C"_s);
    for (const auto &[name, refusal] :
         {std::pair(u"[A]"_s, u"No Se Puede Borrar la Secuencia, Pues Contiene Estados"_s),
          std::pair(u"[B]"_s, u"Sólamente se Puede Borrar la Última Secuencia"_s)}) {
        answer(u"Quitar Secuencia ..."_s, {QStringList{name}, ok});
        chooseSequence(workbench);
        EXPECT_EQ(prompts.asked.last(), refusal);
    }
    EXPECT_FALSE(programa.marks.Compilable);

    answer(u"Quitar Secuencia ..."_s, {QStringList{u"[C]"_s}});
    EXPECT_EQ(chooseSequence(workbench), std::nullopt);
    EXPECT_EQ(sequencesIn(sistema), 2);
    EXPECT_TRUE(programa.marks.Compilable);
}

TEST_F(StateMenus, LinkedSequencesOfferTheirStatesTogetherAndThePreviousOneOnceItIsKept) {
    declare(u"M_SEC_1"_s, {u"A"_s});
    declare(u"M_SEC_2"_s, {u"B"_s});
    declare(u"M_SEC_3"_s, {u"C"_s});
    sistema.set(cell::stateRegisterPrefix, u"ESTADO"_s);
    pointAt({.instruction = u"SEMANNNN_"_s, .values = {u"[M_SEC_1]"_s}});
    answer(u"Llamdo a Estados"_s, {ok});
    chooseSequence(workbench);
    EXPECT_EQ(prompts.asked.last(), u"Habilitado el Llamado a Estados"_s);
    EXPECT_TRUE(programa.marks.Compilable);

    const QString pair = u"A|B|[<ESTD_ANTERIOR_1>]"_s;
    const struct {
        PlacedBlock block;
        QString key, states;
    } cases[] = {
        {{.values = {u"[M_SEC_2]"_s}}, u"U1"_s, pair},
        {{.types = {u"0BH"_s}, .values = {u"BIT"_s, u"[M_SEC_3]"_s}}, u"U1"_s, u"C"_s},
        {{.values = {u"[ESTADO_M_SEC_3]"_s}}, u"U1"_s, u"C"_s},
        {{.values = {u"[VACIO]"_s}}, u"U1"_s, pair},
        {{.values = {u"[VACIO]"_s}}, u"SC1"_s, u"C"_s},
        {{.values = {u"[M_SEC_1]"_s}}, u"SC1"_s, pair},
    };
    for (const auto &c : cases) {
        pointAt(c.block);
        workbench.servicios.Menuactual = c.key;
        prompts.cancel();
        chooseComparedState(workbench);
        EXPECT_EQ(lastMenu(), c.states);
    }
}

/// The lines of one traffic light were copied into a state of the other one.
TEST_F(StateMenus, AChangeFromAnotherSequenceIsAlsoOfferedTheStatesOfItsSheet) {
    declare(u"LUZ"_s, {u"ROJO"_s});
    declare(u"FAROL"_s, {u"AMBAR"_s});
    pointAt({.instruction = u"CEMMNNNN_"_s, .values = {u"[LUZ]"_s, u"ROJO"_s}});
    for (const auto &[key, states] : {std::pair(u"SB1"_s, u"ROJO|AMBAR|-"_s),
                                      {u"SA1"_s, u"ROJO|-"_s},
                                      {u"U1"_s, u"ROJO|-"_s}}) {
        workbench.servicios.Menuactual = key;
        answer(u"ROJO"_s);
        EXPECT_EQ(chooseState(workbench), u"ROJO"_s);
        EXPECT_TRUE(lastMenu().startsWith(states)) << key;
    }
}

TEST_F(StateMenus, ANewStateJoinsTheListedSequenceWithTheSuffixThatThisHas) {
    declare(u"SEMAFORO"_s);
    declare(u"MOTOR_SEC_2"_s);
    for (const auto &[sequence, state] :
         {std::pair(u"[SEMAFORO]"_s, u"ALTO"_s), std::pair(u"[MOTOR_SEC_2]"_s, u"ALTO_SEC_2"_s)}) {
        pointAt({.instruction = u"CEMMNNNN_"_s, .values = {sequence}});
        answer(u"Agregar Estado ..."_s, {u"alto"_s});
        EXPECT_EQ(chooseState(workbench), state);
    }
    EXPECT_EQ(Listaestados(sistema, 1), QStringList{u"ALTO_SEC_2"_s});
}

TEST_F(StateMenus, StatesAreAskedForUntilTheSequenceIsFull) {
    declare(u"A_SEC_1"_s, QStringList(31, u"X"_s));
    answer(u"Agregar Estado a A_SEC_1"_s, {u"ultimo"_s});
    prompts.menu(moduleMenu(workbench).items);
    EXPECT_EQ(sistema.Interface(31, 0), u"ULTIMO_SEC_1"_s);

    answer(u"Agregar Estado a A_SEC_1"_s, {ok});
    prompts.menu(moduleMenu(workbench).items);
    prompts.reply(u"otro"_s).reply(ok);
    EXPECT_EQ(addState(workbench, 0), std::nullopt);
    EXPECT_EQ(sistema.Interface(32, 0), QString());
}

TEST_F(StateMenus, ARenamedStateKeepsItsSuffixAndIsFollowedByTheBlocks) {
    declare(u"M_SEC_1"_s, {u"A_SEC_1"_s, u"PARADA_SEC_1"_s});
    pointAt({.instruction = u"CEMMNNNN_"_s, .values = {u"[M_SEC_1]"_s, u"A_SEC_1"_s}});
    const struct {
        QList<ScriptedPrompts::Reply> replies;
        QString name;
    } cases[] = {{{u"12"_s}, u"A_SEC_1"_s},
                 {{u"parada"_s, ok}, u"A_SEC_1"_s},
                 {{u"a"_s}, u"A_SEC_1"_s},
                 {{u"b_sec_1"_s}, u"B_SEC_1"_s},
                 {{u"inicio"_s}, u"INICIO_SEC_1"_s}};
    for (const auto &c : cases) {
        answer(u"Renombrar Estado ..."_s,
               QList<ScriptedPrompts::Reply>{QStringList{sistema.Interface(0, 0)}} + c.replies);
        EXPECT_EQ(chooseState(workbench), std::nullopt);
        EXPECT_EQ(sistema.Interface(0, 0), c.name);
        EXPECT_EQ(targetStateIn(programa, workbench.cursor.Puntero), c.name);
    }
}

TEST_F(StateMenus, UndoingDoesNotBringBackTheOldNameOfAState) {
    declare(u"M"_s, {u"VIEJO"_s});
    pointAt({.instruction = u"CEMMNNNN_"_s, .values = {u"[M]"_s, u"VIEJO"_s}});
    changeSheet(workbench, Edit::Blocks, [&] { pointAt({.instruction = u"CEMMNNNN_"_s}); });
    answer(u"Renombrar Estado ..."_s, {QStringList{u"VIEJO"_s}, u"nuevo"_s});
    changeSheet(workbench, Edit::Blocks, [&] { chooseState(workbench); });

    ASSERT_TRUE(Deshacer(programa, workbench.undo));
    EXPECT_EQ(programa.Cantidadmain(), 1);
    EXPECT_EQ(targetStateIn(programa, 1), u"NUEVO"_s);
}

TEST_F(StateMenus, OnlyAStateWithoutBlocksIsRemovedAndTheOthersKeepTheirs) {
    declare(u"M"_s, {u"A"_s, u"B"_s, u"C"_s});
    const int first = segment::firstState(0);
    workbench.cursor.Puntero = addBlock(programa, first + 2, {.instruction = u"CEMMNNNN_"_s});
    answer(u"Quitar Estado ..."_s, {QStringList{u"C"_s}, ok});
    chooseState(workbench);
    EXPECT_EQ(prompts.asked.last(), u"Debe Quitar los Dispositivos del Estado"_s);

    answer(u"Quitar Estado ..."_s, {QStringList{u"B"_s}});
    EXPECT_EQ(chooseState(workbench), std::nullopt);
    EXPECT_EQ(Listaestados(sistema, 0), (QStringList{u"A"_s, u"C"_s}));
    EXPECT_EQ(programa.Mapa(Programa61::RowCount, first + 1), 1);
}
