#include "project/document_file.h"

#include "build/resources/display.h"
#include "build/resources/routine_titles.h"
#include "build/resources/state_machines.h"
#include "files/table_text.h"
#include "model/program/segment_lists.h"
#include "platform/numbers.h"
#include "project/document_text.h"
#include "project/documentation.h"
#include "project/upgrade.h"

#include <algorithm>

namespace {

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
           + document::routines.toString() + u'\t' + lineEnd
           + document::asSectionText(programa.Rutinas) + lineEnd + document::devices.toString()
           + u'\t' + lineEnd + document::asSectionText(programa.Devices) + lineEnd
           + document::objects.toString() + u'\t' + lineEnd + lineEnd + document::end.toString()
           + u"\t\t"_s + lineEnd;
}

/// The section is there and holds all the rows that its header counts. A row too many would move
/// all behind it to other meanings; only of this version is it known that it writes none.
bool isWhole(const document::Sections &sections, QStringView title, int shortestLine) {
    const document::Section &section = sections[title];
    int rows = 0;
    qsizetype start = 0;
    for (qsizetype end = 0; (end = section.text.indexOf(u'\n', start)) >= 0; start = end + 1)
        rows += end - start >= shortestLine;
    return section.present
           && (sections.isCurrent() ? rows == section.count : rows >= section.count);
}

template<typename Value>
Table<Value> tableFrom(const document::Section &section, const Table<Value> &shape, int firstRow,
                       int shortestLine) {
    Table<Value> table(shape.columns(), shape.rows());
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
    TextTable table = tableFrom(section, sistema.Arrinterfaz(), 0, shortestTableLine);
    for (int cell = 0; cell < settingCells; ++cell)
        table.set(cell, row::environment, sistema.Interfaz(cell, row::environment));
    sistema.Arrinterfaz(table);
}

/// False when the map is not that of the rows: they would come into the wrong segments, or be lost.
bool readMap(const document::Section &section, int programRows, Programa61 &programa) {
    const NumberTable map = tableFrom(section, programa.Arrmapa(), 0, shortestMapLine);
    int rows = 0;
    for (int segment = 0; segment < map.rows(); ++segment) {
        const int count = map(Programa61::RowCount, segment);
        if (count < 0 || count > programRows - rows)
            return false;
        rows += count;
    }
    programa.Arrmapa(map);
    return rows == programRows;
}

/// The texts of formats that were edited behind the blocks.
void completeFormats(ProgramDocument &program) {
    Programa61 &programa = program.programa;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        if (const QString instruction = programa.Main(Programa61::Instruction, row);
            instruction.startsWith(u"VS"))
            for (int column = Programa61::OperandValue;
                 column < Programa61::OperandValue + Programa61::operandCount; ++column)
                programa.Main(
                    column, row,
                    withFormatText(program.sistema, instruction, programa.Main(column, row)));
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
    const document::Section &configuration = sections[document::configuration];
    const document::Section &map = sections[document::map];
    const document::Section &rows = sections[document::program];
    if (!sections.complete() || !isWhole(sections, document::configuration, shortestTableLine)
        || !isWhole(sections, document::map, shortestMapLine)
        || !isWhole(sections, document::program, shortestProgramLine) || rows.count < 1
        || rows.count >= Programa61::Entradas || !readMap(map, rows.count, program.programa))
        return false;
    program.programa.Arrmain(tableFrom(rows, program.programa.Arrmain(), 1, shortestProgramLine));
    readEnvironment(sections[document::environment], program.sistema);
    readConfiguration(configuration, program.sistema);
    completeFormats(program);
    if (const document::Section &routines = sections[document::routines]; routines.present)
        program.programa.Rutinas = textOf(routines);
    if (const document::Section &devices = sections[document::devices]; devices.present)
        program.programa.Devices = textOf(devices);
    return true;
}

RichText documentationOf(const StoredProgram &stored, const document::Sections &sections) {
    if (!stored.documentation.isEmpty())
        return stored.documentation;
    const QString plain = textOf(sections[document::documentation]);
    return plain.isEmpty() ? defaultDocumentation() : RichText(plain);
}

std::optional<ProgramDocument> Recuperaprincipal(const QString &path, QSettings &settings,
                                                 Prompts &prompts) {
    const std::optional<StoredProgram> stored = Recuperartf(path, prompts);
    if (!stored)
        return {};
    const document::Sections sections(stored->body);
    ProgramDocument document;
    if (!readSections(sections, document)) {
        prompts.message({.text = u"El Archivo es Para Otro Tipo de Aplicativo"_s,
                         .icon = Prompts::Icon::Critical});
        return {};
    }
    document.documentacion = documentationOf(*stored, sections);
    Compatibilidad(document, settings, prompts);
    Armarutinas(document.sistema, document.programa);
    unpackStates(document.sistema);
    closeSegmentLists(document.sistema, document.programa);
    return document;
}
