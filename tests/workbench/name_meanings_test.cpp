#include "model/configuration/symbol_areas.h"
#include "support/dialog_driver.h"
#include "support/grid_driver.h"
#include "workbench/commands.h"

// Wherever the user gives a name, one that means something else already is refused at once, and
// nothing is stored.

namespace {

QStringList operandsOf(const Programa61 &programa) {
    QStringList all;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            all += programa.Main(Programa61::OperandValue + operand, row);
    return all;
}

} // namespace

TEST(NameMeanings, ADialogGivesNoNameASecondOne) {
    const struct {
        QString sample;
        const char *dialog, *list, *item, *field, *typed;
        QString told;
    } cases[] = {
        {u"06_Regulador_de_luz"_s, "ENTRADAS", "Combodlg_0", "PORTA1_A1",
         "Nombre de la Entrada por Nivel", "manual",
         u"Variable  \"MANUAL\"  Repetida, Cambie el Nombre"_s},
        {u"06_Regulador_de_luz"_s, "SALIDAS", "Combodlg_1", "PORTA1_A1",
         "Nombre de la Salida Digital", "cambiar_n",
         u"Variable  \"CAMBIAR_N\"  Repetida, Cambie el Nombre"_s},
        {u"06_Regulador_de_luz"_s, "SALIDAS", "Combodlg_1", "PORTA1_A1",
         "Nombre de la Salida Digital", "12v", u"El Nombre no Puede Empezar por un Número"_s},
        {u"06_Regulador_de_luz"_s, "BANDERAS", "Combodlg_2", "BANDERAS",
         "Nombre del Segundo Bit   ( B1 )", "cambiar_n",
         u"Variable  \"CAMBIAR_N\"  Repetida, Cambie el Nombre"_s},
        {u"06_Regulador_de_luz"_s, "BANDERAS", "Combodlg_2", "BANDERAS",
         "Nombre del Segundo Bit   ( B1 )", "[[ BIT ]]",
         u"Variable  \"[[ BIT ]]\"  Repetida, Cambie el Nombre"_s},
        {u"07_Cronometro"_s, "TIEMPOREAL", nullptr, nullptr, "Nombre del 2do Reloj", "rebose",
         u"Variable  \"REBOSE\"  Repetida, Cambie el Nombre"_s},
    };
    for (const auto &[sample, dialog, list, item, field, typed, told] : cases) {
        SCOPED_TRACE(typed);
        DialogDriver user;
        openSample(user.bench, sample);
        ASSERT_TRUE(user.open(dialog));
        if (list)
            user.choose(list, item);
        user.type(field, typed);
        const Sistema61 before = user.sistema;
        user.prompts.reply(Prompts::Answer::Ok);
        EXPECT_FALSE(user.accept());
        EXPECT_EQ(user.prompts.asked.last(), told);
        EXPECT_TRUE(user.sistema == before);
    }
}

TEST(NameMeanings, TheGridGivesNoNameASecondOne) {
    GridDriver user(u"06_Regulador_de_luz"_s);
    user.open("D3");
    user.prompts.reply(Prompts::Answer::Ok);
    user.type(2, 1, "cambiar_n");
    EXPECT_EQ(user.prompts.asked.last(), u"Variable  \"CAMBIAR_N\"  Repetida, Cambie el Nombre");
    EXPECT_EQ(user.text(2, 1) + user.stored({2, row::flags}), "");
    user.willChoose("Cambiar").reply(u"cambiar_n"_s).reply(Prompts::Answer::Ok);
    rightClickCell(user.workbench, 1, 1, {});
    EXPECT_EQ(user.stored({1, row::flags}), "MANUAL");
}

/// The system has "[ESTADO_SEMAFORO]" and "[CONTADOR_1 SEG.]" beside them.
TEST(NameMeanings, TheFirstWordsOfTheSystemsNamesAreFree) {
    GridDriver user(u"05_Semaforo_peatonal"_s);
    user.open("D1");
    int row = 1;
    while (!user.text(row, 1).empty())
        ++row;
    for (const char *name :
         {"SALIDA", "ENTRADA", "ESTADO", "CONTADOR", "INICIO", "FINAL", "AGUA:", "LUZ:"}) {
        user.type(row, 1, name);
        EXPECT_EQ(user.text(row++, 1), std::string("1: ") + name);
    }
    EXPECT_FALSE(Generarcodhex(user.workbench));
}

/// Who swaps two names by emptying one of them would have a relay that is on when it should be off.
TEST(NameMeanings, APinTellsWhatItLosesWithItsName) {
    constexpr int pinB0 = 8;
    const auto told = [](const TestWorkbench &bench) {
        return bench.prompts.asked.join(u' ').count(u"PORTB0_B0 Pierde con su Nombre"_s);
    };
    for (const auto &[code, messages] :
         {std::pair(u"1 (0 / P / N)"_s, 1), {u"0 (0 / P / P)"_s, 0}}) {
        GridDriver grid;
        grid.sistema.Interfaz(pinB0, row::pinCodes, code);
        grid.open("E6");
        if (messages)
            grid.prompts.reply(Prompts::Answer::Ok);
        grid.type(pinB0 + 1, 4, "");
        EXPECT_EQ(told(grid), messages);

        DialogDriver dialog;
        dialog.sistema.Interfaz(pinB0, row::pinCodes, code);
        dialog.open("SALIDAS");
        dialog.choose("Combodlg_1", "PORTB0_B0");
        dialog.type("Nombre de la Salida Digital", "");
        if (messages)
            dialog.prompts.reply(Prompts::Answer::Ok);
        dialog.apply();
        EXPECT_EQ(told(dialog.bench), messages);
    }
}

/// Their blocks stay theirs, so those who call them have to follow.
TEST(NameMeanings, TheGridCarriesTheNewNamesOfStatesAndRoutines) {
    GridDriver user(u"05_Semaforo_peatonal"_s);
    user.sistema.set(routineName(0), u"AVISAR"_s);
    const int first = user.programa.Mapa(Programa61::FirstRow, segment::initialization);
    user.programa.Main(Programa61::OperandValue + 5, first, u"AVISAR"_s);
    for (const auto &[page, place] :
         {std::pair("C3", NamePlace{{1, 0}, true}), {"C2", NamePlace{routineName(0)}}}) {
        const QString name = textAt(user.sistema, place);
        const QStringList before = operandsOf(user.programa);
        ASSERT_TRUE(before.contains(name)) << page;
        user.open(page);
        for (int row = 1; row < 30; ++row)
            if (boundPlace(layoutOf(user.page.key), row, 1) == place)
                user.type(row, 1, name + u"_bis"_s);
        EXPECT_EQ(textAt(user.sistema, place), name + u"_BIS"_s);
        QStringList after = before;
        std::ranges::replace(after, name, name + u"_BIS"_s);
        EXPECT_EQ(operandsOf(user.programa), after);
    }
}

TEST(NameMeanings, TheGridCarriesTheNewNameOfAPulseAndOfASequence) {
    GridDriver user;
    user.open("C1");
    for (int pulse = 0; pulse < 8; ++pulse)
        if (const Cell place = inPairs(cell::squarePulses, pulse);
            user.sistema[place] == u"PULSO_1.6SEG")
            user.type(place.cell + 1, place.row - row::system + 1, "lento");
    EXPECT_TRUE(operandsOf(user.programa).contains(u"[LENTO]"_s));
    EXPECT_FALSE(operandsOf(user.programa).contains(u"[PULSO_1.6SEG]"_s));

    GridDriver crossing(u"05_Semaforo_peatonal"_s);
    const QStringList before = operandsOf(crossing.programa);
    crossing.open("C3");
    crossing.willChoose("Cambiar").reply(u"luces"_s);
    rightClickCell(crossing.workbench, 0, 1, {});
    EXPECT_EQ(operandsOf(crossing.programa),
              QStringList(before).replaceInStrings(u"SEMAFORO"_s, u"LUCES"_s));
    EXPECT_FALSE(Generarcodhex(crossing.workbench));
}

/// The two halves of a long sequence share their name. Who types over that of the second half parts
/// them.
TEST(NameMeanings, TheGridKeepsTheHalvesOfASequenceTogether) {
    GridDriver user(u"05_Semaforo_peatonal"_s);
    user.sistema.set(sequenceNameCell(1), u"SEMAFORO_SEC_2"_s);
    user.sistema.Interface(0, 1, u"NOCHE_SEC_2"_s);
    user.open("C3");
    user.type(0, 1, "luces");
    EXPECT_EQ(user.text(0, 2), "LUCES_SEC_2");
    user.type(0, 2, "sonido");
    EXPECT_EQ(user.text(0, 1), "LUCES");
}
