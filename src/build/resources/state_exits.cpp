#include "build/resources/state_exits.h"

#include "build/resources/state_machines.h"
#include "model/program/rows.h"
#include "model/program/segments.h"
#include "model/program/structure_check.h"
#include "platform/text.h"

namespace {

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
        QStringList bits{bit, u"[[ BIT ]]"_s}; // the wire has it, too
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
            bits += u"[[ BIT ]]"_s; // its result, or what it was enabled by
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
            else if (depth == 1 ? changesSurely(row) || callsChange(row)
                                : m_mayWait && changesOwnState(row))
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

} // namespace

std::optional<int> sequenceLeftBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                  int output) {
    const int segment = segmentOfRow(programa, row), sequence = segment::sequenceOf(segment);
    const QString bit = programa.Main(Programa61::OperandValue + output, row);
    if (sequence < 0 || !WayOut(sistema, programa, segment).isOpenedBy(bit, row))
        return {};
    return sequence;
}
