#include "build/resources/state_machines.h"

#include "model/program/segments.h"
#include "platform/numbers.h"

namespace {

using segment::sequenceCount, segment::statesPerSequence;

const QString separator = u"========"_s;
constexpr int packedNumberDigits = 4;
constexpr int packedRows = sequenceCount / 2;

// The page of the states: a column for each sequence, its name above the states, its calls below.
constexpr int nameRow = 0, callsRow = 33;
constexpr int firstSequenceColumn = 1;

constexpr QChar noSequence = u'N', indexed = u'I';

bool exists(const Sistema61 &sistema, int sequence) {
    return !sistema[sequenceNameCell(sequence)].isEmpty();
}

void clearStates(Sistema61 &sistema, int sequence) {
    for (int state = 0; state < statesPerSequence; ++state)
        sistema.Interface(state, sequence, {});
}

/// The form letters, each followed by a comma: "I,R,S,C,N,N,N,N,".
QString stateForms(const Sistema61 &sistema) {
    const QString standard = u"I,I,I,I,I,I,I,I,"_s;
    const QString &forms = sistema[cell::stateForms];
    return forms + mid(standard, forms.size() + 1);
}

constexpr int formPosition(int sequence) {
    return 2 * sequence;
}

} // namespace

void packStates(Sistema61 &sistema) {
    for (int pair = 0; pair < packedRows; ++pair)
        for (int state = 0; state < statesPerSequence; ++state)
            sistema.Interfaz(state, row::states + pair,
                             upper(sistema.Interface(state, 2 * pair)) + separator
                                 + zeroPadded(10 * state + pair, packedNumberDigits)
                                 + upper(sistema.Interface(state, 2 * pair + 1)));
}

void unpackStates(Sistema61 &sistema) {
    for (int pair = 0; pair < packedRows; ++pair)
        for (int state = 0; state < statesPerSequence; ++state) {
            const QString packed = upper(sistema.Interfaz(state, row::states + pair));
            const qsizetype end = find(packed, separator);
            const qsizetype next = end + separator.size() + packedNumberDigits;
            sistema.Interface(state, 2 * pair, end ? trim(left(packed, end - 1)) : QString());
            sistema.Interface(state, 2 * pair + 1, end ? trim(mid(packed, next)) : QString());
        }
}

void tidyStates(Sistema61 &sistema) {
    if (!exists(sistema, 0)) {
        for (int sequence = 0; sequence < sequenceCount; ++sequence) {
            clearStates(sistema, sequence);
            sistema.set(sequenceNameCell(sequence), {});
        }
    }
    for (int sequence = 0; sequence < sequenceCount; ++sequence)
        if (!exists(sistema, sequence)) {
            clearStates(sistema, sequence);
            break;
        }
    packStates(sistema);
}

int countingSequence(const Sistema61 &sistema, int sequence) {
    return sequence > 0 && sistema.Enlace(sequence - 1) == 1 ? sequence - 1 : sequence;
}

QStringList stateFlagsOf(const Sistema61 &sistema, int sequence) {
    QStringList flags;
    if (const QString &name = sistema[sequenceNameCell(sequence)]; !name.isEmpty())
        for (const Cell prefix : {cell::stateStartPrefix, cell::stateEndPrefix})
            flags += u"[%1_%2]"_s.arg(sistema[prefix], name);
    return flags;
}

QString stateRegisterOf(const Sistema61 &sistema, int sequence) {
    return u"[%1_%2]"_s.arg(sistema[cell::stateRegisterPrefix],
                            sistema[sequenceNameCell(sequence)]);
}

QChar stateFormOf(const Sistema61 &sistema, int sequence) {
    return stateForms(sistema)[formPosition(sequence)];
}

void completeStateForms(Sistema61 &sistema) {
    sistema.set(cell::stateForms, stateForms(sistema));
}

void markMissingSequences(Sistema61 &sistema) {
    QString forms = stateForms(sistema);
    for (int sequence = 0; sequence < sequenceCount; ++sequence) {
        QChar &form = forms[formPosition(sequence)];
        if (!exists(sistema, sequence))
            form = noSequence;
        else if (form == noSequence) // another program's forms may have come here
            form = indexed;
    }
    sistema.set(cell::stateForms, forms);
}

void fillStateTemplateCells(Sistema61 &sistema) {
    markMissingSequences(sistema);
    for (int sequence = 0; sequence < sequenceCount; ++sequence) {
        const int states = segment::firstState(sequence);
        sistema.set(stateSegmentOf(sequence),
                    exists(sistema, sequence) ? zeroPadded(states, 3) : QString());
        sistema.set(stateTableFormOf(sequence),
                    exists(sistema, sequence) ? stateFormOf(sistema, sequence) : noSequence);
    }
}

void checkSequenceName(Sistema61 &sistema, GridPage &page) {
    constexpr int firstNameRow = 25; // of the page of the tasks
    const int sequence =
        page.key == u"C3" ? page.Columna - firstSequenceColumn : page.Fila - firstNameRow;
    if (!page.typed || sequence < 0 || sequence >= sequenceCount)
        return;
    const auto used = [&sistema](int other) { return !sistema.Interface(0, other).isEmpty(); };
    if (page.typed->isEmpty() && (used(sequence) || used(sequence + 1)))
        page.typed = sistema[sequenceNameCell(sequence)];

    QString forms = stateForms(sistema);
    QChar &form = forms[formPosition(sequence)];
    if (page.typed->isEmpty())
        form = noSequence;
    else if (form == noSequence)
        form = indexed;
    sistema.set(cell::stateForms, forms);
}

void showSequenceNames(const Sistema61 &sistema, GridPage &page) {
    for (int sequence = 0; sequence < sequenceCount; ++sequence)
        page.set(nameRow, firstSequenceColumn + sequence, sistema[sequenceNameCell(sequence)]);
}

void showSequences(const Sistema61 &sistema, GridPage &page) {
    showSequenceNames(sistema, page);
    page.set(callsRow, 0, u"Bkp"_s);
    for (int sequence = 0; sequence < sequenceCount; ++sequence)
        page.set(callsRow, firstSequenceColumn + sequence,
                 decimal(number(sistema[stateCallsOf(sequence)])));
}

void storeSequences(Sistema61 &sistema, const GridPage &page) {
    tidyStates(sistema);
    for (int sequence = 0; sequence < sequenceCount; ++sequence)
        sistema.set(stateCallsOf(sequence), page.text(callsRow, firstSequenceColumn + sequence));
}
