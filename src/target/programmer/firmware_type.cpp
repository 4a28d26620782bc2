#include "target/programmer/firmware_type.h"

#include "platform/numbers.h"
#include "platform/text.h"

QStringList Listafirmware() {
    return {u"0 Ningún Firmware"_s, u"1 Firmware Externo"_s, u"2 Firmware Integrado"_s,
            u"3 Firmware Serial"_s, u"4 Firmware Directo"_s};
}

QString firmwareName(FirmwareType type) {
    return Listafirmware().at(int(type));
}

FirmwareType firmwareTypeOf(const QString &name) {
    const int type = wholeNumber(name);
    return type > 0 && type <= int(FirmwareType::Direct) ? FirmwareType(type) : FirmwareType::None;
}
