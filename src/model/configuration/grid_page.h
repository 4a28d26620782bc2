#pragma once

#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

/// The page of the configuration grid that is open, as data. The grid shows it, calculations
/// correct it.
struct GridPage {
    QString key = {};                  ///< "E5"; empty: none open
    QList<QStringList> cells = {};     ///< [grid row][grid column]
    int Fila = 0, Columna = 0;         ///< current cell
    std::optional<QString> typed = {}; ///< text being typed into it

    int Primerasel = 0, Ultimasel = 0; ///< selected grid rows, both included

    QString Anterior = {}; ///< page to return to when this one was opened to choose a name from it
    bool Permanecer = false; ///< the next page opened leaves `Anterior` as it is

    /// Cells outside the page are empty, and nothing is written to them.
    QString text(int row, int column) const { return cells.value(row).value(column); }
    void set(int row, int column, const QString &text) {
        if (row >= 0 && row < cells.size() && column >= 0 && column < cells[row].size())
            cells[row][column] = text;
    }
};
