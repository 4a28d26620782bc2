#include "build/codegen/clock_readers.h"

#include "build/codegen/program_flow.h"
#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/timer_plan.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/tareaveloz.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// The registers whose bits are set for one turn.
constexpr QStringView clocks = u"CLOCK_", ticks = u"PTICKS_";

/// The scan group that runs the time base; -1: none does.
int timeBaseGroup(const Sistema61 &sistema) {
    for (int group = 0; group < scanGroupCount; ++group)
        if (!sistema.Interfaz(group::timing, scanGroups[group]).isEmpty())
            return group;
    return -1;
}

/// How many turns of the time base there are in a turn of a slower group.
double turnsIn(const Sistema61 &sistema, int base, int group) {
    double turns = 1;
    for (; group > base; --group)
        turns *= number(sistema.Interfaz(group::divider, scanGroups[group]));
    return turns;
}

/// The same from tick to tick of a clock. Each one counts the one before.
double periodOfClock(const Sistema61 &sistema, int clock) {
    double period = 1;
    for (int slower = 0; slower < clock - 1; ++slower)
        period *= std::max(1.0, number(sistema.Interfaz(cell::secondClockPeriod.cell + slower,
                                                        cell::secondClockPeriod.row)));
    return period;
}

/// The same of a bit that is set for one turn: that of a clock, or the tick of a pulse, each of
/// which takes twice as long as the one before. 0: it is no such bit.
double periodOf(const Sistema61 &sistema, const QString &bit) {
    const int place = wholeNumber(left(bit, 1));
    if (bit.endsWith(ticks)) {
        const int clockOfPulses = wholeNumber(ofAllGroups(sistema, group::timing));
        return clockOfPulses > 0 ? periodOfClock(sistema, clockOfPulses) * (2 << place) : 0;
    }
    return bit.endsWith(clocks) ? periodOfClock(sistema, place) : 0;
}

struct Readers {
    Runners ofClocks = 0, ofTicks = 0;
    int hurriedTimer = 0; ///< the first one whose clock is faster than its task
};

/// Adds what a block reads.
void readBlock(BuildContext &context, int row, Runners runners, Readers &readers) {
    Programa61 &programa = context.programa;
    for (int i = 0; i < Programa61::operandCount; ++i) {
        const int column = Programa61::OperandValue + i;
        const QString operand =
            Aliastoreal(context.prepared.aliases, programa.Main(column, row), programa, column, row)
                .text;
        if (operand.endsWith(ticks))
            readers.ofTicks |= runners;
        if (!operand.endsWith(clocks))
            continue;
        readers.ofClocks |= runners;
        const bool isTimer = programa.Main(Programa61::OperandType + i, row).endsWith(u"KT");
        if (isTimer && readers.hurriedTimer == 0 && isTooFastFor(runners, context.sistema, operand))
            readers.hurriedTimer = row;
    }
}

Readers readersInBlocks(BuildContext &context) {
    const ProgramFlow flow = flowOf(context.sistema, context.programa, context.prepared.aliases);
    Readers readers;
    for (int segment = 0; segment < segment::count; ++segment)
        if (const Runners runners = flow[std::size_t(segment)])
            for (const int row : blocksIn(context.programa, segment))
                readBlock(context, row, runners, readers);
    return readers;
}

/// Any group may call the user's own assembly, and any interrupt that has a routine of his.
Runners callersOfAssembly(const Sistema61 &sistema) {
    Runners callers = groupsIn(sistema);
    for (int vector = vectors::first; vector <= vectors::last; ++vector)
        if (const QString &routine = sistema.Interfaz(vector, row::interruptVectors);
            !routine.isEmpty() && !routine.startsWith(u"__"))
            callers |= interruptBit(vector);
    return callers;
}

bool isReadInAssembly(const Programa61 &programa, QStringView label, const QStringList &names) {
    const QString text = programa.Rutinas + programa.Devices;
    return text.contains(label) || std::ranges::any_of(names, [&text](const QString &name) {
               return !name.isEmpty() && text.contains(u'[' + name + u']');
           });
}

QStringList clockNames(const Sistema61 &sistema) {
    constexpr int count = 7;
    QStringList names{sistema[cell::clockRegister]};
    for (int clock = 0; clock < count; ++clock)
        names += sistema.Interfaz(cell::firstClock.cell + clock, cell::firstClock.row);
    return names;
}

QStringList tickNames(const Sistema61 &sistema) {
    constexpr int count = 8;
    QStringList names{sistema[cell::tickRegister]};
    for (int tick = 0; tick < count; ++tick)
        names += sistema[inPairs(cell::ticks, tick)];
    return names;
}

bool isReadBySlowTasks(const BuildContext &context, const QString &flag) {
    const Programa61 &programa = context.programa;
    const ProgramFlow flow = flowOf(context.sistema, programa, context.prepared.aliases);
    for (int segment = 0; segment < segment::count; ++segment) {
        if (!(flow[std::size_t(segment)] & groupBit(scanGroupCount - 1)))
            continue;
        for (const int row : blocksIn(programa, segment))
            for (int i = 0; i < Programa61::operandCount; ++i)
                if (Aliastoreal(context.prepared.aliases,
                                programa.Main(Programa61::OperandValue + i, row))
                        .text
                    == flag)
                    return true;
    }
    return false;
}

} // namespace

bool isTooFastFor(Runners runners, const Sistema61 &sistema, const QString &bit) {
    const int base = timeBaseGroup(sistema);
    const double period = periodOf(sistema, bit);
    if (base < 0 || period == 0)
        return false;
    for (int group = base + 1; group < scanGroupCount; ++group)
        if (runners & groupBit(group) && period < turnsIn(sistema, base, group))
            return true;
    const double calls = callsInSecond(sistema, runners);
    return calls > 0 && isSlower(period * calls, turnsInSecond(sistema, scanGroups[base]));
}

double callsInSecond(const Sistema61 &sistema, Runners runners) {
    double fewest = 0;
    for (int slot = 0; slot < Tareaveloz::slotCount; ++slot)
        if (const double calls = callsOfSlot(sistema, slot);
            runners & interruptBit(Tareaveloz::vectors[std::size_t(slot)]) && calls > 0)
            fewest = fewest > 0 ? std::min(fewest, calls) : calls;
    return fewest;
}

void markStartReaders(BuildContext &context) {
    const QString flag = u"6,FLAG0_"_s;
    const bool isRead =
        isReadBySlowTasks(context, flag)
        || (isRunning(context.sistema, row::slowGroup)
            && isReadInAssembly(context.programa, flag, {context.sistema[cell::coldStartFlag]}));
    context.prepared.figures.insert(u"slowStart"_s, decimal(int(isRead)));
}

std::optional<CompileFailure> markClockReaders(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    const int base = timeBaseGroup(sistema);
    Readers readers;
    if (base >= 0) {
        readers = readersInBlocks(context);
        if (isReadInAssembly(context.programa, clocks, clockNames(sistema)))
            readers.ofClocks |= callersOfAssembly(sistema);
        if (isReadInAssembly(context.programa, ticks, tickNames(sistema)))
            readers.ofTicks |= callersOfAssembly(sistema);
    }
    const Runners others = base < 0 ? 0 : ~groupBit(base);
    const bool sharesTicks = (readers.ofTicks & others) != 0;
    const bool shares = sharesTicks || (readers.ofClocks & others) != 0;
    sistema.set(cell::clockReaders, decimal(shares ? int(readers.ofClocks | readers.ofTicks) : 0));
    sistema.set(cell::sharesTicks, decimal(int(sharesTicks)));
    if (readers.hurriedTimer > 0)
        return CompileFailure{u"EL RELOJ DE ESTE TEMPORIZADOR ES MAS RAPIDO QUE SU TAREA. "
                              "ELIJA UNO MAS LENTO"_s,
                              readers.hurriedTimer};
    return {};
}
