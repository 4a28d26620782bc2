#pragma once

#include <QList>

class Programa61;

/// What is open around a block, while the blocks of a segment are gone through.
struct Nesting {
    struct Loop {
        int row;               ///< of the block that begins it
        qsizetype branchCount; ///< around it
    };
    /// Of conditional blocks by the rows where they begin, and of selectors by their items.
    QList<int> branches = {};
    QList<Loop> loops = {};

    void goOn(const Programa61 &programa, int row);
    /// In the same segment, whoever comes to the other place also comes here.
    bool encloses(const Nesting &other) const;
};
