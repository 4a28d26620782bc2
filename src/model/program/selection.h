#pragma once

#include <QString>

class Alambrado61;
class Componentes62;
class Programa61;
struct Ubicacion61;

/// Selects rows with the left mouse button: in the left margin of the task sheet, or by a drag down
/// over its blocks. The button anywhere else clears the selection. A selection begins with the
/// first block of a line, or right behind the segment, and ends with the last block of a line.
///
/// Places are those of the sheet, in twips. `Ubicacion61::Coordowny` tells where the button went
/// down.
class RowSelector {
public:
    RowSelector(const Programa61 &programa, Ubicacion61 &ubicacion, Componentes62 &componentes)
        : m_programa(programa), m_ubicacion(ubicacion), m_componentes(componentes) {}

    /// True: the sheet has to be painted anew.
    bool press(const Alambrado61 &alambrado, int x, int y);
    bool move(const Alambrado61 &alambrado, int x, int y); ///< the same
    /// What to tell the user; empty when the button was elsewhere.
    QString release(const Alambrado61 &alambrado, int x, int y);

private:
    bool follow(const Alambrado61 &alambrado, int x, int y, bool starts);
    void moveCursor(const Alambrado61 &alambrado, int y);

    const Programa61 &m_programa;
    Ubicacion61 &m_ubicacion;
    Componentes62 &m_componentes;
    int m_markedRow = 0;
    bool m_dragging = false; ///< down over the blocks
};
