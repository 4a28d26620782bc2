#include "model/configuration/chip_timers.h"
#include "model/configuration/defaults.h"
#include "peripherals/timer_settings.h"
#include "support/dialog_driver.h"
#include "support/settings.h"

namespace {

class TimerDialog : public testing::Test, public DialogDriver {
protected:
    static constexpr const char *mode = "Combodlg_1", *base = "Combodlg_3", *hertz = "Textdlg_1";

    TimerDialog() { sistema.set(cell::busFrequency, u"8000000"_s); }
    /// Of the second timer.
    QString cells(std::initializer_list<int> places) const {
        QStringList texts;
        for (const int place : places)
            texts += sistema.Interfaz(place, row::timers + 1);
        return texts.join(u'|');
    }
};

TEST_F(TimerDialog, WorksOutThePeriodOfWhatIsApplied) {
    const struct {
        const char *mode, *base, *typed, *stored, *shown;
    } cases[] = {
        {"Conteo Limitado", "2000000", "1 000 Hz", "4|1000", "Conteo Limitado|2000000|1000|2000"},
        {"Conteo Libre", "0", "5", "|1", "Conteo Libre|0|122|65536"},
        {"Conteo Limitado", "125000", "1", "64|1", "Conteo Libre|125000|1|65536"},
        {"Desactivado", "8000000", "50", "|", "Desactivado|0||"},
    };
    prompts.reply(Prompts::Answer::Ok);
    open("TEMPORIZA");
    for (const auto &c : cases) {
        choose(mode, c.mode);
        choose(base, c.base);
        type(hertz, c.typed);
        goTo("T2 Canal 1");
        apply();
        QStringList shown;
        for (const char *field : {mode, base, hertz, "Textdlg_29"})
            shown += (*this)[field].text;
        EXPECT_EQ(cells({0, 1}), QString::fromUtf8(c.stored));
        EXPECT_EQ(shown.join(u'|'), QString::fromUtf8(c.shown));
        EXPECT_EQ(page().tab, u"T2 Canal 1");
        EXPECT_EQ((*this)["Checkdlg_1"].noteText.section(u" ("_s, 0, 0).trimmed(),
                  shown.last().isEmpty() ? QString()
                                         : u"Cuentas por Período   =   "_s + shown.last());
    }
    EXPECT_EQ(prompts.asked.join(u'|'),
              u"Con 1 Hertz, el Temporizador 2 Queda en Conteo Libre. Para un Período de un "
              "Segundo Digite 1.00001");
}

TEST_F(TimerDialog, ShowsThePeriodsOfTheFirmware) {
    sistema.set(cell::sampler, u"11 MODULO TBM =>1024"_s);
    open("TEMPORIZA");
    choose("Combodlg_2", "500000");
    for (const char *pace : {"Conteo Limitado", "Desactivado", "Conteo Limitado"}) {
        choose("Combodlg_0", pace);
        type("Textdlg_0", "400");
        apply();
    }
    const QString shown = (*this)["Textdlg_28"].text;
    EXPECT_EQ(shown, u"10000");                     // by the divider of the chip, since it was off
    Pordefecto(sistema, bench.workbench.libraries); // as a build does
    EXPECT_EQ(readTimers(sistema)[0].counts, shown);
}

TEST_F(TimerDialog, TheSamplerKeepsADividerWhenItIsSwitchedOff) {
    sistema.set(cell::sampler, u"4 TIM1=VARIABLE=>TIMVARH_"_s);
    open("TEMPORIZA");
    choose("Combodlg_0", "Desactivado");
    accept();
    const double told = dividerOfTimer(sistema, 1);
    Pordefecto(sistema, bench.workbench.libraries);
    EXPECT_EQ(dividerOfTimer(sistema, 1), told);
}

TEST_F(TimerDialog, ProposesALimitThatAFreeTimerCanKeep) {
    const struct {
        const char *bus, *base, *free, *limited;
    } cases[] = {{"8000000", "8000000", "122", "123"}, {"2457600", "38400", "0", "2"}};
    for (const auto &c : cases) {
        sistema.set(cell::busFrequency, QString::fromUtf8(c.bus));
        open("TEMPORIZA");
        choose(base, c.base);
        choose(mode, "Conteo Libre");
        apply();
        EXPECT_EQ((*this)[hertz].text, QString::fromUtf8(c.free));
        choose(mode, "Conteo Limitado");
        accept();
        EXPECT_EQ(cells({1}), QString::fromUtf8(c.limited));
        EXPECT_TRUE(prompts.asked.isEmpty()) << prompts.asked.join(u'|').toStdString();
    }
}

TEST_F(TimerDialog, TakesNoFrequencyThatMayBeMeantOtherwise) {
    open("TEMPORIZA");
    choose(mode, "Conteo Limitado");
    for (const char *typed : {"40 kHz", "40.000", "62,5", "rápido"}) {
        type(hertz, typed);
        prompts.reply(Prompts::Answer::Ok);
        EXPECT_FALSE(accept()) << typed;
    }
    expectSettings(sistema, {{{1, 48}, {}}});
}

TEST_F(TimerDialog, TellsThatWidthsNoLongerFitTheirPeriod) {
    open("TEMPORIZA");
    const auto set = [this](const char *frequency, const char *channel) {
        goTo("T2 Canal 0");
        choose(mode, "Conteo Limitado");
        type(hertz, frequency);
        choose("Combodlg_6", channel);
        apply();
        return prompts.asked.size();
    };
    EXPECT_EQ(set("1000", "Captura Flanco"), 0);
    EXPECT_EQ(set("2000", "PWM Directo"), 0);
    EXPECT_EQ(set("2000", "PWM Inverso"), 0);
    prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(set("10000", "PWM Inverso"), 1);
    EXPECT_EQ(prompts.asked.value(0),
              u"El Período del Temporizador 2 Tiene Ahora 800 Cuentas, y Tenía 4000. "
              "Ajuste a Ellas los Valores que el Programa Escribe en sus Canales");
}

TEST_F(TimerDialog, TheSamplerSetsTheFastGroupButNeverStopsIt) {
    open("TEMPORIZA");
    EXPECT_EQ((*this)["Combodlg_0"].text, u"Muestreador");
    type("Textdlg_0", "500");
    choose(mode, "Muestreador"); // with no frequency
    accept();
    expectSettings(sistema, {{cell::scanFrequency, u"500"_s}, {{1, 47}, u"SYS"_s}, {{1, 48}, {}}});
}

TEST_F(TimerDialog, TellsWhichGroupTheNewPaceSlows) {
    open("TEMPORIZA");
    type("Textdlg_0", "200");
    prompts.reply(Prompts::Answer::Ok);
    accept();
    EXPECT_EQ(prompts.asked.join(u'|').section(u':', 0, 0),
              u"El Grupo Normal Trabaja Ahora a 66 Hertz, no a 100");
}

TEST_F(TimerDialog, TheSamplerCanBeChosenAgain) {
    for (const auto &[sampler, pace] :
         {std::pair(u"1 SOBREFLUJO TIM"_s, u"SYS"_s), {u"4 TIM1=VARIABLE=>TIMVARH_"_s, u"1"_s}}) {
        sistema.set(cell::sampler, sampler);
        open("TEMPORIZA");
        choose("Combodlg_0", "Conteo Limitado");
        type("Textdlg_0", "500");
        prompts.reply(Prompts::Answer::Ok);
        accept();
        EXPECT_TRUE(prompts.asked.last().contains(u"NO PUEDE TENER OTRA FRECUENCIA"));

        open("TEMPORIZA");
        choose("Combodlg_0", "Muestreador");
        accept();
        EXPECT_EQ(sistema[timerCell(timer::frequency, 1)], pace);
    }
}

TEST_F(TimerDialog, TheSamplerStaysWhereItsOverflowCannotRunFree) {
    sistema.set(cell::sampler, u"1 SOBREFLUJO TIM"_s);
    for (const char *pace : {"Conteo Libre", "Conteo Limitado"}) {
        open("TEMPORIZA");
        choose("Combodlg_0", pace);
        type("Textdlg_0", "1");
        prompts.reply(Prompts::Answer::Ok);
        accept();
        EXPECT_EQ(prompts.asked.join(u'|'),
                  u"El Temporizador 1 Da el Paso del Grupo Rápido: Queda como Muestreador");
        EXPECT_EQ(sistema[timerCell(timer::frequency, 1)], u"SYS");
        prompts.asked.clear();
    }

    sistema.set(timerCell(timer::frequency, 1), u"1"_s);
    sistema.set(timerCell(timer::frequency, 2), u"SYS"_s);
    open("TEMPORIZA");
    choose(mode, "Conteo Libre");
    prompts.reply(Prompts::Answer::Ok);
    accept();
    EXPECT_EQ(sistema[timerCell(timer::frequency, 1)], u"SYS") << "the other has to pace";
    EXPECT_EQ(sistema[timerCell(timer::frequency, 2)], u"1");
}

TEST_F(TimerDialog, EachChannelModeHasItsCellsAndComesBack) {
    const char *stored[] = {"|||",   "2||2|1", "2||3|1", "2||0|", "2||1|",
                            "2||2|", "2||3|",  "1|1||",  "1|2||", "1|3||"};
    open("TEMPORIZA");
    for (int first = 0, second = 9; first <= 9; ++first, --second) {
        set("Combodlg_6", first);
        set("Combodlg_7", second);
        apply();
        EXPECT_EQ(cells({20, 18, 19, 16}), QString::fromLatin1(stored[first]));
        EXPECT_EQ(cells({31, 29, 30, 27}), QString::fromLatin1(stored[second]));
        EXPECT_EQ((*this)["Combodlg_6"].number, first);
        EXPECT_EQ((*this)["Combodlg_7"].number, second);
    }
    EXPECT_EQ((*this)["Textdlg_15"].text, u"TIM2_CANAL1");
    type("Textdlg_15", "Ancho");
    prompts.reply(Prompts::Answer::Ok);
    accept();
    EXPECT_TRUE(prompts.asked.last().contains(u"MODULO DESACTIVADO (TEMPORIZADOR 2"));
    EXPECT_EQ(cells({22, 23}), u"AnchoH|AnchoL");
}

TEST_F(TimerDialog, LeavesWhatItCannotShow) {
    const Settings odd{
        {{0, 48}, u"3"_s}, {{1, 48}, u"1"_s}, {{20, 48}, u"2"_s}, {{19, 48}, u"7"_s}};
    for (const auto &[place, text] : odd)
        sistema.set(place, text);
    open("TEMPORIZA");
    EXPECT_EQ((*this)[base].number, -1);
    EXPECT_EQ((*this)["Combodlg_6"].number, -1);
    accept();
    expectSettings(sistema, odd);
}

TEST_F(TimerDialog, HasPagesForWhatTheChipHas) {
    sistema.set(cell::busFrequency, {});
    sistema.Parametros(1, {});
    open("TEMPORIZA");
    EXPECT_EQ(tabs().join(u','), u"Timer 1,T1 Canal 0,Timer 2,T2 Canal 0,T2 Canal 1");
    EXPECT_EQ((*this)[base].items.value(1), u"2457600");
    EXPECT_TRUE(has("Modo de Operación del Canal 1   =  PTD7"));

    sistema.Parametros(2, {});
    open("TEMPORIZA");
    EXPECT_EQ(tabs().join(u','), u"Timer 1,T1 Canal 0");
    accept();
    expectSettings(sistema, {{{17, 47}, u"0"_s}, {{17, 48}, {}}});
}

} // namespace
