#include "model/program/selection.h"

#include "model/program/alambrado61.h"
#include "model/program/componentes62.h"
#include "model/program/rows.h"
#include "model/program/ubicacion61.h"
#include "platform/numbers.h"

#include <algorithm>

bool RowSelector::press(const Alambrado61 &alambrado, int x, int y) {
    const bool hadSelection = m_ubicacion.Inisel > 0;
    return follow(alambrado, x, y, true) || hadSelection;
}

bool RowSelector::move(const Alambrado61 &alambrado, int x, int y) {
    const bool hadSelection = m_ubicacion.Inisel > 0;
    if (!follow(alambrado, x, y, false))
        return hadSelection;
    if (m_ubicacion.Puntero == m_markedRow)
        return false;
    m_markedRow = m_ubicacion.Puntero;
    return true;
}

QString RowSelector::release(const Alambrado61 &alambrado, int x, int y) {
    if (!follow(alambrado, x, y, false))
        return {};
    const int segment = m_programa.Tarea, lastRow = m_programa.Mapa(Programa61::LastRow, segment);
    int &row = m_ubicacion.Puntero;
    row = lastOfLine(m_programa, row, segment);
    if (row > lastRow)
        row = m_programa.Mapa(Programa61::RowCount, segment) > 0 ? lastRow : 0;
    if (m_ubicacion.Inisel > 0)
        m_ubicacion.Finsel = std::max(row, lastOfLine(m_programa, m_ubicacion.Inisel, segment));
    return u"INICIO DE SELECCION =  %1    FINAL DE SELECCION =  %2"_s.arg(
        decimal(m_ubicacion.Inisel), decimal(m_ubicacion.Finsel));
}

/// False: the mouse is elsewhere, and nothing is selected any more.
bool RowSelector::follow(const Alambrado61 &alambrado, int x, int y, bool starts) {
    constexpr int firstBlocks = 3100, lastBlocks = 6000;
    constexpr int click = 100; // A button that comes up less far below is a click.
    const bool dragging = x > firstBlocks && x < lastBlocks && y - m_ubicacion.Coordowny > click;
    starts |= dragging && !m_dragging;
    m_dragging = dragging;
    if (!dragging && x >= sheet::margin) {
        m_ubicacion.Inisel = m_ubicacion.Finsel = 0;
        return false;
    }
    if (starts) {
        moveCursor(alambrado, m_ubicacion.Coordowny);
        m_ubicacion.Inisel = m_ubicacion.Puntero;
        m_ubicacion.Finsel = m_markedRow = 0;
    }
    moveCursor(alambrado, y);
    return true;
}

/// To the first block of the line beside the mouse; below the last line, to the row behind it.
void RowSelector::moveCursor(const Alambrado61 &alambrado, int y) {
    m_componentes.Dispositivo = Componentes62::RowSelection;
    const Alambrado61::Line *line = alambrado.lineAt(y);
    m_ubicacion.Puntero =
        line ? line->firstRow : m_programa.Mapa(Programa61::LastRow, m_programa.Tarea) + 1;
}
