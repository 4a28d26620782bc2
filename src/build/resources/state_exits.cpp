#include "build/resources/state_exits.h"

#include "build/resources/state_machines.h"
#include "model/program/rows.h"
#include "model/program/segments.h"
#include "model/program/structure_check.h"
#include "platform/text.h"

namespace {

/// Its segment; -1: the block calls none.
int routineCalledBy(const Sistema61 &sistema, const Programa61 &programa, int row) {
    if (programa.Main(Programa61::Instruction, row).startsWith(u"LL"))
        for (int routine = 0; routine < segment::routineCount; ++routine)
            if (sistema[routineName(routine)] == programa.Main(Programa61::OperandValue + 1, row))
                return segment::routines + routine;
    return -1;
}

/// Whose states have the segment: their own, or a routine that they call.
QList<int> sequencesWith(const Sistema61 &sistema, const Programa61 &programa, int segment) {
    if (!segment::isRoutine(segment))
        return {segment::sequenceOf(segment)};
    QList<int> sequences;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        if (routineCalledBy(sistema, programa, row) == segment)
            sequences += segment::sequenceOf(segmentOfRow(programa, row));
    return sequences;
}

/// Follows a bit through the blocks of a state, up to a change of the state's own sequence.
class WayOut {
public:
    WayOut(const Sistema61 &sistema, const Programa61 &programa, int sequence)
        : m_sistema(sistema),
          m_programa(programa),
          m_mayWait(hasStateFlags(stateFormOf(sistema, sequence))) {
        const int own = countingSequence(sistema, sequence);
        for (int part = 0; part < segment::sequenceCount; ++part)
            if (countingSequence(sistema, part) == own)
                m_ownNames += u'[' + sistema[sequenceNameCell(part)] + u']';
    }

    bool isOpenedBy(const QString &bit, int row) const {
        QList<int> entered;
        const QStringList bits{bit, u"[[ BIT ]]"_s}; // the wire has it, too
        return isOpenedBy(bits, row + 1, segmentOfRow(m_programa, row), entered);
    }

private:
    QString type(int row, int operand) const {
        return m_programa.Main(Programa61::OperandType + operand, row);
    }
    QString value(int row, int operand) const {
        return m_programa.Main(Programa61::OperandValue + operand, row);
    }

    /// By one of the bits, in this row or below. `entered` are the routines on the way.
    bool isOpenedBy(QStringList bits, int row, int segment, QList<int> &entered) const {
        for (; isInSegment(m_programa, row, segment); ++row) {
            if (reads(row, bits)) {
                if (changesOwnState(row) || opensChange(row) || callsChange(row))
                    return true;
                addResults(bits, row);
                if (m_mayWait && structureOf(m_programa, row) == Structure::Condition)
                    for (int inner = row + 1; inner < endOfBlock(m_programa, row, segment); ++inner)
                        addResults(bits, inner);
                bits += u"[[ BIT ]]"_s; // its result, or what it was enabled by
                continue;
            }
            bits.removeAll(u"[[ BIT ]]"_s); // the wire ends here
            if (bits.isEmpty())
                return false;
            const int routine = m_mayWait ? routineCalledBy(m_sistema, m_programa, row) : -1;
            if (routine >= 0 && !entered.contains(routine)) {
                entered += routine;
                const int first = m_programa.Mapa(Programa61::FirstRow, routine);
                if (isOpenedBy(bits, first, routine, entered))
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
        const int segment = segmentOfRow(m_programa, row);
        int depth = 1;
        while (depth > 0 && isInSegment(m_programa, ++row, segment)) {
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
        const int routine = routineCalledBy(m_sistema, m_programa, row);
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
    QStringList m_ownNames;
};

} // namespace

std::optional<int> sequenceLeftBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                  int output) {
    const QString bit = programa.Main(Programa61::OperandValue + output, row);
    for (const int sequence : sequencesWith(sistema, programa, segmentOfRow(programa, row)))
        if (sequence >= 0 && WayOut(sistema, programa, sequence).isOpenedBy(bit, row))
            return sequence;
    return {};
}
