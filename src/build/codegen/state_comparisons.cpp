#include "build/codegen/state_comparisons.h"

#include "build/resources/state_machines.h"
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
    const QStringView operation = QStringView(code).left(first);
    const bool compares = operation == u"GT" || operation == u"LT" || operation == u"EQ";
    if (!compares)
        return code;
    // The register of a sequence is one whether or not it was drawn with the mark of a state.
    if (QStringView(u"KD").contains(code[second])
        && sequenceNamedBy(context.sistema, context.programa.Main(Programa61::OperandValue, row)))
        code[first] = byteKinds.contains(code[first]) ? u'G' : u'V';
    // Otherwise its first operand has the mark, or is the one of the block before it.
    if (!QStringView(u"GVP").contains(code[first]))
        return code;
    const std::optional<int> sequence = comparedSequence(context, row);
    if (!sequence)
        return code;
    const bool isLong = hasLongStates(stateFormOf(context.sistema, *sequence));
    for (const qsizetype at : {first, second})
        if (const qsizetype kind = (isLong ? byteKinds : wordKinds).indexOf(code[at]); kind >= 0)
            code[at] = (isLong ? wordKinds : byteKinds)[kind];
    return code;
}
