#include "grid/reference_paste.h"

#include "build/resources/data_sheets.h"
#include "build/templates/fill_string.h"
#include "grid/cell_kinds.h"
#include "grid/page_binding.h"
#include "grid/page_keys.h"
#include "model/configuration/name_marks.h"
#include "platform/numbers.h"

namespace {

bool hasSource(const Sistema61 &sistema, CellKind kind, const QString &text) {
    if (kind == CellKind::Flag || kind == CellKind::RamField)
        return !sistema.Interfaz(0, row::ramVariables).isEmpty();
    return kind != CellKind::Routine || (text != u"__MAIN__" && text != u"__NOT_USED__");
}

QString clickedName(const GridPage &page) {
    if (pageKey::hasFlashFields(page.key))
        return page.text(page.Fila, page.Columna - page.Columna % 2);
    return page.key == pageKey::variables ? Longvariables::presenta(page.current())
                                          : page.current();
}

/// On these pages a bare name would be an address.
bool bracketsConstants(QStringView key) {
    return pageKey::hasTables(key) || key == pageKey::display || key == pageKey::keypad
           || key == pageKey::special;
}

/// The states of such a sequence have no address that a table of bytes could hold.
bool hasRelativeStates(const Sistema61 &sistema, int sequence) {
    const QString form = sistema[cell::stateForms].mid(2 * sequence, 1);
    return form == u"R" || form == u"S";
}

QString constantValue(const GridPage &page, const QString &name) {
    const bool calculates = page.Prefijopegado.indexOf(u'(') == 2;
    if (page.key == pageKey::constants && calculates)
        return page.Prefijopegado + name + u')';
    if (page.key == pageKey::ramFields || page.key == pageKey::flashFields)
        return isNumber(name) ? u"0"_s : u"LV["_s + name + u']';
    return name;
}

} // namespace

void startPaste(BuildContext &build, GridPage &page, QStringView source, const QString &prefix) {
    const GridPage waiting = page;
    Setconfigura(build, page, source);
    page.Anterior = waiting.key;
    page.Filapegado = waiting.Fila;
    page.Columnapegado = waiting.Columna;
    page.Prefijopegado = prefix;
}

bool Pegarvariable(BuildContext &build, GridPage &page) {
    const CellKind kind = currentKind(build.sistema, page);
    if (sourceOf(kind).isEmpty())
        return false;
    page.editing = false;
    if (hasSource(build.sistema, kind, page.current()))
        startPaste(build, page, sourceOf(kind));
    return true;
}

bool endsPaste(const GridPage &page) {
    return page.key != pageKey::flags || !gridRow::isFlagByte(page.Fila);
}

std::optional<QString> pastedText(BuildContext &build, const GridPage &page) {
    const QString &source = page.key, &waiting = page.Anterior;
    QString name = clickedName(page);
    if (name.isEmpty())
        return {};
    if (source == pageKey::formats)
        name = u"PLANT%1_"_s.arg(zeroPadded((page.Columna - 1) * listLength + page.Fila - 1, 2));

    if (pageKey::hasFlashFields(waiting))
        return source == waiting ? page.text(page.Filapegado, page.Columnapegado)
                                 : Cadenavalores(build, page);
    if (waiting == pageKey::groups)
        return page.Prefijopegado + name;
    if (waiting == pageKey::constants)
        return constantValue(page, name);
    if (pageKey::hasConstants(source) && bracketsConstants(waiting))
        return u'(' + name + u')';
    if (source == pageKey::states && waiting != pageKey::tablesA
        && hasRelativeStates(build.sistema, page.Columna - 1))
        return QString();
    return name;
}

void returnFromSource(BuildContext &build, GridPage &page) {
    const QString waiting = page.Anterior;
    page.moveTo(page.Filapegado, page.Columnapegado);
    Setconfigura(build, page, waiting);
}

void writeReference(Sistema61 &sistema, GridPage &page, const QString &text) {
    page.setCurrent(text);
    const Cell place = currentTableCell(page);
    const bool isKeyCode =
        place == cell::keyCode || place == cell::keyCodeRising || place == cell::keyCodeFalling;
    if (isKeyCode && sistema[cell::keyCodes].isEmpty())
        setShownCell(page, cell::keyCodes, u"00,01,02,03,04,05,06,07,08,09,10,11,12,13,14,15"_s);
    if (page.key == pageKey::dataSheets)
        completeDataSheetEntry(sistema, page, page.Fila, page.Columna,
                               editDataSheet(sistema, page));
}

QString Pegaoperaciones(const QString &value, const QString &sign) {
    const QString start = u"OP("_s;
    if (sign.endsWith(u'('))
        return sign;
    return trim(value).startsWith(start) ? trim(value) + sign + u'(' : start;
}
