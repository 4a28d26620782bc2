#include "chip/parts/digits.h"
#include "chip/parts/keys.h"
#include "chip/parts/lcd.h"
#include "chip/test_chip.h"
#include "support/dialog_driver.h"
#include "support/printers.h"

#include <gtest/gtest.h>

// With the library's defaults, a user chooses only group, kind and pins, and the device works.

namespace {

using namespace std::chrono_literals;

class FromDialogToPins : public testing::Test, public DialogDriver {
protected:
    void begin(const char *dialog, const char *list, const char *kind) {
        open(dialog);
        prompts.reply(QStringList{u"Grupo de 1000 Hertz (Rápido)"_s});
        press("Velocidad de Barrido");
        choose(list, kind);
    }
    void writeFormat(const QString &text) {
        for (const QChar character : text)
            pressKey("Caracteres del display", {.text = character});
    }
    TestChip burned() {
        EXPECT_EQ(workbench.compila.compile().text, u"Compilacion Exitosa");
        return TestChip::withProgram(workbench.compila.code());
    }
};

TEST_F(FromDialogToPins, AnLcdShowsItsFirstFormat) {
    begin("DISPLAY", "Tipo de Display", "LCD Textual");
    type("Cantidad de Líneas", "2");
    choose("Pin de Selección ENA", "PORTA1_A1");
    choose("Pin de Modo RS", "PORTA2_A2");
    choose("Puerto y Bits de Datos", "D");
    choose("Bits de Datos", "3-4-5-6");
    writeFormat(u"Hola"_s);
    accept();

    TestChip chip = burned();
    const gp32::Lcd lcd(chip.pin("A1"), chip.pin("A2"), chip.pins("D3,D4,D5,D6"), 2, 16);
    chip.run(500ms);
    EXPECT_EQ(lcd.text(), u"Hola            |                ");
}

TEST_F(FromDialogToPins, SoDoSevenSegments) {
    begin("DISPLAY", "Tipo de Display", "Siete Segmentos");
    type("Cantidad Caracteres / Línea", "3");
    choose("Puerto y Bits de Segmentos", "A");
    type("Bits de Segmentos", "0,1,2,3,4,5,6");
    choose("Puerto y Bits de Barrido", "C");
    type("Bits de Barrido", "0,1,2");
    writeFormat(u"f-1"_s);
    accept();

    TestChip chip = burned();
    const gp32::Digits digits({chip.pins("A0,A1,A2,A3,A4,A5,A6"), nullptr, chip.pins("C0,C1,C2")});
    chip.run(500ms);
    EXPECT_EQ(digits.text(), u"F-1");
}

TEST_F(FromDialogToPins, AMatrixGivesItsCodes) {
    begin("TECLADO", "Tipo de Teclado", "Matricial");
    prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::No);
    press("Ordendlg_4");
    prompts.reply(QStringList{u"CODIGO_DE_TECLA"_s});
    press("Registro Código de Teclado");
    accept();

    TestChip chip = burned();
    gp32::Keys keys(chip.pins("A4,A5,A6,A7"), chip.pins("C0,C1,C2,C3"));
    chip.run(500ms);
    keys.press(9);
    chip.run(50ms);
    EXPECT_EQ(chip.byte(u"DAT00_"_s), 9);
}

} // namespace
