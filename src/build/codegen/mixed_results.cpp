#include "build/codegen/mixed_results.h"

#include "build/codegen/joined_wires.h"
#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"

#include <QHash>
#include <QSet>

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

constexpr int inputOfSegment = 0; ///< in the place of a row

/// One of the two last results, and the blocks that may have left it when the program comes to a
/// line.
class ResultSources {
public:
    ResultSources(const Programa61 &programa, int segment, const SegmentCode &code, Values result,
                  bool isThereAtStart)
        : m_programa(programa),
          m_segment(segment),
          m_lines(code.lines),
          m_result(result),
          m_before(m_lines.size() + 1) {
        if (isThereAtStart)
            m_before[0] = {inputOfSegment};
        while (followOnce()) {
        }
    }

    /// The row of the first block that may get one or another; 0: there is none.
    int firstMisled() const {
        for (std::size_t i = 0; i < m_lines.size(); ++i)
            if (m_lines[i].handover.needed & m_result && isMisled(m_lines[i].row, m_before[i]))
                return m_lines[i].row;
        return 0;
    }

private:
    using Rows = QList<int>; ///< in their order

    /// False: nothing new has come to a line that was done before.
    bool followOnce() {
        bool again = false;
        for (std::size_t i = 0; i < m_lines.size(); ++i) {
            const CodeLine &line = m_lines[i];
            Rows behind = m_before[i];
            if (line.handover.made & m_result && !keepsLast(line.row)) {
                if (!m_replaced.contains(line.row)) // later ones come from the end of a loop
                    m_replaced[line.row] = behind;
                behind = {line.row};
            }
            if (!line.target || line.effects.flow != Effects::Flow::Jump)
                add(behind, m_before[i + 1]);
            if (line.target)
                again |= add(behind, m_before[*line.target]) && *line.target <= i;
        }
        return again;
    }

    static bool add(const Rows &rows, Rows &to) {
        if (rows == to)
            return false;
        Rows all;
        std::ranges::set_union(rows, to, std::back_inserter(all));
        if (all.size() == to.size())
            return false;
        to = all == rows ? rows : all; // lines share a list while they have the same
        return true;
    }

    /// One block has passed over another, and they do not mean the same result.
    bool isMisled(int reader, const Rows &sources) const {
        return !leaveAllSame(sources) && std::ranges::any_of(sources, [&](int later) {
            QSet<int> seen;
            return later != reader && !shareEnabler(later, reader)
                   && replacesAnother(later, later, sources, true, seen);
        });
    }

    /// Goes back from `later` through the results before it. `handedOn`: what was left there has
    /// gone into its own.
    bool replacesAnother(int later, int row, const Rows &sources, bool handedOn,
                         QSet<int> &seen) const {
        handedOn = handedOn && nameLeft(later) == lastName() && takesLast(row);
        return std::ranges::any_of(m_replaced.value(row), [&](int earlier) {
            if (seen.contains(earlier))
                return false;
            seen.insert(earlier);
            return (std::ranges::binary_search(sources, earlier) && !handedOn
                    && !leaveSame(later, earlier))
                   || replacesAnother(later, earlier, sources, handedOn, seen);
        });
    }

    /// It compares the last data, or copies them.
    bool keepsLast(int row) const {
        const QString &code = m_programa.Main(Programa61::Instruction, row);
        const int data = m_programa.Main(Programa61::OperandType, row).endsWith(u'H');
        return m_result == lastData
               && ((isComparison(code) && comparesLastData(m_programa, row))
                   || ((code.contains(u"FF") || code.contains(u"WW")) && code.startsWith(u"MV")
                       && m_programa.Main(Programa61::OperandValue + data, row) == lastName()));
    }

    const QString &lastName() const { return m_result == lastBit ? lastBitName : lastDataName; }
    /// The first output of that kind, or the first input.
    QString operandOf(int row, bool isOutput) const {
        const QStringView kinds = m_result == lastBit ? u"B" : u"FW";
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const OperandUse use = OperandUse::of(m_programa, row, operand);
            const QString &name = m_programa.Main(Programa61::OperandValue + operand, row);
            if (kinds.contains(use.kind) && use.writes == isOutput)
                return isNegated(m_programa, row, operand) ? u'!' + name : name;
        }
        return {};
    }
    /// What has the same value as the last result behind a block: its output, or else what it has
    /// compared, or what has let it work.
    QString nameLeft(int row) const {
        if (row == inputOfSegment)
            return lastName();
        if (const QString output = operandOf(row, true); !output.isEmpty())
            return output;
        const QString input = operandOf(row, false);
        return input.isEmpty() && m_result == lastBit ? conditionsAround(row).value(0) : input;
    }
    /// Blocks with data all leave a 1 for the next one.
    bool onlyLetsNextWork(int row) const {
        return m_result == lastBit && row != inputOfSegment && operandOf(row, true).isEmpty();
    }
    /// Of many sources it is soon told, while `leaveSame` looks at each pair.
    bool leaveAllSame(const Rows &sources) const {
        if (std::ranges::all_of(sources, [this](int row) { return onlyLetsNextWork(row); }))
            return true; // or there are none
        const QString name = nameLeft(sources.first());
        return std::ranges::all_of(sources, [&](int row) { return nameLeft(row) == name; });
    }
    bool leaveSame(int row, int other) const {
        return nameLeft(row) == nameLeft(other)
               || (onlyLetsNextWork(row)
                   && (onlyLetsNextWork(other) || conditionsAround(row).contains(nameLeft(other))));
    }
    /// The innermost first, as far as each is one boolean.
    QStringList conditionsAround(int row) const {
        QStringList conditions;
        for (int opener = row - 1; isInSegment(m_programa, opener, m_segment); --opener) {
            if (!opensBlock(m_programa, opener) || endOfBlock(m_programa, opener, m_segment) <= row)
                continue;
            if (!m_programa.Main(Programa61::Instruction, opener).startsWith(u"JPBA"))
                break;
            conditions += m_programa.Main(Programa61::OperandValue, opener);
        }
        return conditions;
    }
    bool takesLast(int row) const {
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (!OperandUse::of(m_programa, row, operand).writes
                && m_programa.Main(Programa61::OperandValue + operand, row) == lastName())
                return true;
        return false;
    }

    /// An enabler decides for its block and for those behind it on the line.
    QSet<std::pair<QString, bool>> enablersOf(int row) const {
        QSet<std::pair<QString, bool>> enablers;
        for (int block = lineStart(m_programa, row, m_segment); block <= row; ++block)
            if (mayBeDisabled(m_programa, block))
                enablers.insert({m_programa.Main(Programa61::OperandValue, block),
                                 isNegated(m_programa, block, 0)});
        return enablers;
    }
    bool shareEnabler(int row, int other) const {
        return row != inputOfSegment && enablersOf(row).intersects(enablersOf(other));
    }

    const Programa61 &m_programa;
    int m_segment;
    const std::vector<CodeLine> &m_lines;
    Values m_result;
    std::vector<Rows> m_before;  ///< each line
    QHash<int, Rows> m_replaced; ///< by each block that leaves one
};

} // namespace

std::optional<CompileFailure> checkMixedResults(const Programa61 &programa, int segment,
                                                const SegmentCode &code, Values atStart) {
    const struct {
        Values result;
        QStringView instead;
    } kinds[] = {{lastData, u"UNA VARIABLE EN LUGAR DE [[ DATO ]]"},
                 {lastBit, u"UN BOOLEANO EN LUGAR DE [[ BIT ]]"}};
    for (const auto &[result, instead] : kinds)
        if (const int row =
                ResultSources(programa, segment, code, result, atStart & result).firstMisled())
            return CompileFailure{
                u"FALTA ELEGIR %1: OTRO DISPOSITIVO, QUE NO SIEMPRE TRABAJA, DEJA AQUI SU RESULTADO"_s
                    .arg(instead),
                row};
    return {};
}
