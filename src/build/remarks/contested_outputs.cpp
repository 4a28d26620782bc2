#include "build/codegen/clock_readers.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/causes.h"
#include "build/remarks/finders.h"
#include "build/remarks/sequence_course.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "tasks/sequences.h"

#include <algorithm>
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

/// Gives an output its value in every turn of a task, or in those in which a state runs.
struct Giver {
    ProgramSurvey::Block block;
    int task;
    Causes causes;
    bool isState = false;
};

class Contests {
public:
    explicit Contests(const ProgramSurvey &survey) : m_survey(survey), m_tasks(survey) {
        for (const Port &port : portsOf(survey.sistema))
            for (const PortPin &pin : port.pins)
                m_ports[survey.sistema.Interfaz(pin.number, row::outputs)] = pin.port;
        m_ports.remove({});
        for (const BuildRemark &remark : findLostOutput(survey))
            m_told += remark.row;
    }

    QList<BuildRemark> find() {
        QList<BuildRemark> remarks;
        for (const TaskBlock &block : m_tasks.blocks)
            for (const QString &output : block.outputs)
                if ((m_ports.contains(output) || m_survey.isPulseWidth(output))
                    && !m_told.contains(block.block.row))
                    if (const QString advice = adviceOn(block, output); !advice.isEmpty())
                        remarks += BuildRemark{advice, block.block.row};
        return remarks;
    }

private:
    /// Empty: nobody contests what the block gives the output.
    QString adviceOn(const TaskBlock &block, const QString &output) {
        const QString chipStarts = u'[' + m_survey.sistema[cell::coldStartFlag] + u']';
        if (block.conditions.contains(chipStarts))
            return {};
        for (const Giver &giver : giversOf(output))
            if (!contradict(giver, block, output))
                continue;
            else if (takeTurns(giver, block, output))
                return adviceOnTasks(block, output);
            else if (interrupt(giver, block))
                return u"Una Tarea y una Interrupción le Dan a %1 Valores Distintos: Cambia sin "
                       "Parar, o Uno de los Dos se Pierde. Déle su Valor en una Sola de Ellas, con "
                       "Todas sus Condiciones"_s.arg(output);
        return {};
    }

    /// Their tasks do, and a faster group brings the output to its pin in between. Those of the
    /// fast group all run in each of its turns.
    bool takeTurns(const Giver &giver, const TaskBlock &block, const QString &output) const {
        const int task = taskOf(m_survey, block.block.row), group = segment::groupOfTask(task);
        return group > 0 && giver.task != task && segment::groupOfTask(giver.task) == group
               && m_writing.value(output, byRoutine) < scanGroups[group];
    }

    /// One works in an interrupt, which comes between any turns of the other's task. Who goes by
    /// nothing there may end a pulse, and who comes by a signal has caught a moment.
    bool interrupt(const Giver &giver, const TaskBlock &block) const {
        const Runners giving = runnersOf(giver.block), other = runnersOf(block.block);
        return someAreInterrupts(giving) != someAreInterrupts(other)
               && (!someAreInterrupts(giving) || callsInSecond(m_survey.sistema, giving) > 0)
               && giver.causes.haveRoots() && causesOf(block).haveRoots();
    }

    Runners runnersOf(const ProgramSurvey::Block &block) const {
        return m_survey.flow[std::size_t(segmentOfRow(m_survey.programa, block.row))];
    }

    QString adviceOnTasks(const TaskBlock &block, const QString &output) const {
        const QString port = m_ports.value(output),
                      advice =
                          u"Otra Tarea del Mismo Grupo le Da a %1 Siempre su Propio Valor. Como "
                          "las Tareas se Turnan, %1 Cambia sin Parar entre los Dos: Pase Este "
                          "Dispositivo al Final de Esa Tarea"_s.arg(output);
        const int group = segment::groupOfTask(taskOf(m_survey, block.block.row));
        return port.isEmpty() ? advice
                              : advice
                                    + u", o Deje las Salidas del Puerto %1 Solo en el Grupo %2, en "
                                      "la Página Estructura"_s.arg(port, groupNames[group]);
    }

    const std::vector<Giver> &giversOf(const QString &output) {
        if (const auto known = m_givers.constFind(output); known != m_givers.cend())
            return *known;
        const Programa61 &programa = m_survey.programa;
        std::vector<Giver> &givers = m_givers[output];
        const QList<const TaskBlock *> writers = m_tasks.writers.value(output);
        for (const TaskBlock *block : writers) {
            const auto isOtherwise = [&](const TaskBlock *other) {
                return areAlternatives(programa, *block, *other);
            };
            if (isAlwaysEnabled(programa, block->block) && !m_told.contains(block->block.row)
                && (block->branches.isEmpty() || std::ranges::any_of(writers, isOtherwise))) {
                givers.push_back(
                    {block->block, taskOf(m_survey, block->block.row), causesOf(*block)});
            }
        }
        for (const auto &sheet : m_survey.sheets)
            if (sheet.sequence >= 0 && runsAlways(sheet))
                for (Nesting nesting; const auto &block : sheet.blocks) {
                    nesting.goOn(programa, block.row);
                    if (m_survey.writes(block, output) && nesting.branches.isEmpty()
                        && isAlwaysEnabled(programa, block))
                        givers.push_back(
                            {block, taskOf(m_survey, block.row), causesOf(sheet), true});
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

    /// What decides how long the state lasts.
    Causes causesOf(const ProgramSurvey::Sheet &state) const {
        const auto changes = [&](const TaskBlock &block) {
            const int row = block.block.row;
            const int sequence = sequenceNamedIn(m_survey.sistema, m_survey.programa, row);
            return !targetStateIn(m_survey.programa, row).isEmpty()
                   && countingSequence(m_survey.sistema, sequence)
                          == countingSequence(m_survey.sistema, state.sequence);
        };
        Causes causes(m_tasks);
        for (const auto &block : state.blocks)
            causes.addLimit(block);
        for (const auto &sheet : m_survey.sheets)
            if (areOfOneSequence(m_survey, sheet, state))
                for (const auto &block : sheet.blocks)
                    for (const QString &operand : block.operands)
                        if (!m_survey.writes(block, operand))
                            causes.add(QStringList{operand});
        for (const TaskBlock &block : m_tasks.blocks)
            if (changes(block))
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
        if (giver.isState && (value != u"0" || block.branches.size() != 1))
            return false;
        const Causes causes = causesOf(block);
        const auto doesTheSameBelow = [&](const TaskBlock *other) {
            const int row = other->block.row;
            return row > giver.block.row && taskOf(m_survey, row) == giver.task && !value.isEmpty()
                   && value == valueFrom(programa, other->block, output)
                   && causesOf(*other).includeRootsOf(causes);
        };
        return !giver.causes.include(output) && !giver.causes.includeRootsOf(causes)
               && std::ranges::none_of(m_tasks.writers.value(output), doesTheSameBelow);
    }

    const ProgramSurvey &m_survey;
    const Tasks m_tasks;
    QHash<QString, QString> m_ports; ///< by the outputs of their pins
    const QMap<QString, int> m_writing = writingGroups(m_survey.sistema);
    QSet<int> m_told;                            ///< blocks whose output is always lost
    QHash<QString, std::vector<Giver>> m_givers; ///< by the output
};

} // namespace

QList<BuildRemark> findContestedOutput(const ProgramSurvey &survey) {
    return Contests(survey).find();
}
