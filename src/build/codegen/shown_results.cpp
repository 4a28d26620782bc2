#include "build/codegen/shown_results.h"

#include "build/codegen/operand_use.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"

bool ShownResults::follow(const Programa61 &programa, int row, const Block &block,
                          Registers changed) {
    const bool leavesBit = !block.leftBit.isNull() || changed & reg::resultBit,
               leavesData = !block.leftData.isNull();
    const bool beginsLine = levelOf(programa, row) <= level::first;
    bool isRight = true;
    const auto go = [&](Last &last, QStringView name, QStringView kinds, bool leaves) {
        bool reads = false, shows = false;
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const OperandUse use = OperandUse::of(programa, row, operand);
            reads |= !use.writes && programa.Main(Programa61::OperandValue + operand, row) == name;
            shows |= use.writes && kinds.contains(use.kind);
        }
        isRight = isRight && !(reads && beginsLine && last == Last::Replaced);
        if (structureOf(programa, row) != Structure::None)
            last = Last::Unknown; // not every way leads there
        else if (shows)
            last = Last::Shown;
        else if (leaves && !reads && last == Last::Shown) // who is enabled by it hands it on
            last = Last::Replaced;
    };
    go(m_bit, u"[[ BIT ]]", u"B", leavesBit);
    go(m_data, u"[[ DATO ]]", u"FW", leavesData);
    return isRight;
}
