#pragma once

#include <QStringList>

#include <functional>

struct NewName {
    QString old, name;
};

enum class NameKind {
    Free,
    Telling ///< such as "1 SEG.": whatever has it in the end is what the blocks want
};

/// Whoever gives names one after the other lets some signals move and calls others anew. `steps`
/// has the names of all places, and empty ones: first those that the blocks know, then those after
/// each step. `kindOf` tells places for different kinds of signals apart. Answers what has a new
/// name, in an order in which one can be carried after the other.
///
/// A signal goes where its name is given again, in the same step or after it was taken off. Where
/// none is, a new name in its place is its own, also when a new signal gets the old one later.
/// Signals of one kind that have exchanged their names in the end have only changed places; those
/// of different kinds get theirs by way of others, which no user can type.
QList<NewName> newNamesAfter(
    const QList<QStringList> &steps, NameKind kind,
    const std::function<int(qsizetype place)> &kindOf = [](qsizetype) { return 0; });
