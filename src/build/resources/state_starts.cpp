#include "build/resources/state_starts.h"

#include "build/resources/state_exits.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/segments.h"
#include "model/program/structure_check.h"
#include "platform/text.h"

#include <utility>

namespace {

/// It works only under a condition.
bool isWithinBlock(const Programa61 &programa, int row, int segment) {
    for (int start = programa.Mapa(Programa61::FirstRow, segment); start < row; ++start)
        if (opensBlock(programa, start) && endOfBlock(programa, start, segment) > row)
            return true;
    return false;
}

/// The blocks that may not work although this line does: those of the conditional block or the
/// selector that it opens, and of the routines that it calls, as far as they stand under a
/// condition.
QList<int> blocksUnder(const Sistema61 &sistema, const Programa61 &programa, int row) {
    const int segment = segmentOfRow(programa, row), last = lastOfLine(programa, row, segment);
    const int end = opensBlock(programa, last) ? endOfBlock(programa, last, segment) : last + 1;
    QList<std::pair<int, bool>> reached, entered; // and whether there is a condition
    for (int inner = row; inner < end; ++inner)
        reached += {inner, inner > last};
    QList<int> rows;
    for (qsizetype i = 0; i < reached.size(); ++i) {
        const auto [block, mayRest] = reached[i];
        if (mayRest && !rows.contains(block))
            rows += block;
        const bool callRests =
            mayRest
            || (hasEnabler(programa, block)
                && programa.Main(Programa61::OperandValue, block) != u"[VERDADERO]");
        const std::pair call(segmentCalledBy(sistema, programa, block), callRests);
        if (call.first < 0 || entered.contains(call))
            continue;
        entered += call;
        int inner = programa.Mapa(Programa61::FirstRow, call.first);
        for (; isInSegment(programa, inner, call.first); ++inner)
            reached += {inner, callRests || isWithinBlock(programa, inner, call.first)};
    }
    return rows;
}

/// The sequence with each of whose states the block waits anew.
std::optional<int> sequenceRestarting(const Sistema61 &sistema, const Programa61 &programa,
                                      int row) {
    const QString &instruction = programa.Main(Programa61::Instruction, row);
    if (!isDelay(instruction) && !instruction.startsWith(u"FD"))
        return {};
    const auto end = stateEndedBy(sistema, programa, row, timerOutput);
    return end && end->atStart ? std::optional(end->sequence) : std::nullopt;
}

/// A state runs within another one: a block calls it, or a selector that does not stand in a task.
bool nestsStates(const Programa61 &programa) {
    for (int row = 1; row <= programa.Cantidadmain(); ++row) {
        const QString &code = programa.Main(Programa61::Instruction, row);
        if (code.startsWith(u"PE")
            || (code.startsWith(u"SE") && segment::groupOfTask(segmentOfRow(programa, row)) < 0))
            return true;
    }
    return false;
}

/// The bits that tell when a state begins. Both parts of a long sequence have one.
QStringList startsOf(const Sistema61 &sistema, int sequence) {
    QStringList starts;
    for (int part = 0; part < segment::sequenceCount; ++part)
        if (countingSequence(sistema, part) == countingSequence(sistema, sequence))
            starts += stateFlagsOf(sistema, part).value(0);
    return starts;
}

} // namespace

QList<int> delaysMissingStart(const Sistema61 &sistema, const Programa61 &programa, int row) {
    const int segment = segmentOfRow(programa, row), sequence = segment::sequenceOf(segment);
    QList<int> delays;
    if (sequence < 0 || !hasStateFlags(stateFormOf(sistema, sequence))
        || isWithinBlock(programa, row, segment))
        return delays;
    const QStringList starts = startsOf(sistema, sequence);
    for (const int inner : blocksUnder(sistema, programa, row)) {
        const QString instruction = programa.Main(Programa61::Instruction, inner);
        const bool waits = isDelay(instruction) || instruction.startsWith(u"FD");
        const auto end = waits ? stateEndedBy(sistema, programa, inner, timerOutput) : std::nullopt;
        const bool beginsWithState =
            instruction.startsWith(u"SD")
            && starts.contains(programa.Main(Programa61::OperandValue, inner));
        if (beginsWithState || (end && end->atStart))
            delays += inner;
    }
    return delays;
}

bool isStartAskedBehind(const Sistema61 &sistema, const Programa61 &programa, int row,
                        int sequence) {
    const int changing = segmentOfRow(programa, row);
    // The items of a selector become one block, which has no row. Who calls a state may do so below
    // the one that changes.
    const bool mayBeInState = changing < 0 || segment::isRoutine(changing)
                              || segment::moduleOf(changing) >= 0 || nestsStates(programa);
    const auto isOwn = [&](int part) {
        return part >= 0 && countingSequence(sistema, part) == countingSequence(sistema, sequence);
    };
    const bool isInState = isOwn(segment::sequenceOf(changing));
    const QStringList starts = startsOf(sistema, sequence);
    for (int segment = 0; segment < segment::count; ++segment) {
        const bool isElsewhere = segment != changing;
        if (isElsewhere && !mayBeInState && isOwn(segment::sequenceOf(segment)))
            continue; // one state runs in a turn
        // The lines of a task above the change may come again before its selector does.
        int next = isElsewhere || mayBeInState || !isInState
                       ? programa.Mapa(Programa61::FirstRow, segment)
                       : row + 1;
        for (; isInSegment(programa, next, segment); ++next) {
            if ((isInState || mayBeInState)
                && isOwn(sequenceRestarting(sistema, programa, next).value_or(-1)))
                return true;
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                if (starts.contains(programa.Main(Programa61::OperandValue + operand, next)))
                    return true;
        }
    }
    return false;
}
