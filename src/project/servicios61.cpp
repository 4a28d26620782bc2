#include "project/servicios61.h"

void Servicios61::Mensaje(const QString &text) {
    if (!text.isEmpty())
        m_mensaje = text;
    emit changed();
}
