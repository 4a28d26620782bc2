#include "build/codegen/call_checks.h"

#include "build/codegen/nesting.h"
#include "build/codegen/operand_checks.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "model/program/rows.h"
#include "platform/text.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>

namespace {

/// The block runs whenever its line does.
bool hasNoCondition(const Programa61 &programa, int row) {
    const QString instruction = programa.Main(Programa61::Instruction, row);
    const bool hasEnabler =
        programa.Main(Programa61::OperandType, row) == u"0BH" || instruction.startsWith(u"LL");
    return !hasEnabler
           || (mid(instruction, 3, 1) == u"B"
               && programa.Main(Programa61::OperandValue, row) == u"[VERDADERO]");
}

/// What blocks use for a moment is theirs alone: an interrupt leaves it as it was.
bool isKeptByInterrupts(const QString &variable) {
    static const QRegularExpression temporary(u"^(CNTTM|REG|ACUM)._$"_s);
    return variable.contains(temporary);
}

/// The states that selectors are sure to find, since a block before them has just ordered that
/// change: a state may run the next one in the same turn.
class OrderedStates {
public:
    explicit OrderedStates(const BuildContext &context) : m_context(context) {
        for (int sheet = 0; sheet < segment::count; ++sheet) {
            m_orders.clear();
            Nesting nesting;
            for (const int row : blocksIn(context.programa, sheet)) {
                nesting.goOn(context.programa, row);
                visit(row, QList{wholeSheet} + nesting.branches);
            }
        }
    }

    /// The selector finds another state than the one that the call leads to.
    bool exclude(const SegmentCall &call) const {
        const int sequence = segment::sequenceOf(call.to);
        const QString ordered = m_found.value(call.row);
        return sequence >= 0 && !ordered.isEmpty()
               && ordered
                      != m_context.sistema.Interface(call.to - segment::firstState(sequence),
                                                     sequence);
    }

private:
    using Orders = QHash<QString, QString>; ///< the state by its sequence
    static constexpr int wholeSheet = 0;    ///< beside the branches in it

    void visit(int row, const QList<int> &branches) {
        const Programa61 &programa = m_context.programa;
        const QString instruction = programa.Main(Programa61::Instruction, row);
        const bool hasEnabler = QStringView(u"BC").contains(mid(instruction, 3, 1));
        const int operand = Programa61::OperandValue + hasEnabler;
        const QString sequence = programa.Main(operand, row);
        if (instruction.startsWith(u"CE") || instruction.startsWith(u"CC"))
            order(row, branches.last(), sequence, programa.Main(operand + 1, row));
        else if (instruction.startsWith(u"SE"))
            for (const int branch : branches)
                if (const Orders &orders = m_orders[branch]; orders.contains(sequence))
                    m_found[row] = orders[sequence];
    }
    /// What was ordered before counts no more, even if this one happens only now and then.
    void order(int row, int branch, const QString &sequence, const QString &state) {
        for (Orders &orders : m_orders)
            orders.remove(sequence);
        if (levelOf(m_context.programa, row) == level::first
            && hasNoCondition(m_context.programa, row)
            && thingNamed(m_context.prepared, state).thing == Thing::State)
            m_orders[branch][sequence] = state;
    }

    const BuildContext &m_context;
    QHash<int, Orders> m_orders; ///< by the branch that they stand in
    QHash<int, QString> m_found; ///< by the row of the selector
};

/// What surrounds the blocks on their sheets.
class Surroundings {
public:
    explicit Surroundings(const BuildContext &context) : m_context(context) {
        for (int sheet = 0; sheet < segment::count; ++sheet) {
            Nesting nesting;
            for (const int row : blocksIn(context.programa, sheet)) {
                nesting.goOn(context.programa, row);
                visit(row, nesting);
            }
        }
    }

    /// The variables that count the turns of the loops around a block.
    QStringList countersAround(int row) const { return m_around.value(row); }
    /// Blocks of the sheets, or their loops alone, change the variable, and none brings back what
    /// an earlier one with the same operands has kept of it.
    bool change(const Segments &sheets, const QString &variable, bool onlyLoops = false) const {
        bool isChanged = false;
        for (int sheet = 0; sheet < segment::count; ++sheet) {
            QList<QStringList> kept;
            if (sheets[std::size_t(sheet)])
                for (const int row : blocksIn(m_context.programa, sheet)) {
                    const QStringList operands = sortedOperands(row);
                    if (!changesVariable(m_context, row, variable))
                        kept += operands;
                    else if (kept.contains(operands))
                        return false;
                    else
                        isChanged |= !onlyLoops || beginsLoop(m_context.programa, row);
                }
        }
        return isChanged;
    }
    /// A loop of a task whose counter another one of an interrupt would leave at zero.
    std::optional<CompileFailure> findInterrupted(const ProgramFlow &flow) const {
        Segments ofInterrupts;
        for (std::size_t sheet = 0; sheet < segment::count; ++sheet)
            ofInterrupts[sheet] = someAreInterrupts(flow[sheet]);
        for (const int row : m_loops) {
            const QString variable = counterOf(row);
            if (someAreGroups(flow[std::size_t(segmentOfRow(m_context.programa, row))])
                && !isKeptByInterrupts(Aliastoreal(m_context.prepared.aliases, variable).text)
                && change(ofInterrupts, variable, true))
                return CompileFailure{
                    u"%1 CUENTA ESTE BLOQUE DE REPETICION Y OTRO QUE UNA INTERRUPCION EJECUTA "
                    "MIENTRAS TANTO. DELE OTRA VARIABLE A UNO DE LOS DOS"_s.arg(variable),
                    row};
        }
        return {};
    }
    /// The block runs whenever its sheet does.
    bool isCertain(int row) const { return m_certain.contains(row); }

private:
    QString counterOf(int row) const {
        return m_context.programa.Main(Programa61::OperandValue + 1, row);
    }
    QStringList sortedOperands(int row) const {
        QStringList operands;
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            operands += m_context.programa.Main(Programa61::OperandValue + operand, row);
        operands.sort();
        return operands;
    }

    void visit(int row, const Nesting &nesting) {
        if (beginsLoop(m_context.programa, row))
            m_loops += row;
        for (const Nesting::Loop &loop : nesting.loops)
            m_around[row] += counterOf(loop.row);
        if (nesting.loops.isEmpty() && nesting.branches.isEmpty()
            && levelOf(m_context.programa, row) == level::first
            && hasNoCondition(m_context.programa, row))
            m_certain += row;
    }

    const BuildContext &m_context;
    QList<int> m_loops; ///< the blocks that begin them
    QHash<int, QStringList> m_around;
    QSet<int> m_certain;
};

/// Calls among the sheets.
class CallChecker {
public:
    CallChecker(const BuildContext &context, const QList<SegmentCall> &calls)
        : m_surroundings(context), m_states(context) {
        for (const SegmentCall &call : calls) {
            if (m_states.exclude(call))
                continue;
            m_called[std::size_t(call.from)].set(std::size_t(call.to));
            if (segment::sequenceOf(call.to) < 0 && m_surroundings.isCertain(call.row))
                m_surelyCalled[std::size_t(call.from)].set(std::size_t(call.to));
        }
    }

    const Surroundings &surroundings() const { return m_surroundings; }

    QString check(const SegmentCall &call) const {
        if (m_states.exclude(call))
            return {};
        const Segments called = Segments().set(std::size_t(call.to));
        const Segments reached = reachedFrom(called, m_called);
        const auto from = std::size_t(call.from);
        if (segment::sequenceOf(call.to) >= 0 && reached[from])
            return u"ESTE SELECTOR ESTA EN UN ESTADO QUE EL MISMO EJECUTA, Y NO TERMINARIA NUNCA. "
                   "PONGALO EN UNA TAREA"_s;
        // A routine may call itself while something holds.
        if (m_surroundings.isCertain(call.row) && reachedFrom(called, m_surelyCalled)[from])
            return u"ESTA RUTINA SE LLAMA A SI MISMA, Y NO TERMINARIA NUNCA. PARA REPETIR "
                   "DISPOSITIVOS USE UN BLOQUE DE REPETICION"_s;
        for (const QString &variable : m_surroundings.countersAround(call.row))
            if (m_surroundings.change(reached, variable))
                return counterIsChanged.toString().arg(u"LO QUE ESTE DISPOSITIVO LLAMA"_s,
                                                       variable);
        return {};
    }

private:
    const Surroundings m_surroundings;
    const OrderedStates m_states;
    CalledSegments m_called, m_surelyCalled;
};

} // namespace

std::optional<CompileFailure> checkCallsOfBlocks(const BuildContext &context) {
    const QList<SegmentCall> calls =
        callsOf(context.sistema, context.programa, context.prepared.aliases);
    const ProgramFlow flow = flowOf(context.sistema, context.programa, context.prepared.aliases);
    const CallChecker checker(context, calls);
    for (const SegmentCall &call : calls)
        if (flow[std::size_t(call.from)] != 0)
            if (const QString refusal = checker.check(call); !refusal.isEmpty())
                return CompileFailure{refusal, call.row};
    return checker.surroundings().findInterrupted(flow);
}
