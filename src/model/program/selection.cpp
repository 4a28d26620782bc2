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
    constexpr int belowMouse = 120;
    const bool hadSelection = m_ubicacion.Inisel > 0;
    if (!follow(alambrado, x, y, false))
        return hadSelection;
    if (m_ubicacion.Puntero == m_markedRow)
        return false;
    m_markedRow = m_ubicacion.Puntero;
    if (m_mark)
        m_mark->bottom = y + belowMouse;
    return true;
}

QString RowSelector::release(const Alambrado61 &alambrado, int x, int y) {
    if (!follow(alambrado, x, y, false))
        return {};
    const int segment = m_programa.Tarea, lastRow = m_programa.Mapa(Programa61::LastRow, segment);
    int &row = m_ubicacion.Puntero;
    while (row < lastRow && levelOf(m_programa, row + 1) > level::first)
        ++row;
    if (row > lastRow)
        row = m_programa.Mapa(Programa61::RowCount, segment) > 0 ? lastRow : 0;
    if (m_ubicacion.Inisel > 0)
        m_ubicacion.Finsel = std::max(row, m_ubicacion.Inisel);
    return u"INICIO DE SELECCION =  %1    FINAL DE SELECCION =  %2"_s.arg(
        decimal(m_ubicacion.Inisel), decimal(m_ubicacion.Finsel));
}

/// False: the mouse is elsewhere, and nothing is selected any more.
bool RowSelector::follow(const Alambrado61 &alambrado, int x, int y, bool starts) {
    constexpr int margin = 100, firstBlocks = 3100, lastBlocks = 6000;
    constexpr int click = 100; // A button that comes up less far below is a click.
    const bool dragging = x > firstBlocks && x < lastBlocks && y - m_ubicacion.Coordowny > click;
    starts |= dragging && !m_dragging;
    m_dragging = dragging;
    if (!dragging && x >= margin) {
        m_ubicacion.Inisel = m_ubicacion.Finsel = 0;
        m_mark.reset();
        return false;
    }
    moveCursor(alambrado, y);
    if (starts)
        start(y);
    return true;
}

/// To the block beside the mouse, or the next one below it.
void RowSelector::moveCursor(const Alambrado61 &alambrado, int y) {
    constexpr int tries = 5;
    m_ubicacion.Coordenadax = sheet::columnLeft(level::first) + 8 * sheet::scale;
    m_ubicacion.Puntero = 0;
    m_componentes.Dispositivo = Componentes62::RowSelection;
    for (int i = 0; i < tries && m_ubicacion.Puntero == 0; ++i) {
        m_ubicacion.Coordenaday = y + i * sheet::rowHeight;
        Ubica(m_ubicacion, alambrado, m_componentes, m_programa);
    }
    if (m_ubicacion.Puntero == 0)
        m_ubicacion.Puntero = m_programa.Mapa(Programa61::LastRow, m_programa.Tarea) + 1;
}

void RowSelector::start(int y) {
    constexpr int height = 200;
    const int row = m_ubicacion.Puntero;
    const bool canStart = row == m_programa.Mapa(Programa61::LastRow, m_programa.Tarea) + 1
                          || levelOf(m_programa, row) == level::first;
    m_ubicacion.Inisel = canStart ? row : 0;
    m_ubicacion.Finsel = 0;
    m_markedRow = 0;
    m_mark.reset();
    if (canStart)
        m_mark = Mark{y, y + height};
}
