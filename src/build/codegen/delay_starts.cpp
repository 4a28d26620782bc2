#include "build/codegen/delay_starts.h"

#include "build/codegen/block_level.h"
#include "build/codegen/instructions.h"
#include "build/codegen/linked_conditions.h"
#include "build/codegen/local_labels.h"
#include "build/resources/state_exits.h"
#include "build/resources/state_starts.h"
#include "model/configuration/repeated_names.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/segments.h"
#include "model/program/wires.h"

namespace {

/// The block has the first code of its line. Linked conditions have theirs in the last one.
bool beginsLine(const Programa61 &programa, const Block &block, int row) {
    int first = lineStart(programa, row, block.segment);
    while (isCommentedOut(programa, first))
        ++first;
    return first == row || (block.isGathered() && isLinked(programa, first));
}

} // namespace

QString restartOfDelaysWithin(const BuildContext &context, const Block &block, int row) {
    constexpr int count = 3, outputKind = 6; // "NDBKTFB"
    const Programa61 &programa = context.programa;
    if (!beginsLine(programa, block, row))
        return {};
    QList<int> delays = delaysMissingStart(context.sistema, programa, row);
    delays.removeIf([&programa](int delay) { return isCommentedOut(programa, delay); });
    if (delays.isEmpty() || block.readsRegisters & ~reg::resultBit)
        return {};
    const auto real = [&](int delay, int operand) {
        return Aliastoreal(context.prepared.aliases,
                           programa.Main(Programa61::OperandValue + operand, delay))
            .text;
    };
    // A motor keeps its value while its block does not work, and so does what ends no state.
    const auto keepsValue = [&](int delay) {
        if (!stateEndedBy(context.sistema, programa, delay, timerOutput))
            return true;
        const auto name =
            findName(context.sistema, programa.Main(Programa61::OperandValue + timerOutput, delay));
        return name && !name->isState && name->place.row == row::outputs;
    };
    const QString state = u"ESTD%1_"_s.arg(segment::sequenceOf(segmentOfRow(programa, row)));
    const QString goesOn = localLabel(row, u'T');
    QString code = instructions(u"BRCLR 7,%1,%2"_s, {state, goesOn}) + lineEnd;
    for (const int delay : delays) {
        const QString instruction = programa.Main(Programa61::Instruction, delay);
        const QString counter = real(delay, count), done = real(delay, timerOutput);
        code += instructions(u"CLR %1"_s, {counter}) + lineEnd;
        if (instruction.startsWith(u"NL"))
            code += instructions(u"CLR %1"_s, {byteBehind(counter)}) + lineEnd;
        if (!isPlaceholder(done) && done != lastBitName && !keepsValue(delay))
            code +=
                instructions(instruction[outputKind] == u'C' ? u"BSET %1"_s : u"BCLR %1"_s, {done})
                + lineEnd;
    }
    return code + goesOn + u':' + lineEnd;
}
