#include "grid/cell_kinds.h"

#include "grid/page_keys.h"

#include <algorithm>

namespace {

constexpr struct KindMark {
    QChar mark;
    CellKind kind;
    QStringView source = {};
} Mascaraceldas[] = {
    {u'$', CellKind::Variable, pageKey::variables},
    {u'%', CellKind::Flag, pageKey::flags},
    {u'+', CellKind::RamField, pageKey::ramFields},
    {u'?', CellKind::Constant, pageKey::constants},
    {u'#', CellKind::Routine, pageKey::groups},
    {u'=', CellKind::Component, pageKey::components},
    {u'/', CellKind::FlashField, pageKey::flashFields},
    {u'*', CellKind::Name},
    {u'-', CellKind::Shown},
    {u'~', CellKind::Choice},
};

/// "CANTIDAD  /  SALIDA A REGISTRO! $": the label of a row, and a mark for each of its cells.
struct RowCaption {
    QString label, marks = {};

    static RowCaption parse(const QString &text) {
        const qsizetype end = text.indexOf(u'!');
        return end > 0 ? RowCaption{text.first(end), text.sliced(end + 1)} : RowCaption{text};
    }
};

bool hasTimeBase(const Sistema61 &sistema) {
    constexpr int position = 5;
    const QString option = mid(sistema[cell::clockOptions], position, 1);
    return !option.isEmpty() && u"1,2,4"_s.contains(option);
}

RowCaption captionOfRow(const Sistema61 &sistema, const Paginaconfiguracion &layout, int row) {
    if (row == 0)
        return RowCaption::parse(layout.columns.value(0).caption);
    // Two captions depend on what the chip has.
    if (layout.key == pageKey::hardware && row - 1 == cell::flashLock.cell
        && sistema[cell::chipOptions].isEmpty())
        return {u"SISTEMA OPERATIVO / BLOQUEAR FLASH ( 0, 1, HH )"_s};
    if (layout.key == pageKey::timers && row - 1 == timer::timeBase && hasTimeBase(sistema))
        return {u"FRECUENCIA / PRESCALER DEL MODULO < TBM >  ( Hertz )"_s};
    return RowCaption::parse(sistema.Variables(row + 1, layout.labels));
}

} // namespace

CellKind kindOfCell(const Sistema61 &sistema, const Paginaconfiguracion &layout, int row,
                    int column) {
    if (row < layout.Primerafila || row > layout.Ultimafila || column < layout.Primeracolumna()
        || column > layout.Ultimacolumna())
        return CellKind::Label;
    if (layout.key != pageKey::dataSheets && !boundPlace(layout, row, column))
        return pageKey::hasConstants(layout.key) ? CellKind::Button : CellKind::Label;
    const QString marks = captionOfRow(sistema, layout, row).marks;
    const int place = column - layout.Primeracolumna();
    if (place >= marks.size())
        return CellKind::Plain;
    const auto *found = std::ranges::find(Mascaraceldas, marks[place], &KindMark::mark);
    return found == std::end(Mascaraceldas) ? CellKind::Plain : found->kind;
}

CellKind currentKind(const Sistema61 &sistema, const GridPage &page) {
    return kindOfCell(sistema, layoutOf(page.key), page.Fila, page.Columna);
}

QStringView sourceOf(CellKind kind) {
    const auto *found = std::ranges::find(Mascaraceldas, kind, &KindMark::kind);
    return found == std::end(Mascaraceldas) ? QStringView() : found->source;
}

QString labelAt(const Sistema61 &sistema, const Paginaconfiguracion &layout, int row, int column) {
    constexpr int taskNumbers = 27; // category of the captions between the lists of tasks
    if (column == 0)
        return captionOfRow(sistema, layout, row).label;
    if (row == 0)
        return layout.columns.value(column).caption;
    return layout.key == pageKey::tasks ? sistema.Variables(row + 1, taskNumbers) : QString();
}
