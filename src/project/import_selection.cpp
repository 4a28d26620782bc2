#include "project/import_selection.h"

#include "build/resources/state_machines.h"
#include "model/program/editable_devices.h"
#include "model/program/rows.h"
#include "model/program/segment_lists.h"
#include "platform/prompts.h"
#include "project/document_file.h"
#include "project/import_list.h"

namespace {

/// Which modes a row offers follows from the fourth character of its text.
ImportMode nextMode(ImportMode present, const QString &text) {
    const QString kind = mid(text, 4, 1);
    ImportMode first = ImportMode::Completa, second = ImportMode::Sobreescribe;
    if (kind == u"F") {
        first = ImportMode::Reemplaza;
        second = ImportMode::Complementa;
    } else if (kind == u"T" || kind == u"D") {
        first = ImportMode::Reemplaza;
        second = ImportMode::Adiciona;
    }
    return present == ImportMode::None ? first : present == first ? second : ImportMode::None;
}

/// Others than the one that every program begins with.
bool hasOwnBlocks(const Programa61 &programa, int segment) {
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    return programa.Mapa(Programa61::RowCount, segment) > isPlaceholder(programa, first);
}

void refuse(const QString &text, Prompts::Icon icon, Prompts &prompts) {
    prompts.message({.text = text, .icon = icon});
}

} // namespace

QString nameOf(ImportMode mode) {
    static const QString names[]{
        {}, u"Reemplaza"_s, u"Complementa"_s, u"Adiciona"_s, u"Completa"_s, u"Sobreescribe"_s,
    };
    return names[int(mode)];
}

std::optional<Import> Activaimportacion(const QString &path, Prompts &prompts) {
    const std::optional<StoredProgram> stored = Recuperartf(path, prompts);
    if (!stored)
        return {};
    const document::Sections sections(stored->body);
    if (sections.complete() && !sections.isCurrent()) {
        refuse(u"Debe Actualizar el Programa a Importar a la Presente Versión"_s,
               Prompts::Icon::None, prompts);
        return {};
    }
    Import import;
    if (!readSections(sections, import.other)) {
        refuse(u"Archivo no Válido"_s, Prompts::Icon::Exclamation, prompts);
        return {};
    }
    renewDeliveredDevices(import.other.programa.Devices); // as whoever opens it does
    import.other.documentacion = documentationOf(*stored, sections);
    unpackStates(import.other.sistema);
    closeSegmentLists(import.other.sistema, import.other.programa);
    import.rows = importList(import.other);
    return import;
}

void Seleccionaimportacion(Import &import, int row) {
    using Kind = ImportRow::Kind;
    QList<ImportRow> &rows = import.rows;
    if (row < 0 || row >= rows.size() || rows[row].kind == Kind::Gap
        || rows[row].kind == Kind::Separator)
        return;
    const Kind clicked = rows[row].kind;
    // A title offers what its rows do.
    qsizetype item = row;
    while (item + 1 < rows.size()
           && (rows[item].kind == Kind::Group || rows[item].kind == Kind::Subgroup))
        ++item;
    const ImportMode mode = nextMode(rows[row].mode, rows[item].text);
    rows[row].mode = mode;
    if (clicked != Kind::Group && clicked != Kind::Subgroup)
        return;
    for (qsizetype below = row + 1; below < rows.size(); ++below) {
        const Kind kind = rows[below].kind;
        if (kind == Kind::Gap || kind == Kind::Separator || kind == Kind::Group
            || (kind == Kind::Subgroup && clicked == Kind::Subgroup))
            return;
        // Its blocks are not lost by a click that did not mean this sheet.
        const bool isEmptySheet =
            kind == Kind::Task && !hasOwnBlocks(import.other.programa, rows[below].first);
        rows[below].mode = isEmptySheet ? ImportMode::None : mode;
    }
}
