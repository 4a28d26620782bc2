#pragma once

#include "grid/cell_kinds.h"

#include <QAbstractTableModel>
#include <QPalette>

/// The ground of the cells of a kind, for a light or a dark theme.
QColor Colorceldas(CellKind kind, const QPalette &theme);

/// The page of the configuration grid as Qt's views read it. Its rows are those of the page; where
/// row 0 holds the captions, the header has them too.
class PageModel : public QAbstractTableModel {
    Q_OBJECT
public:
    static constexpr int PicksRole = Qt::UserRole; ///< a click on the cell opens a picker

    PageModel(const Sistema61 &sistema, const GridPage &page, QWidget *view);

    const Paginaconfiguracion &layout() const { return *m_layout; }
    /// Takes over what the page holds now. True: some text has changed.
    bool refresh();

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

private:
    CellKind kindAt(const QModelIndex &index) const;
    QString hintAt(const QModelIndex &index) const;

    const Sistema61 &m_sistema;
    const GridPage &m_page;
    const QWidget &m_view;
    const Paginaconfiguracion *m_layout = &layoutOf({});
    QList<QStringList> m_cells;
};
