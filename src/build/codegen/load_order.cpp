#include "build/codegen/load_order.h"

#include "build/codegen/effects.h"
#include "build/codegen/instructions.h"

#include <algorithm>

namespace {

Registers reads(const ModuleInput &input) {
    if (isPlaceholder(input.operand))
        return (input.bit ? registersOfCondition : registersOfData)(placeOf(input.operand));
    if (input.operand == resultBit)
        return reg::resultBit;
    return input.operand.contains(u",X") ? reg::index : 0;
}

/// The cells "1" and "3" have names, so they can be operands too.
bool overwritesCell(const ModuleInput &earlier, const ModuleInput &later) {
    const QStringView cells = earlier.place == u'1'   ? u"REGA_ REGB_"
                              : earlier.place == u'3' ? u"REGC_ REGD_"
                                                      : u"";
    return !earlier.code.isEmpty() && later.operand.startsWith(u"REG")
           && cells.contains(later.operand);
}

/// The module may declare a place twice, which then has room for one value.
bool replaces(const ModuleInput &later, const ModuleInput &earlier) {
    return later.code != earlier.code
           && (later.place == earlier.place
               || (changedBy(later.code) & registersOfPlace(earlier.place)));
}

/// No load destroys an input that came before, or a register that a later one reads.
bool works(const QList<ModuleInput> &inputs) {
    for (qsizetype i = 1; i < inputs.size(); ++i) {
        const ModuleInput &later = inputs[i];
        for (const ModuleInput &earlier : inputs.first(i))
            if (replaces(later, earlier) || (changedBy(earlier.code) & reads(later))
                || overwritesCell(earlier, later))
                return false;
    }
    return true;
}

/// The order in which loads disturb one another least: H is loaded through X, bits cost the carry.
bool beforeOther(const ModuleInput &one, const ModuleInput &other) {
    const QString order = u"13HDXABC"_s;
    return order.indexOf(one.place) < order.indexOf(other.place);
}

QString joined(const QList<ModuleInput> &inputs) {
    QStringList code;
    for (const ModuleInput &input : inputs)
        code += input.code;
    return joinLines(code);
}

std::optional<QString> inAnyOrder(QList<ModuleInput> inputs) {
    std::stable_sort(inputs.begin(), inputs.end(), beforeOther);
    do {
        if (works(inputs))
            return joined(inputs);
    } while (std::next_permutation(inputs.begin(), inputs.end(), beforeOther));
    return std::nullopt;
}

} // namespace

std::optional<QString> inLoadOrder(QList<ModuleInput> inputs) {
    if (works(inputs))
        return joined(inputs);
    if (const auto code = inAnyOrder(inputs))
        return code;
    // What lies beyond the direct page gets to a cell through A, where another input may wait.
    for (ModuleInput &input : inputs)
        if (!cellOfPlace(input.place).isEmpty())
            input.code =
                joinLines({instructions(u"PSHA"_s, {}), input.code, instructions(u"PULA"_s, {})});
    return inAnyOrder(inputs);
}
