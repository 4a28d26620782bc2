#include "support/dialog_driver.h"
#include "support/settings.h"

namespace {

class TimeBaseDialog : public testing::Test, public DialogDriver {
protected:
    static constexpr const char *source = "Combodlg_0";

    void chooseGroup(const QString &caption) {
        prompts.reply(QStringList{caption});
        press("Listdlg_0");
    }
    QString marks() const { return sistema.Interfaz(3, 41) + u'|' + sistema.Interfaz(3, 42); }
    QString periods() const {
        QStringList texts;
        for (int pulse = 0; pulse < 8; ++pulse)
            texts += (*this)[u"Textdlg_%1"_s.arg(10 + pulse)].caption.section(u' ', 6, 6);
        return texts.join(u' ').trimmed();
    }
};

TEST_F(TimeBaseDialog, EachClockDividesTheOneBefore) {
    open("TIEMPOREAL");
    EXPECT_EQ((*this)["Combodlg_1"].items.size(), 99);
    EXPECT_EQ((*this)["Combodlg_1"].items[1], u"33.333 Hertz...    0.030 Seg...    Div =  3");
    EXPECT_EQ((*this)["Combodlg_2"].text, u"1.000 Hertz...    1.000 Seg...    Div =  10");
    EXPECT_EQ((*this)["Textdlg_10"].caption, u"Nombre del Pulso 1  ( 0.200 Seg. )");
    EXPECT_EQ(periods(), u"0.200 0.400 0.800 1.600 3.200 6.400 12.800 25.600");

    choose("Combodlg_3", "0.016 Hertz...    60.000 Seg...    Div =  60");
    type("Nombre del 4to Reloj", "1,0 min.");
    choose(source, "1 Pulsos Desde Cada 1/100 SEG.");
    apply();
    expectSettings(sistema, {{{14, 45}, u"1,0 MIN."_s}, {{14, 46}, u"60"_s}, {{15, 46}, {}}});
    EXPECT_EQ((*this)["Combodlg_4"].items.size(), 15) << "down to a thousandth of a hertz";
    EXPECT_EQ((*this)[source].items.mid(4), QStringList{u"4 Pulsos Desde Cada 1,0 MIN."_s});
    EXPECT_EQ(periods(), u"0.020 0.040 0.080 0.160 0.320 0.640 1.280 2.559") << "cut, not rounded";
}

/// Each divides the one before, so a slower one may have to go between two others.
TEST_F(TimeBaseDialog, WhoCountsByAClockFollowsItToItsNewPlace) {
    Programa61 &programa = workbench.open.programa;
    constexpr int operands = Programa61::OperandValue;
    const Cell time{0, row::constants + 1};
    sistema.Interfaz(0, row::constants, u"RIEGO"_s);
    sistema.set(time, u"3....[1 SEG.] / 3"_s);
    programa.Main(operands, 1, u"3,CLOCK_"_s);
    programa.Main(operands + 1, 1, u"2,CLOCK_"_s);
    open("TIEMPOREAL");
    type("Nombre del 3er Reloj", "1/2 SEG.");
    set("Combodlg_2", 3);
    type("Nombre del 4to Reloj", "1 SEG.");
    set("Combodlg_3", 0);
    EXPECT_TRUE(accept());
    EXPECT_EQ(programa.Main(operands, 1), u"4,CLOCK_");
    EXPECT_EQ(programa.Main(operands + 1, 1), u"2,CLOCK_");
    EXPECT_EQ(sistema[time], u"3....[1 SEG.] / 4");
}

TEST_F(TimeBaseDialog, PulsesFollowTheirClockToItsNewPlace) {
    open("TIEMPOREAL");
    type("Nombre del 2do Reloj", "1/50 SEG.");
    set("Combodlg_1", 0);
    type("Nombre del 3er Reloj", "1/10 SEG.");
    set("Combodlg_2", 3);
    type("Nombre del 4to Reloj", "1 SEG.");
    set("Combodlg_3", 8);
    apply();
    EXPECT_EQ(marks(), u"|3 PULSOS DESDE CADA 1/10 SEG.");
    EXPECT_EQ(periods().section(u' ', 0, 1), u"0.200 0.400");
    choose(source, "4 Pulsos Desde Cada 1 SEG.");
    type("Nombre del 3er Reloj", "");
    EXPECT_TRUE(accept());
    EXPECT_EQ(marks(), u"|4 PULSOS DESDE CADA 1 SEG.");
    for (const auto &[name, mark] : {std::pair("", u"|4 PULSOS DESDE CADA 1 SEG."_s),
                                     {"SEGUNDO", u"|4 PULSOS DESDE CADA SEGUNDO"_s}}) {
        open("TIEMPOREAL");
        type("Nombre del 4to Reloj", name);
        EXPECT_TRUE(accept());
        EXPECT_EQ(marks(), mark);
    }
}

/// A name that another clock has is refused, so the user takes it from there first.
TEST_F(TimeBaseDialog, ANameThatWasAwayTakesItsTimesAlong) {
    const Cell time{0, row::constants + 1};
    sistema.Interfaz(0, row::constants, u"RIEGO"_s);
    sistema.set(time, u"3....[1 SEG.] / 3"_s);
    workbench.open.programa.Main(Programa61::OperandValue, 1, u"3,CLOCK_"_s);
    open("TIEMPOREAL");
    type("Nombre del 3er Reloj", "");
    EXPECT_TRUE(accept());
    EXPECT_EQ(prompts.asked, QStringList());
    prompts.reply(Prompts::Answer::Ok);
    open("TIEMPOREAL");
    type("Nombre del 2do Reloj", "1 SEG.");
    type("Nombre del 3er Reloj", "1 MIN.");
    EXPECT_TRUE(accept());
    EXPECT_EQ(sistema[time], u"3....[1 SEG.] / 2");
    EXPECT_EQ(prompts.asked,
              QStringList{u"Hay Temporizadores que Contaban con el Reloj 3 y Ahora Cuentan con "
                          "1 MIN.: Revise sus Tiempos"_s});
}

/// Who looks at the times after the warning does not find those of a clock that is gone.
TEST_F(TimeBaseDialog, AConstantTellsWhichClockItCountsBy) {
    const Cell time{0, row::constants + 1};
    sistema.Interfaz(0, row::constants, u"SIRENA"_s);
    sistema.set(time, u"15....[1/10 SEG.] / 2"_s);
    prompts.reply(Prompts::Answer::Ok);
    open("TIEMPOREAL");
    type("Nombre del 3er Reloj", "10 SEG.");
    type("Nombre del 2do Reloj", "1 SEG.");
    EXPECT_TRUE(accept());
    EXPECT_EQ(sistema[time], u"15....[1 SEG.] / 2");
}

/// Such as those that only divide for the next one.
TEST_F(TimeBaseDialog, SeveralClocksMayGoWithoutAName) {
    open("TIEMPOREAL");
    type("Nombre del 2do Reloj", "");
    type("Nombre del 3er Reloj", "");
    EXPECT_TRUE(accept());
    EXPECT_EQ(prompts.asked, QStringList());
    expectSettings(sistema, {{{12, 45}, {}}, {{13, 45}, {}}, {{12, 46}, u"10"_s}});
}

TEST_F(TimeBaseDialog, TellsTheTimesOfTheGroupAsItRuns) {
    const struct {
        Settings settings;
        const char *periods;                                         ///< of the first two pulses
    } cases[] = {{{{cell::scanFrequency, u"750"_s}}, "0.186 0.373"}, // 7 turns of 750 hertz
                 {{{cell::sampler, u"11 MODULO TBM =>512"_s}, {{6, 47}, u"512"_s}}, "0.390 0.781"}};
    for (const auto &[settings, expected] : cases) {
        for (const auto &[place, text] : settings)
            sistema.set(place, text);
        open("TIEMPOREAL");
        EXPECT_EQ(periods().section(u' ', 0, 1), QString::fromLatin1(expected));
        cancel();
        sistema.set(cell::scanFrequency, u"1000"_s);
    }
}

TEST_F(TimeBaseDialog, OneGroupHasTheMark) {
    open("TIEMPOREAL");
    chooseGroup(u"Grupo de 1000 Hertz (Rápido)"_s);
    apply();
    EXPECT_EQ(marks(), u"2 PULSOS DESDE CADA 1/10 SEG.|");

    set(source, 0);
    apply();
    EXPECT_EQ(marks(), u"0 SOLO BASES DE TIEMPO|");
    EXPECT_EQ(periods(), u"");

    chooseGroup(u"Recurso Desactivado"_s);
    apply();
    EXPECT_EQ((*this)["Combodlg_1"].text, u"No Utilizado");
    accept();
    EXPECT_EQ(marks(), u"|");
    EXPECT_EQ(sistema[cell::secondClockPeriod], u"10");
}

TEST_F(TimeBaseDialog, KeepsWhatWorksThoughItIsNotOffered) {
    sistema.set(cell::secondClockPeriod, u"200"_s);
    sistema.Interfaz(14, 46, u"300"_s); // no clock can count that far
    sistema.Interfaz(12, 45, {});
    open("TIEMPOREAL");
    EXPECT_EQ((*this)["Combodlg_2"].text, u"0.050 Hertz...    20.000 Seg...    Div =  10");
    EXPECT_EQ((*this)[source].text, u"2");
    accept();
    expectSettings(
        sistema,
        {{{12, 46}, u"200"_s}, {{14, 46}, {}}, {{3, 42}, u"2 PULSOS DESDE CADA 1/10 SEG."_s}});
}

} // namespace
