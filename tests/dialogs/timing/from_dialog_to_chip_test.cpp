#include "chip/parts/probe.h"
#include "libraries/chip_program.h"
#include "model/program/segments.h"
#include "platform/numbers.h"
#include "support/dialog_driver.h"

// With the library's defaults, the few choices that a device needs make one that works.

namespace {

class FromDialogToChip : public testing::Test, public DialogDriver {
protected:
    static inline const QString normal = u"Grupo de 100 Hertz (Normal)"_s;

    FromDialogToChip() {
        program.variable(u"NIVEL"_s);
        sistema = program.sistema;
    }
    void pick(const char *field, const QString &item) {
        prompts.reply(QStringList{item});
        press(field);
    }
    TestChip chipWith(const QList<TestBlock> &blocks) {
        program.sistema = sistema;
        program.add(segment::normalTasks, blocks);
        return program.chip();
    }

    ChipProgram program;
};

TEST_F(FromDialogToChip, APulseHasThePeriodThatItsCaptionTells) {
    open("SALIDAS");
    choose("Combodlg_1", "PORTB0_B0");
    type("Nombre de la Salida Digital", "LUZ");
    accept();
    open("TIEMPOREAL");
    choose("Combodlg_2", "3.333 Hertz...    0.300 Seg...    Div =  3");
    choose("Combodlg_0", "3 Pulsos Desde Cada 1 SEG.");
    apply();
    type("Nombre del Pulso 2  ( 1.200 Seg. )", "lento");
    accept();

    TestChip chip = chipWith({copyBit(u"[LENTO]"_s, u"LUZ"_s)});
    const gp32::Probe light(chip.pin("B0"));
    chip.run(4s);
    EXPECT_NEAR(1 / light.frequency(), 1.2, 0.001);
}

TEST_F(FromDialogToChip, ATimerModulatesItsPin) {
    open("TEMPORIZA");
    choose("Modo de Operación del Temporizador 2", "Conteo Limitado");
    type("Textdlg_1", "600");
    choose("Modo de Operación del Canal 1   =  PTD7", "PWM Directo");
    apply();
    EXPECT_EQ((*this)["Textdlg_29"].text, u"4096");
    accept();

    TestChip chip =
        chipWith({{u"MKKFNNNN_"_s, {u"KE 4"_s, u"FS [TIM2_CANAL1H]"_s}, 8, u"hO___"_s},
                  {u"MKKFNNNN_"_s, {u"KE 0"_s, u"FS [TIM2_CANAL1L]"_s}, 8, u"hO___"_s}});
    chip.run(200ms);
    const gp32::Probe lamp(chip.pin("D7"));
    chip.run(50ms);
    EXPECT_NEAR(lamp.frequency(), 600, 0.1);
    EXPECT_NEAR(lamp.duty(), 0.25, 0.001);
}

/// The timer that paces the fast group runs free, or with that group's frequency.
TEST_F(FromDialogToChip, APulseHasTheFrequencyThatItsChannelShows) {
    for (const bool runsFree : {true, false}) {
        sistema.set(cell::sampler,
                    runsFree ? u"4 TIM1=VARIABLE=>TIMVARH_"_s : u"1 SOBREFLUJO TIM"_s);
        open("TEMPORIZA");
        prompts.asked.clear();
        prompts.reply(Prompts::Answer::Ok); // the second time, to its new period
        choose("Modo de Operación del Canal 0   =  PTD4", "PWM Directo");
        apply();
        const QString shown = (*this)["Checkdlg_0"].noteText.section(u'(', 1).section(u' ', 1, 1);
        accept();
        EXPECT_EQ(prompts.asked.join(u' ').contains(u"Sale a %1 Hertz"_s.arg(shown)), runsFree);

        program.programa = {};
        TestChip chip =
            chipWith({{u"MKKFNNNN_"_s, {u"KE 1"_s, u"FS [TIM1_CANAL0H]"_s}, 8, u"hO___"_s},
                      {u"MKKFNNNN_"_s, {u"KE 0"_s, u"FS [TIM1_CANAL0L]"_s}, 8, u"hO___"_s}});
        chip.run(200ms);
        const gp32::Probe lamp(chip.pin("D4"));
        chip.run(1s);
        EXPECT_NEAR(lamp.frequency(), number(shown), 0.01);
        EXPECT_EQ(number(shown) < 100, runsFree);
    }
}

/// The dialog shows that a period has 4096 counts, so these are what a knob at its end writes.
TEST_F(FromDialogToChip, APulseMayFillItsPeriod) {
    sistema.Interfaz(1, row::ramVariables, u"2: ANCHO"_s);
    for (const bool isInverse : {false, true})
        for (const bool setsFlag : {false, true}) {
            SCOPED_TRACE(testing::Message() << isInverse << setsFlag);
            open("TEMPORIZA");
            choose("Modo de Operación del Temporizador 2", "Conteo Limitado");
            type("Textdlg_1", "600");
            choose("Modo de Operación del Canal 1   =  PTD7",
                   isInverse ? "PWM Inverso" : "PWM Directo");
            accept();
            program.programa = {};
            QList<TestBlock> blocks{
                {u"MVWWNNNN_"_s, {u"WE ANCHO"_s, u"WS [TIM2_CANAL1H]"_s}, 8, u"hO___"_s}};
            if (setsFlag)
                blocks += TestBlock{
                    u"STBBNNNN_"_s, {u"BH [VERDADERO]"_s, u"BQ [TIM2_MAXIMO1]"_s}, 8, u"_L___"_s};
            TestChip chip = chipWith(blocks);
            chip.run(100ms);
            for (const int width : {4096, 1024, 60000, 0}) {
                chip.write(u"DAT01_"_s, {width >> 8, width & 0xFF});
                chip.run(50ms);
                const gp32::Probe lamp(chip.pin("D7"));
                chip.run(100ms);
                const double duty = setsFlag ? 1 : std::min(width, 4096) / 4096.0;
                EXPECT_NEAR(lamp.duty(), isInverse ? 1 - duty : duty, 0.001) << width;
            }
        }
}

/// As the help tells. What hangs on the pin may dose something, so it must not begin by itself.
TEST_F(FromDialogToChip, EachRequestGivesOneExactPulse) {
    open("TEMPORIZA");
    choose("Modo de Operación del Temporizador 2", "Conteo Limitado");
    type("Textdlg_1", "100");
    choose("Modo de Operación del Canal 1   =  PTD7", "PWM Directo");
    accept();
    sistema.set(cell::timer2OverflowInterrupt, u"DISPARO"_s);
    sistema.set(routineName(0), u"DISPARO"_s);
    sistema.Interfaz(1, row::ramVariables, u"1: MARCAS"_s);
    sistema.Interfaz(0, row::flags, u"MARCAS"_s);
    sistema.Interfaz(1, row::flags, u"PIDE"_s);
    const auto clear = [](const QString &flag) {
        return TestBlock{u"RSBBNNNN_"_s, {u"BH [VERDADERO]"_s, u"BQ "_s + flag}, 8, u"_L___"_s};
    };
    program.add(segment::initialization, {clear(u"[TIM2_CONMUTA1]"_s)});
    program.add(segment::routines, {copyBit(u"PIDE"_s, u"[TIM2_CONMUTA1]"_s), clear(u"PIDE"_s)});
    TestChip chip =
        chipWith({{u"MKKFNNNN_"_s, {u"KE 4"_s, u"FS [TIM2_CANAL1H]"_s}, 8, u"hO___"_s},
                  {u"MKKFNNNN_"_s, {u"KE 0"_s, u"FS [TIM2_CANAL1L]"_s}, 8, u"hO___"_s}});
    const gp32::Probe valve(chip.pin("D7"));
    chip.run(300ms);
    EXPECT_EQ(valve.rises(), 0);
    for (int requests = 1; requests <= 2; ++requests) {
        chip.write(u"DAT01_"_s, {0xFF});
        chip.run(100ms);
        ASSERT_EQ(valve.pulses().size(), requests);
        EXPECT_NEAR(valve.pulses().back(), 1024 / 2457600., 1e-6);
    }
}

TEST_F(FromDialogToChip, AVoltageReachesItsVariable) {
    open("ANALOGO");
    pick("Velocidad de Barrido del ADC", normal);
    pick("Variable de Destino de la Conversión ADC   ==>  PTB3", u"NIVEL"_s);
    apply();
    EXPECT_EQ((*this)["Textvaldlg_3"].number, 1);
    EXPECT_EQ((*this)["Textdlg_11"].text, u"255") << "what a full reading is presented as";
    accept();

    TestChip chip = chipWith({});
    for (const int volts : {1, 4}) {
        chip.pin("B3").setVolts(volts);
        chip.run(200ms);
        EXPECT_EQ(chip.byte(u"DAT00_"_s), 51 * volts);
    }
}

TEST_F(FromDialogToChip, AWordHoldsAVoltageAsItIs) {
    sistema.Interfaz(1, row::ramVariables, u"2: TOTAL"_s);
    open("ANALOGO");
    pick("Velocidad de Barrido del ADC", normal);
    pick("Variable de Destino de la Conversión ADC   ==>  PTB3", u"TOTAL"_s);
    accept();

    TestChip chip = chipWith({});
    chip.pin("B3").setVolts(4);
    chip.run(200ms);
    EXPECT_EQ(chip.word(u"DAT01_"_s), 204);
}

TEST_F(FromDialogToChip, AnArrayKeepsWhatIsWrittenIntoIt) {
    open("ALMACENA");
    pick("Velocidad de Barrido", normal);
    choose("Modo de Operación", "1 Flash en S. Operativo");
    prompts.reply(u"memoria"_s);
    press("Agregar Arreglo a la Memoria Flash");
    type("Textdlg_3", "AB");
    accept();

    TestChip chip =
        chipWith({{u"MKKFNNNN_"_s, {u"KE 90"_s, u"FS NIVEL"_s}, 8, u"hO___"_s},
                  {u"WRFKMNNN_"_s, {u"FI NIVEL"_s, u"KE 1"_s, u"MQ MEMORIA"_s}, 8, u"hO___"_s}});
    EXPECT_EQ(chip.bytes(u"DATME00_"_s, 2), "AB");
    chip.run(500ms);
    chip.powerOff();
    chip.powerOn();
    EXPECT_EQ(chip.bytes(u"DATME00_"_s, 2), "ZB");
}

} // namespace
