#include "build/resources/keypad.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/segments.h"
#include "names/memory.h"
#include "peripherals/keypad_settings.h"
#include "support/blocks.h"
#include "support/dialog_driver.h"
#include "support/settings.h"

#include <gmock/gmock.h>

namespace {

class KeypadDialog : public testing::Test, public DialogDriver {
protected:
    using enum Prompts::Answer;
    static constexpr const char *kind = "Tipo de Teclado", *size = "Filas x Columnas";

    KeypadDialog() {
        sistema.Interfaz(group::keypad, row::normalGroup, u"1"_s);
        sistema.set(routineName(0), u"LEE"_s);
    }
    /// Routine, pins, ports and bits.
    QString wiring() const {
        QStringList cells;
        for (const int cell : {21, 22, 23, 24, 25, 26, 28, 30})
            cells += sistema.Interfaz(cell, row::keypad);
        return cells.join(u'|');
    }
};

TEST_F(KeypadDialog, EachTypeStoresItsOwnCellsAndComesBack) {
    const struct {
        const char *kind, *stored, *panel = "";
    } cases[] = {
        {"Matricial", "||||A|4,5,6|C|0,1,2,3"},     {"Serial Shift", "|A4,A5|A6|A7||0,1,2||"},
        {"Rutina Decodificado", "LEE|||||0,1,2||"}, {"Rutina Codificado", "LEE||||X|0,1,2||"},
        {"Matricial", "||||A|4,5,6|C|0,1,2,3"},     {"Esk_Spi", "LEE|||||0||", "T"},
    };
    for (const auto &c : cases) {
        sistema.set(cell::displayEnablePort, QString::fromLatin1(c.panel));
        open("TECLADO");
        choose("Rutina de Barrido y Retorno", "LEE");
        choose(kind, c.kind);
        choose(size, "3 x 4");
        apply();
        EXPECT_EQ(wiring(), QString::fromLatin1(c.stored));
        EXPECT_EQ((*this)[kind].text, QString::fromLatin1(c.kind));
    }
    EXPECT_EQ(sistema[cell::keyScanLogic], u"1") << "as the panel's display has it";
    choose(kind, "Ninguno");
    accept();
    EXPECT_EQ(wiring(), u"LEE|||||0||");
    EXPECT_EQ(sistema.Interfaz(group::keypad, row::normalGroup), u"");
}

TEST_F(KeypadDialog, SaysWhatATypeStillNeeds) {
    open("TECLADO");
    prompts.reply(Ok).reply(Ok).reply(Ok);
    press("Ordendlg_4");
    for (const char *type : {"Rutina Codificado", "Esk_Ult"}) {
        choose(kind, type);
        apply();
        EXPECT_EQ((*this)[kind].text, u"Ninguno");
    }
    EXPECT_THAT(prompts.asked,
                testing::ElementsAre(
                    u"Debe Configurar el Teclado, primero"_s, u"Seleccione la Rutina en Reursos"_s,
                    u"Seleccione el Tipo de Display Esk_Ult en el Diálogo de Visualización"_s));
}

TEST_F(KeypadDialog, HasTheRowsThatItIsWiredTo) {
    open("TECLADO");
    EXPECT_EQ((*this)[size].text, u"4 x 4") << "those of a new one";
    choose(kind, "Matricial");
    apply();
    type("Pines de Barrido", "2, 1");
    EXPECT_EQ((*this)[size].text, u"2 x 4");
    choose(size, "5 x 4");
    EXPECT_EQ((*this)["Pines de Barrido"].text, u"2,1,4,5,6");
    accept();
    expectSettings(sistema, {{cell::keyScanBits, u"2,1,4,5,6"_s}});
}

/// A key on another pin than the typed one would be dead.
TEST_F(KeypadDialog, PinsComeBackWhenAChoiceIsTakenBack) {
    open("TECLADO");
    choose(kind, "Matricial");
    type("Pines de Barrido", "0,1,2,3");
    choose("Puerto y Pines de Retorno", "D");
    type("Pines de Retorno", "4,5,6,7");
    const struct {
        const char *control, *mistaken, *meant;
    } choices[] = {{size, "3 x 4", "4 x 4"}, {kind, "Serial Shift", "Matricial"}};
    for (const auto &[control, mistaken, meant] : choices)
        for (const bool isApplied : {false, true}) {
            choose(control, mistaken);
            if (isApplied)
                apply();
            choose(control, meant);
            apply();
            EXPECT_EQ(wiring(), u"||||A|0,1,2,3|D|4,5,6,7") << mistaken << isApplied;
        }
}

/// What a panel stores in their place is one row, and the keys of the others would be dead.
TEST_F(KeypadDialog, RowsComeBackAfterAPanelThatIsNotThere) {
    for (const auto &[isReopened, rows] : {std::pair{false, u"4,5,6"_s}, {true, u"4,5,6,7"_s}}) {
        open("TECLADO");
        choose(kind, "Matricial");
        choose(size, "3 x 4");
        choose(kind, "Esk_Spi");
        prompts.reply(Ok);
        apply();
        if (isReopened) {
            accept();
            open("TECLADO"); // as a new one
        }
        choose(kind, "Matricial");
        accept();
        EXPECT_EQ(wiring(), u"||||A|%1|C|0,1,2,3"_s.arg(rows));
    }
}

TEST_F(KeypadDialog, DeclaresItsVariablesOnceAndTakesThemInARow) {
    open("TECLADO");
    choose(kind, "Matricial");
    choose(size, "3 x 4");
    prompts.reply(No).reply(Yes).reply(Ok);
    press("Ordendlg_4");
    press("Ordendlg_4");
    EXPECT_EQ(Listavariables(sistema).join(u' '),
              u"CODIGO_DE_TECLA ESTADO_TECLADO ESTADO_TECLADO_2 SUELTA_TECLADO SUELTA_TECLADO_2");

    prompts.reply(QStringList{u"SUELTA_TECLADO"_s}).reply(QStringList{u"CODIGO_DE_TECLA"_s});
    press("Listdlg_3");
    press("Listdlg_4");
    press("Al Soltar");
    accept();
    expectSettings(sistema, {{{8, 44}, u"SUELTA_TECLADO"_s},
                             {{9, 44}, u"SUELTA_TECLADO_2"_s},
                             {{10, 44}, {}},
                             {cell::keyCode, {}},
                             {cell::keyCodeFalling, u"CODIGO_DE_TECLA"_s}});
}

/// The page of the grid has a line for each of them.
TEST_F(KeypadDialog, KeepsEveryCodeRegister) {
    const QList<std::pair<Cell, QString>> registers = {{cell::keyCode, u"ULTIMA"_s},
                                                       {cell::keyCodeRising, u"TECLA"_s},
                                                       {cell::keyCodeFalling, {}}};
    sistema.set(cell::keyScanPort, u"A"_s);
    for (const auto &[place, name] : registers)
        sistema.set(place, name);
    const char *shown = "Registro Código de Teclado";
    open("TECLADO");
    EXPECT_EQ((*this)[shown].text, u"TECLA");
    for (const auto &[option, name] :
         {std::pair{"Al Soltar", u""_s}, {"Del Estado", u"ULTIMA"_s}}) {
        press(option);
        EXPECT_EQ((*this)[shown].text, name);
    }
    accept();
    for (const auto &[place, name] : registers)
        EXPECT_EQ(sistema[place], name);
}

TEST_F(KeypadDialog, SaysWhenItTakesAVariableThatBlocksUse) {
    for (const QString &name : {u"TECLAS"_s, u"CUENTA"_s})
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Variables, {u"1: "_s + name}));
    addBlock(workbench.open.programa, segment::initialization, {.values = {u"CUENTA"_s}});
    open("TECLADO");
    choose(kind, "Matricial");
    choose(size, "2 x 4");
    prompts.reply(QStringList{u"TECLAS"_s});
    press("Listdlg_1"); // its eight keys fit
    choose(size, "4 x 4");
    prompts.reply(QStringList{u"TECLAS"_s}).reply(Ok);
    press("Listdlg_1");
    EXPECT_TRUE(prompts.asked.last().contains(u"en CUENTA, que el Programa ya Usa"));
}

TEST(KeyRegisters, StayOfOneKind) {
    Sistema61 sistema;
    for (const QString &name : {u"A"_s, u"B"_s})
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Variables, {u"1: "_s + name})
                    && Buscareemplazo(sistema, SymbolArea::Vectors, {u"V"_s + name, u"1"_s}));
    KeyRegisters registers;
    const auto after = [&](int number, const QString &name) {
        chooseKeyRegister(sistema, registers, 3, number, name);
        return QStringList(registers.begin(), registers.end()).join(u',');
    };
    EXPECT_EQ(after(0, u"VA"_s), u"VA,VB,,");
    EXPECT_EQ(after(1, {}), u"VA,,,");
    EXPECT_EQ(after(1, u"A"_s), u",A,B,");
}

TEST_F(KeypadDialog, CalibratesOnlyThePlainArray) {
    open("TECLADO");
    choose(size, "2 x 4");
    prompts.reply(u"7"_s).reply(u"123"_s).reply(u" 2"_s).cancel().reply(Ok);
    press("Iniciar Proceso de Calibración");
    EXPECT_EQ(prompts.asked.first(), u"Pulse la Tecla < 0> y Digite el Valor Presentado en el LCD");
    EXPECT_EQ((*this)["Textdlg_2"].text, u"07,23,02,03,04,05,06,07");

    prompts.reply(Ok).reply(Ok).reply(Ok);
    press("Iniciar Proceso de Calibración");
    EXPECT_THAT(prompts.asked, testing::Contains(u"Debe Reponer el Arreglo y Quemar el Chip"_s));
    press("Ordendlg_0");
    EXPECT_EQ((*this)["Textdlg_2"].text, plainKeyCodes);
}

} // namespace
