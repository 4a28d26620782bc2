#include "editor/configgrid/page_model.h"

#include "build/resources/serial.h"
#include "grid/cell_pickers.h"
#include "grid/page_keys.h"
#include "platform/numbers.h"
#include "widgets/dark_theme.h"

#include <QTextDocument>
#include <QWidget>

#include <algorithm>

namespace {

constexpr struct KindLook {
    CellKind kind;
    QRgb light, dark;
    QStringView takes = {};
} kindLooks[] = {
    {CellKind::Variable, 0xC0FFFF, 0x14555C, u"una variable"},
    {CellKind::Flag, 0xD4D9FF, 0x383F85, u"una bandera"},
    {CellKind::RamField, 0xFFDDB8, 0x70431A, u"un vector de RAM"},
    {CellKind::Constant, 0xFFD9E4, 0x752C43, u"una constante"},
    {CellKind::Routine, 0xCCF2C4, 0x255C25, u"una rutina"},
    {CellKind::Component, 0xC4DCF0, 0x2A4A66, u"un componente"},
    {CellKind::FlashField, 0xFFFF99, 0x5E5A12, u"un campo de flash"},
    {CellKind::Name, 0xFFC0FE, 0x662D6E},
    {CellKind::Choice, 0xF0FFE8, 0x35402F},
    {CellKind::Shown, 0xE1E1E1, 0x484848},
};

} // namespace

QColor Colorceldas(CellKind kind, const QPalette &theme) {
    const auto *look = std::ranges::find(kindLooks, kind, &KindLook::kind);
    if (look == std::end(kindLooks))
        return theme.color(kind == CellKind::Plain ? QPalette::Base : QPalette::Window);
    return isDark(theme) ? look->dark : look->light;
}

PageModel::PageModel(const Sistema61 &sistema, const GridPage &page, QWidget *view)
    : QAbstractTableModel(view), m_sistema(sistema), m_page(page), m_view(*view) {}

bool PageModel::refresh() {
    if (m_layout->key != m_page.key) {
        beginResetModel();
        m_layout = &layoutOf(m_page.key);
        m_cells = m_page.cells;
        endResetModel();
        return true;
    }
    if (m_cells == m_page.cells)
        return false;
    m_cells = m_page.cells;
    emit dataChanged(index(0, 0), index(rowCount() - 1, columnCount() - 1));
    return true;
}

int PageModel::rowCount(const QModelIndex &parent) const {
    return parent.isValid() ? 0 : m_layout->Ultimafila + 1;
}

int PageModel::columnCount(const QModelIndex &parent) const {
    return parent.isValid() ? 0 : m_layout->Ultimacolumna() + 1;
}

QVariant PageModel::data(const QModelIndex &index, int role) const {
    switch (role) {
    case Qt::DisplayRole:
        return m_cells.value(index.row()).value(index.column());
    case Qt::BackgroundRole:
        return Colorceldas(kindAt(index), m_view.palette());
    case Qt::ToolTipRole:
        return hintAt(index);
    case PicksRole: {
        const Picker picker = pickerOf(m_layout->key, index.row(), index.column());
        return picker != Picker::None && picker != Picker::Slots && picker != Picker::DataSheet;
    }
    default:
        return {};
    }
}

QVariant PageModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole)
        return {};
    return trim(m_cells.value(0).value(section));
}

Qt::ItemFlags PageModel::flags(const QModelIndex &index) const {
    return kindAt(index) == CellKind::Label ? Qt::ItemIsEnabled
                                            : Qt::ItemIsEnabled | Qt::ItemIsSelectable;
}

CellKind PageModel::kindAt(const QModelIndex &index) const {
    return kindOfCell(m_sistema, *m_layout, index.row(), index.column());
}

QString PageModel::hintAt(const QModelIndex &index) const {
    constexpr int longText = 24; // may not fit its column
    if (m_layout->key == pageKey::frames)
        return u"SH-SA:LRC XH-XA:XOR YH-YA:YEAR MH-MA:MES IH-IA:DIA RH-RA:HORA NH-NA:MINUTO GH-GA:SEGS"_s;
    const auto bound = boundPlace(*m_layout, index.row(), std::max(index.column(), 1));
    if (bound == NamePlace{cell::monitorTestBit}
        && wholeNumber(m_sistema[cell::onlineProgramming]) == serial::programsTheChip)
        return u"Cuando Este Valor es Diferente a BIT PUERTO PARA PROGRAMACIÓN, Se Llama BOOTCOM desde RTOS"_s;
    const auto *look = std::ranges::find(kindLooks, kindAt(index), &KindLook::kind);
    if (look != std::end(kindLooks) && !look->takes.isEmpty() && m_page.Anterior.isEmpty())
        return u"Haga clic para elegir %1"_s.arg(look->takes);
    const QString text = index.data().toString();
    return text.size() > longText ? Qt::convertFromPlainText(text) : QString();
}
