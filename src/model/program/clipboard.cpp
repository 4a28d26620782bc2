#include "model/program/clipboard.h"

#include "files/table_text.h"
#include "files/text_file.h"
#include "model/configuration/name_marks.h"
#include "model/program/name_uses.h"
#include "model/program/renaming.h"
#include "model/program/rows.h"
#include "model/program/ubicacion61.h"
#include "model/program/undo_ring.h"
#include "platform/folders.h"
#include "platform/numbers.h"

#include <algorithm>
#include <utility>

namespace {

// The file begins with this and the number of rows in four digits, in a line of its own.
const QString heading = u"ZvdClipper="_s;
constexpr int countDigits = 4;

template<typename Value>
CellRange allCells(const Table<Value> &table) {
    return {.lastColumn = table.columns() - 1, .lastRow = table.rows() - 1};
}

CellRange rowsInUse(const Programa61 &programa) {
    return {
        .lastColumn = Programa61::Campos - 1, .firstRow = 1, .lastRow = programa.Cantidadmain()};
}

bool hasSelection(const Programa61 &programa, const Ubicacion61 &ubicacion) {
    const int segment = programa.Tarea;
    return ubicacion.Inisel > 0 && ubicacion.Finsel >= ubicacion.Inisel
           && ubicacion.Inisel >= programa.Mapa(Programa61::FirstRow, segment)
           && ubicacion.Finsel <= programa.Mapa(Programa61::LastRow, segment);
}

void clearSelection(Ubicacion61 &ubicacion) {
    ubicacion.Inisel = ubicacion.Finsel = 0;
}

/// Rows that a file really holds, whatever number it announces.
int rowsIn(QStringView text, int announced) {
    int rows = 0;
    for (const QStringView line : text.tokenize(lineEnd)) {
        if (rows == announced || !line.contains(u'\t'))
            break;
        ++rows;
    }
    return rows;
}

} // namespace

bool Clipboard::copy(const Programa61 &programa, const Ubicacion61 &ubicacion) {
    if (!hasSelection(programa, ubicacion))
        return false;
    const int rows = ubicacion.Finsel - ubicacion.Inisel + 1;
    m_rows = TextTable(Programa61::Campos, rows);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < Programa61::Campos; ++column)
            m_rows.set(column, row, programa.Main(column, ubicacion.Inisel + row));
    m_stored = m_rows;
    const QString file =
        heading + zeroPadded(rows, countDigits) + lineEnd + Arraytostring(m_rows, allCells(m_rows));
    if (Guardacadena(path(), file, m_prompts) && origin) {
        const TextTable &settings = origin->Arrinterfaz();
        const NumberTable &segments = originProgram.Arrmapa();
        Guardacadena(originPath(),
                     file + lineEnd + Arraytostring(settings, allCells(settings))
                         + Arraytostring(segments, allCells(segments))
                         + Arraytostring(originProgram.Arrmain(), rowsInUse(originProgram))
                         + originProgram.Devices,
                     m_prompts);
    }
    return true;
}

bool Clipboard::cut(Programa61 &programa, Ubicacion61 &ubicacion, UndoRing &undo,
                    const QString &treeKey) {
    if (!copy(programa, ubicacion))
        return false;
    undo.push({programa, treeKey});
    Borrarsegmento(programa, ubicacion.Inisel, ubicacion.Finsel, programa.Tarea);
    clearSelection(ubicacion);
    return true;
}

bool Clipboard::paste(Programa61 &programa, Ubicacion61 &ubicacion, UndoRing &undo,
                      const QString &treeKey) {
    const int segment = programa.Tarea, behind = programa.Mapa(Programa61::LastRow, segment) + 1;
    int row = ubicacion.Inisel > 0 ? ubicacion.Inisel : ubicacion.Puntero;
    clearSelection(ubicacion);
    // Selection and cursor may have stayed in another segment.
    if (row < programa.Mapa(Programa61::FirstRow, segment) || row > behind)
        row = behind;
    row = lineStart(programa, row); // a line is not cut in two
    if (!canOpenRows(programa, row, Longclip(), segment))
        return false;
    undo.push({programa, treeKey});
    return Insertarsegmento(programa, m_rows, row, segment);
}

QStringList Clipboard::operands() const {
    QStringList operands;
    for (int row = 0; row < Longclip(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            operands += m_rows(Programa61::OperandValue + operand, row);
    return operands;
}

void Clipboard::changeOperands(const OperandChange &change) {
    for (int row = 0; row < Longclip(); ++row)
        for (int column = Programa61::OperandValue;
             column < Programa61::OperandValue + Programa61::operandCount; ++column)
            m_rows.set(column, row,
                       change(m_rows(Programa61::Instruction, row), m_rows(column, row)));
}

QString Clipboard::path() const {
    return m_folders.path(u"Clipper.txt"_s);
}

QString Clipboard::originPath() const {
    return m_folders.path(u"Clipper_Origen.txt"_s);
}

/// It begins with the text of the file that it belongs to.
void Clipboard::loadOrigin(const QString &file) {
    origin.reset();
    originProgram = {};
    const QString text = Recuperacadena(originPath()).value_or(QString());
    if (!text.startsWith(file))
        return;
    QString known = text.sliced(file.size());
    const auto take = [&known](auto table, const CellRange &range) {
        Stringtoarray(known, table, range);
        known = known.section(lineEnd, range.lastRow - range.firstRow + 1);
        return table;
    };
    const TextTable settings = origin.emplace().Arrinterfaz();
    origin->Arrinterfaz(take(settings, allCells(settings)));
    const NumberTable segments = originProgram.Arrmapa();
    originProgram.Arrmapa(take(segments, allCells(segments)));
    originProgram.Arrmain(take(originProgram.Arrmain(), rowsInUse(originProgram)));
    known.chop(lineEnd.size()); // of the file
    originProgram.Devices = known;
}

void Clipboard::followNewNames(const UndoRing &undo) {
    const auto &names = undo.newNames();
    for (qsizetype known = m_knownNames; isOfOpenProgram && known < names.size(); ++known) {
        const auto &[oldName, newName] = names[known];
        changeOperands([&](const QString &, const QString &operand) {
            return withOtherName(operand, oldName, newName);
        });
        if (!origin)
            continue;
        if (const auto place = findName(*origin, Quitamarca(oldName, u'(')))
            setNameAt(*origin, *place, Quitamarca(newName, u'('));
        Reemplazaetiqueta(originProgram, oldName, newName);
    }
    m_knownNames = names.size();
}

void Clipboard::disown() {
    leftProgram.clear();
    isOfOpenProgram = false;
}

/// A file that is missing or not ours leaves the rows that are here.
void Clipboard::load() {
    const QString text = Recuperacadena(path()).value_or(QString());
    if (!text.startsWith(heading))
        return;
    const int announced = std::clamp(wholeNumber(mid(text, heading.size() + 1, countDigits)), 0,
                                     Programa61::Entradas - 1);
    const QStringView rows = QStringView(text).mid(heading.size() + countDigits + lineEnd.size());
    const int count = rowsIn(rows, announced);
    TextTable loaded(Programa61::Campos, count);
    Stringtoarray(rows, loaded, allCells(loaded));
    if (loaded != m_stored) {
        m_rows = m_stored = loaded;
        loadOrigin(text);
        disown();
    }
}
