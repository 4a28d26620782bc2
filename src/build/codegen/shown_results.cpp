#include "build/codegen/shown_results.h"

#include "build/codegen/joined_wires.h"
#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"

bool ShownResults::follow(const Programa61 &programa, int row, const Block &block,
                          Registers changed) {
    const bool leavesBit = !block.leftBit.isNull() || changed & reg::resultBit,
               leavesData = !block.leftData.isNull();
    const bool beginsLine = levelOf(programa, row) <= level::first;
    const QString taken = u"-"_s; // in the place of an output that nobody waits for any longer
    const auto isOperation = [&](QStringView code) {
        return programa.Main(Programa61::Instruction, row).startsWith(code);
    };
    bool isRight = true;
    const auto go = [&](Result &last, QStringView name, QStringView kinds, bool leaves) {
        bool takes = false, uses = false; // it, by its own name or by that of its output
        QString shown;
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const OperandUse use = OperandUse::of(programa, row, operand);
            const QString &value = programa.Main(Programa61::OperandValue + operand, row);
            if (use.writes)
                shown = kinds.contains(use.kind) ? value : shown;
            else if (!value.isEmpty()) {
                takes |= value == name;
                uses |= value == last.name;
            }
        }
        // A count and a remainder are mostly wanted without the output.
        if (shown == name && (isOperation(u"RT") || isOperation(u"DI")))
            shown = taken;
        isRight = isRight && !(takes && beginsLine && last.isReplaced);
        if (takes)
            last.name = taken;
        // "Menor que [[ DATO ]]" leaves what it has compared with that.
        if (takes && leaves && &last == &m_last.data
            && isComparison(programa.Main(Programa61::Instruction, row))
            && !comparesLastData(programa, row)) {
            last.isReplaced = true;
            return;
        }
        // Another output does not stand for one that a line further down has yet to take.
        const bool isAwaited = last.name == name && shown != name;
        if (leaves && !shown.isEmpty() && !isAwaited)
            last = {.name = shown};
        else if (leaves && !takes && !uses && !last.name.isEmpty()) // who works with it hands it on
            last.isReplaced = true;
    };
    go(m_last.bit, u"[[ BIT ]]", u"B", leavesBit);
    go(m_last.data, u"[[ DATO ]]", u"FW", leavesData);
    changeWays(structureOf(programa, row));
    return isRight;
}

/// Each branch begins with what stands above them all.
void ShownResults::changeWays(Structure structure) {
    if (structure == Structure::Condition || structure == Structure::Selector) {
        m_openings.append({m_last});
        return;
    }
    if ((structure != Structure::Alternative && structure != Structure::End)
        || m_openings.isEmpty())
        return;
    Opening &opening = m_openings.last();
    opening.isChanged |= m_last != opening.above;
    m_last = opening.above;
    if (structure == Structure::End && m_openings.takeLast().isChanged)
        m_last = {}; // it depends on the way
}
