#include "peripherals/i2c_settings.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"

namespace {

constexpr struct {
    QString I2cSettings::*member;
    Cell place;
} i2cTexts[] = {
    {&I2cSettings::dataPin, cell::softwareI2cData},
    {&I2cSettings::clockPin, cell::softwareI2cClock},
    {&I2cSettings::readFlag, cell::softwareI2cRead},
    {&I2cSettings::writeFlag, cell::softwareI2cWrite},
    {&I2cSettings::controlRegister, cell::softwareI2cControl},
    {&I2cSettings::ramPointer, cell::softwareI2cPointer},
    {&I2cSettings::devicePointer, cell::softwareI2cFarPointer},
};

} // namespace

I2cSettings readI2cBus(const Sistema61 &sistema) {
    I2cSettings bus;
    for (const auto &[member, place] : i2cTexts)
        bus.*member = sistema[place];
    if (!bus.dataPin.isEmpty() && !bus.clockPin.isEmpty())
        bus.mode = wholeNumber(sistema[cell::softwareI2cMode]) + 1;
    return bus;
}

void writeI2cBus(Sistema61 &sistema, const I2cSettings &bus) {
    static const QStringList modes{u"0 RAM CORTA / DIR CORTA"_s, u"1 RAM CORTA / DIR EXTENSA"_s,
                                   u"2 RAM EXTENSA / DIR CORTA"_s,
                                   u"3 RAM EXTENSA / DIR EXTENSA"_s};
    sistema.set(cell::softwareI2cMode, modes.value(bus.mode - 1));
    if (bus.mode > 0)
        for (const auto &[member, place] : i2cTexts)
            sistema.set(place, bus.*member);
    else
        for (const Cell place :
             {cell::softwareI2cClock, cell::softwareI2cWrite, cell::softwareI2cRead})
            sistema.set(place, {});
}
