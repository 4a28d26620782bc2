#pragma once

#include <QString>

/// Where the user can be: what a child window of the main window shows.
struct Place {
    enum class Kind { Record, Page, Sheet, Document, Plot, StateDiagram };

    Kind kind = Kind::Sheet;
    QString key = {};     ///< of its node in the project tree
    QString caption = {}; ///< of that node

    bool operator==(const Place &) const = default;
};
