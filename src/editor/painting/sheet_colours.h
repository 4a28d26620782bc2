#pragma once

#include <QColor>

class QPalette;

/// The sixteen colours of the sheet, for a light or a dark ground.
class SheetColours {
public:
    SheetColours() = default; ///< of paper
    explicit SheetColours(const QPalette &theme);

    QColor ground() const { return m_ground; }
    QColor fill(int hue) const; ///< of bodies
    QColor ink(int hue) const;  ///< of signs, wires and texts

private:
    QColor m_ground = Qt::white;
    bool m_dark = false;
};
