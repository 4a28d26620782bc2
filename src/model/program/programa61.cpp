#include "model/program/programa61.h"

#include <algorithm>

Programa61::Programa61() {
    Borra();
}

void Programa61::Mapa(int field, int segment, int value) {
    m_mapa.set(field, segment, value);
    layOutSegments();
}

void Programa61::Arrmapa(const NumberTable &table) {
    m_mapa.assign(table);
    for (int segment = 0; segment < Cantidadtareas; ++segment)
        if (m_mapa(TopRow, segment) == 0)
            m_mapa.set(TopRow, segment, 1);
    layOutSegments();
}

void Programa61::Borra() {
    m_main.clear();
    m_mapa.clear();
    for (int segment = 0; segment < Cantidadtareas; ++segment) {
        m_mapa.set(Carried, segment, 1);
        m_mapa.set(TopRow, segment, 1);
    }
    layOutSegments();
}

void Programa61::layOutSegments() {
    int lastRow = 0;
    for (int segment = 0; segment < Cantidadtareas; ++segment) {
        // No program has more rows than the grid, and the sum of all counts must fit an int.
        const int rowCount = std::clamp(m_mapa(RowCount, segment), 0, Entradas - 1);
        m_mapa.set(RowCount, segment, rowCount);
        m_mapa.set(FirstRow, segment, lastRow + 1);
        lastRow += rowCount;
        m_mapa.set(LastRow, segment, lastRow);
    }
}
