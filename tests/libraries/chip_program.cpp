#include "libraries/chip_program.h"

#include "build/resources/chip_defaults.h"
#include "platform/numbers.h"

#include <QFile>

namespace {
const QString unpaced = u"0 SIN MUESTREADOR"_s;
}

ChipProgram::ChipProgram() {
    const QString folder = bench.folder.filePath(u"Zvs/"_s);
    QDir().mkpath(folder);
    for (const QString &library : {u"ZVP32SYS.Zvl"_s, u"Zelvatronic.Zvm"_s})
        EXPECT_TRUE(QFile::copy(QStringLiteral(ZVD_LIBRARIES "/") + library, folder + library));
    EXPECT_TRUE(bench.workbench.libraries.loadChip(u"ZVP32SYS"_s));
    EXPECT_TRUE(bench.workbench.libraries.loadRoutines());

    sistema = {};
    set({{{group::frequency, row::fastGroup}, u"1000"_s},
         {cell::sampler, unpaced},
         {cell::onlineProgramming, u"0 SIN PROGRAMACION EN LINEA"_s},
         {{group::frequency, row::normalGroup}, u"100"_s},
         {{group::timing, row::normalGroup}, u"2 PULSOS DESDE CADA 1/10 SEG."_s}});
    Leepordefecto(bench.workbench.build);
}

void ChipProgram::set(const Settings &settings) {
    for (const auto &[cell, text] : settings)
        sistema.set(cell, text);
}

QString ChipProgram::variable(const QString &name, int bytes) {
    set(m_variables++, row::ramVariables, QString::number(bytes) + u": "_s + name);
    return name;
}

QString ChipProgram::build() {
    programa.marks.Compilable = true;
    return compiler.compile().text;
}

Simulator ChipProgram::start() {
    EXPECT_EQ(build(), u"Compilacion Exitosa");
    Simulator simulator = Simulator::withProgram(compiler.code());
    constexpr int locked = 0x40; // the PLL has its frequency
    simulator.write(u"PBWC_"_s, {locked});
    constexpr int afterReset = 0x20; // the PLL runs, the timers are stopped
    for (const QString &control : {u"PCTL_"_s, u"T1SC_"_s, u"T2SC_"_s})
        simulator.write(control, {afterReset});
    return simulator;
}

Simulator ChipProgram::run() {
    Simulator simulator = start();
    simulator.runTo(u"LAZO_"_s);
    return simulator;
}

TestChip ChipProgram::chip() {
    if (sistema[cell::sampler] == unpaced)
        sistema.set(cell::sampler, u"4 TIM1=VARIABLE=>TIMVARH_"_s);
    EXPECT_EQ(build(), u"Compilacion Exitosa");
    TestChip chip = TestChip::withProgram(compiler.code());
    chip.setCrystal(number(sistema[cell::crystal]));
    return chip;
}

void interrupt(Simulator &simulator, int vector) {
    constexpr int masked = 8, frame = 5;
    simulator.sp -= frame;
    simulator.write(simulator.sp + 1, {simulator.flags, simulator.a, simulator.x, simulator.pc >> 8,
                                       simulator.pc & 0xFF});
    simulator.flags |= masked;
    simulator.pc = simulator.word(vector);
}

TestBlock increment(const QString &variable) {
    return {u"ADFKFNNN_"_s, {u"FE "_s + variable, u"KE 1"_s, u"FS "_s + variable}, 8, u"hP___"_s};
}

TestBlock countWhile(const QString &bit, const QString &variable) {
    return {u"ADBFKFNN_"_s,
            {u"BH "_s + bit, u"FE "_s + variable, u"KE 1"_s, u"FS "_s + variable},
            8,
            u"HP___"_s};
}

TestBlock copyBit(const QString &from, const QString &to) {
    return {u"MBBBNNNN_"_s, {u"BE "_s + from, u"BS "_s + to}, 8, u"hE___"_s};
}

QList<TestBlock> appendStep(const QString &variable, int step) {
    TestBlock add = increment(variable);
    add.operands[1] = u"KE "_s + QString::number(step);
    return {{u"MLKFNNNN_"_s, {u"KE 2"_s, u"FS "_s + variable}, 8, u"hO___"_s}, add};
}

TestBlock runSequence(const QString &sequence) {
    return {u"SEMANNNN_"_s, {u"ME ["_s + sequence + u']', u"AQ SEL ESTADO"_s}, 8, u"_____"_s};
}

TestBlock changeStateIf(const QString &bit, const QString &sequence, const QString &state) {
    return {u"CEBMMNNN_"_s,
            {u"BH "_s + bit, u"ME ["_s + sequence + u']', u"MQ "_s + state},
            8,
            u"HO___"_s};
}

TestBlock call(const QString &routine) {
    return {u"LLBMNNNN_"_s, {u"BE [VERDADERO]"_s, u"MQ "_s + routine}, 8, u"_L___"_s};
}
