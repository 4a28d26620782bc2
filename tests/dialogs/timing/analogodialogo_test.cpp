#include "build/resources/converter_channel.h"
#include "support/dialog_driver.h"
#include "support/settings.h"
#include "workbench/program_edits.h"

#include <functional>

namespace {

class ConverterDialog : public testing::Test, public DialogDriver {
protected:
    ConverterDialog() { sistema.Interfaz(0, row::ramVariables, u"2: CALOR"_s); }
    void pick(const char *field, const QString &item) {
        prompts.reply(QStringList{item});
        press(field);
    }
    /// Opens the dialog, with CALOR on the third channel.
    void measureHeat() {
        open("ANALOGO");
        pick("Listdlg_0", u"Grupo de 100 Hertz (Normal)"_s);
        pick("Listdlg_3", u"CALOR"_s);
        apply();
    }
    QString channel(int number) const {
        QStringList texts;
        for (const int row : {row::converter, row::converter + 1})
            for (int place = 4 * number; place < 4 * number + 4; ++place)
                texts += sistema.Interfaz(place, row);
        return texts.join(u'|');
    }
};

TEST_F(ConverterDialog, AChannelShowsItsSettingsWhileItHasAVariable) {
    open("ANALOGO");
    pick("Listdlg_0", u"Grupo de 100 Hertz (Normal)"_s);
    pick("Variable de Destino de la Conversión ADC   ==>  PTB5", u"CALOR"_s);
    EXPECT_FALSE(has("Combodlg_13"));
    apply();
    EXPECT_EQ(page().tab, u"Canal ADC-5");
    EXPECT_EQ((*this)["Textdlg_37"].text, u"CALOR");

    choose("Combodlg_13", "3 Signado de 16 bits");
    set("Textvaldlg_5", 40);
    type("Textdlg_5", "200");
    type("Textdlg_13", "500");
    type("Textdlg_21", "10");
    type("Textdlg_29", "-40");
    apply();
    const QString settings = u"|31|200|500||3 SIGNADO DE 16 BITS|10|-40"_s;
    EXPECT_EQ(channel(5), u"CALOR"_s + settings);
    expectSettings(sistema, {{{5, 41}, {}}, {{5, 42}, u"1"_s}});

    clear("Listdlg_6");
    apply();
    EXPECT_FALSE(has("Combodlg_13"));
    accept();
    EXPECT_EQ(channel(5), settings);
}

/// Opening the program would fill it, and change the scale.
TEST_F(ConverterDialog, NoPointOfAScaleStaysEmpty) {
    measureHeat();
    choose("Combodlg_10", "2 No_signado de 16 bits");
    type("Textdlg_10", "");
    EXPECT_TRUE(accept());
    EXPECT_EQ(channel(2), u"CALOR|1|255|65535||2 NO_SIGNADO DE 16 BITS|0|0"_s);
}

/// A level of 0 to 5000 would never be below 100.
TEST_F(ConverterDialog, AFreedChannelLeavesItsScaleToNoOtherVariable) {
    sistema.Interfaz(1, row::ramVariables, u"1: NIVEL"_s);
    measureHeat();
    type("Textdlg_10", "5000");
    clear("Listdlg_3");
    pick("Listdlg_3", u"CALOR"_s); // nothing was stored in between
    apply();
    const QString scaled = u"|1|255|5000||2 NO_SIGNADO DE 16 BITS|0|0"_s;
    EXPECT_EQ(channel(2), u"CALOR"_s + scaled);
    clear("Listdlg_3");
    apply();
    pick("Listdlg_3", u"CALOR"_s);
    clear("Listdlg_3");
    apply();
    EXPECT_EQ(channel(2), scaled);
    pick("Listdlg_3", u"CALOR"_s);
    pick("Listdlg_3", u"NIVEL"_s);
    accept();
    EXPECT_EQ(channel(2), u"NIVEL|1|255|255||0 NO_SIGNADO DE 8 BITS|0|0");
}

/// A pump that fills up to 1000 litres would never stop.
TEST_F(ConverterDialog, AVariableTakesItsScaleToAnotherChannel) {
    sistema.Interfaz(1, row::ramVariables, u"1: NIVEL"_s);
    const auto leave = [this] { clear("Listdlg_3"); };
    const auto arrive = [this] { pick("Listdlg_6", u"CALOR"_s); };
    const std::function<void()> ways[] = {
        [&] { leave(), arrive(); },
        [&] { arrive(), leave(); },
        [&] { apply(), pick("Listdlg_3", u"NIVEL"_s), arrive(); },
    };
    for (int litres = 4000; const auto &move : ways) {
        for (const int number : {2, 5})
            setConverterChannel(sistema, number, {});
        measureHeat();
        type("Textdlg_10", decimal(++litres));
        move();
        accept();
        EXPECT_EQ(channel(5), u"CALOR|1|255|%1||2 NO_SIGNADO DE 16 BITS|0|0"_s.arg(litres));
    }
}

/// Each is away for a while, and the other one is measured twice.
TEST_F(ConverterDialog, VariablesThatChangePlacesKeepTheirScales) {
    sistema.Interfaz(1, row::ramVariables, u"1: NIVEL"_s);
    const std::function<void()> pauses[] = {[] {}, [&] { apply(); },
                                            [&] { EXPECT_TRUE(accept() && open("ANALOGO")); }};
    for (int litres = 4000; const auto &pause : pauses)
        for (const bool isHeatFirst : {false, true}) {
            for (const int number : {2, 5})
                setConverterChannel(sistema, number, {});
            measureHeat();
            pick("Listdlg_6", u"NIVEL"_s);
            apply();
            type("Textdlg_13", "90");
            type("Textdlg_10", decimal(++litres));
            if (isHeatFirst)
                pick("Listdlg_6", u"CALOR"_s);
            else
                pick("Listdlg_3", u"NIVEL"_s);
            pause();
            if (isHeatFirst)
                pick("Listdlg_3", u"NIVEL"_s);
            else
                pick("Listdlg_6", u"CALOR"_s);
            accept();
            EXPECT_EQ(channel(2), u"NIVEL|1|255|90||0 NO_SIGNADO DE 8 BITS|0|0");
            EXPECT_EQ(channel(5), u"CALOR|1|255|%1||2 NO_SIGNADO DE 16 BITS|0|0"_s.arg(litres));
        }
}

/// NIVEL is picked on a page that has, or had, CALOR, and then where it belongs.
TEST_F(ConverterDialog, ANewVariableGetsNoScaleOfAnother) {
    sistema.Interfaz(1, row::ramVariables, u"1: NIVEL"_s);
    const std::function<void()> ways[] = {
        [&] { pick("Listdlg_3", u"NIVEL"_s), pick("Listdlg_3", u"CALOR"_s); },
        [&] { clear("Listdlg_3"), pick("Listdlg_3", u"NIVEL"_s), clear("Listdlg_3"); },
    };
    for (const auto &slip : ways) {
        for (const int number : {2, 5})
            setConverterChannel(sistema, number, {});
        measureHeat();
        type("Textdlg_10", "4000");
        apply();
        slip();
        pick("Listdlg_6", u"NIVEL"_s);
        accept();
        EXPECT_EQ(channel(5), u"NIVEL|1|255|255||0 NO_SIGNADO DE 8 BITS|0|0");
        if (converterChannel(sistema, 2).variable == u"CALOR") {
            EXPECT_EQ(channel(2), u"CALOR|1|255|4000||2 NO_SIGNADO DE 16 BITS|0|0");
        }
    }
}

/// The tank that was called so has another name by now.
TEST_F(ConverterDialog, ANewVariableGetsNoScaleOfAnEarlierOneOfItsName) {
    measureHeat();
    type("Textdlg_10", "4000");
    accept();
    for (const bool isReleased : {false, true}) {
        for (const int number : {2, 5})
            setConverterChannel(sistema, number, {});
        for (const int variable : {0, 1})
            sistema.Interfaz(variable, row::ramVariables,
                             variable == 0 ? u"2: CALOR"_s : QString());
        measureHeat();
        type("Textdlg_10", "4000");
        accept();
        if (isReleased) {
            open("ANALOGO");
            clear("Listdlg_3");
            accept();
        }
        giveNewName(workbench, {{0, row::ramVariables}}, u"HORNO"_s);
        sistema.Interfaz(1, row::ramVariables, u"2: CALOR"_s);
        open("ANALOGO");
        pick("Listdlg_6", u"CALOR"_s);
        pick("Listdlg_3", u"HORNO"_s);
        accept();
        EXPECT_EQ(channel(2).section(u'|', 0, 3), u"HORNO|1|255|4000");
        EXPECT_EQ(channel(5).section(u'|', 0, 3), u"CALOR|1|255|255");
    }
}

/// The user finds out on which channel it belongs, or which variable it is, after he has typed.
TEST_F(ConverterDialog, WhatIsTypedForANewVariableStays) {
    for (const int number : {1, 2})
        sistema.Interfaz(number, row::ramVariables, u"1: NIVEL%1"_s.arg(number));
    const struct {
        std::function<void()> type, goOn;
        int number;
        QString settings;
    } cases[] = {
        {[&] { pick("Listdlg_3", u"NIVEL1"_s), type("Textdlg_10", "77"); },
         [&] { pick("Listdlg_6", u"NIVEL1"_s), pick("Listdlg_3", u"CALOR"_s); }, 5,
         u"NIVEL1|1|255|77"_s},
        {[&] { pick("Listdlg_3", u"NIVEL1"_s), type("Textdlg_10", "77"); },
         [&] { pick("Listdlg_3", u"NIVEL2"_s); }, 2, u"NIVEL2|1|255|77"_s},
        {[&] { pick("Listdlg_6", u"CALOR"_s), pick("Listdlg_3", u"NIVEL1"_s); },
         [&] { type("Textdlg_10", "77"), pick("Listdlg_3", u"NIVEL2"_s); }, 2,
         u"NIVEL2|1|255|77"_s},
        {[&] { clear("Listdlg_3"), type("Textdlg_10", "77"); },
         [&] { pick("Listdlg_3", u"NIVEL1"_s); }, 2, u"NIVEL1|1|255|77"_s},
    };
    for (const auto &[typeIt, goOn, number, settings] : cases) {
        for (const int used : {2, 5})
            setConverterChannel(sistema, used, {});
        measureHeat();
        typeIt();
        goOn();
        accept();
        EXPECT_EQ(channel(number).section(u'|', 0, 3), settings);
    }
}

TEST_F(ConverterDialog, AVariableThatReplacesAnotherTakesOverItsScale) {
    sistema.Interfaz(1, row::ramVariables, u"1: NIVEL"_s);
    measureHeat();
    type("Textdlg_10", "200");
    pick("Listdlg_3", u"NIVEL"_s);
    accept();
    EXPECT_EQ(channel(2).section(u'|', 0, 3), u"NIVEL|1|255|200");
}

TEST_F(ConverterDialog, TellsWhenAFormatCutsWhatIsMeasured) {
    measureHeat();
    choose("Combodlg_10", "1 Signado de 8 bits");
    prompts.reply(Prompts::Answer::Ok);
    apply();
    EXPECT_EQ(prompts.asked.last(), u"No Cabe en el Formato: 255 Queda en 127");
    EXPECT_EQ((*this)["Textdlg_10"].text, u"127");
}

/// The low level of a tank is a variable of its own.
TEST_F(ConverterDialog, ALowByteThatOthersFillIsNone) {
    sistema.Interfaz(1, row::ramVariables, u"1: NIVEL"_s);
    sistema.Interfaz(2, row::ramVariables, u"1: NIVEL_BAJO"_s);
    Programa61 &programa = workbench.open.programa;
    programa.Main(Programa61::OperandValue, 1, u"NIVEL_BAJO"_s);
    const struct {
        QString blockUse, firstReceived, nextReceived, format;
    } cases[] = {{u"0FE"_s, {}, {}, u"2"_s},
                 {u"0FS"_s, {}, {}, u"0"_s},
                 {u"0FE"_s, u"NIVEL"_s, u"NIVEL_BAJO"_s, u"2"_s},
                 {u"0FE"_s, u"NIVEL_BAJO"_s, {}, u"0"_s}};
    for (const auto &[blockUse, firstReceived, nextReceived, format] : cases) {
        programa.Main(Programa61::OperandType, 1, blockUse);
        sistema.Interfaz(0, row::serialReceive, firstReceived);
        sistema.Interfaz(1, row::serialReceive, nextReceived);
        open("ANALOGO");
        pick("Listdlg_0", u"Grupo de 100 Hertz (Normal)"_s);
        pick("Listdlg_3", u"NIVEL"_s);
        accept();
        EXPECT_EQ(converterChannel(sistema, 2).format.left(1), format);
        setConverterChannel(sistema, 2, {});
    }
}

TEST_F(ConverterDialog, IsSwitchedOffWithItsChannelsKept) {
    sistema.Interfaz(group::converter, row::fastGroup, u"1"_s);
    sistema.Interfaz(0, row::converter, u"CALOR"_s);
    const QString before = channel(0);
    open("ANALOGO");
    pick("Listdlg_0", u"Recurso Desactivado"_s);
    EXPECT_TRUE(accept());
    EXPECT_EQ(channel(0), before);
    EXPECT_EQ(sistema.Interfaz(group::converter, row::fastGroup), u"");

    // A channel that nothing would read is refused with all that was typed.
    open("ANALOGO");
    type("Textdlg_0", "99");
    prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    apply();
    EXPECT_FALSE(accept());
    EXPECT_EQ(prompts.asked.last(), u"Debe Asignar la Velocidad de Barrido");
    EXPECT_EQ((*this)["Textdlg_0"].text, u"99");
    EXPECT_EQ(channel(0), before);
}

TEST_F(ConverterDialog, ObjectsToAScaleThatOpeningTheProgramWouldReplace) {
    measureHeat();
    type("Textdlg_10", "0");
    type("Textdlg_26", "100");
    prompts.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(accept());
    EXPECT_TRUE(prompts.asked.last().startsWith(u"Canal ADC-2: "));
    choose("Combodlg_10", "1 Signado de 8 bits");
    EXPECT_TRUE(accept());
}

TEST_F(ConverterDialog, ObjectsToPointsThatTheBuildWouldCutDown) {
    measureHeat();
    const auto objection = [this](const char *field, const char *text) {
        type(field, text);
        prompts.reply(Prompts::Answer::Ok);
        EXPECT_FALSE(accept()) << text;
        return prompts.asked.last();
    };
    for (const char *measured : {"1023", "0"})
        EXPECT_TRUE(objection("Textdlg_2", measured).contains(u"Medido Va de 0 a 255"));
    type("Textdlg_2", "255");
    choose("Combodlg_10", "0 No_signado de 8 bits");
    EXPECT_TRUE(objection("Textdlg_10", "500").contains(u"Presentar Va de 0 a 255"));
    choose("Combodlg_10", "2 No_signado de 16 bits");
    EXPECT_TRUE(objection("Textdlg_26", "-40").contains(u"Presentar Va de 0 a 65535"));
    choose("Combodlg_10", "3 Signado de 16 bits");
    for (const char *presented : {"1.000", "2,5", "0.5", "mil"})
        EXPECT_TRUE(objection("Textdlg_26", presented).contains(u"Números Enteros"));
    type("Textdlg_26", "-40");
    EXPECT_TRUE(accept());
}

TEST_F(ConverterDialog, HasPagesForWhatTheChipHas) {
    sistema.Parametros(8, {});
    open("ANALOGO");
    EXPECT_EQ(tabs().size(), 4);
    cancel();

    sistema.Parametros(4, {});
    prompts.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(open("ANALOGO"));
    EXPECT_EQ(prompts.asked.last(), u"El Microcontrolador No Tiene Entradas Análogo - Digitales");
}

} // namespace
