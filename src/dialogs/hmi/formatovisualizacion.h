#pragma once

#include "dialogs/framework/control.h"

/// A display format while it is edited: a cell for each character of the display. Its text has the
/// digits of each value between parentheses, "T=(##.#)".
class Formatovisualizacion {
public:
    enum Kind { Message, JustifiedDigit, ValueDigit, Coded, Punctuation };

    Formatovisualizacion() = default;
    Formatovisualizacion(int count, int perLine, bool sevenSegments);

    /// Lays a text out. False: it has more than the cells can show.
    bool Armadigitos(const QString &format);
    QString text() const;
    CharacterCells cells() const; ///< as the user sees them

    // All these work on the current cell, and there has to be one.
    void Ubicatexto(int cell);
    void takeKey(const CellKey &key);
    Kind kind() const;
    void setKind(Kind kind);
    void endGroup();

private:
    using Cell = CharacterCells::Cell;

    Cell &current() { return m_display.cells[m_display.current]; }
    int last() const { return int(m_display.cells.size()) - 1; }
    void step(int cells);
    void insert(const QString &text);
    void remove(int cell);
    void type(const QString &character);
    bool joinField();
    int Cantidadnum() const;
    void Ordenavisualizadores();

    CharacterCells m_display;
};
