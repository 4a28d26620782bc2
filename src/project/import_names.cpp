#include "project/import_names.h"

#include "build/resources/display.h"
#include "build/resources/tables.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/name_uses.h"
#include "project/complement_rows.h"
#include "project/import_sequences.h"
#include "project/import_settings.h"

#include <algorithm>

namespace {

bool comes(const Import &import, int settingsRow) {
    return std::ranges::any_of(import.rows, [&](const ImportRow &row) {
        return row.kind == ImportRow::Kind::Configuration && row.mode != ImportMode::None
               && settingsRow >= row.first && settingsRow < row.first + row.count;
    });
}

QStringList valuesOfTables(const Import &import) {
    QStringList values;
    for (int table = 0; table < user_table::count; ++table)
        if (const int row = user_table::rowOf(table); comes(import, row))
            for (int value = 0; value < user_table::valueCount; ++value)
                values += import.other.sistema.Interfaz(user_table::firstValue + value, row);
    values.removeDuplicates();
    return values;
}

/// A state whose sequence does not come, or a constant that has another value.
bool isSomethingElse(const Sistema61 &sistema, const Import &import,
                     const ImportedSequences &sequences, const QString &value) {
    const Sistema61 &other = import.other.sistema;
    const QString name = Quitamarca(value, u'(');
    const std::optional<NamePlace> theirs = findName(other, name);
    if (!theirs || !findName(sistema, name))
        return false;
    return theirs->isState
               ? !sequences.places.contains(theirs->place.row)
               : name != value
                     && namesOfOtherThings(sistema, other, theirs->place.row, 1).contains(name);
}

} // namespace

QString bareName(const QString &stored) {
    return upper(Propfunciones::presenta(stored));
}

NamedImport withNamesOfHere(Import import, const ProgramDocument &program) {
    ProgramDocument imported = program; // the settings may bring sequences
    for (const ImportRow &page : pagesOf(import))
        importSettings(import.other, page, imported);
    import.other.sistema = withLinesOfHere(imported.sistema, import.other.sistema);
    const ImportedSequences sequences = placeSequences(import, imported.sistema);

    QStringList otherThings;
    for (const QString &value : valuesOfTables(import))
        if (isSomethingElse(imported.sistema, import, sequences, value))
            otherThings += Quitamarca(value, u'(');
    changeNamesInSettings(import.other.sistema,
                          [&](const QString &name) { return sequences.operandHere(name); });
    return {import, otherThings};
}
