#pragma once

#include <QStringList>

struct NewName {
    QString old, name;
};

/// Whoever gives names one after the other lets some signals move and calls others anew. `steps`
/// has the names of all places, and empty ones: first those that the blocks know, then those after
/// each step. Answers what has a new name, in an order in which one can be carried after the other.
///
/// A signal goes where its name is given again. Where none is, a new name in its place is its own.
/// When the names are all there again in the end, the signals have only changed places.
QList<NewName> newNamesAfter(const QList<QStringList> &steps);
