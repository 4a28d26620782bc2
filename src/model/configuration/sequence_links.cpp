#include "model/configuration/sequence_links.h"

#include "model/configuration/name_marks.h"

namespace {

/// The name without the suffix of its own sequence: what sequences that belong together share.
QString baseName(const Sistema61 &sistema, int sequence) {
    const QString name = sistema[sequenceNameCell(sequence)];
    const QString suffix = sequenceSuffix(sequence);
    return name.endsWith(suffix) ? name.chopped(suffix.size()) : name;
}

} // namespace

void updateSequenceLinks(Sistema61 &sistema) {
    sistema.Borraenlace();
    QString previous = baseName(sistema, 0);
    bool previousContinues = false; // links only join pairs
    for (int sequence = 1; sequence < Sistema61::sequenceCount && !previous.isEmpty(); ++sequence) {
        const QString base = baseName(sistema, sequence);
        const bool continues = base == previous && !previousContinues;
        if (continues)
            sistema.Enlace(sequence - 1, 1);
        previousContinues = continues;
        previous = base;
    }
}

void renameContinuations(Sistema61 &sistema, Sistema61 before) {
    updateSequenceLinks(before);
    for (int sequence = 0; sequence + 1 < Sistema61::sequenceCount; ++sequence) {
        const Cell name = sequenceNameCell(sequence), next = sequenceNameCell(sequence + 1);
        if (before.Enlace(sequence) == 1 && !sistema[name].isEmpty()
            && sistema[name] != before[name] && sistema[next] == before[next])
            sistema.set(next, baseName(sistema, sequence) + sequenceSuffix(sequence + 1));
    }
}
