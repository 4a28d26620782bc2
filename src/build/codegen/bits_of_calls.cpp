#include "build/codegen/bits_of_calls.h"

#include "build/codegen/joined_wires.h"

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

} // namespace

QSet<int> callsThatLeaveBits(const BuildContext &context, const std::vector<SheetCode> &program) {
    const Segments changing = segmentsThatChangeIt(program, [](const CodeLine &) { return true; });
    const Segments clearing = segmentsThatChangeIt(
        program, [](const CodeLine &line) { return line.instruction().mnemonic != u"BSET"; });
    const QList<SegmentCall> calls =
        callsOf(context.sistema, context.programa, context.prepared.aliases);
    CalledSegments called;
    for (const SegmentCall &call : calls)
        called[std::size_t(call.from)].set(std::size_t(call.to));
    QSet<int> rows;
    for (const SegmentCall &call : calls) {
        const bool findsOne = isEnabledByLastBit(context.programa, call.row);
        const Segments run = reachedFrom(Segments().set(std::size_t(call.to)), called);
        if ((run & (findsOne ? clearing : changing)).any())
            rows += call.row;
    }
    return rows;
}
