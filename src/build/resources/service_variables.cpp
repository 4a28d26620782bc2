#include "build/resources/service_variables.h"

#include "build/resources/converter_channel.h"
#include "build/resources/display.h"
#include "build/resources/scan_groups.h"

namespace {

using Use = ServiceVariable::Use;

struct ServicePlace {
    Cell first;
    Use use = Use::Reads;
    int cells = 1, bytes = 1;
};

struct ServiceInUse {
    QString name;
    bool isOn;
    QList<ServicePlace> places;
};

QList<ServiceInUse> servicesOf(const Sistema61 &sistema) {
    const auto isServed = [&](int mark) { return someGroupServes(sistema, mark); };
    const auto isSet = [&](Cell place) { return !sistema[place].isEmpty(); };
    const QString nrz = u"la Línea NRZ"_s, display = u"el Display"_s, spi = u"el SPI"_s;
    const bool hasSpi = servesSpi(sistema);
    return {
        {u"el Teclado"_s,
         isServed(group::keypad),
         {{cell::keyStates, Use::Renews, cell::keyCodeFalling.cell + 1}}},
        {display, isServed(group::display), {{cell::displayOffset}, {cell::displayCursor}}},
        {display,
         isServed(group::display) && ChosenDisplay::of(sistema).type == DisplayType::Variable,
         {{cell::displayVariable, Use::Renews}}},
        {u"el Puerto Serial"_s,
         isServed(group::serialPort),
         {{cell::serialRateRegister},
          {cell::serialPolledStation},
          {cell::serialIdentityRegister},
          {{0, row::serialReceive}, Use::Receives, listLength, ServiceVariable::all}}},
        {spi, hasSpi, {{cell::spiAddressRegister}}},
        {spi, hasSpi && isSet(cell::spiClockPin), {{cell::spiShiftRegister, Use::Receives}}},
        {nrz,
         isSet(cell::frameInputPin) || isSet(cell::frameOutputPin),
         {{cell::frameCounter, Use::Receives}, {cell::frameSum, Use::Receives}}},
        {nrz,
         isSet(cell::frameInputPin),
         {{cell::frameInputStart, Use::Receives, 1, ServiceVariable::all}}},
        {nrz, isSet(cell::frameOutputPin), {{cell::frameOutputLength, Use::Receives}}},
    };
}

} // namespace

bool servesSpi(const Sistema61 &sistema) {
    return ofAllGroups(sistema, group::communication).contains(u'S');
}

QList<ServiceVariable> serviceVariables(const Sistema61 &sistema) {
    QList<ServiceVariable> variables;
    const auto add = [&variables](const ServiceVariable &variable) {
        if (!variable.name.isEmpty())
            variables += variable;
    };
    if (someGroupServes(sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number) {
            const ConverterChannel channel = converterChannel(sistema, number);
            const auto format = ConverterFormat::of(channel.format);
            add({u"el Canal ADC-%1"_s.arg(number), channel.variable, Use::Renews,
                 format && format->isWord() ? 2 : 1, number});
        }
    for (const ServiceInUse &service : servicesOf(sistema))
        for (const ServicePlace &place : service.isOn ? service.places : QList<ServicePlace>())
            for (int cell = 0; cell < place.cells; ++cell)
                add({service.name, sistema[inRows(place.first, cell)], place.use, place.bytes});
    return variables;
}

QList<ServiceFlag> serviceFlags(const Sistema61 &sistema) {
    static constexpr struct {
        Cell place;
        QStringView purpose;
    } flags[] = {
        {cell::displayMaskBit, u"la Bandera de Enmascaramiento del Display"},
        {cell::displayChangeBit, u"la Bandera de Justificación del Display"},
        {cell::displayWildcardLock, u"la Bandera de Bloqueo del Comodín del Display"},
        {cell::displayOffFlag, u"la Bandera de Apagado del Display"},
        {cell::displayStartFlag, u"la Bandera de Inicialización del Display"},
        {cell::displayRoutineChange, u"la Bandera de Cambio de Rutina del Display"},
        {cell::firstKeyFlag, u"la Bandera de Primera Tecla del Teclado"},
        {cell::spiControlFlag, u"la Bandera de Control del SPI"},
        {cell::softwareI2cRead, u"la Bandera de Lectura del Bus I2C"},
        {cell::softwareI2cWrite, u"la Bandera de Escritura del Bus I2C"},
    };
    const auto isOn = [&](Cell place) {
        return place.row >= row::special           ? !sistema[cell::softwareI2cData].isEmpty()
               : place.row == row::keypad          ? someGroupServes(sistema, group::keypad)
               : place.row == row::synchronousPort ? servesSpi(sistema)
                                                   : someGroupServes(sistema, group::display);
    };
    QList<ServiceFlag> found;
    for (const auto &[place, purpose] : flags)
        if (const QString name = sistema[place]; !name.isEmpty() && isOn(place))
            found += {purpose.toString(), name};
    return found;
}
