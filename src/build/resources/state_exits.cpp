#include "build/resources/state_exits.h"

#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/segments.h"
#include "model/program/structure_check.h"
#include "platform/text.h"

namespace {

/// A block opens there, or its alternative.
bool opensBlock(const Programa61 &programa, int row) {
    const Structure structure = structureOf(programa, row);
    return structure == Structure::Condition || structure == Structure::Selector
           || structure == Structure::Alternative;
}

/// The row in which the block ends that opens there.
int endOfBlock(const Programa61 &programa, int row, int segment) {
    for (int depth = 1; depth > 0 && isInSegment(programa, row + 1, segment);) {
        const Structure structure = structureOf(programa, ++row);
        if (structure == Structure::End)
            --depth;
        else if (structure != Structure::Alternative && opensBlock(programa, row))
            ++depth;
    }
    return row;
}

/// It works only under a condition.
bool isWithinBlock(const Programa61 &programa, int row, int segment) {
    for (int start = programa.Mapa(Programa61::FirstRow, segment); start < row; ++start)
        if (opensBlock(programa, start) && endOfBlock(programa, start, segment) > row)
            return true;
    return false;
}

/// Follows a bit through the blocks of a state, up to a change of the state's own sequence.
class WayOut {
public:
    WayOut(const Sistema61 &sistema, const Programa61 &programa, int segment)
        : m_sistema(sistema),
          m_programa(programa),
          m_segment(segment),
          m_mayWait(hasStateFlags(stateFormOf(sistema, segment::sequenceOf(segment)))) {
        const int own = countingSequence(sistema, segment::sequenceOf(segment));
        for (int part = 0; part < segment::sequenceCount; ++part)
            if (countingSequence(sistema, part) == own)
                m_ownNames += u'[' + sistema[sequenceNameCell(part)] + u']';
    }

    bool isOpenedBy(const QString &bit, int row) const {
        QStringList bits{bit};
        for (int next = row + 1; isInSegment(m_programa, next, m_segment); ++next) {
            if (!reads(next, bits)) {
                bits.removeAll(u"[[ BIT ]]"_s); // the wire ends here
                if (bits.isEmpty())
                    return false;
                if (!m_mayWait && opensBlock(m_programa, next))
                    next = endOfBlock(m_programa, next, m_segment);
                continue;
            }
            if (changesOwnState(next) || opensChange(next) || callsChange(next))
                return true;
            const bool sets = m_programa.Main(Programa61::Instruction, next).startsWith(u"ST");
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                if (type(next, operand).endsWith(sets ? u"BQ" : u"BS"))
                    bits += value(next, operand);
        }
        return false;
    }

private:
    QString type(int row, int operand) const {
        return m_programa.Main(Programa61::OperandType + operand, row);
    }
    QString value(int row, int operand) const {
        return m_programa.Main(Programa61::OperandValue + operand, row);
    }

    /// One of the bits lets the block work, or takes part in its result.
    bool reads(int row, const QStringList &bits) const {
        constexpr int operation = 2;
        const QString code = m_programa.Main(Programa61::Instruction, row);
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (mid(code, operation + operand + 1, 1) == u"B" && !type(row, operand).endsWith(u'S')
                && !type(row, operand).endsWith(u'Q') && bits.contains(value(row, operand))
                && (m_mayWait || type(row, operand) == u"0BH" || code.startsWith(u"JPB")))
                return true;
        return false;
    }

    bool changesOwnState(int row) const {
        const QString code = m_programa.Main(Programa61::Instruction, row);
        const bool hasEnabler = type(row, 0) == u"0BH";
        return (code.startsWith(u"CE") || code.startsWith(u"CC"))
               && m_ownNames.contains(value(row, hasEnabler ? 1 : 0));
    }

    bool changesSurely(int row) const {
        return changesOwnState(row) && (m_mayWait || type(row, 0) != u"0BH");
    }

    /// The block is a condition of such a change. More of them may follow on its line.
    bool opensChange(int row) const {
        while (m_mayWait && structureOf(m_programa, row) == Structure::Within)
            ++row;
        return structureOf(m_programa, row) == Structure::Condition && leadsOutWithin(row);
    }

    /// The conditional block that opens there has such a change.
    bool leadsOutWithin(int row) const {
        int depth = 1;
        while (depth > 0 && isInSegment(m_programa, ++row, m_segment)) {
            const Structure structure = structureOf(m_programa, row);
            if (structure == Structure::Alternative && depth == 1)
                return false;
            if (structure == Structure::Condition || structure == Structure::Selector)
                ++depth;
            else if (structure == Structure::End)
                --depth;
            else if (depth == 1 ? changesSurely(row) : m_mayWait && changesOwnState(row))
                return true;
        }
        return false;
    }

    /// The block calls a routine with such a change.
    bool callsChange(int row) const {
        if (!m_programa.Main(Programa61::Instruction, row).startsWith(u"LL"))
            return false;
        for (int routine = 0; routine < segment::routineCount; ++routine) {
            const int called = segment::routines + routine;
            if (m_sistema[routineName(routine)] != value(row, 1))
                continue;
            int inner = m_programa.Mapa(Programa61::FirstRow, called);
            for (; isInSegment(m_programa, inner, called); ++inner)
                if (changesSurely(inner))
                    return true;
                else if (!m_mayWait && opensBlock(m_programa, inner))
                    inner = endOfBlock(m_programa, inner, called);
        }
        return false;
    }

    const Sistema61 &m_sistema;
    const Programa61 &m_programa;
    const int m_segment;
    const bool m_mayWait; ///< the change, for other conditions too
    QStringList m_ownNames;
};

/// The bits that tell when a state begins. Both parts of a long sequence have one.
QStringList startsOf(const Sistema61 &sistema, int sequence) {
    QStringList starts;
    for (int part = 0; part < segment::sequenceCount; ++part)
        if (countingSequence(sistema, part) == countingSequence(sistema, sequence))
            starts += stateFlagsOf(sistema, part).value(0);
    return starts;
}

} // namespace

std::optional<int> sequenceLeftBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                  int output) {
    const int segment = segmentOfRow(programa, row), sequence = segment::sequenceOf(segment);
    const QString bit = programa.Main(Programa61::OperandValue + output, row);
    if (sequence < 0 || !WayOut(sistema, programa, segment).isOpenedBy(bit, row))
        return {};
    return sequence;
}

QList<int> delaysMissingStart(const Sistema61 &sistema, const Programa61 &programa, int row) {
    const int segment = segmentOfRow(programa, row), sequence = segment::sequenceOf(segment);
    QList<int> delays;
    if (sequence < 0 || !hasStateFlags(stateFormOf(sistema, sequence))
        || structureOf(programa, row) != Structure::Condition
        || isWithinBlock(programa, row, segment))
        return delays;
    const int end = endOfBlock(programa, row, segment);
    const QStringList starts = startsOf(sistema, sequence);
    for (int inner = row + 1; inner < end; ++inner) {
        const QString instruction = programa.Main(Programa61::Instruction, inner);
        const bool waits = isDelay(instruction)
                           || (instruction.startsWith(u"SD")
                               && starts.contains(programa.Main(Programa61::OperandValue, inner)));
        if (waits && sequenceLeftBy(sistema, programa, inner, timerOutput))
            delays += inner;
    }
    return delays;
}

bool isStartAskedBehind(const Sistema61 &sistema, const Programa61 &programa, int row,
                        int sequence) {
    const int changing = segmentOfRow(programa, row);
    // The items of a selector become one block, which has no row.
    const bool mayBeInState = changing < 0 || segment::isRoutine(changing);
    const auto isOwn = [&](int part) {
        return part >= 0 && countingSequence(sistema, part) == countingSequence(sistema, sequence);
    };
    const bool isInState = isOwn(segment::sequenceOf(changing));
    const QStringList starts = startsOf(sistema, sequence);
    for (int segment = 0; segment < segment::count; ++segment) {
        const bool isElsewhere = segment != changing;
        if (isElsewhere && !mayBeInState && isOwn(segment::sequenceOf(segment)))
            continue; // one state runs in a turn
        // The lines of a task above the change may come again before its selector does.
        int next =
            isElsewhere || !isInState ? programa.Mapa(Programa61::FirstRow, segment) : row + 1;
        for (; isInSegment(programa, next, segment); ++next)
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                if (starts.contains(programa.Main(Programa61::OperandValue + operand, next)))
                    return true;
    }
    return false;
}
