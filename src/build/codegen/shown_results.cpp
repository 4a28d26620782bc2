#include "build/codegen/shown_results.h"

#include "build/codegen/operand_use.h"
#include "model/configuration/sistema61.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"

bool ShownResults::follow(const Sistema61 &sistema, const Programa61 &programa, int row,
                          const Block &block, Registers changed) {
    const bool leavesBit = !block.leftBit.isNull() || changed & reg::resultBit,
               leavesData = !block.leftData.isNull();
    const bool beginsLine = levelOf(programa, row) <= level::first;
    bool isRight = true;
    const auto go = [&](Last &last, const QString &name, Cell unchosenPrefix, bool leaves) {
        const QString unchosen = u'[' + sistema[unchosenPrefix]; // with which outputs come, too
        bool reads = false, shows = false;
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString &value = programa.Main(Programa61::OperandValue + operand, row);
            const bool writes = OperandUse::of(programa, row, operand).writes;
            reads |= !writes && value == name;
            shows |= writes && (value == name || value.startsWith(unchosen));
        }
        isRight = isRight && !(reads && beginsLine && last == Last::Replaced);
        if (shows)
            last = Last::Shown;
        else if (reads || structureOf(programa, row) != Structure::None)
            last = Last::Unknown; // it has reached its reader, or not every way leads there
        else if (leaves && last == Last::Shown)
            last = Last::Replaced;
    };
    go(m_bit, u"[[ BIT ]]"_s, cell::temporaryBitPrefix, leavesBit);
    go(m_data, u"[[ DATO ]]"_s, cell::temporaryRegisterPrefix, leavesData);
    return isRight;
}
