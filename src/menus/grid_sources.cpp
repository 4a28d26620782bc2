#include "menus/grid_sources.h"

#include "build/resources/data_sheets.h"
#include "build/resources/scan_groups.h"
#include "build/resources/tables.h"
#include "grid/cell_commit.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"
#include "grid/reference_paste.h"
#include "menus/grid_pickers.h"
#include "platform/numbers.h"
#include "workbench/grid_editing.h"
#include "workbench/workbench.h"

namespace {

/// The pages by the names that the project tree gives them.
constexpr struct SourceName {
    QStringView key, name;
} sourceNames[] = {
    {pageKey::tablesA, u"T_Fijas_A"},
    {pageKey::tablesB, u"T_Fijas_B"},
    {pageKey::tablesC, u"T_Fijas_C"},
    {pageKey::flashFields, u"T_Flash_A"},
    {pageKey::moreFlashFields, u"T_Flash_B"},
    {pageKey::constants, u"Constantes_A"},
    {pageKey::moreConstants, u"Constantes_B"},
    {pageKey::variables, u"Ram_Directa"},
    {pageKey::ramFields, u"Ram_Vectores"},
    {pageKey::formats, u"Formatos"},
    {pageKey::states, u"Estados"},
    {pageKey::groups, u"Rutinas"},
    {pageKey::converter, u"Analogas"},
};

/// A page that continues another is of use when that one is full, that of a device when it runs.
bool isSourceInUse(const Sistema61 &sistema, QStringView key) {
    const auto filled = [&](Cell place) { return !sistema[place].isEmpty(); };
    const auto hasTable = [&](int table) {
        return filled({user_table::name, user_table::rowOf(table)});
    };
    constexpr int firstOfB = 0, lastOfB = 7, lastOfA = 15;
    if (key == pageKey::tablesB)
        return hasTable(firstOfB) || hasTable(lastOfA);
    if (key == pageKey::tablesC)
        return hasTable(lastOfB);
    if (key == pageKey::moreFlashFields)
        return filled(cell::lastFlashVector);
    if (key == pageKey::moreConstants)
        return filled(cell::lastConstant);
    if (key == pageKey::states)
        return filled({group::sequences, row::fastGroup});
    if (key == pageKey::formats)
        return number(ofAllGroups(sistema, group::display)) > 0;
    return key != pageKey::converter || !ofAllGroups(sistema, group::converter).isEmpty();
}

Prompts::Item namedSource(Workbench &workbench, QStringView key) {
    return sourceItem(workbench,
                      std::ranges::find(sourceNames, key, &SourceName::key)->name.toString(), key);
}

QList<Prompts::Item> sourcesInUse(Workbench &workbench, std::initializer_list<QStringView> keys) {
    QList<Prompts::Item> items;
    for (const QStringView key : keys)
        if (isSourceInUse(workbench.open.sistema, key))
            items += namedSource(workbench, key);
    return items;
}

enum class ValueWidth { Bytes, Words };

void tellUnfitFigure(Prompts &prompts, const QString &figure, bool words) {
    if (!figure.isEmpty())
        prompts.message({.text = u"Revise los Valores Agregados: %1 No Es un Número Entero de %2 "
                                 "Bits, sin Punto ni Coma"_s.arg(figure, words ? u"16"_s : u"8"_s),
                         .icon = Prompts::Icon::Exclamation});
}

Prompts::Item tableImport(Workbench &workbench, const QString &clipboard, ValueWidth width) {
    const bool words = width == ValueWidth::Words;
    return {u"Externas"_s, [=, &workbench] {
                int leftOut = 0;
                changePage(workbench,
                           [&] { leftOut = Importatablas(*workbench.page, clipboard, words); });
                if (leftOut > 0)
                    workbench.prompts.message(
                        {.text = u"Una Tabla Tiene 32 Valores: Sobraron %1. Para Más, Use un Campo "
                                 "de Flash"_s.arg(decimal(leftOut)),
                         .icon = Prompts::Icon::Exclamation});
                tellUnfitFigure(workbench.prompts, unfitFigure(clipboard, words), words);
            }};
}

Prompts::Item flashImport(Workbench &workbench, const QString &text, const QString &clipboard,
                          ValueWidth width) {
    const bool words = width == ValueWidth::Words;
    return {text, [=, &workbench] {
                changePage(workbench, [&] { importFlashData(*workbench.page, clipboard, words); });
                const QString heading = textAmongFigures(clipboard);
                tellUnfitFigure(workbench.prompts,
                                heading.isEmpty() ? unfitFigure(clipboard, words) : heading, words);
            }};
}

void tabulateText(Workbench &workbench, ValueWidth width) {
    const auto answer =
        workbench.prompts.input({.prompt = u"Digite la Cadena que Desea Tabular"_s});
    if (const QString text = oneLine(answer.value_or(QString())); !text.isEmpty())
        changePage(workbench,
                   [&] { Conformatablas(*workbench.page, text, width == ValueWidth::Words); });
}

QList<Prompts::Item> tableValueItems(Workbench &workbench, const QString &clipboard,
                                     ValueWidth width, std::initializer_list<QStringView> sources) {
    const CellValue kind = width == ValueWidth::Words ? CellValue::Word : CellValue::Byte;
    QList<Prompts::Item> items{{u"Valores"_s, [=, &workbench] { convertCell(workbench, kind); }}};
    items += sourcesInUse(workbench, sources);
    items.append({u"Cadenas"_s, [=, &workbench] { tabulateText(workbench, width); }});
    items += tableImport(workbench, clipboard, width);
    return items;
}

/// A page without entries is greyed; the last item empties the entry.
void offerSheetSources(Workbench &workbench, std::initializer_list<QStringView> keys) {
    QList<Prompts::Item> items;
    for (const QStringView key : keys) {
        items += namedSource(workbench, key);
        items.last().enabled =
            !workbench.open.sistema.Interfaz(0, layoutOf(key).blocks.first().firstRow).isEmpty();
    }
    items.append({QString(), [&] { putValue(workbench, {}); }});
    workbench.prompts.menu(items);
}

} // namespace

Prompts::Item sourceItem(Workbench &workbench, const QString &text, QStringView source,
                         const QString &prefix) {
    return {text,
            [=, &workbench] { startPaste(workbench.build, *workbench.page, source, prefix); }};
}

QList<Prompts::Item> Tipocadenas(Workbench &workbench, const QString &clipboard) {
    using namespace pageKey;
    QList<Prompts::Item> items =
        sourcesInUse(workbench, {tablesA, tablesB, tablesC, formats, converter});
    items += flashImport(workbench, u"Externas de 8 Bits"_s, clipboard, ValueWidth::Bytes);
    items += flashImport(workbench, u"Externas de 16 Bits"_s, clipboard, ValueWidth::Words);
    items.append({u"Generador de Funciones ..."_s,
                  [&] { emit workbench.servicios.openDialog(u"FUNCION"_s); }});
    return items;
}

QList<Prompts::Item> Tipoindices(Workbench &workbench, const QString &clipboard) {
    using namespace pageKey;
    return tableValueItems(workbench, clipboard, ValueWidth::Words,
                           {constants, moreConstants, states, formats, flashFields, moreFlashFields,
                            groups, variables, ramFields})
           + sourcesInUse(workbench, {tablesA, tablesB, tablesC});
}

QList<Prompts::Item> Tiposimples(Workbench &workbench, const QString &clipboard) {
    using namespace pageKey;
    return tableValueItems(workbench, clipboard, ValueWidth::Bytes,
                           {constants, moreConstants, states, variables});
}

void clickDataSheet(Workbench &workbench) {
    using namespace pageKey;
    Referenciapendiente wanted = Referenciapendiente::None;
    changePage(workbench, [&] { wanted = editDataSheet(workbench.open.sistema, *workbench.page); });
    if (wanted == Referenciapendiente::Format)
        offerSheetSources(workbench, {formats, flashFields, moreFlashFields});
    else if (wanted == Referenciapendiente::Variable)
        offerSheetSources(workbench, {variables, ramFields, flashFields, moreFlashFields});
}
