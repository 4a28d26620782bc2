#pragma once

#include "model/program/alambrado61.h"
#include "target/trace/sheet_trace.h"

#include <QList>
#include <QRect>

class Canvas;
class QColor;
class Sistema61;
struct Ubicacion61;

/// Paints a task sheet, on the screen or on paper: first the drawing, then what comes and goes over
/// it. Places are twips.
class Planilla61 {
public:
    /// `width`: where the comments have to end.
    Planilla61(Canvas &canvas, const Alambrado61 &alambrado, const Programa61 &programa, int width);

    /// The lines that begin within the rows in view, up to the one that ends with `lastRow`.
    void Pintar(const Sistema61 &sistema, int lastRow = Programa61::Entradas);
    void paintInvitation(); ///< for a sheet without blocks

    void paintSelection(int firstRow, int lastRow, const QColor &highlight);
    void paintCursor(const Ubicacion61 &ubicacion);

private:
    bool beginRow(int row);
    QString typeOf(int row, int operand) const;
    const Alambrado61::Wire *linkFrom(int y) const;
    bool isUnnamed(int row, int operand, int y) const;

    void paintBracket(const Alambrado61::Bracket &bracket);
    void paintWire(const Alambrado61::Wire &wire);
    void paintBlock(const Alambrado61::Block &block);
    void paintPinMarks(const Alambrado61::Wire &wire);
    void paintName(const Alambrado61::Name &name, const Sistema61 &sistema);
    void paintComment(const Alambrado61::Comment &comment);

    Canvas &m_canvas;
    const Alambrado61 &m_alambrado;
    const Programa61 &m_programa;
    int m_width;
    int m_lastRow = 0; ///< that is painted
};

/// A value of the running program where it stands on the sheet.
struct TraceBox {
    QRect box;
    QString text;
    bool operator==(const TraceBox &) const = default;
};
QList<TraceBox> traceBoxes(const SheetTrace::Sides &values);
void Pintatrazado(Canvas &canvas, const QList<TraceBox> &boxes);
