#include "build/codegen/state_comparisons.h"

#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/state_owner.h"
#include "platform/text.h"

namespace {

constexpr QStringView byteKinds = u"FGK", wordKinds = u"WVD";

/// The sequence whose states a comparison speaks of, by its register or by one of its states.
std::optional<int> comparedSequence(const BuildContext &context, int row) {
    const Sistema61 &sistema = context.sistema;
    const auto operand = [&](int index) {
        return context.programa.Main(Programa61::OperandValue + index, row);
    };
    const auto sequence = sequenceNamedBy(sistema, operand(0));
    return sequence ? sequence : sequenceNamedBy(sistema, Buscaestado(sistema, operand(1)));
}

} // namespace

QString codeForStates(const BuildContext &context, int row) {
    constexpr qsizetype first = 2, second = 3;
    QString code = context.programa.Main(Programa61::Instruction, row);
    const std::optional<int> sequence =
        isComparison(code) ? comparedSequence(context, row) : std::nullopt;
    if (!sequence)
        return code;
    const bool isLong = hasLongStates(stateFormOf(context.sistema, *sequence));
    // A state is one whether or not it was drawn with that mark: the register of the sequence, or a
    // variable with its copy, which has the size that the user gave it.
    const bool isRegister =
        sequenceNamedBy(context.sistema, context.programa.Main(Programa61::OperandValue, row))
            .has_value();
    const QStringView states = isRegister ? u"KD" : isLong ? u"D" : u"K";
    if (QStringView(u"FW").contains(code[first]) && states.contains(code[second]))
        code[first] = code[first] == u'F' ? u'G' : u'V';
    // Otherwise its first operand has the mark, or is the one of the block before it.
    if (!QStringView(u"GVP").contains(code[first]))
        return code;
    for (const qsizetype at : {first, second})
        if (const qsizetype kind = (isLong ? byteKinds : wordKinds).indexOf(code[at]); kind >= 0)
            code[at] = (isLong ? wordKinds : byteKinds)[kind];
    return code;
}
