#include "names/flags.h"
#include "names/pins.h"
#include "platform/numbers.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/commands.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class DigitalPinsDialog : public testing::Test, public DialogDriver {
protected:
    static constexpr int pinC1 = 17;
    static constexpr const char *pinName = "PORTC1_C1";

    QStringList cellsOfPin() const {
        QStringList cells;
        for (int each = row::inputLevels; each <= row::pinNatures; ++each)
            cells.append(sistema.Interfaz(pinC1, each));
        return cells;
    }
    void declareFlagVariable() { sistema.Interfaz(0, row::ramVariables, u"1: AVISOS"_s); }
};

TEST_F(DigitalPinsDialog, CodeAndNatureFollowFromBothPages) {
    const struct {
        const char *rise, *output;
        bool inputNegated, pullUp, outputNegated;
        int initial;
        const char *code, *nature;
    } cases[] = {
        {"sube", "", false, false, false, -1, "0 (0 / P / P)", "0 ENTRA"},
        {"sube", "", true, true, false, -1, "2 (0 / N / P)", "1 ENTRA PULL"},
        {"sube", "foco", false, false, true, -1, "1 (0 / P / N)", "2 ENT/SAL"},
        {"sube", "foco", true, true, true, 1, "7 (1 / N / N)", "3 E / S PULL"},
        {"", "foco", false, true, false, -1, "4 (1 / P / P)", "4 SALIDA"},
        {"", "foco", false, false, false, 0, "0 (0 / P / P)", "4 SALIDA"},
        {"", "", true, true, true, 1, "", ""},
    };
    for (const auto &row : cases) { // each goes on from the one before
        open("ENTRADAS");
        choose("Combodlg_0", pinName);
        type("Nombre del Flanco Ascendente", row.rise);
        set("Negar la Entrada Digital", row.inputNegated);
        set("Activar el Pull Up del Puerto", row.pullUp);
        choose("Combodlg_1", pinName);
        type("Nombre de la Salida Digital", row.output);
        set("Checkdlg_8", row.outputNegated);
        if (row.outputNegated && row.initial == 1 && *row.output != 0)
            prompts.reply(Prompts::Answer::Ok); // what is switched on by 0 volts starts at once
        if (row.initial >= 0)
            set("Valor Inicial del Puerto de Salida", row.initial);
        accept();
        const auto text = [](const char *ascii) { return QString::fromLatin1(ascii); };
        EXPECT_THAT(cellsOfPin(),
                    ElementsAre(QString(), upper(text(row.rise)), QString(),
                                upper(text(row.output)), text(row.code), text(row.nature)));
    }
}

/// The lamp of this sample hangs on a timer, the bootloader has E0, and nobody has built yet.
TEST_F(DigitalPinsDialog, TellsAtOnceThatThePinHasAnotherUse) {
    openSample(bench, u"06_Regulador_de_luz"_s);
    for (const QString &pin : {u"D6"_s, u"E0"_s}) {
        open("SALIDAS");
        choose("Seleccione el Puerto a Utilizar", qPrintable(u"PORT%1_%1"_s.arg(pin)));
        type("Nombre de la Salida Digital", qPrintable(u"FOCO"_s + pin));
        prompts.reply(Prompts::Answer::Ok);
        accept();
        EXPECT_EQ(prompts.asked.last(), u"EL PIN YA TIENE OTRO USO (%1)"_s.arg(pin));
    }
}

TEST_F(DigitalPinsDialog, ApplyStoresItsOwnPageAndShowsWhatWasStored) {
    open("SALIDAS");
    choose("Combodlg_1", pinName);
    type("Textdlg_3", "luz");
    choose("Combodlg_0", pinName);
    type("Textdlg_0", "marcha");
    apply();
    EXPECT_EQ((*this)["Textdlg_0"].text, u"MARCHA"_s);
    EXPECT_THAT((*this)["Grid1dlg_0"].grid.rows[pinC1],
                ElementsAre(u"C1"_s, u"MARCHA"_s, QString(), QString(), QString()));
    EXPECT_EQ((*this)["Grid1dlg_0"].grid.rows.size(), Listapines(sistema).size());
    cancel();
    EXPECT_THAT(cellsOfPin(), ElementsAre(u"MARCHA"_s, QString(), QString(), QString(),
                                          QString(13, u' '), u"0 ENTRA"_s));
    EXPECT_TRUE(hasChanges(workbench));
}

TEST_F(DigitalPinsDialog, StoresNoNameThatSomethingElseHas) {
    sistema.Interfaz(pinC1, row::outputs, u"RELE"_s);
    open("SALIDAS");
    choose("Combodlg_1", "PORTD6_D6");
    type("Textdlg_3", "rele");
    const Sistema61 before = sistema;
    for (const bool applies : {true, false}) {
        prompts.reply(Prompts::Answer::Ok);
        if (applies)
            apply();
        else
            EXPECT_FALSE(accept());
        EXPECT_EQ(prompts.asked.last(), u"Variable  \"RELE\"  Repetida, Cambie el Nombre");
        EXPECT_EQ(upper((*this)["Textdlg_3"].text), u"RELE");
        EXPECT_TRUE(sistema == before);
    }
    type("Textdlg_3", "bomba");
    EXPECT_TRUE(accept());
}

TEST_F(DigitalPinsDialog, APortIsScannedByGroupsOrByTheUsersRoutine) {
    const Cell fast{group::inputPorts, row::fastGroup}, normal{group::inputPorts, row::normalGroup};
    const Cell slow{group::inputPorts, row::slowGroup}, unshared{36, 19};
    sistema.set(fast, u"D,Z,x"_s);
    sistema.set(normal, u"A,C,D"_s);
    sistema.set(slow, u"C"_s);
    sistema.Interfaz(group::frequency, row::slowGroup, {});
    open("ENTRADAS");
    choose("Combodlg_0", pinName);
    EXPECT_FALSE(has("Checkdlg_2"));
    EXPECT_EQ((*this)["Barrido del Puerto C en la Tarea de 100 Hertz (Normal)"].number, 1);
    set("Checkdlg_0", true);
    set("Checkdlg_1", false);
    apply();
    EXPECT_THAT((QStringList{sistema[fast], sistema[normal], sistema[slow], sistema[unshared]}),
                ElementsAre(u"Z,C,D"_s, u"A,D"_s, u"C"_s, QString()));

    set("Checkdlg_9", true);
    choose("Combodlg_1", pinName);
    set("Checkdlg_10", true);
    accept();
    EXPECT_THAT((QStringList{sistema[fast], sistema[unshared], sistema.Interfaz(37, 19)}),
                ElementsAre(u"Z,D"_s, u"C"_s, u"C"_s));
}

TEST_F(DigitalPinsDialog, FlagsAreNamedInAVariableFromTheMenu) {
    declareFlagVariable();
    open("BANDERAS");
    EXPECT_EQ(page().caption, u"Resumen de Variables Booleanas"_s);
    prompts.reply(QStringList{u"AVISOS"_s});
    press("Agregar Variable a la Lista");
    type("Textdlg_4", "listo");
    type("Textdlg_11", "a,b");
    accept();

    open("BANDERAS");
    choose("Nombre de la Variable Directa", "AVISOS");
    EXPECT_EQ((*this)["Textdlg_4"].text, u"LISTO"_s);
    EXPECT_EQ((*this)["Textdlg_5"].text, QString());
    EXPECT_EQ((*this)["Textdlg_11"].text, u"A,B"_s);
}

/// Whoever names one pin after the other forgets "Aplicar" soon.
TEST_F(DigitalPinsDialog, AsksForWhatWasTypedBeforeItShowsAnotherPin) {
    declareFlagVariable();
    ASSERT_TRUE(addFlagByte(sistema, u"AVISOS"_s) && addFlagByte(sistema, u"OTRA"_s));
    const struct {
        const char *code, *subject, *first, *next, *field;
    } cases[] = {{"ENTRADAS", "Combodlg_0", pinName, "PORTD6_D6", "Textdlg_0"},
                 {"SALIDAS", "Combodlg_1", pinName, "PORTD6_D6", "Textdlg_3"},
                 {"BANDERAS", "Combodlg_2", "AVISOS", "OTRA", "Textdlg_4"}};
    for (const auto &[code, subject, first, next, field] : cases)
        for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
            SCOPED_TRACE(code);
            open(code);
            choose(subject, first);
            type(field, "nuevo");
            prompts.reply(answer);
            choose(subject, next);
            EXPECT_EQ((*this)[field].text, QString());
            choose(subject, first); // nothing is left to ask for
            const bool isStored = answer == Prompts::Answer::Yes;
            EXPECT_EQ((*this)[field].text, isStored ? u"NUEVO"_s : QString());
            if (isStored) {
                type(field, "");
                apply();
            }
            cancel();
        }
}

/// A relay that works with 0 volts would start its pump with the power.
TEST_F(DigitalPinsDialog, WhatIsMarkedOnAPinWaitsForItsName) {
    const auto keep = [this](const char *subject, bool isApplied) {
        if (isApplied)
            return apply();
        prompts.reply(Prompts::Answer::Yes);
        choose(subject, "PORTD6_D6");
        choose(subject, pinName);
    };
    for (const bool isApplied : {true, false}) {
        const Sistema61 before = sistema;
        open("SALIDAS");
        choose("Combodlg_1", pinName);
        set("Checkdlg_8", true);
        keep("Combodlg_1", isApplied);
        type("Textdlg_3", "bomba");
        EXPECT_TRUE(accept());
        EXPECT_EQ(cellsOfPin()[4], u"1 (0 / P / N)");
        sistema = before;

        open("ENTRADAS");
        choose("Combodlg_0", pinName);
        set("Negar la Entrada Digital", true);
        set("Activar el Pull Up del Puerto", true);
        keep("Combodlg_0", isApplied);
        type("Textdlg_0", "marcha");
        EXPECT_TRUE(accept());
        EXPECT_THAT(cellsOfPin().sliced(4), ElementsAre(u"2 (0 / N / P)"_s, u"1 ENTRA PULL"_s));
        sistema = before;
    }
    open("SALIDAS");
    choose("Combodlg_1", pinName);
    set("Checkdlg_8", true);
    prompts.reply(Prompts::Answer::Ok);
    EXPECT_TRUE(accept());
    EXPECT_THAT(prompts.asked.last().toStdString(), testing::HasSubstr(pinName));

    open("SALIDAS");
    choose("Combodlg_1", pinName);
    set("Checkdlg_8", true);
    set("Valor Inicial del Puerto de Salida", 1);
    prompts.reply(Prompts::Answer::Ok);
    type("Textdlg_3", "bomba");
    EXPECT_THAT(prompts.asked.last().toStdString(), testing::HasSubstr("se Activa al Encender"));
}

/// His knob would switch them.
TEST_F(DigitalPinsDialog, AMeasuredValueHoldsNoFlagsUnasked) {
    declareFlagVariable();
    sistema.set({0, row::converter}, u"AVISOS"_s);
    open("BANDERAS");
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        prompts.reply(QStringList{u"AVISOS"_s}).reply(answer);
        press("Agregar Variable a la Lista");
        EXPECT_EQ(flagBytes(sistema).contains(u"AVISOS"_s), answer == Prompts::Answer::Yes);
    }
}

TEST_F(DigitalPinsDialog, TheKeysOfAKeypadAreNamedUnasked) {
    declareFlagVariable();
    sistema.set(cell::keyStates, u"AVISOS"_s);
    open("BANDERAS");
    prompts.reply(QStringList{u"AVISOS"_s});
    press("Agregar Variable a la Lista");
    EXPECT_EQ(flagBytes(sistema), QStringList{u"AVISOS"_s});
}

TEST_F(DigitalPinsDialog, AFullListOfFlagsSaysSo) {
    declareFlagVariable();
    for (int byte = 0; addFlagByte(sistema, u"V"_s + decimal(byte));)
        ++byte;
    const Sistema61 before = sistema;
    open("BANDERAS");
    prompts.reply(QStringList{u"AVISOS"_s}).reply(Prompts::Answer::Ok);
    press("Agregar Variable a la Lista");
    EXPECT_EQ(prompts.asked.last(), u"No Hay Espacio Para Más Variables"_s);
    EXPECT_EQ((*this)["Combodlg_2"].text, QString());
    accept();
    EXPECT_TRUE(sistema == before);
}

TEST_F(DigitalPinsDialog, AcceptingEveryPinAsItIsLeavesTheImage) {
    openSample(bench, u"04_Arranque_de_motor"_s);
    const auto image = [this] {
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
        return readFile(workbench.folders.path(u"X.Sx"_s));
    };
    const std::optional<QByteArray> before = image();
    for (int pin = 0; pin < Listapines(sistema).size(); ++pin) {
        open("ENTRADAS");
        set("Combodlg_0", pin);
        set("Combodlg_1", pin);
        accept();
    }
    ASSERT_TRUE(before);
    EXPECT_EQ(image(), before);
}

} // namespace
