#include "build/resources/port_settings.h"

#include "build/resources/whole_figures.h"

#include <QRegularExpression>

#include <algorithm>

QString PortSettings::text(Cell place) const {
    return trim(m_plan.sistema[place]);
}

int PortSettings::value(Cell place, int lowest, int highest, int whenEmpty) {
    if (!isSet(place))
        return whenEmpty;
    const QString real = Aliastoreal(m_plan.aliases, text(place)).text;
    const int whole = wholeNumber(real);
    const QString figure = real.section(u' ', 0, 0); // "17 {ASCII}", but not "20 ms"
    static const QRegularExpression time(u"^\\d+ +m?s(eg)?\\b"_s,
                                         QRegularExpression::CaseInsensitiveOption);
    if (real.isEmpty() || !real.front().isDigit() || !isWholeFigure(figure) || whole < lowest
        || whole > highest || real.contains(time))
        refuseValue(place);
    return std::clamp(whole, lowest, highest);
}

PortSettings::Storage PortSettings::variableNamed(const QString &name) const {
    const NamedThing named = thingNamed(m_plan.prepared, name);
    if (named.thing != Thing::Variable)
        return {};
    return {Aliastoreal(m_plan.aliases, name).text, named.bytes};
}

QString PortSettings::variable(Cell place) {
    const QString label = variableNamed(text(place)).label;
    if (isSet(place) && label.isEmpty())
        refuseValue(place);
    return label;
}

PortSettings::Storage PortSettings::storage(Cell place) {
    const NamedThing named = m_plan.prepared.things.value(text(place));
    if (named.thing == Thing::Variable || named.thing == Thing::Vector)
        return {Aliastoreal(m_plan.aliases, text(place)).text, named.room};
    if (isSet(place))
        refuseValue(place);
    return {};
}

bool PortSettings::flag(Cell place) {
    static const QRegularExpression bitOfVariable(u"^[0-7],(DAT|ACUM|REG|CNTTM|FLAG0)"_s);
    if (isSet(place) && !Aliastoreal(m_plan.aliases, text(place)).text.contains(bitOfVariable))
        refuseValue(place);
    return isSet(place);
}

bool PortSettings::tellNumberOrVariable(const QString &name, Cell fixed, Cell variableCell) {
    const int code = value(fixed, 0, 255, -1);
    const QString label = variable(variableCell);
    m_plan.tell(name, label.isEmpty() && code >= 0 ? u"#!"_s + decimal(code) : label);
    m_plan.tell(name + u"Variable"_s, label);
    m_plan.tell(name + u"Code"_s, code);
    return code >= 0 || !label.isEmpty();
}

void PortSettings::claim(const QString &pin) {
    if (m_plan.hasPin(pin) && !m_plan.isFree(pin, PinUse::Analog))
        m_plan.refuse(u"UN PIN DE %1 YA TIENE OTRO USO"_s.arg(m_service), pin);
    m_plan.claim(pin, PinUse::Analog);
}

void PortSettings::tellPin(const QString &name, Cell place) {
    const QString pin = right(text(place), 2);
    m_plan.tell(name, pin);
    if (pin.isEmpty())
        return;
    claim(pin);
    for (const auto &[figure, label] :
         {std::pair(u"Port"_s, u"PORT"_s), {u"Image"_s, u"LINEA"_s}, {u"Direction"_s, u"DDR"_s}})
        m_plan.tell(name + figure, u"%1,%2%3_"_s.arg(right(pin, 1), label, left(pin, 1)));
}

void PortSettings::tellOutput(const QString &name, Cell place, Level rest) {
    tellPin(name, place);
    const QString pin = right(text(place), 2);
    m_plan.markPin(u"serviceOutputs"_s, pin);
    if (rest == Level::High)
        m_plan.markPin(u"outputsAtOne"_s, pin);
}

void PortSettings::require(Cell place) {
    if (!isSet(place))
        m_plan.refuse(u"FALTA ASIGNAR "_s + captionOf(place));
}

void PortSettings::refuseValue(Cell place) {
    m_plan.refuse(u"VALOR NO VALIDO EN "_s + captionOf(place), text(place));
}

QString PortSettings::captionOf(Cell place) const {
    constexpr int firstCaption = 2, ofHardware = 1, ofSystem = 2, ofGroups = 3, ofDisplay = 4,
                  ofKeypad = 5, ofSerialPort = 6, ofTimers = 7, ofSpi = 8, ofSpecial = 9;
    if (place.row == row::serialReceive || place.row == row::serialTransmit)
        return u"LOS CARACTERES DE LAS TRAMAS DEL PUERTO SERIAL"_s;
    const auto isOfPage = [&place](int first) {
        return place.row == first || place.row == first + 1;
    };
    const int category = place.row == row::serialPort        ? ofSerialPort
                         : place.row == row::synchronousPort ? ofSpi
                         : isOfPage(row::hardware)           ? ofHardware
                         : isOfPage(row::system)             ? ofSystem
                         : isOfPage(row::timers)             ? ofTimers
                         : isOfPage(row::display)            ? ofDisplay
                         : place.row == row::keypad          ? ofKeypad
                         : place.row >= row::special         ? ofSpecial
                                                             : ofGroups;
    const QString caption = m_plan.sistema.Variables(firstCaption + place.cell, category);
    return caption.section(u'!', 0, 0).simplified();
}
