#pragma once

#include <QChar>
#include <QPainterPath>

/// What a letter of a glyph string draws, in units from the glyph's anchor; y grows downwards.
struct GlyphShape {
    QPainterPath body;     ///< filled with the glyph's colour, and outlined
    bool greyBody = false; ///< whatever the glyph's colour is
    QPainterPath lines;    ///< in the glyph's ink
    qreal lineWidth = 0;
    QPainterPath solids; ///< filled with that ink
};

/// A letter that has no drawing stands for itself.
const GlyphShape &shapeOf(QChar letter);
