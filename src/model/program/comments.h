#pragma once

#include <QString>

class Programa61;

/// What the column of a row's comment holds: ";_V_01_02 TEXT".
struct RowComment {
    static constexpr int longest = 48; ///< text that can be typed

    bool off = false; ///< the row is left out of the build
    QString tag;      ///< the version of the program that changed the row last
    QString text;

    static RowComment parse(QStringView stored);
    static RowComment of(const Programa61 &programa, int row);
    QString stored() const;
    /// As the user types it: without the tag.
    QString typed() const { return RowComment{off, {}, text}.stored(); }
    /// With what the user made of it. Who types other words over it does not mean to switch the row
    /// on; who only takes its mark away does.
    RowComment retyped(const QString &typed) const;
};

/// Gives all rows on the line of a block of the current segment the comment that was typed. Each
/// keeps its tag.
void setLineComment(Programa61 &programa, int row, const QString &typed);

bool areSwitchedOff(const Programa61 &programa, int firstRow, int lastRow); ///< all of them
void switchOff(Programa61 &programa, int firstRow, int lastRow, bool off);
