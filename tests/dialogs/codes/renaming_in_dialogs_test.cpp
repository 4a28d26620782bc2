#include "model/configuration/symbol_areas.h"
#include "names/values.h"
#include "peripherals/new_names.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/commands.h"

#include <QRegularExpression>

#include <gmock/gmock.h>

namespace {

class RenamingInDialogs : public testing::Test, public DialogDriver {
protected:
    Programa61 &programa = workbench.open.programa;

    QByteArray image() {
        programa.marks.Compilable = true;
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }

    /// Puts a letter before each name on the page that is shown.
    void renameAllOnPage() {
        static const QRegularExpression naming(
            u"^(Nombre|Registro de|Prefijo|Bandera|Punto \\d|Contador de|Puntero de)"_s);
        QList<Control> fields;
        for (const DialogPage::Frame &frame : page().frames)
            std::ranges::copy(frame.controls, std::back_inserter(fields));
        for (const Control &field : fields)
            if (field.kind == Tipocontrol::TXT && field.isEnabled && !field.text.isEmpty()
                && field.caption.contains(naming))
                type(field.name(), u'Q' + field.text);
    }

    void renameAllIn(const char *code) {
        ASSERT_TRUE(open(code));
        for (const QString &tab : tabs()) {
            goTo(tab);
            renameAllOnPage();
        }
        ASSERT_TRUE(accept());
    }

    void renameEachOf(const char *list) {
        ASSERT_TRUE(open("BANDERAS"));
        for (const QString &item : (*this)[list].items) {
            choose(list, item);
            renameAllOnPage();
            apply();
        }
        cancel();
    }

    void nameOutput(const char *pin, const char *name) {
        choose("Combodlg_1", pin);
        type("Nombre de la Salida Digital", name);
        apply();
    }

    QStringList operands() const {
        QStringList all;
        for (int row = 1; row <= programa.Cantidadmain(); ++row)
            for (int operand = 0; operand < 6; ++operand)
                all += programa.Main(Programa61::OperandValue + operand, row);
        return all;
    }
};

TEST_F(RenamingInDialogs, EveryNameCanBeChangedAndTheImageStays) {
    for (const QString &sample :
         {u"03_Contador_de_piezas"_s, u"06_Regulador_de_luz"_s, u"07_Cronometro"_s,
          u"08_Graficador"_s, u"09_Cerradura_con_clave"_s, u"10_Esclavo_Modbus"_s}) {
        SCOPED_TRACE(sample.toStdString());
        programa.marks = {};
        openSample(bench, sample);
        const QByteArray before = image();
        const QStringList used = operands();
        for (const char *list : {"Combodlg_0", "Combodlg_1", "Combodlg_2"})
            renameEachOf(list);
        for (const char *code : {"TIEMPOREAL", "TEMPORIZA", "ALMACENA", "DISPLAY", "SERIALSC1",
                                 "BUSIICSOFT", "HARDWARE"})
            renameAllIn(code);
        EXPECT_NE(operands(), used);
        EXPECT_TRUE(image() == before);
    }
}

TEST_F(RenamingInDialogs, ANameThatMovesOrIsInUseLeavesTheBlocksAlone) {
    openSample(bench, u"03_Contador_de_piezas"_s);
    const QStringList used = operands();
    open("SALIDAS");
    nameOutput("PORTB0_B0", "");
    nameOutput("PORTC0_C0", "BANDA");
    nameOutput("PORTB0_B0", "OTRA");
    prompts.reply(Prompts::Answer::Ok);
    nameOutput("PORTB1_B1", "PIEZAS"); // a variable, and it stays one
    cancel();
    EXPECT_EQ(operands(), used);
}

/// The dialog is closed after each step, while one of the names is nowhere.
TEST_F(RenamingInDialogs, PinsExchangeTheirNamesOneAfterTheOther) {
    openSample(bench, u"04_Arranque_de_motor"_s);
    const QStringList used = operands();
    const struct {
        const char *code, *list, *pin, *field, *name;
    } steps[] = {{"SALIDAS", "Combodlg_1", "PORTB0_B0", "Textdlg_3", ""},
                 {"SALIDAS", "Combodlg_1", "PORTB1_B1", "Textdlg_3", "BOMBA"},
                 {"SALIDAS", "Combodlg_1", "PORTB0_B0", "Textdlg_3", "MOTOR"},
                 {"ENTRADAS", "Combodlg_0", "PORTD1_D1", "Textdlg_0", ""},
                 {"ENTRADAS", "Combodlg_0", "PORTD2_D2", "Textdlg_0", "PARO"},
                 {"ENTRADAS", "Combodlg_0", "PORTD1_D1", "Textdlg_0", "TERMICO"}};
    for (const auto &[code, list, pin, field, name] : steps) {
        open(code);
        choose(list, pin);
        type(field, name);
        EXPECT_TRUE(accept());
    }
    EXPECT_EQ(operands(), used);
}

/// In this sample B0 is BOMBA, and B1 is MOTOR.
TEST_F(RenamingInDialogs, BlocksFollowASignalThroughAllStepsOfOneVisit) {
    const struct {
        const char *what;
        QList<std::pair<const char *, const char *>> steps; ///< pin and new name
        const char *pump, *motor;                           ///< as the blocks have them at the end
    } cases[] = {
        {"moves, then has a new name",
         {{"PORTB0_B0", ""}, {"PORTC0_C0", "BOMBA"}, {"PORTC0_C0", "AGUA"}},
         "AGUA",
         "MOTOR"},
        {"has a new name, then moves",
         {{"PORTB0_B0", "AGUA"}, {"PORTB0_B0", ""}, {"PORTC0_C0", "AGUA"}},
         "AGUA",
         "MOTOR"},
        {"leaves its pin to another signal",
         {{"PORTB0_B0", ""}, {"PORTC0_C0", "BOMBA"}, {"PORTB0_B0", "LUZ"}, {"PORTC0_C0", "AGUA"}},
         "AGUA",
         "MOTOR"},
        {"has its new name typed into an empty field",
         {{"PORTB0_B0", ""}, {"PORTB0_B0", "AGUA"}},
         "AGUA",
         "MOTOR"},
        {"takes the name that another one had",
         {{"PORTB1_B1", "BANDA"}, {"PORTB0_B0", "MOTOR"}},
         "MOTOR",
         "BANDA"},
        {"changes places with another one",
         {{"PORTB0_B0", "X"}, {"PORTB1_B1", "BOMBA"}, {"PORTB0_B0", "MOTOR"}},
         "BOMBA",
         "MOTOR"},
        {"is taken off, and waits for its next pin",
         {{"PORTB0_B0", "AGUA"}, {"PORTB0_B0", ""}},
         "AGUA",
         "MOTOR"},
        {"comes back after its pin has got another name",
         {{"PORTB0_B0", ""}, {"PORTB0_B0", "LUZ"}, {"PORTC0_C0", "BOMBA"}},
         "BOMBA",
         "MOTOR"},
        {"has a new name, and a new signal gets the old one",
         {{"PORTB0_B0", "AGUA"}, {"PORTC0_C0", "BOMBA"}},
         "AGUA",
         "MOTOR"},
        {"gets the name of a task", {{"PORTB0_B0", "MANDO"}}, "MANDO", "MOTOR"},
        {"gets the name of a constant",
         {{"PORTB0_B0", "SEGUNDOS_BOMBA"}},
         "SEGUNDOS_BOMBA",
         "MOTOR"},
    };
    openSample(bench, u"04_Arranque_de_motor"_s);
    const auto opened = workbench.open;
    for (const auto &[what, steps, pump, motor] : cases)
        for (const bool isAccepted : {false, true}) {
            SCOPED_TRACE(what);
            workbench.open = opened;
            QStringList expected = operands();
            for (QString &operand : expected)
                operand = operand == u"BOMBA"   ? QString::fromLatin1(pump)
                          : operand == u"MOTOR" ? QString::fromLatin1(motor)
                                                : operand;
            open("SALIDAS");
            for (const auto &[pin, name] : steps)
                nameOutput(pin, name);
            isAccepted ? void(accept()) : cancel();
            EXPECT_EQ(operands(), expected);
        }
}

/// All pages are stored in one step.
TEST_F(RenamingInDialogs, APinDoesNotBecomeTheFlagThatGetsItsOldName) {
    openSample(bench, u"04_Arranque_de_motor"_s);
    QStringList expected = operands();
    expected.replaceInStrings(u"MOTOR"_s, u"CONTACTOR"_s);
    open("BANDERAS");
    choose("Combodlg_2", "BANDERAS");
    type("Textdlg_5", "MOTOR");
    choose("Combodlg_1", "PORTB1_B1");
    type("Nombre de la Salida Digital", "CONTACTOR");
    EXPECT_TRUE(accept());
    EXPECT_EQ(operands(), expected);
}

TEST_F(RenamingInDialogs, APinAndAFlagExchangeTheirNamesInOneStep) {
    openSample(bench, u"04_Arranque_de_motor"_s);
    QStringList expected = operands();
    for (QString &operand : expected)
        operand = operand == u"MOTOR" ? u"ORDEN"_s : operand == u"ORDEN" ? u"MOTOR"_s : operand;
    open("BANDERAS");
    choose("Combodlg_2", "BANDERAS");
    type("Textdlg_4", "MOTOR");
    choose("Combodlg_1", "PORTB1_B1");
    type("Nombre de la Salida Digital", "ORDEN");
    EXPECT_TRUE(accept());
    EXPECT_EQ(operands(), expected);
}

/// The level of the pin gets the name that its edge had. The block goes on counting the edge.
TEST_F(RenamingInDialogs, AnEdgeDoesNotBecomeTheLevelThatGetsItsOldName) {
    openSample(bench, u"03_Contador_de_piezas"_s);
    QStringList expected = operands();
    ASSERT_TRUE(expected.contains(u"PIEZA_N"_s));
    expected.replaceInStrings(QRegularExpression(u"^PIEZA_N$"_s), u"PASO_N"_s);
    open("ENTRADAS");
    choose("Combodlg_0", "PORTD0_D0");
    type("Nombre de la Entrada por Nivel", "PIEZA");
    type("Textdlg_2", "PASO");
    EXPECT_TRUE(accept());
    EXPECT_EQ(operands(), expected);
}

TEST(NewNames, NeverMakeOneOfTwoSignals) {
    EXPECT_TRUE(newNamesAfter({{u"A"_s, {}, u"C"_s, u"D"_s},
                               {u"A"_s, {}, u"E"_s, u"D"_s},
                               {u"C"_s, u"C"_s, u"C"_s, u"D"_s},
                               {u"B"_s, u"C"_s, u"C"_s, u"A"_s}},
                              NameKind::Free)
                    .isEmpty());
}

TEST_F(RenamingInDialogs, FlagsAndClocksAreFollowedThroughAllSteps) {
    openSample(bench, u"04_Arranque_de_motor"_s);
    const auto applyAll = [this](const QList<std::pair<const char *, const char *>> &steps) {
        for (const auto &[field, name] : steps) {
            type(field, name);
            apply();
        }
    };
    open("BANDERAS");
    choose("Combodlg_2", "BANDERAS");
    applyAll({{"Textdlg_4", ""}, {"Textdlg_6", "ORDEN"}, {"Textdlg_4", "OTRA"}});
    applyAll({{"Textdlg_6", "PEDIDO"}});
    cancel();
    EXPECT_THAT(operands(), testing::Contains(u"PEDIDO"_s).Times(5));

    open("TIEMPOREAL"); // a new clock before the one that was 1 SEG.
    applyAll({{"Textdlg_2", "UN SEGUNDO"}});
    type("Textdlg_2", "MEDIO");
    applyAll({{"Textdlg_3", "UN SEGUNDO"}});
    cancel();
    EXPECT_EQ(operands().filter(u",CLOCK_"_s), QStringList{u"4,CLOCK_"_s});

    open("TIEMPOREAL"); // the name tells the time that the blocks count
    applyAll({{"Textdlg_3", "DOS SEGUNDOS"}, {"Textdlg_4", "UN SEGUNDO"}});
    cancel();
    EXPECT_EQ(operands().filter(u",CLOCK_"_s), QStringList{u"5,CLOCK_"_s});
}

TEST_F(RenamingInDialogs, UndoAndTimeConstantsKnowTheNewName) {
    openSample(bench, u"07_Cronometro"_s);
    setSymbol(sistema, SymbolArea::Constants, 0, {u"ESPERA"_s, u"5....[1/10 SEG.] / 2"_s});
    workbench.undo.push({programa, {}});
    open("TIEMPOREAL");
    type("Nombre del 2do Reloj", "décima");
    accept();
    ASSERT_TRUE(Deshacer(programa, workbench.undo));
    EXPECT_THAT(operands(), testing::Contains(u"[DÉCIMA]"_s));
    EXPECT_EQ(constantValue(sistema, u"(ESPERA)"_s), u"5....[DÉCIMA] / 2");
}

} // namespace
