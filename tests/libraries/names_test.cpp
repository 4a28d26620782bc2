#include "ahc08/output.h"
#include "build/resources/scan_groups.h"
#include "build/templates/alias_builder.h"
#include "build/templates/conditioning.h"
#include "libraries/chip_program.h"
#include "platform/codepage.h"

#include <QRegularExpression>
#include <QSet>

#include <gtest/gtest.h>

// The operand menus offer names that they put together from cells of the configuration. Each must
// have a real operand, and the program must define what that refers to.

namespace {

/// Cells whose text is a name, in a pair of brackets.
struct Names {
    int row, first, last;
    QList<int> except = {};
};

QStringList namesIn(const Sistema61 &sistema, const QList<Names> &rows) {
    QStringList names;
    for (const Names &list : rows)
        for (int cell = list.first; cell <= list.last; ++cell)
            if (!list.except.contains(cell))
                names += u'[' + sistema.Interfaz(cell, list.row) + u']';
    return names;
}

QSet<QString> labelsOf(const QString &assembly) {
    const std::string source = toCodePage(assembly).toStdString();
    const ahc08::Program program = ahc08::assemble(source);
    EXPECT_TRUE(program.problems.empty()) << ahc08::problemReport(program);
    QSet<QString> labels;
    for (const auto &[name, known] : program.names.all())
        if (known.value.defined)
            labels += QString::fromLatin1(name.data(), qsizetype(name.size()));
    return labels;
}

/// The names that have no operand, or one that refers to something that is not there.
QStringList unresolved(const AliasTable &aliases, const QStringList &names,
                       const QSet<QString> &labels) {
    static const QRegularExpression label(u"[A-Z][A-Z0-9]*_"_s);
    QStringList missing;
    for (const QString &name : names) {
        const QString real = Aliastoreal(aliases, name).text;
        if (real == name || name == u"[]")
            missing += name;
        for (const auto &match : label.globalMatch(real))
            if (!labels.contains(match.captured()))
                missing += name + u" = "_s + real;
    }
    return missing;
}

/// Everything that the library serves is in use.
void useEverything(ChipProgram &program) {
    constexpr int pins = 33;
    for (const int groupRow : scanGroups) {
        program.set(group::inputPorts, groupRow, u"A,B,C,D,E,"_s);
        program.set(group::outputPorts, groupRow, u"A,B,C,D,E,"_s);
    }
    for (int pin = 0; pin < pins; ++pin)
        for (int names = row::inputLevels; names <= row::outputs; ++names)
            program.set(pin, names, u"PIN%1_%2"_s.arg(pin).arg(names));
    program.set({{{group::frequency, row::slowGroup}, u"10"_s},
                 {{group::sequences, row::fastGroup}, u"MOTOR"_s},
                 {{timer::frequency, row::timers}, u"100"_s},
                 {{timer::frequency, row::timers + 1}, u"1"_s},
                 {{timer::timeBase, row::timers}, u"512"_s},
                 {cell::lowVoltageFlag, u"CAIDA"_s}});
    for (int clock = 4; clock <= 7; ++clock) {
        program.set(10 + clock, row::system, u"RELOJ%1"_s.arg(clock));
        program.set(10 + clock, row::system + 1, u"2"_s);
    }
    program.sistema.Interface(0, 0, u"QUIETO"_s);
}

} // namespace

TEST(Names, OfTheMenusHaveAnOperandInTheProgram) {
    ChipProgram program;
    useEverything(program);
    ASSERT_EQ(program.build(), u"Compilacion Exitosa");
    const Sistema61 &sistema = program.sistema;
    const auto text = [&](int cell, int row) { return sistema.Interfaz(cell, row); };

    QStringList names = namesIn(sistema, {{row::system, 10, 25},
                                          {row::system + 1, 10, 11},
                                          {row::system + 1, 18, 25},
                                          {row::system, 1, 1},
                                          {row::hardware, 10, 10},
                                          {row::hardware + 1, 10, 10},
                                          {row::hardware, 28, 28},
                                          {row::hardware + 1, 28, 28},
                                          {row::timers, 2, 15, {6, 10}},
                                          {row::timers, 22, 26},
                                          {row::timers + 1, 2, 15, {6, 10}},
                                          {row::timers + 1, 22, 26}});
    names += {u"[IRQ_CTRL]"_s,   u"[TMB_CTRL]"_s,      u"[CTRL_KEYB]"_s,     u"[REG_KEYB]"_s,
              u"[ TBM_FLAG ]"_s, u"[ TBM_ACKN ]"_s,    u"[ARRAN_FRIO]"_s,    u"[BAJO_VOLT]"_s,
              u"[CAE_VOLTA]"_s,  u"[ RESET_FLAGS ]"_s, u"[_ACUMULA_BOOL_]"_s};
    for (const QString &suffix : {u"0"_s, u"1"_s, u"2"_s, u"3"_s})
        names += u'[' + text(7, row::system) + suffix + u']';
    for (const QString &suffix : {u"A"_s, u"B"_s})
        names += u'[' + text(6, row::system) + suffix + u']';
    for (const QString &suffix : {u"0"_s, u"1"_s})
        names += u'[' + text(8, row::system) + suffix + u']';
    for (int clock = 2; clock <= 7; ++clock)
        names += u'[' + text(3, row::system + 1) + u'_' + text(10 + clock, row::system) + u']';
    for (const int prefix : {4, 9})
        names += u'[' + text(prefix, row::system) + u"_MOTOR]"_s;
    names += u'[' + text(9, row::system + 1) + u"_MOTOR]"_s;
    for (const int timerRow : {row::timers, row::timers + 1})
        for (const int event : {13, 24})
            names += {u'[' + text(event, timerRow) + u"_ENAB]"_s,
                      u'[' + text(event, timerRow) + u"_CTRL]"_s};
    for (const QChar port : u"ABCDE"_s) {
        names += {u"[PORT_"_s + port + u']', u"[DDR_"_s + port + u']',
                  u'[' + text(29, row::system + 1) + u'_' + port + u']'};
        if (port != u'B' && port != u'E')
            names += u"[PUEP_"_s + port + u']';
        for (const Cell prefix : {cell::inputPrefix, cell::risingPrefix, cell::fallingPrefix})
            for (const QString &scan : {u"_R_"_s, u"_N_"_s, u"_L_"_s})
                names += u'[' + sistema[prefix] + scan + port + u']';
    }
    for (int pin = 0; pin < 33; ++pin) {
        for (const int inputs : {row::inputLevels, row::inputRises, row::inputFalls})
            for (const QString &ending : {u""_s, u"_R"_s, u"_N"_s, u"_L"_s})
                names += text(pin, inputs) + ending;
        names += text(pin, row::outputs);
    }
    // A program has only the registers that it refers to.
    const AliasTable &aliases = program.bench.workbench.prepared.aliases;
    for (const QString &name : std::as_const(names))
        if (const QString real = Aliastoreal(aliases, name).text; real.endsWith(u'_'))
            program.programa.Rutinas += u"\r\n\t\tDC.W\t"_s + real.section(u',', -1);
    EXPECT_EQ(program.build(), u"Compilacion Exitosa");
    EXPECT_THAT(unresolved(aliases, names, labelsOf(program.compiler.code())), testing::IsEmpty());
}

/// These come with names already, while their service is still to come.
TEST(Names, OfOtherPeripheralsHaveAnOperand) {
    ChipProgram program;
    program.build();
    QSet<QString> labels = labelsOf(program.compiler.code());
    for (const QString &ofService :
         {u"CNDATRX_"_s, u"RXCNT_"_s, u"RXBUF_"_s, u"TXCNT_"_s, u"TXBUF_"_s, u"SCIFLG_"_s,
          u"SPRXF_"_s, u"SPTXF_"_s, u"SPCNT_"_s, u"SPWDG_"_s, u"PUNTOS_"_s})
        labels += ofService;

    program.set({{{group::serialPort, row::fastGroup}, u"3"_s},
                 {cell::serialParityFlag, u"PARIDAD"_s},
                 {{group::communication, row::fastGroup}, u"S,"_s},
                 {{group::display, row::fastGroup}, u"1"_s}});
    for (int point = 25; point <= 28; ++point)
        for (const int points : {row::display, row::display + 1})
            program.set(point, points, u"PUNTO%1%2"_s.arg(point).arg(points));
    conditionConfiguration(program.bench.workbench.build);
    Armanombres(program.bench.workbench.build);
    const QStringList names = namesIn(program.sistema, {{row::serialPort, 5, 8, {6}},
                                                        {row::serialPort, 20, 25},
                                                        {row::synchronousPort, 0, 12, {1, 4}},
                                                        {row::synchronousPort, 15, 16},
                                                        {row::synchronousPort, 22, 23},
                                                        {row::display, 25, 28},
                                                        {row::display + 1, 25, 28}});
    EXPECT_THAT(unresolved(program.bench.workbench.prepared.aliases, names, labels),
                testing::IsEmpty());
}
