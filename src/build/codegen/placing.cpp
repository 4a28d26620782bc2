#include "build/codegen/placing.h"

#include "build/codegen/interrupt_endings.h"
#include "build/codegen/scheduler_blocks.h"
#include "build/resources/data_sheets.h"
#include "build/resources/scan_groups.h"
#include "build/resources/state_machines.h"
#include "model/program/segment_lists.h"
#include "platform/numbers.h"

#include <QStringBuilder>

namespace {

struct Placing {
    BuildContext &context;
    GeneratorState &state;
    CodeWriter &writer;
    QString behind; ///< what stands behind the directive's name

    /// "=3" names sequence 3.
    int sequence() const { return std::max(0, wholeNumber(mid(behind, 2, 1))); }
};

QString numbered(QStringView name, int segment) {
    return name % zeroPadded(segment, 3);
}

// --- Segments ---

/// The fast tasks before and those after the scan count as one segment each.
void placeSegment(Placing &place) {
    const Sistema61 &sistema = place.context.sistema;
    const int number = wholeNumber(place.behind);
    place.state.forgetIndex();
    place.writer.segment(number);

    constexpr int slotsBeforeScan = segment::fastTaskCount / 2;
    int first = 0, count = 0;
    if (number == segment::fastTask(0)) {
        count = wholeNumber(sistema[cell::fastTaskSlots]);
    } else if (number == segment::fastTask(slotsBeforeScan)) {
        first = slotsBeforeScan;
        count = wholeNumber(sistema[cell::lateFastTaskSlots]);
    }
    for (int slot = 1; slot < std::min(count, slotsBeforeScan); ++slot)
        place.writer.segment(segment::fastTask(first + slot));
}

// --- States ---

QList<int> stateSegments(const Sistema61 &sistema, int sequence) {
    return namedSegments(sistema, {SheetKind::State, sequence});
}

void placeStateTable(Placing &place) {
    const int sequence = place.sequence();
    place.writer.label(u"ROMET"_s + decimal(sequence));
    for (const int segment : stateSegments(place.context.sistema, sequence))
        place.writer.label(numbered(u"STD", segment),
                           u"\tDC.W\t"_s + numbered(u"EST", segment) + u'_');
    const Sistema61 &sistema = place.context.sistema;
    if (sistema.Enlace(sequence) != 1) // else it goes on in the next table
        place.writer.label(u"FINET"_s + decimal(countingSequence(sistema, sequence)));
}

/// Sequences of the forms S and C are left by a jump, the others by a return.
bool endsWithJump(const Sistema61 &sistema, int sequence) {
    const QString &form = sistema[stateTableFormOf(sequence)];
    return form == u"S" || form == u"C";
}

/// The form R keeps two flags above the place of a state, which they leave 16 KB.
void checkDistance(Placing &place, int sequence, int segment) {
    const Sistema61 &sistema = place.context.sistema;
    if (stateFormOf(sistema, sequence) != u'R')
        return;
    place.writer.line(
        u"\t\tDS.B\t{($3FFF - (%1_ - ROMES%2_)) >> 16}\t; EL ESTADO %3 QUEDA LEJOS DEL "
        "PRIMERO. ELIJA EL FORMATO I O S PARA SU PROCESO"_s.arg(
            numbered(u"EST", segment), decimal(countingSequence(sistema, sequence)),
            sistema.Interface(segment - segment::firstState(sequence), sequence)));
}

void placeStateCode(Placing &place) {
    const Sistema61 &sistema = place.context.sistema;
    const int sequence = place.sequence();
    for (const int segment : stateSegments(sistema, sequence)) {
        place.writer.label(numbered(u"EST", segment));
        checkDistance(place, sequence, segment);
        place.writer.segment(segment);
        if (endsWithJump(sistema, sequence))
            place.writer.instructions(u"JMP RETES%1_"_s,
                                      {decimal(countingSequence(sistema, sequence))});
        else
            place.writer.instructions(u"RTS"_s);
        place.writer.line({});
    }
}

/// Nobody runs the states of a sequence without a selector, but they still jump back to it.
void placeMissingReturns(Placing &place) {
    const Sistema61 &sistema = place.context.sistema;
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        if (endsWithJump(sistema, sequence) && !sistema.Interface(0, sequence).isEmpty()
            && !place.state.sequencesWithReturn.contains(sequence))
            place.writer.label(u"RETES"_s + decimal(sequence));
}

// --- Routines and functional modules ---

void placeSubroutine(Placing &place, int segment) {
    place.writer.label(numbered(u"RUT", segment));
    place.writer.segment(segment);
    place.writer.instructions(u"RTS"_s);
    place.writer.line({});
}

void placeInterruptRoutine(Placing &place, int segment, int fastTask) {
    place.writer.label(numbered(u"RUT", segment), u"\tPSHH");
    place.writer.segment(segment);
    place.writer.line({});
    writeInterruptEnding(place.context.sistema, fastTask, place.writer);
    place.writer.instructions(u"PULH; RTI"_s);
    place.writer.line({});
}

void placeRoutine(Placing &place, int segment) {
    const QString &interrupts = place.context.prepared.Interrupciones;
    const QString entry = u'@' + numbered(u"RUT", segment) + u'_'; // its fast task stands behind it
    const qsizetype found = find(interrupts, entry);
    if (found > 0)
        placeInterruptRoutine(place, segment,
                              wholeNumber(mid(interrupts, found + entry.size(), 1)));
    else
        placeSubroutine(place, segment);
}

void placeRoutines(Placing &place) {
    const Sistema61 &sistema = place.context.sistema;
    for (const SegmentList &list :
         segmentLists(SheetKind::Routine) + segmentLists(SheetKind::Module))
        for (const int segment : namedSegments(sistema, list))
            placeRoutine(place, segment);
}

// --- Tables and the scheduler ---

/// Only this directive has text of the template behind it.
void placeSelectionTables(Placing &place) {
    constexpr qsizetype lineEndLength = 2;
    placeMissingReturns(place);
    place.writer.text(place.state.Tablasseleccion);
    place.writer.text(place.state.sharedRoutines);
    place.writer.text(mid(place.behind, lineEndLength + 1));
}

void placeDataSheets(Placing &place) {
    place.writer.text(dataSheetCode(place.context.sistema, place.context.prepared.aliases));
}

void placeSchedulerBlock(Placing &place) {
    writeSchedulerBlock(place.behind, place.context, place.state, place.writer);
}

struct Directive {
    QStringView name;
    void (*place)(Placing &);
};

constexpr Directive directives[] = {
    {u";INCLUDE CODE_MAP=", placeSegment},          {u";INCLUDE TAB_STATES", placeStateTable},
    {u";INCLUDE TAB_SELECT", placeSelectionTables}, {u";INCLUDE TAB_SHEETS", placeDataSheets},
    {u";INCLUDE CODE_STATES", placeStateCode},      {u";INCLUDE CODE_ROUTINES", placeRoutines},
    {u";INCLUDE BLOCK_", placeSchedulerBlock},
};

} // namespace

bool placeCode(const QString &chunk, BuildContext &context, GeneratorState &state,
               CodeWriter &writer) {
    for (const Directive &directive : directives) {
        const qsizetype at = chunk.indexOf(directive.name);
        if (at < 0)
            continue;
        writer.text(QStringView(chunk).first(at));
        Placing place{context, state, writer, chunk.sliced(at + directive.name.size())};
        directive.place(place);
        return true;
    }
    return false;
}
