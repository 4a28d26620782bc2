#pragma once

#include <QString>

class Nodosarbol;
class Programa61;

enum class SearchKind {
    None,
    Text,    ///< a part of an operand
    Comment, ///< a part of a line's comment
    Device   ///< its number in the catalogue
};

/// What the user looks for in the blocks. Capitals do not count.
struct ProgramSearch {
    SearchKind kind = SearchKind::None;
    QString text = {};

    /// The first row from `from` on that has it and stands on a sheet; 0: none.
    int findRow(const Programa61 &programa, const Nodosarbol &tree, int from) const;
};
