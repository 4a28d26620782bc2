#include "build/resources/display.h"
#include "platform/numbers.h"
#include "support/dialog_driver.h"
#include "support/settings.h"

#include <gmock/gmock.h>

namespace {

class DisplayDialog : public testing::Test, public DialogDriver {
protected:
    static constexpr Cell mark{group::display, row::normalGroup};
    static constexpr const char *kind = "Tipo de Display", *lines = "Cantidad de Líneas",
                                *perLine = "Cantidad Caracteres / Línea";

    void configure(const Settings &settings) {
        sistema.set(mark, u"1"_s);
        for (const auto &[place, text] : settings)
            sistema.set(place, text);
    }
    /// The cells of kind and pins that hold something, "0,60=32".
    QString wiring() const {
        QStringList held;
        for (const int cell : {0, 1, 2, 3, 4, 5, 6, 9, 11, 12, 13, 14, 17, 18, 19})
            for (const int row : {59, 60})
                if (const QString text = sistema.Interfaz(cell, row); !text.isEmpty())
                    held += u"%1,%2=%3"_s.arg(cell).arg(row).arg(text);
        return held.join(u' ');
    }
    void typeInCells(const QString &text) {
        for (const QChar character : text)
            pressKey("Caracteres del display", {.text = character});
    }
};

TEST_F(DisplayDialog, EachKindStoresItsOwnPinsAndComesBack) {
    const struct {
        const char *kind, *stored;
    } cases[] = {
        {"Ninguno", ""},
        {"LCD Textual", "0,60=8 9,59=1 9,60=A 11,59=2 11,60=A 17,59=B 18,59=3,4,5,6"},
        {"Serial SPI", "2,59=8 12,59=3 12,60=A 13,59=4 13,60=A"},
        {"Serial SCI", "2,60=8 13,59=4 13,60=A"},
        {"Salida a Variable", "3,59=8 3,60=LETRA"},
        {"Siete Segmentos", "4,59=8 17,59=B 17,60=D 18,59=3,4,5,6 19,59=1,0"},
        {"Decodifica 7 Seg.", "4,60=8 17,59=B 17,60=D 18,59=3,4,5,6 19,59=1,0"},
        {"Serial 7 Seg.",
         "5,59=8 12,59=3 12,60=A 13,59=4 13,60=A 14,59=5 14,60=A 17,60=D 19,59=1,0"},
        {"Doble Serial 7 Seg.", "5,60=8 12,59=3 12,60=A 13,59=4 13,60=A 14,59=5 14,60=A 19,59=1,0"},
        {"Rutina exclusiva", "6,59=8"},
        {" Esk_Ult", "0,60=8 12,59=0 12,60=B 13,59=1 13,60=B 14,60=R"},
        {" Esk_Spi", "0,60=8 9,59=1 9,60=A 12,59=3 12,60=A 13,59=4 13,60=A 14,60=T"},
        {" Esk_Onewire", "0,60=8 13,59=4 13,60=A 14,60=U"},
    };
    configure({{{0, 59}, u"16"_s},
               {cell::displayVariable, u"LETRA"_s},
               {{17, 59}, u"B"_s},
               {{17, 60}, u"D"_s},
               {{18, 59}, u"3,4,5,6"_s},
               {{19, 59}, u"1,0"_s}});
    for (int bit = 1; const int column : {9, 11, 12, 13, 14})
        configure({{{column, 59}, QString::number(bit++)}, {{column, 60}, u"A"_s}});
    const Sistema61 before = sistema;
    for (const auto &c : cases) {
        sistema = before;
        open("DISPLAY");
        choose(kind, c.kind);
        type(perLine, "4");
        type(lines, "2");
        EXPECT_EQ(sistema, before);
        apply();
        EXPECT_EQ(wiring(), QString::fromLatin1(c.stored));
        EXPECT_EQ((*this)[kind].text, QString::fromLatin1(c.kind));
        EXPECT_EQ(sistema[mark].isEmpty(), wiring().isEmpty()) << "a group serves it";
    }
}

/// What the dialog does not show would invert the line.
TEST_F(DisplayDialog, AnotherKindIsNegatedOnlyWhereItShows) {
    configure({{ChosenDisplay::lengthCell(DisplayType::Spi), u"16"_s},
               {cell::displayDataLogic, u"0"_s},
               {cell::displayScanLogic, u"0"_s}});
    for (const auto &[name, logic] :
         {std::pair("Siete Segmentos", u"0"_s), {"Serial SCI", u"1"_s}}) {
        open("DISPLAY");
        choose(kind, "Salida a Variable");
        choose(kind, name);
        EXPECT_TRUE(accept());
        EXPECT_EQ(sistema[cell::displayDataLogic], logic);
        EXPECT_EQ(sistema[cell::displayScanLogic], logic);
    }
    sistema.set(cell::displayDataLogic, u"0"_s); // on the page of the display
    open("DISPLAY");
    choose(kind, "Serial SCI");
    EXPECT_TRUE(accept());
    EXPECT_EQ(sistema[cell::displayDataLogic], u"0");
}

/// A display on another pin than the typed one would stay blank.
TEST_F(DisplayDialog, PinsComeBackWhenAKindIsChosenByMistake) {
    const struct {
        const char *meant, *pin, *typed;
    } cases[] = {{"LCD Textual", "Pin de Selección ENA", "PORTD5_D5"},
                 {" Esk_Ult", "Pin de Datos Seriales", "PORTD4_D4"}};
    configure({});
    for (const auto &[meant, pin, typed] : cases)
        for (const char *mistaken : {"Serial SPI", " Esk_Spi"})
            for (const bool isApplied : {false, true}) {
                SCOPED_TRACE(testing::Message() << meant << ' ' << mistaken << isApplied);
                open("DISPLAY");
                choose(kind, meant);
                choose(pin, typed);
                choose(kind, mistaken);
                if (isApplied)
                    apply();
                choose(kind, meant);
                EXPECT_EQ((*this)[pin].text, QString::fromLatin1(typed));
                EXPECT_TRUE(accept());
                open("DISPLAY");
                EXPECT_EQ((*this)[pin].text, QString::fromLatin1(typed));
                choose(pin, "PORTB5_B5");
                accept();
            }
}

TEST_F(DisplayDialog, SizesAreHeldWithinLimits) {
    const struct {
        Settings stored;
        const char *shown;
    } cases[] = {
        {{{{1, 60}, u"80"_s}, {{4, 59}, u"4"_s}}, "LCD Textual 4x20"},
        {{{{1, 60}, u"3"_s}}, "LCD Textual 4x1"},
        {{{{0, 59}, u"251"_s}}, "LCD Textual 1x16"},
        {{{{4, 59}, u"12"_s}, {cell::displayLines, {}}}, "Siete Segmentos 1x8"},
        {{}, "Ninguno 1x16"},
    };
    const auto shown = [this] {
        return (*this)[kind].text + u' ' + (*this)[lines].text + u'x' + (*this)[perLine].text;
    };
    const Sistema61 before = sistema;
    for (const auto &c : cases) {
        sistema = before;
        configure(c.stored);
        open("DISPLAY");
        EXPECT_EQ(shown(), QString::fromLatin1(c.shown));
    }
    type(perLine, "80");
    EXPECT_EQ(shown(), u"Ninguno 1x64");
    type(perLine, "x");
    type(lines, "7");
    EXPECT_EQ(shown(), u"Ninguno 4x1");
    type(perLine, "26");
    EXPECT_EQ(shown(), u"Ninguno 2x16");
}

TEST_F(DisplayDialog, AnOutputWithoutItsVariableIsNoDisplay) {
    configure({{{3, 59}, u"20"_s}});
    prompts.reply(Prompts::Answer::Ok);
    open("DISPLAY");
    EXPECT_EQ(prompts.asked.last(), u"Debe Asignar La Variable de RAM");
    EXPECT_EQ((*this)[kind].text, u"Ninguno");
    EXPECT_EQ(wiring(), u"");
}

TEST_F(DisplayDialog, ADisplayThatIsOffKeepsItsPinsAndTexts) {
    const QString twoLines = u"UNO             DOS             "_s;
    configure({{mark, {}},
               {{0, 60}, u"32"_s},
               {{17, 59}, u"B"_s},
               {{18, 59}, u"3,4,5,6"_s},
               {formatCell(0), twoLines}});
    const QString before = wiring();
    open("FORMATOS");
    typeInCells(u"!"_s);
    accept();
    EXPECT_EQ(wiring(), before);
    EXPECT_EQ(sistema[formatCell(0)], u'!' + twoLines.chopped(1));
}

TEST_F(DisplayDialog, ADisplayThatWorksAgainStillShowsItsDataSheets) {
    configure({{mark, {}}, {{0, 60}, u"32"_s}, {cell::dataSheet, u"01PLANT00_"_s}});
    open("DISPLAY");
    prompts.reply(QStringList{u"Grupo de 1000 Hertz (Rápido)"_s});
    press("Velocidad de Barrido");
    accept();
    EXPECT_EQ(sistema.Interfaz(group::display, row::fastGroup), u"2 VISUALIZACION CON PLANILLAS");
}

TEST_F(DisplayDialog, EffectsAreStoredInTheFormsOfTheirCells) {
    const QString withSheets = u"2 VISUALIZACION CON PLANILLAS"_s;
    configure({{mark, withSheets},
               {{0, 59}, u"16"_s},
               {cell::displayVectors, u",2,5"_s},
               {{0, row::constants}, u"LIMITE"_s},
               {{0, row::constants + 1}, u"20"_s},
               {{25, 60}, u"COMA"_s},
               {cell::displayOffFlag, u"APAGA"_s}});
    open("DISPLAY");
    set("Visualizador 0 Extendido", true);
    set("Visualizador 5 Extendido", false);
    set("Variables en Memoria Extendida", true);
    set("Caracter de Comodín", '?');
    set("Caracter de Espacio", 95);
    choose("Límite del Desplazamiento", "(LIMITE) = 20");
    choose("Bandera de Apagado", "");
    EXPECT_FALSE((*this)["Punto 2"].isEnabled);
    apply();
    expectSettings(sistema, {{mark, withSheets},
                             {cell::displayVectors, u"0,2"_s},
                             {cell::displayFarMemory, u"X"_s},
                             {cell::displayWildcard, u"?"_s},
                             {cell::displayBlank, u"95 {ASCII}"_s},
                             {cell::displayRotation, u"(LIMITE)"_s},
                             {cell::displayOffFlag, {}},
                             {{25, 60}, u"COMA"_s}});
    set("Caracter de Comodín", '\t');
    accept();
    EXPECT_EQ(sistema[cell::displayWildcard], u"");
}

TEST_F(DisplayDialog, FormatsAreAddedReplacedAndFreed) {
    configure({{{0, 59}, u"4"_s}, {formatCell(0), u"A,B "_s}, {formatCell(1), u"DOS "_s}});
    open("FORMATOS");
    press("Quitar");
    press("Commanddlg_1");
    EXPECT_EQ(sistema[formatCell(0)], u".");
    typeInCells(u"UN"_s);
    press("Agregar");
    press("Borrar Editor");
    typeInCells(u"3"_s);
    press("Agregar");
    EXPECT_EQ((*this)["Formato a Editar"].items,
              (QStringList{u"[00] UN  "_s, u"[01] DOS "_s, u"[02]   3 "_s}));
    set("Formato a Editar", 1);
    typeInCells(u"!"_s);
    accept();
    EXPECT_EQ(sistema[formatCell(1)], u"DOS!");

    for (int format = 0; format < formatCount; ++format)
        sistema.set(formatCell(format), u"LLENO"_s);
    open("FORMATOS");
    prompts.reply(Prompts::Answer::Ok);
    press("Agregar");
    EXPECT_EQ(prompts.asked.last(), u"No Hay Espacio para más Formatos");
    accept();
    EXPECT_EQ(sistema[formatCell(0)], u"LLENO") << "four cells cannot show it";
}

/// Their texts run on from line to line.
TEST_F(DisplayDialog, FormatsKeepTheirLinesOnADisplayOfAnotherWidth) {
    const struct {
        int from, to;
        const char *before, *after;
    } cases[] = {
        {4, 6, "UNO DOS", "UNO   DOS   "},
        {6, 4, "UNO   DOS", "UNO DOS "},
        {4, 6, "T=(##)(#.#)C", "T=(##)  (#.#)C  "},
        {6, 4, "  (##)  (#.#)C", "  (##)(#.#)C"},
        {4, 6, "(####)", "(####)"},
        {6, 4, "LARGO UNO", "LARGO UNO"}, // it has no room there
        {6, 4, "LARGO", "LARGO"},
        {4, 6, "UN (###)", "UN (###)"}, // its value goes on
        {4, 6, "..", ".."},
    };
    for (const auto &[from, to, before, after] : cases) {
        SCOPED_TRACE(before);
        configure(
            {{{0, 59}, QString()}, {{2, 59}, decimal(2 * from)}, {cell::displayLines, u"2"_s}});
        for (const int format : {0, 3})
            sistema.set(formatCell(format), QString::fromLatin1(before));
        const auto expectTexts = [this](const char *text) {
            for (const int format : {0, 3})
                EXPECT_EQ(trimEnd(sistema[formatCell(format)]), trimEnd(QString::fromLatin1(text)));
        };
        open("DISPLAY");
        for (const auto &[width, text] : {std::pair(to, after), {from, before}, {to, after}}) {
            type(perLine, decimal(width));
            apply();
            expectTexts(text);
        }
        accept();
        for (const auto &[width, text] : {std::pair(from, before), {to, after}, {from, before}}) {
            open("DISPLAY");
            type(perLine, decimal(width));
            accept();
            expectTexts(text);
        }
    }
}

/// Its lines would be torn on another one.
TEST_F(DisplayDialog, AFormatIsStoredTogetherWithItsDisplay) {
    for (const char *command : {"Commanddlg_1", "Agregar"}) {
        configure({{{0, 60}, u"32"_s}, {formatCell(0), u"TANQUE DE AGUA  BOMBA ENCENDIDA"_s}});
        open("DISPLAY");
        type(perLine, "20");
        press(command);
        cancel();
        expectSettings(sistema, {{{0, 60}, u"40"_s}});
        EXPECT_EQ(trimEnd(sistema[formatCell(0)]), u"TANQUE DE AGUA      BOMBA ENCENDIDA");
    }
}

TEST_F(DisplayDialog, SizeAndLinesComeBackFromAKindThatHasLess) {
    const QString twoLines = u"TANQUE DE AGUA  BOMBA ENCENDIDA"_s;
    configure({{{0, 60}, u"32"_s}, {formatCell(0), twoLines}});
    for (const char *mistaken : {"Ninguno", "Siete Segmentos"}) {
        open("DISPLAY");
        choose(kind, mistaken);
        apply();
        choose(kind, "LCD Textual");
        accept();
        expectSettings(sistema, {{{0, 60}, u"32"_s}, {formatCell(0), twoLines}});
    }
}

/// The display begins with its first format, and that has to be one of the user's.
TEST_F(DisplayDialog, AFormatThatNobodyHasComposedIsNone) {
    configure({{{0, 59}, u"4"_s}});
    open("DISPLAY");
    apply();
    accept();
    EXPECT_EQ(sistema[formatCell(0)], u"");
    open("FORMATOS");
    typeInCells(u"HOLA"_s);
    press("Agregar");
    accept();
    EXPECT_EQ(sistema[formatCell(0)], u"HOLA");
    for (const auto &[answer, left] :
         {std::pair(Prompts::Answer::No, u"HOLA"_s), {Prompts::Answer::Yes, u"    "_s}}) {
        open("FORMATOS");
        press("Borrar Editor");
        prompts.reply(answer);
        accept();
        EXPECT_EQ(sistema[formatCell(0)], left);
    }
    sistema.set(formatCell(0), u"UNO"_s);
    open("FORMATOS"); // a second screen
    press("Borrar Editor");
    typeInCells(u"DOS"_s);
    prompts.reply(Prompts::Answer::No);
    accept();
    EXPECT_EQ(sistema[formatCell(0)], u"UNO");
    EXPECT_EQ(trimEnd(sistema[formatCell(1)]), u"DOS");
}

TEST_F(DisplayDialog, OpensOnTheFormatOfTheCursorsBlock) {
    configure({{{0, 59}, u"4"_s}, {formatCell(0), u"A"_s}, {formatCell(1), u"B"_s}});
    Programa61 &programa = workbench.open.programa;
    workbench.cursor.Puntero = 1;
    programa.Main(Programa61::Instruction, 1, u"VSBONNNN_"_s);
    for (const auto &[operand, shown] : {std::pair{u"[01] B"_s, 1}, {u"[99]"_s, 0}}) {
        programa.Main(Programa61::OperandValue + 1, 1, operand);
        open("FORMATOS");
        EXPECT_EQ((*this)["Formato a Editar"].number, shown);
    }
    bool repeated = false;
    QObject::connect(&workbench.servicios, &Servicios61::releaseAtCursor, &dialogo,
                     [&] { repeated = !dialogo.isOpen(); });
    accept();
    EXPECT_TRUE(repeated);
}

} // namespace
