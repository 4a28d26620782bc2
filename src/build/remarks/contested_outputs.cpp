#include "build/codegen/clock_readers.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/causes.h"
#include "build/remarks/finders.h"
#include "build/remarks/sequence_course.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "build/resources/state_machines.h"
#include "model/configuration/chip_timers.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <algorithm>
#include <array>
#include <vector>

namespace {

/// The task that alone comes to a block, in its own sheet or by a call; -1: there is none.
int taskOf(const ProgramSurvey &survey, int row) {
    const int segment = segmentOfRow(survey.programa, row);
    if (isScanTask(segment))
        return segment;
    QSet<int> callers;
    for (const SegmentCall &call : survey.calls)
        if (call.to == segment)
            callers += call.from;
    return callers.size() == 1 ? *callers.cbegin() : -1;
}

/// What a block leaves in the output, where that can be told: "1", "0", or another operand.
QString valueFrom(const Programa61 &programa, const ProgramSurvey::Block &block,
                  const QString &output) {
    if (isLatch(block))
        return (block.operation == u"ST") != isNegated(programa, block.row, 1) ? u"1"_s : u"0"_s;
    const bool copies = QStringView(u"MB MK MV").contains(block.operation);
    return copies ? block.operands.value(block.operands.indexOf(output) - 1) : QString();
}

/// No order decides whether the line works.
bool isAlwaysEnabled(const Programa61 &programa, const ProgramSurvey::Block &block) {
    for (int row = lineStart(programa, block.row, segmentOfRow(programa, block.row));
         row <= block.row; ++row)
        if (mayBeDisabled(programa, row))
            return false;
    return block.operation != u"QT";
}

/// One stands in a conditional block, and the other in its alternative.
bool areAlternatives(const Programa61 &programa, const TaskBlock &one, const TaskBlock &other) {
    if (one.branches.size() != 1 || other.branches.size() != 1 || one.branches == other.branches)
        return false;
    const auto endOf = [&](const TaskBlock &block) {
        const int row = block.branches.first();
        return opensBlock(programa, row) ? endOfBlock(programa, row, segmentOfRow(programa, row))
                                         : -block.block.row;
    };
    return endOf(one) == endOf(other);
}

/// One works while a bit is on, and the other while it is off: together they always do.
bool haveOppositeOrders(const TaskBlock &one, const TaskBlock &other) {
    const auto hasOnlyItsOrder = [](const TaskBlock &block) {
        return isLatch(block.block) && block.branches == QList{block.block.row}
               && !isWire(block.states.first().bit);
    };
    return hasOnlyItsOrder(one) && hasOnlyItsOrder(other)
           && one.states.first() == other.states.first().opposite();
}

/// Gives an output its value in every turn of a task, or in those in which a state runs.
struct Giver {
    ProgramSurvey::Block block;
    int start; ///< the row where its conditional block begins, or its own
    int task;
    Causes causes;
    int sequence = -1; ///< whose state it is
};

class Contests {
public:
    explicit Contests(const ProgramSurvey &survey) : m_survey(survey), m_tasks(survey) {
        for (const Port &port : portsOf(survey.sistema))
            for (const PortPin &pin : port.pins)
                m_outputs += survey.sistema.Interfaz(pin.number, row::outputs);
        m_outputs.remove({});
        for (const BuildRemark &remark : findLostOutput(survey))
            m_told += remark.row;
    }

    QList<BuildRemark> find() {
        QList<BuildRemark> remarks;
        for (const TaskBlock &block : m_tasks.blocks)
            for (const QString &output : block.outputs)
                if ((m_outputs.contains(output) || m_survey.isPulseWidth(output))
                    && !m_told.contains(block.block.row))
                    if (const QString advice = adviceOn(block, output); !advice.isEmpty())
                        remarks += BuildRemark{advice, block.block.row};
        return remarks;
    }

private:
    /// Empty: nobody contests what the block gives the output.
    QString adviceOn(const TaskBlock &block, const QString &output) {
        if (block.conditions.contains(m_survey.chipStarts))
            return {};
        for (const Giver &giver : giversOf(output))
            if (!contradict(giver, block, output))
                continue;
            else if (takesAway(giver, block, output))
                return u"Otro Dispositivo le Da a %1 Siempre su Propio Valor, Después de Este o "
                       "Más a Menudo: lo de Este se Pierde, o %1 Cambia sin Parar entre los Dos. "
                       "Pase Este Dispositivo al Final de la Tarea del Otro"_s.arg(output);
            else if (interrupt(giver, block, output))
                return u"Una Tarea y una Interrupción le Dan a %1 Valores Distintos: Cambia sin "
                       "Parar, o Uno de los Dos se Pierde. Déle su Valor en una Sola de Ellas, con "
                       "Todas sus Condiciones"_s.arg(output);
        return {};
    }

    /// In one group the lower block has the last word, or that of the later task. But tasks take
    /// turns, except those of the fast group, so a pin that a faster one writes goes on and off
    /// between them. What a slower group gives lasts until the next turn of the faster one, and
    /// only the fast group brings it to a pin before that.
    bool takesAway(const Giver &giver, const TaskBlock &block, const QString &output) const {
        const int row = block.block.row, task = taskOf(m_survey, row);
        const int group = segment::groupOfTask(task), giving = segment::groupOfTask(giver.task);
        if (group < 0 || giving < 0)
            return false;
        const int writer = m_writing.value(output, byRoutine);
        if (giving != group)
            return giving < group || writer <= row::fastGroup;
        const bool takeTurns = giver.task != task && group > 0 && writer < scanGroups[group];
        const bool isPreset = isLatch(block.block) && block.branches.isEmpty();
        return takeTurns
               || (!isPreset && placeOf(row) < placeOf(giver.start)
                   && !isReadBetween(placeOf(row), placeOf(giver.block.row), output));
    }

    /// In the order of a turn. A state or a routine works where it is called.
    std::pair<int, int> placeOf(int row) const {
        const int task = taskOf(m_survey, row), segment = segmentOfRow(m_survey.programa, row);
        for (const SegmentCall &call : m_survey.calls)
            if (segment != task && call.to == segment && call.from == task)
                return {task, call.row};
        return {task, row};
    }

    bool isReadBetween(std::pair<int, int> first, std::pair<int, int> last,
                       const QString &output) const {
        return m_survey.hasBlock([&](const ProgramSurvey::Block &block) {
            return m_survey.reads(block, output) && placeOf(block.row) > first
                   && placeOf(block.row) <= last;
        });
    }

    /// One works in an interrupt, which comes between any turns of the other's task, unless a task
    /// pauses its timer or knows what it did. Who goes by nothing there may end a pulse, unless the
    /// pin IRQ calls him, and who comes by a signal has caught a moment.
    bool interrupt(const Giver &giver, const TaskBlock &block, const QString &output) const {
        const Runners giving = runnersOf(giver.block), other = runnersOf(block.block);
        if (someAreInterrupts(giving) == someAreInterrupts(other) || pausesTimer()
            || (someAreInterrupts(other) && tells(other, output)))
            return false;
        if (giver.causes.haveRoots() && causesOf(block).haveRoots())
            return !someAreInterrupts(giving) || callsInSecond(m_survey.sistema, giving) > 0;
        return other == interruptBit(cell::externalInterrupt.cell) && isForgotten(giver);
    }

    /// Beside the output, an interrupt leaves something that others look at, or another state; or
    /// somebody looks at the pin IRQ.
    bool tells(Runners runners, const QString &output) const {
        const Runners interrupts = runners - runners % interruptBit(1);
        QStringList left, seen; // "2,F" is a flag of the byte F
        for (const ProgramSurvey::Sheet &sheet : m_survey.sheets)
            for (const ProgramSurvey::Block &block : sheet.blocks) {
                const bool isTheirs = sheet.runners & interrupts;
                if (isTheirs && !targetStateIn(m_survey.programa, block.row).isEmpty())
                    return true;
                for (const QString &name : block.operands) {
                    if (name.startsWith(u"[[Q]]")) // high, or low
                        return true;
                    if (name == output || isWire(name))
                        continue;
                    if (isTheirs && m_survey.writes(block, name))
                        left += m_survey.real(name);
                    if ((sheet.runners & ~interrupts) && m_survey.reads(block, name))
                        seen += m_survey.real(name);
                }
            }
        return std::ranges::any_of(left, [&seen](const QString &one) {
            return std::ranges::any_of(seen, [&one](const QString &other) {
                return one == other || one.section(u',', 1) == other
                       || other.section(u',', 1) == one;
            });
        });
    }

    bool pausesTimer() const {
        constexpr int pauseBit = 8;
        return std::ranges::any_of(std::array{1, 2}, [this](int timer) {
            const QString &name = m_survey.sistema[timerCell(pauseBit, timer)];
            return m_tasks.writers.contains(u'[' + name + u']');
        });
    }

    /// A signal switches the output off, as an emergency stop does. The giver lasts, so it switches
    /// the output on again at once.
    bool isForgotten(const Giver &giver) const {
        const Programa61 &programa = m_survey.programa;
        const int giving = segmentOfRow(programa, giver.block.row);
        const auto isBrief = [this](const QString &name) { return m_tasks.edges.contains(name); };
        const auto endsState = [&](const ProgramSurvey::Block &each) {
            return segmentOfRow(programa, each.row) == giving
                   && !targetStateIn(programa, each.row).isEmpty()
                   && isAlwaysEnabled(programa, each);
        };
        return std::ranges::none_of(giver.block.operands, isBrief)
               && !(giver.sequence >= 0 && m_survey.hasBlock(endsState));
    }

    Runners runnersOf(const ProgramSurvey::Block &block) const {
        return m_survey.flow[std::size_t(segmentOfRow(m_survey.programa, block.row))];
    }

    const std::vector<Giver> &giversOf(const QString &output) {
        if (const auto known = m_givers.constFind(output); known != m_givers.cend())
            return *known;
        const Programa61 &programa = m_survey.programa;
        std::vector<Giver> &givers = m_givers[output];
        const QList<const TaskBlock *> writers = m_tasks.writers.value(output);
        for (const TaskBlock *block : writers) {
            const int row = block->block.row;
            const bool isEnabled = isAlwaysEnabled(programa, block->block);
            const auto other = std::ranges::find_if(writers, [&](const TaskBlock *each) {
                return isEnabled ? areAlternatives(programa, *block, *each)
                                 : haveOppositeOrders(*block, *each);
            });
            if (m_told.contains(row))
                continue;
            if (isEnabled && block->branches.isEmpty())
                givers.push_back({block->block, row, taskOf(m_survey, row), causesOf(*block)});
            else if (other != writers.end())
                givers.push_back({block->block,
                                  std::min(block->branches.first(), (*other)->branches.first()),
                                  taskOf(m_survey, row), causesOf(*block)});
        }
        for (const auto &sheet : m_survey.sheets)
            if (sheet.sequence >= 0 && runsAlways(sheet))
                for (Nesting nesting; const auto &block : sheet.blocks) {
                    nesting.goOn(programa, block.row);
                    if (m_survey.writes(block, output) && nesting.branches.isEmpty()
                        && isAlwaysEnabled(programa, block))
                        givers.push_back({block, block.row, taskOf(m_survey, block.row),
                                          causesOf(sheet), sheet.sequence});
                }
        return givers;
    }

    /// No condition stands around the block that runs the state.
    bool runsAlways(const ProgramSurvey::Sheet &state) const {
        return std::ranges::any_of(m_survey.calls, [&](const SegmentCall &call) {
            const TaskBlock *calling = m_tasks.blockIn(call.row);
            return call.to == state.segment && calling && calling->branches.isEmpty();
        });
    }

    Causes causesOf(const TaskBlock &block) const {
        Causes causes(m_tasks);
        causes.addInputs(block);
        return causes;
    }

    /// What decides how long the state lasts, be it in a sequence that watches over its own, and
    /// what only states leave: who goes by that works when they say so.
    Causes causesOf(const ProgramSurvey::Sheet &state) const {
        const int own = countingSequence(m_survey.sistema, state.sequence);
        const auto changes = [&](const ProgramSurvey::Block &block) {
            return changesSequence(m_survey, block, own);
        };
        QSet<int> deciding{own};
        for (const auto &sheet : m_survey.sheets)
            if (sheet.sequence >= 0 && std::ranges::any_of(sheet.blocks, changes))
                deciding += countingSequence(m_survey.sistema, sheet.sequence);
        Causes causes(m_tasks);
        for (const auto &block : state.blocks)
            causes.addLimit(block);
        for (const auto &sheet : m_survey.sheets)
            if (sheet.sequence >= 0
                && deciding.contains(countingSequence(m_survey.sistema, sheet.sequence)))
                for (const auto &block : sheet.blocks)
                    for (const QString &operand : block.operands)
                        if (!m_survey.writes(block, operand) || !m_tasks.writers.contains(operand))
                            causes.add(QStringList{operand});
        for (const TaskBlock &block : m_tasks.blocks)
            if (changes(block.block))
                causes.addInputs(block);
        return causes;
    }

    /// The output goes from one value to the other. Who knows all that the other block works by
    /// gives way to it, and so does who goes on from what he finds. Beside a state, a block may be
    /// there for the time when the machine rests, unless it only switches off.
    bool contradict(const Giver &giver, const TaskBlock &block, const QString &output) const {
        const Programa61 &programa = m_survey.programa;
        const QString value = valueFrom(programa, block.block, output);
        if (!value.isEmpty() && value == valueFrom(programa, giver.block, output))
            return false;
        if (giver.sequence >= 0
            && (value != u"0"
                || (block.branches.size() != 1 && !someAreInterrupts(runnersOf(block.block)))))
            return false;
        const Causes causes = causesOf(block);
        if (giver.sequence >= 0 && knowsState(causes, giver.sequence))
            return false;
        const auto doesTheSameBelow = [&](const TaskBlock *other) {
            const int row = other->block.row;
            return placeOf(row) > placeOf(giver.block.row) && taskOf(m_survey, row) == giver.task
                   && !value.isEmpty() && value == valueFrom(programa, other->block, output)
                   && causesOf(*other).includeRootsOf(causes);
        };
        return !giver.causes.include(output) && !giver.causes.includeRootsOf(causes)
               && std::ranges::none_of(m_tasks.writers.value(output), doesTheSameBelow);
    }

    /// Who goes by the state of the sequence works when that says so.
    bool knowsState(const Causes &causes, int sequence) const {
        const Sistema61 &sistema = m_survey.sistema;
        return std::ranges::any_of(stateFlagsOf(sistema, sequence)
                                       + QStringList{stateRegisterOf(sistema, sequence)},
                                   [&](const QString &name) { return causes.include(name); });
    }

    const ProgramSurvey &m_survey;
    const Tasks m_tasks;
    QSet<QString> m_outputs;
    const QMap<QString, int> m_writing = writingGroups(m_survey.sistema);
    QSet<int> m_told;                            ///< blocks whose output is always lost
    QHash<QString, std::vector<Giver>> m_givers; ///< by the output
};

} // namespace

QList<BuildRemark> findContestedOutput(const ProgramSurvey &survey) {
    return Contests(survey).find();
}
