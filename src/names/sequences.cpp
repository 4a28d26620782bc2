#include "names/sequences.h"

#include "model/program/segments.h"
#include "names/listing.h"

QStringList Listamaquinas(const Sistema61 &sistema) {
    return namesUpToGap(sistema, {group::sequences, row::fastGroup}, segment::sequenceCount);
}

QStringList Listaestados(const Sistema61 &sistema, int sequence) {
    if (sequence < 0 || sequence >= segment::sequenceCount)
        sequence = 0;
    QStringList states;
    for (int i = 0; i < segment::statesPerSequence && !sistema.Interface(i, sequence).isEmpty();
         ++i)
        states += sistema.Interface(i, sequence);
    return states;
}

QStringList Listabanderasestado(const Sistema61 &sistema) {
    const QStringList sequences = Listamaquinas(sistema);
    QStringList names;
    for (int i = 0; i < sequences.size(); ++i) {
        const QString form = mid(sistema[cell::stateForms], 2 * i + 1, 1);
        if (form == u"I" || form == u"R" || form == u",")
            for (const Cell prefix : {cell::stateStartPrefix, cell::stateEndPrefix})
                names += bracketed(sistema[prefix] + u'_' + sequences[i]);
    }
    return names;
}
