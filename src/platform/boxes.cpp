#include "platform/boxes.h"

#include "platform/text.h"

QString ListBox::title() const {
    switch (client) {
    case Client::Items:
        break;
    case Client::Windows:
        return u"Seleccione una Ventana"_s;
    case Client::Traceables:
        return u"Trazables"_s;
    case Client::Devices:
        return u"Seleccione un Dispositivo"_s;
    case Client::Modules:
        return u"Seleccione un módulo Funcional"_s;
    }
    return caption;
}
