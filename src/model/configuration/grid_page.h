#pragma once

#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

/// The page of the configuration grid that is open, as data. The grid shows it, calculations
/// correct it.
struct GridPage {
    QString key;                  ///< "E5"; empty: none open
    QList<QStringList> cells;     ///< [grid row][grid column]
    int Fila = 0, Columna = 0;    ///< current cell
    std::optional<QString> typed; ///< text being typed into it
};
