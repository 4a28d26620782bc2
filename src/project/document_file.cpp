#include "project/document_file.h"

#include "build/resources/routine_titles.h"
#include "build/resources/state_machines.h"
#include "files/table_text.h"
#include "platform/numbers.h"
#include "project/document_text.h"
#include "project/documentation.h"
#include "project/upgrade.h"

#include <algorithm>

namespace {

const QString lineEnd = u"\r\n"_s;

constexpr int storedEnvironmentRows = 120; ///< of which the header says 123

/// Lines that are shorter hold no row of the table.
constexpr int shortestTableLine = 25, shortestMapLine = 3, shortestProgramLine = 21;

template<typename Value>
CellRange allOf(const Table<Value> &table) {
    return {0, table.columns() - 1, 0, table.rows() - 1};
}

QString header(QStringView title, const QString &count) {
    return title.toString() + u'\t' + count + u'\t' + lineEnd;
}

QString bodyOf(ProgramDocument &document) {
    Sistema61 &sistema = document.sistema;
    const Programa61 &programa = document.programa;

    const TextTable &environment = sistema.Arrambiente();
    CellRange environmentRows = allOf(environment);
    environmentRows.lastRow = storedEnvironmentRows - 1;
    CellRange programRows = allOf(programa.Arrmain());
    programRows.firstRow = 1;
    programRows.lastRow = programa.Cantidadmain();

    return u"ARCHIVO DE ALMACENAMIENTO DE APLICACION PARA ZELVATRONIC"_s + lineEnd + lineEnd
           + header(document::environment, u"123"_s) + Arraytostring(environment, environmentRows)
           + lineEnd + header(document::documentation, u"64"_s) + lineEnd
           + lineEnd // the documentation stands behind the body
           + header(document::configuration, decimal(Sistema61::Entradas))
           + Arraytostring(sistema.Arrinterfaz(), allOf(sistema.Arrinterfaz())) + lineEnd
           + header(document::map, spacedDecimal(Programa61::Cantidadtareas))
           + Arraytostring(programa.Arrmapa(), allOf(programa.Arrmapa())) + lineEnd
           + header(document::program, spacedDecimal(programa.Cantidadmain()))
           + Arraytostring(programa.Arrmain(), programRows) + lineEnd
           + document::routines.toString() + u'\t' + lineEnd + programa.Rutinas + lineEnd
           + document::devices.toString() + u'\t' + lineEnd + programa.Devices + lineEnd
           + document::objects.toString() + u'\t' + lineEnd + lineEnd + document::end.toString()
           + u"\t\t"_s + lineEnd;
}

TextTable tableFrom(const document::Section &section, const TextTable &shape, int firstRow,
                    int shortestLine) {
    TextTable table(shape.columns(), shape.rows());
    CellRange range = allOf(table);
    range.firstRow = firstRow;
    range.lastRow = std::min(range.lastRow, firstRow + section.count - 1);
    Stringtoarray(section.text, table, range, shortestLine);
    return table;
}

void readEnvironment(const document::Section &section, Sistema61 &sistema) {
    if (!section.present)
        return;
    document::Section stored = section;
    stored.count = std::min(stored.count, storedEnvironmentRows);
    sistema.Arrambiente(tableFrom(stored, sistema.Arrambiente(), 0, shortestTableLine));
}

/// The options of this computer are never taken from a document.
void readConfiguration(const document::Section &section, Sistema61 &sistema) {
    if (!section.present)
        return;
    TextTable table = tableFrom(section, sistema.Arrinterfaz(), 0, shortestTableLine);
    constexpr int ownCells = 36;
    for (int cell = 0; cell < ownCells; ++cell)
        table.set(cell, row::environment, sistema.Interfaz(cell, row::environment));
    sistema.Arrinterfaz(table);
}

/// False when the map cannot be that of a program: the segments would not fit into one.
bool readMap(const document::Section &section, Programa61 &programa) {
    if (!section.present)
        return true;
    if (section.count <= 0)
        return false;
    NumberTable map(programa.Arrmapa().columns(), programa.Arrmapa().rows());
    CellRange range = allOf(map);
    range.lastRow = std::min(range.lastRow, section.count - 1);
    Stringtoarray(section.text, map, range, shortestMapLine);
    int rows = 0;
    for (int segment = 0; segment < map.rows(); ++segment) {
        const int count = map(Programa61::RowCount, segment);
        if (count < 0 || count >= Programa61::Entradas - rows)
            return false;
        rows += count;
    }
    programa.Arrmapa(map);
    return true;
}

/// False when rows are missing or too many.
bool readProgram(const document::Section &section, Programa61 &programa) {
    if (!section.present)
        return true;
    if (section.count <= 0 || section.count >= Programa61::Entradas)
        return false;
    TextTable rows = tableFrom(section, programa.Arrmain(), 1, shortestProgramLine);
    const int last = programa.Cantidadmain();
    if (rows(Programa61::Instruction, last).isEmpty() && last > 0)
        return false;
    for (int row = last + 1; row < rows.rows(); ++row)
        rows.clearRow(row);
    programa.Arrmain(rows);
    return true;
}

QString textOf(const document::Section &section) {
    QStringView text = section.text;
    while (text.endsWith(u'\r') || text.endsWith(u'\n'))
        text.chop(1);
    return text.toString();
}

} // namespace

bool Guardaprincipal(const QString &path, ProgramDocument &document, const BuildContext &context) {
    Sistema61 &sistema = document.sistema;
    sistema.set(cell::pasteBootloader, context.options.bootloader ? u"1"_s : QString());
    packStates(sistema);
    Armarutinas(sistema, document.programa);
    sistema.set(cell::programmerType, context.board.label);
    return Guardartf(path, {bodyOf(document), document.documentacion}, context.prompts);
}

bool readSections(const document::Sections &sections, ProgramDocument &program) {
    if (!sections.complete())
        return false;
    readEnvironment(sections[document::environment], program.sistema);
    readConfiguration(sections[document::configuration], program.sistema);
    if (!readMap(sections[document::map], program.programa)
        || !readProgram(sections[document::program], program.programa))
        return false;
    if (const document::Section &routines = sections[document::routines]; routines.present)
        program.programa.Rutinas = textOf(routines);
    if (const document::Section &devices = sections[document::devices]; devices.present)
        program.programa.Devices = textOf(devices);
    return true;
}

std::optional<ProgramDocument> Recuperaprincipal(const QString &path, ProgramDocument document,
                                                 QSettings &settings, Prompts &prompts) {
    const std::optional<StoredProgram> stored = Recuperartf(path, prompts);
    if (!stored)
        return {};
    const document::Sections sections(stored->body);
    if (!readSections(sections, document))
        return {};

    document.documentacion = stored->documentation;
    if (document.documentacion.isEmpty())
        document.documentacion = RichText(textOf(sections[document::documentation]));
    if (document.documentacion.isEmpty())
        document.documentacion = defaultDocumentation();

    Compatibilidad(document, settings, prompts);
    Armarutinas(document.sistema, document.programa);
    unpackStates(document.sistema);
    return document;
}
