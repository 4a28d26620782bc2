#include "project/servicios61.h"

void Servicios61::Mensaje(const QString &text) {
    if (!text.isEmpty()) {
        m_mensaje = text;
        emit told();
    }
    emit changed();
}

bool Servicios61::takePort(PortOwner owner) {
    if (m_portOwner != PortOwner::Nobody)
        return m_portOwner == owner;
    m_portOwner = owner;
    emit changed();
    return true;
}

void Servicios61::releasePort(PortOwner owner) {
    if (m_portOwner != owner)
        return;
    m_portOwner = PortOwner::Nobody;
    emit changed();
}
