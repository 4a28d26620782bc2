#include "drawing/looks.h"

#include "model/program/componentes62.h"
#include "model/program/pin_options.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"
#include "platform/text.h"

WireLook wireLook(QStringView typeCode) {
    constexpr struct {
        QStringView kinds;
        WireLook look;
    } looks[] = {
        {u"F", {hue::data, false}},      {u"WY@", {hue::data, true}},
        {u"U", {hue::comparison, true}}, {u"K", {hue::constant, false}},
        {u"D", {hue::constant, true}},   {u"MOX", {hue::system, true}},
        {u"AP", {hue::structure, true}},
    };
    if (typeCode.size() > 1)
        for (const auto &[kinds, look] : looks)
            if (kinds.contains(plainKind(typeCode[1])))
                return look;
    return {hue::text, false};
}

QString iconGlyphs(const Componentes62 &componentes, int device) {
    QString glyphs = componentes.Device(Componentes62::Glyphs, device);
    if (componentes.Device(Componentes62::PropertyClass, device).startsWith(u'h'))
        glyphs.prepend(u"y041");
    for (int i = 0; i < Programa61::operandCount; ++i) {
        const QString type = componentes.Device(Componentes62::OperandType + i, device);
        const QString y = right(componentes.Device(Componentes62::OperandPlacement + i, device), 1);
        if (type.isEmpty() || hexadecimalNumber(y) == 0)
            continue;
        // The side follows from the role: a device's forms change roles, but no placement.
        const bool isInput = QStringView(u"EIH").contains(type.back());
        const WireLook look = wireLook(type);
        const QChar pin = isInput ? u'O' : u'X';
        glyphs += (look.heavy ? pin.toLower() : pin) + hexadecimal(look.hue)
                  + (isInput ? u'0' : u'A') + y;
    }
    return glyphs;
}

QString deviceName(const Componentes62 &componentes, int device) {
    constexpr qsizetype formNumber = 4; // " 200"
    const QString name = componentes.Device(Componentes62::Name, device);
    return name.startsWith(u'_') ? mid(name, 2, name.size() - 1 - formNumber) : name;
}
