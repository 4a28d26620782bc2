#pragma once

#include <QStringView>

// The user's own assembly may use the language of the templates. Much of what he writes only looks
// like it: remarks, and texts in quotes.

/// What a line is that begins with ";", behind blanks or not.
enum class Remark {
    Plain,
    LikeDirective, ///< a remark, but a later step could take it for a directive
    Directive,
    Unclear, ///< a directive was meant, and it is not written as one
    Unopened ///< it ends or divides what no directive has begun
};

/// What the lines before it have left open.
struct OpenParts {
    bool condition = false, loop = false;
};

Remark remarkOf(QStringView line, OpenParts open);
/// The template takes a directive that begins its line.
QStringView withoutIndent(QStringView line);

/// Whether some line has more than a remark.
bool hasCode(QStringView lines);

/// Where the brackets stand whose content is to be worked out. In remarks and in quotes that is
/// only an expression with an item of the template: "[<:TOPE>]".
struct Brackets {
    qsizetype opening = -1, closing = -1; ///< -1: there are none
    bool isUnclear = false;               ///< their content is no expression
};
Brackets expressionIn(QStringView line);
