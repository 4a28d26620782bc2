#include "build/codegen/joined_wires.h"

#include "build/codegen/operand_use.h"
#include "model/program/alambrado61.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/wires.h"

#include <algorithm>

namespace {

bool begins(const Programa61 &programa, int row, QStringView type, QStringView value) {
    return programa.Main(Programa61::OperandType, row).endsWith(type)
           && programa.Main(Programa61::OperandValue, row) == value && !isNegated(programa, row, 0);
}

/// The block finds the last data there, or leaves them.
bool hasLastData(const Programa61 &programa, int row, QChar kind, bool leaves) {
    for (int index = 0; index < Programa61::operandCount; ++index)
        if (const OperandUse use = OperandUse::of(programa, row, index);
            use.kind == kind && use.writes == leaves
            && programa.Main(Programa61::OperandValue + index, row) == lastDataName)
            return true;
    return false;
}

} // namespace

bool isEnabledByLastBit(const Programa61 &programa, int row) {
    return begins(programa, row, u"BH", lastBitName);
}

bool comparesLastData(const Programa61 &programa, int row) {
    return begins(programa, row, u"E", lastDataName)
           || programa.Main(Programa61::OperandType, row).endsWith(u"PE");
}

bool JoinedWires::follow(const Programa61 &programa, int segment, int row, const Block &block,
                         Registers changed) {
    if (levelOf(programa, row) <= level::first)
        m_changes.clear();
    const bool takesBit = programa.Main(Programa61::OperandValue, row) == lastBitName;
    bool takesWord = hasLastData(programa, row, u'W', false);
    // What a comparison of bytes leaves of a word is one of them.
    const auto keepsData = [&](int comparison) {
        return comparesLastData(programa, comparison)
               && !(takesWord && hasLastData(programa, comparison, u'F', false));
    };
    const auto spoils = [&](const Change &change) {
        if (takesBit)
            return change.enabled ? !isEnabledByLastBit(programa, change.row)
                                        || !isEnabledByLastBit(programa, row)
                                  : change.ofBit;
        return change.enabled || (change.ofData && !keepsData(change.row));
    };
    if (std::ranges::any_of(m_changes, spoils)) {
        const int source = Alambrado61::hangsOn(programa, segment, row);
        takesWord = takesWord && source > 0 && hasLastData(programa, source, u'W', true);
        if (source > 0 && std::ranges::any_of(m_changes, [&](const Change &change) {
                return change.row > source && spoils(change);
            }))
            return false;
    }
    const bool enabled = mayBeDisabled(programa, row);
    const bool ofBit = block.leavesBit(changed), ofData = block.leavesData();
    if (enabled || ofBit || ofData)
        m_changes.append({row, enabled, ofBit, ofData});
    return true;
}
