#include "build/resources/state_exits.h"

#include "build/resources/ports.h"
#include "build/resources/state_machines.h"
#include "model/configuration/name_marks.h"
#include "model/program/comments.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/segments.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "platform/text.h"

#include <algorithm>
#include <utility>

namespace {

bool isCalled(int segment) {
    return segment::isRoutine(segment) || segment::moduleOf(segment) >= 0;
}

bool isPin(const Sistema61 &sistema, const QString &output) {
    for (int pin = 0; pin < Port::mostPins; ++pin)
        if (!output.isEmpty() && sistema.Interfaz(pin, row::outputs) == output)
            return true;
    return false;
}

/// Follows a bit through the blocks of a state, up to a change of the state's own sequence.
class WayOut {
public:
    /// `endsOff`: a bit that is on until the time is over.
    WayOut(const Sistema61 &sistema, const Programa61 &programa, int sequence, bool mayWait,
           const QString &endsOff)
        : m_sistema(sistema), m_programa(programa), m_mayWait(mayWait), m_endsOff(endsOff) {
        const int own = countingSequence(sistema, sequence);
        for (int part = 0; part < segment::sequenceCount; ++part)
            if (countingSequence(sistema, part) == own)
                m_ownNames += u'[' + sistema[sequenceNameCell(part)] + u']';
    }

    /// By one of the bits, behind this row. Those that follow from them join them.
    bool isOpenedBy(QStringList &bits, int row) const {
        QList<int> entered;
        return isOpenedBy(bits, row + 1, segmentOfRow(m_programa, row), entered);
    }

    /// A change that stands in the same routine leads to a state that calls it, too.
    bool comesBack(int routine, const QList<int> &calls) const {
        int row = m_programa.Mapa(Programa61::FirstRow, routine);
        for (; isInSegment(m_programa, row, routine); ++row) {
            if (!changesOwnState(row))
                continue;
            const QString next = value(row, type(row, 0) == u"0BH" ? 2 : 1);
            for (const int call : calls)
                if (next.startsWith(u'[') || next == stateOf(call))
                    return true;
        }
        return false;
    }

private:
    QString stateOf(int row) const {
        const int segment = segmentOfRow(m_programa, row), sequence = segment::sequenceOf(segment);
        return sequence < 0
                   ? QString()
                   : m_sistema.Interface(segment - segment::firstState(sequence), sequence);
    }
    QString type(int row, int operand) const {
        return m_programa.Main(Programa61::OperandType + operand, row);
    }
    QString value(int row, int operand) const {
        return m_programa.Main(Programa61::OperandValue + operand, row);
    }

    /// By one of the bits, in this row or below; those that follow from them join them. `entered`
    /// are the routines on the way.
    bool isOpenedBy(QStringList &bits, int row, int segment, QList<int> &entered) const {
        for (; isInSegment(m_programa, row, segment); ++row) {
            if (areSwitchedOff(m_programa, row, row))
                continue;
            if (reads(row, bits, u'C') && opensChange(row, false))
                return true;
            if (reads(row, bits, u'B')) {
                if (changesOwnState(row) || opensChange(row, true) || callsChange(row))
                    return true;
                addResults(bits, row);
                if (m_mayWait && structureOf(m_programa, row) == Structure::Condition)
                    for (int inner = row + 1; inner < endOfBlock(m_programa, row, segment); ++inner)
                        addResults(bits, inner);
                bits += lastBitName; // its result, or what it was enabled by
                continue;
            }
            bits.removeAll(lastBitName); // the wire ends here
            if (bits.isEmpty())
                return false;
            const int routine = m_mayWait ? segmentCalledBy(m_sistema, m_programa, row) : -1;
            if (routine >= 0 && !entered.contains(routine)) {
                entered += routine;
                const int first = m_programa.Mapa(Programa61::FirstRow, routine);
                QStringList flags = bits; // a routine only watches what a pin switches
                flags.removeIf([this](const QString &bit) { return isPin(m_sistema, bit); });
                if (isOpenedBy(flags, first, routine, entered))
                    return true;
            }
            if (!m_mayWait && opensBlock(m_programa, row))
                row = endOfBlock(m_programa, row, segment);
        }
        return false;
    }

    void addResults(QStringList &bits, int row) const {
        const bool sets = m_programa.Main(Programa61::Instruction, row).startsWith(u"ST");
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (type(row, operand).endsWith(sets ? u"BQ" : u"BS"))
                bits += value(row, operand);
    }

    /// One of the bits lets the block work, or takes part in its result: when it is on, "B", or
    /// off, "C".
    bool reads(int row, const QStringList &bits, QChar how) const {
        constexpr int operation = 2;
        const QString code = m_programa.Main(Programa61::Instruction, row);
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString letter = mid(code, operation + operand + 1, 1);
            const bool isOwn =
                value(row, operand) == m_endsOff && (letter == u"B" || letter == u"C");
            if ((letter == how || isOwn) && !type(row, operand).endsWith(u'S')
                && !type(row, operand).endsWith(u'Q') && bits.contains(value(row, operand))
                && (m_mayWait || type(row, operand) == u"0BH" || code.startsWith(u"JP")))
                return true;
        }
        return false;
    }

    bool changesOwnState(int row) const {
        const QString code = m_programa.Main(Programa61::Instruction, row);
        return (code.startsWith(u"CE") || code.startsWith(u"CC"))
               && !areSwitchedOff(m_programa, row, row)
               && m_ownNames.contains(value(row, hasEnabler(m_programa, row) ? 1 : 0));
    }

    bool changesSurely(int row) const {
        return changesOwnState(row) && (m_mayWait || type(row, 0) != u"0BH");
    }

    /// The block is a condition of such a change, or of its alternative. More of them may follow on
    /// its line.
    bool opensChange(int row, bool isCondition) const {
        while (m_mayWait && structureOf(m_programa, row) == Structure::Within)
            ++row;
        return structureOf(m_programa, row) == Structure::Condition
               && leadsOutWithin(row, isCondition);
    }

    /// The conditional block that opens there has such a change, or its alternative has.
    bool leadsOutWithin(int row, bool isMeant) const {
        const int segment = segmentOfRow(m_programa, row);
        int depth = 1;
        while (depth > 0 && isInSegment(m_programa, ++row, segment)) {
            const Structure structure = structureOf(m_programa, row);
            if (structure == Structure::Alternative && depth == 1)
                isMeant = !isMeant;
            else if (structure == Structure::Condition || structure == Structure::Selector)
                ++depth;
            else if (structure == Structure::End)
                --depth;
            else if (isMeant
                     && (depth == 1 ? changesSurely(row) || callsChange(row)
                                    : m_mayWait && changesOwnState(row)))
                return true;
        }
        return false;
    }

    /// The block calls a routine with such a change.
    bool callsChange(int row) const {
        const int routine = segmentCalledBy(m_sistema, m_programa, row);
        if (routine < 0)
            return false;
        int inner = m_programa.Mapa(Programa61::FirstRow, routine);
        for (; isInSegment(m_programa, inner, routine); ++inner)
            if (changesSurely(inner))
                return true;
            else if (!m_mayWait && opensBlock(m_programa, inner))
                inner = endOfBlock(m_programa, inner, routine);
        return false;
    }

    const Sistema61 &m_sistema;
    const Programa61 &m_programa;
    const bool m_mayWait; ///< the change, for other conditions too
    const QString m_endsOff;
    QStringList m_ownNames;
};

/// A state that calls the routine of this row ends in it, or all of them do below their calls.
/// Those that only show the bit would see it for one turn.
std::optional<StateEnd> endOfCallersBy(const Sistema61 &sistema, const Programa61 &programa,
                                       int row, const QString &bit, const QString &endsOff) {
    const int routine = segmentOfRow(programa, row);
    QList<int> calls, between, routines{routine}; // those between stand in other routines
    for (qsizetype i = 0; i < routines.size(); ++i)
        for (int call = 1; call <= programa.Cantidadmain(); ++call) {
            if (segmentCalledBy(sistema, programa, call) != routines[i])
                continue;
            const int caller = segmentOfRow(programa, call);
            (isCalled(caller) ? between : calls) += call;
            if (isCalled(caller) && !routines.contains(caller))
                routines += caller;
        }

    const bool isOfOneState = std::ranges::all_of(calls, [&](int call) {
        return segmentOfRow(programa, call) == segmentOfRow(programa, calls.first());
    });
    std::optional<StateEnd> below;
    bool allEnd = true;
    for (const int call : std::as_const(calls)) {
        const int sequence = segment::sequenceOf(segmentOfRow(programa, call));
        if (sequence < 0) {
            allEnd = false;
            continue;
        }
        const bool knowsState = isOfOneState && hasStateFlags(stateFormOf(sistema, sequence));
        const StateEnd end{.sequence = sequence, .atStart = knowsState, .whenOver = !knowsState};
        const WayOut wayOut(sistema, programa, sequence, knowsState, endsOff);
        QStringList bits{bit, lastBitName};
        if (wayOut.isOpenedBy(bits, row) && (knowsState || !wayOut.comesBack(routine, calls)))
            return end;
        if (!knowsState)
            bits = {bit};
        bits.removeAll(lastBitName);
        const auto endsBelow = [&](int each) {
            QStringList found = bits;
            return !bits.isEmpty() && wayOut.isOpenedBy(found, each);
        };
        allEnd = allEnd && (endsBelow(call) || std::ranges::any_of(between, endsBelow));
        below = end;
    }
    return allEnd ? below : std::nullopt;
}

} // namespace

int segmentCalledBy(const Sistema61 &sistema, const Programa61 &programa, int row) {
    const QString &code = programa.Main(Programa61::Instruction, row);
    if ((!code.startsWith(u"LL") && !code.startsWith(u"ME")) || areSwitchedOff(programa, row, row))
        return -1;
    QStringList operands;
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        operands += programa.Main(Programa61::OperandValue + operand, row);
    const auto isNamed = [&operands](const QString &name) {
        return !name.isEmpty() && operands.contains(name);
    };
    for (int routine = 0; routine < segment::routineCount; ++routine)
        if (isNamed(sistema[routineName(routine)]))
            return segment::routines + routine;
    for (int module = 0; module < segment::moduleCount; ++module)
        if (isNamed(Propfunciones::presenta(sistema[moduleName(module)])))
            return segment::module(module);
    return -1;
}

std::optional<StateEnd> stateEndedBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                     int output) {
    const int segment = segmentOfRow(programa, row), sequence = segment::sequenceOf(segment);
    const QString bit = programa.Main(Programa61::OperandValue + output, row);
    const QString endsOff = isNegated(programa, row, output) ? bit : QString();
    if (isCalled(segment))
        return endOfCallersBy(sistema, programa, row, bit, endsOff);
    if (sequence < 0)
        return {};
    const bool knowsStart = hasStateFlags(stateFormOf(sistema, sequence));
    const StateEnd end{.sequence = sequence, .atStart = knowsStart, .whenOver = !knowsStart};
    const WayOut wayOut(sistema, programa, sequence, knowsStart, endsOff);
    QStringList bits{bit, lastBitName};
    return wayOut.isOpenedBy(bits, row) ? std::optional(end) : std::nullopt;
}
