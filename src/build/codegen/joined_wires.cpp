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
    const auto spoils = [&](const Change &change) {
        if (takesBit)
            return change.enabled ? !isEnabledByLastBit(programa, change.row)
                                        || !isEnabledByLastBit(programa, row)
                                  : change.ofBit;
        return change.enabled || (change.ofData && !comparesLastData(programa, change.row));
    };
    if (std::ranges::any_of(m_changes, spoils)) {
        const int source = Alambrado61::hangsOn(programa, segment, row);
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
