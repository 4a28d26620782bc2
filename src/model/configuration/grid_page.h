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
    bool editing = false;              ///< the editor stands over it
    bool isRefused = false; ///< what was typed last did not fit its cell, and the user was told

    int Primerasel = 0, Ultimasel = 0; ///< selected grid rows, both included

    // While the page is shown only to choose a name from it: the cell that waits for that name.
    QString Anterior = {}; ///< its page; empty: none waits
    int Filapegado = 0, Columnapegado = 0;
    QString Prefijopegado = {}; ///< goes in front of the name

    QString current() const { return text(Fila, Columna); }
    void setCurrent(const QString &text) { set(Fila, Columna, text); }
    void moveTo(int row, int column) {
        Fila = Primerasel = Ultimasel = row;
        Columna = column;
    }

    /// Cells outside the page are empty, and nothing is written to them.
    QString text(int row, int column) const { return cells.value(row).value(column); }
    void set(int row, int column, const QString &text) {
        if (row >= 0 && row < cells.size() && column >= 0 && column < cells[row].size())
            cells[row][column] = text;
    }
};
