#pragma once

#include "model/configuration/grid_page.h"

/// An empty page of the configuration grid, as large as any.
inline GridPage emptyPage(const QString &key) {
    constexpr int rows = 34, columns = 18;
    return {.key = key, .cells = QList<QStringList>(rows, QStringList(columns))};
}

/// The texts of a column from this row on, separated by blanks.
inline QString column(const GridPage &page, int column, int firstRow, int count) {
    QStringList texts;
    for (int row = firstRow; row < firstRow + count; ++row)
        texts += page.text(row, column);
    return texts.join(u' ');
}
