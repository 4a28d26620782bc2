#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "model/program/rows.h"
#include "tasks/sequences.h"

#include <QHash>

namespace {

QString nameOfState(const Sistema61 &sistema, int sheet) {
    const int sequence = segment::sequenceOf(sheet);
    return sequence < 0 ? QString()
                        : sistema.Interface(sheet - segment::firstState(sequence), sequence);
}

/// Reads the sheets that run, one after the other.
class StateEnds {
public:
    explicit StateEnds(const BuildContext &context)
        : m_sistema(context.sistema), m_programa(context.programa) {
        for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
            if (const QStringList flags = stateFlagsOf(m_sistema, sequence); !flags.isEmpty())
                m_endFlags[flags.last()] = countingSequence(m_sistema, sequence);
    }

    /// The flag of a state's end is 1 from the change of state to the end of that turn. Answers a
    /// block that asks for it earlier.
    std::optional<BuildRemark> read(int sheet, Runners runners) {
        const int sequence = segment::sequenceOf(sheet);
        const int own = sequence < 0 ? none : countingSequence(m_sistema, sequence);
        const bool isTask = isScanTask(sheet);
        bool mayHaveChanged = false, isAtEnd = false, knowsState = false;
        for (const int row : blocksIn(m_programa, sheet)) {
            isAtEnd &= levelOf(m_programa, row) != level::first;
            for (int operand = 0; operand < Programa61::operandCount; ++operand) {
                const QString &name = m_programa.Main(Programa61::OperandValue + operand, row);
                isAtEnd |= own != none && m_endFlags.value(name, none) == own;
                knowsState |= name.startsWith(m_stateRegister);
                if (OperandUse::of(m_programa, row, operand).writes)
                    m_givers[name] += own == none ? anyState : nameOfState(m_sistema, sheet);
            }
            if (isAtEnd && !mayHaveChanged)
                return BuildRemark{
                    u"Este Dispositivo Nunca Ve el Final de %1: su Bandera Solo Vale 1 en los que "
                    "Están Debajo de un Cambio de Estado, en la Misma Planilla"_s.arg(
                        nameOfState(m_sistema, sheet)),
                    row};
            const QString operation = left(m_programa.Main(Programa61::Instruction, row), 2);
            if (isAtEnd && operation == u"RS")
                m_farewells.append({own, nameOfState(m_sistema, sheet),
                                    m_programa.Main(Programa61::OperandValue + 1, row)});
            // What is called may change the state, too.
            mayHaveChanged |= QStringView(u"CE CC LL ME SE PE").contains(operation);
            if (operation == u"CE" && !knowsState && (isTask || runners >= interruptBit(1)))
                m_changes += row;
        }
        return {};
    }

    /// A change that leaves on what only the end of a state would switch off.
    std::optional<BuildRemark> findInterrupted() const {
        for (const int row : m_changes) {
            const int changed =
                countingSequence(m_sistema, sequenceNamedIn(m_sistema, m_programa, row));
            const QString next = targetStateIn(m_programa, row);
            for (const auto &[sequence, state, output] : m_farewells) {
                const QStringList givers = m_givers.value(output);
                if (sequence == changed && state != next && !next.startsWith(u'[')
                    && !givers.contains(next) && !givers.contains(anyState))
                    return BuildRemark{
                        u"Si Este Cambio Interrumpe a %1, %2 Queda Activo: el Estado no Llega a su "
                        "Final, Donde lo Desactiva. Desactívelo También en %3"_s.arg(state, output,
                                                                                     next),
                        row};
            }
        }
        return {};
    }

private:
    struct Farewell {
        int sequence;
        QString state, output;
    };
    static constexpr int none = -1;
    static inline const QString anyState = u"*"_s; ///< a task gives the value, or a routine

    const Sistema61 &m_sistema;
    const Programa61 &m_programa;
    const QString m_stateRegister = u'[' + m_sistema[cell::stateRegisterPrefix] + u'_';
    QHash<QString, int> m_endFlags;       ///< "[FINAL_MOTOR]", with its sequence
    QList<Farewell> m_farewells;          ///< "RSBB [FINAL_MOTOR], BOMBA"
    QList<int> m_changes;                 ///< of state, that no state orders
    QHash<QString, QStringList> m_givers; ///< the states that give an output its value
};

} // namespace

std::optional<BuildRemark> findMissedStateEnd(const BuildContext &context) {
    const ProgramFlow flow = flowOf(context.sistema, context.programa, context.prepared.aliases);
    StateEnds ends(context);
    for (int sheet = 0; sheet < segment::count; ++sheet)
        if (const Runners runners = flow[std::size_t(sheet)])
            if (const std::optional<BuildRemark> missed = ends.read(sheet, runners))
                return missed;
    return ends.findInterrupted();
}
