#pragma once

#include <QChar>

/// Each block may leave a boolean and data for those behind it, which find the last ones as
/// "[[ BIT ]]" and "[[ DATO ]]". Where they stand is told by the letters of placeholders: "B" is
/// the result bit, "A" the accumulator, "R" the cell ACUM0_.
struct ResultPlaces {
    QChar bit = {}, data = {}; ///< none: there is no such result

    /// What a block does not leave stays where it was.
    void replaceBy(ResultPlaces left) {
        bit = left.bit.isNull() ? bit : left.bit;
        data = left.data.isNull() ? data : left.data;
    }
};
