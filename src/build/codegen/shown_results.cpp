#include "build/codegen/shown_results.h"

#include "build/codegen/joined_wires.h"
#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/wires.h"

namespace {

const QString taken = u"-"_s; ///< in the place of an output that nobody waits for any longer

/// What a block does with the last result of a kind.
struct ResultUse {
    bool takes = false; ///< by the result's own name
    bool takesWord = false;
    bool uses = false;  ///< by that of the output that shows it
    QString shown = {}; ///< its own output
    bool showsWord = false;
};

ResultUse useOf(const Programa61 &programa, int row, QStringView name, QStringView kinds,
                const QString &lastShown) {
    ResultUse result;
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const OperandUse use = OperandUse::of(programa, row, operand);
        const QString &value = programa.Main(Programa61::OperandValue + operand, row);
        if (use.writes && kinds.contains(use.kind)) {
            result.shown = value;
            result.showsWord = use.kind == u'W';
        } else if (!use.writes && !value.isEmpty()) {
            result.takes |= value == name;
            result.takesWord |= value == name && use.kind == u'W';
            result.uses |= value == lastShown;
        }
    }
    // A count and a remainder are mostly wanted without the output.
    const QString &code = programa.Main(Programa61::Instruction, row);
    if (result.shown == name && (code.startsWith(u"RT") || code.startsWith(u"DI")))
        result.shown = taken;
    return result;
}

} // namespace

bool ShownResults::follow(const Programa61 &programa, int row, const Block &block,
                          Registers changed) {
    const bool beginsLine = levelOf(programa, row) <= level::first;
    // "Menor que [[ DATO ]]" leaves what it has compared with that.
    const QString operation = operationOf(programa, row);
    const bool compares = isComparison(operation) || operation == u"AB" || operation == u"BN";
    const bool leavesOther = compares && !comparesLastData(programa, row);
    bool isRight = true;
    const auto go = [&](Result &last, QStringView name, QStringView kinds, bool leaves) {
        const auto [takes, takesWord, uses, shown, showsWord] =
            useOf(programa, row, name, kinds, last.name);
        const bool isSpoiled = (takes && last.isReplaced) || (takesWord && last.isCut);
        isRight = isRight && !(isSpoiled && beginsLine);
        if (takes)
            last.name = taken;
        // Another output does not stand for one that a line further down has yet to take.
        const bool isAwaited = last.name == name && shown != name;
        const bool handsOn = takes ? &last == &m_last.bit || !leavesOther : uses;
        if (leaves && !shown.isEmpty() && !isAwaited)
            last = {.name = shown, .isWord = showsWord};
        else if (leaves && !handsOn && !last.name.isEmpty())
            last.isReplaced = true;
        else if (leaves && takes && !takesWord)
            last.isCut = last.isWord;
    };
    go(m_last.bit, lastBitName, u"B", block.leavesBit(changed));
    go(m_last.data, lastDataName, u"FW", block.leavesData());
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
