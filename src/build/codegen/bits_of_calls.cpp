#include "build/codegen/bits_of_calls.h"

#include "build/codegen/joined_wires.h"
#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/segments.h"

#include <algorithm>

namespace {

/// The segments with a line that changes the last boolean in such a way.
template<typename Predicate>
Segments segmentsThatChangeIt(const std::vector<SheetCode> &program, Predicate isMeant) {
    Segments segments;
    for (const SheetCode &sheet : program)
        if (std::size_t(sheet.segment) < segments.size()) // a library may place any number
            segments.set(std::size_t(sheet.segment),
                         std::ranges::any_of(sheet.code.lines, [&](const CodeLine &line) {
                             return line.effects.changes & reg::resultBit && isMeant(line);
                         }));
    return segments;
}

/// Whenever the block works, the last boolean is 1: that is its condition, by this name or by the
/// one that the block above gives it.
bool isLastBitOne(const Programa61 &programa, int row) {
    if (isEnabledByLastBit(programa, row))
        return true;
    const int above = row - 1;
    if (isNegated(programa, row, 0) || segmentOfRow(programa, above) != segmentOfRow(programa, row))
        return false;
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        if (const OperandUse use = OperandUse::of(programa, above, operand);
            use.writes && use.kind == u'B')
            return !isNegated(programa, above, operand)
                   && programa.Main(Programa61::OperandValue + operand, above)
                          == programa.Main(Programa61::OperandValue, row);
    return false;
}

} // namespace

QSet<int> callsThatLeaveBits(const Programa61 &programa, const QList<SegmentCall> &calls,
                             const std::vector<SheetCode> &program) {
    const Segments changing = segmentsThatChangeIt(program, [](const CodeLine &) { return true; });
    const Segments clearing = segmentsThatChangeIt(
        program, [](const CodeLine &line) { return line.instruction().mnemonic != u"BSET"; });
    const CalledSegments called = calledSegments(calls);
    QSet<int> rows;
    for (const SegmentCall &call : calls) {
        const bool isOne = isLastBitOne(programa, call.row);
        if (isOne && segment::moduleOf(call.to) >= 0)
            continue; // behind a module, the next block on the line is told to work
        const Segments run = reachedFrom(Segments().set(std::size_t(call.to)), called);
        if ((run & (isOne ? clearing : changing)).any())
            rows += call.row;
    }
    return rows;
}

QHash<int, CallEffect> effectsOfCalls(const QList<SegmentCall> &calls,
                                      const std::vector<SheetCode> &program) {
    QSet<int> callers;
    for (const SegmentCall &call : calls)
        callers += call.row;

    std::array<Registers, segment::count> changed{}, left{};
    for (const SheetCode &sheet : program) {
        const auto segment = std::size_t(sheet.segment);
        if (segment >= changed.size())
            continue;
        left[segment] = leftBehind(sheet.code, callers);
        for (const CodeLine &line : sheet.code.lines) {
            if (!line.standsForBlock())
                continue;
            const Handover &handover = line.handover;
            const bool isCall = callers.contains(line.row);
            changed[segment] |= (isCall ? ~handover.leftByUsersCode : handover.lost) & ~reg::cells;
            changed[segment] |= cellsLostBy(handover);
        }
    }

    const CalledSegments called = calledSegments(calls);
    QHash<int, CallEffect> effects;
    for (const SegmentCall &call : calls) {
        const Segments run = reachedFrom(Segments().set(std::size_t(call.to)), called);
        Registers changes = 0, leaves = 0;
        for (std::size_t segment = 0; segment < run.size(); ++segment)
            if (run[segment]) {
                changes |= changed[segment];
                leaves |= left[segment];
            }
        if (leaves & reg::x) // an index comes with its high byte
            leaves |= reg::h;
        if (segment::moduleOf(call.to) >= 0) // a result there is for the operand of the call
            leaves &= ~reg::cells;
        CallEffect &effect = effects[call.row];
        effect.lost |= changes & ~leaves & (reg::a | reg::index | reg::cells);
        effect.untouched &= ~(changes | leaves);
    }
    return effects;
}
