#pragma once

#include <QList>
#include <QString>
#include <QStringView>

#include <optional>

/// The part of the configuration table that belongs to a page ("E5") or to a kind of names ("CTE").
struct Area {
    int firstRow = 0, rows = 0;   ///< the block that the page shows
    int cells = 0, firstCell = 0; ///< of each row
    int step = 1;                 ///< 2: each row of names has its values in the row below
    QList<int> list = {}; ///< all rows, further blocks included, in the order of their names
};

/// An unknown key has an area without rows.
Area Areapagina(QStringView key);

/// What the names in a row of the configuration table are, as components of a program call it.
struct NameKind {
    QString code; ///< "CTE"
    int group;    ///< 1 to 16: kinds of one group are numbered together
};
std::optional<NameKind> Tipoindice(int row);
