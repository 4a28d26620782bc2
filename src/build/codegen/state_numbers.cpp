#include "build/codegen/state_numbers.h"

#include "build/codegen/instructions.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/state_comparisons.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"

#include <QRegularExpression>

#include <utility>

namespace {

/// A comparison with a state leaves the flags out by itself, and a display holds an address.
bool looksAtNumberAlone(const BuildContext &context, int row) {
    const QString code = codeForStates(context, row);
    return (isComparison(code) && mid(code, 3, 1) == u"G") || code.startsWith(u"VS");
}

} // namespace

QString takeStateNumber(const BuildContext &context, int row, int index, QString &operand) {
    static const QRegularExpression stateRegister(u"^ESTD(\\d)_$"_s);
    const auto found = stateRegister.match(operand);
    if (!found.hasMatch() || !countsStates(stateFormOf(context.sistema, found.captured(1).toInt())))
        return {};
    // Who saves the states of several sequences begins at their first register.
    const bool takesValue =
        context.programa.Main(Programa61::OperandType + index, row).endsWith(u"FE");
    if (!takesValue || OperandUse::of(context.programa, row, index).isIndirect
        || changesInput(context.programa, row, index)
        || memoryOperand(context.programa, row) == index || looksAtNumberAlone(context, row))
        return {};
    const QString present = std::exchange(operand, u"ESTN%1_"_s.arg(found.captured(1)));
    return instructions(u"MOV %1,%2; BCLR 7,%2; BCLR 6,%2"_s, {present, operand}) + lineEnd;
}
