#pragma once

#include "model/configuration/cells.h"
#include "source_lines.h"

#include <QHash>
#include <QRegularExpression>

#include <optional>

/// The names that the sources of a library give to the cells of the configuration, where the
/// template language has numbers: "<#timers[loop].use0>" is "<#20\47DD\>". README.md tells how they
/// are written.
class CellNames {
public:
    /// The names are those of cells.h, read from the header itself.
    CellNames(const QString &header, Faults &faults);

    PlacedLine withNumbers(const PlacedLine &line, Faults &faults) const;

private:
    /// A cell, or a row from its first cell on.
    struct Place {
        Cell start;
        bool isRow;
    };

    void add(const QString &name, Place place, Faults &faults);
    std::optional<int> sumOf(const QString &terms) const;
    std::optional<int> cellOf(const QString &row, const QString &member) const;
    /// The item without its closing bracket; nothing: there is no such cell.
    std::optional<QString> numbersOf(const QRegularExpressionMatch &item) const;

    QHash<QString, QHash<QString, int>> m_numbers; ///< by namespace and name
    QHash<QString, Place> m_places;
};
