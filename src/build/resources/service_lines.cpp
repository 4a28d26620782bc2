#include "build/resources/service_lines.h"

#include "build/resources/bit_lists.h"
#include "build/resources/pin_plan.h"

#include <algorithm>
#include <cmath>

QStringList PortBits::pins() const {
    QStringList names;
    for (const int bit : bits)
        names += port + decimal(bit);
    return names;
}

int PortBits::mask() const {
    return bitMask(bits);
}

// --- Names

void ServiceLines::refuseMissing(QStringView what) {
    m_plan.refuse(u"FALTA ELEGIR %1"_s.arg(what));
}

void ServiceLines::refuseBits(QStringView what) {
    m_plan.refuse(u"LOS BITS %1 NO SON VALIDOS"_s.arg(what));
}

bool ServiceLines::isNamed(Cell place, QStringView what) {
    const QString name = m_plan.sistema[place];
    if (!name.isEmpty() && !m_plan.aliases.find(name))
        m_plan.refuse(u"NO EXISTE EL NOMBRE QUE TIENE %1"_s.arg(what), name);
    return !name.isEmpty();
}

void ServiceLines::needName(Cell place, QStringView what) {
    if (!isNamed(place, what))
        refuseMissing(what);
}

std::optional<int> ServiceLines::constant(Cell place, QStringView what) {
    const QString name = m_plan.sistema[place];
    if (!isNumber(name) && !isNamed(place, what))
        return {};
    const QString real = Aliastoreal(m_plan.aliases, name).text;
    if (!isNumber(real))
        refuseMissing(what);
    return wholeNumber(real);
}

// --- Pins

PortBits ServiceLines::bits(Cell port, Cell list, QStringView portWhat, QStringView bitsWhat) {
    const PortBits found{m_plan.sistema[port], distinctBits(m_plan.sistema[list])};
    const QStringList pins = found.pins();
    if (found.port.isEmpty())
        refuseMissing(portWhat);
    else if (pins.isEmpty()
             || !std::ranges::all_of(pins, [this](auto &pin) { return m_plan.hasPin(pin); }))
        refuseBits(bitsWhat);
    else
        return found;
    return {};
}

void ServiceLines::claim(const QString &pin, PinUse use) {
    if (m_plan.hasPin(pin) && !m_plan.isFree(pin, use))
        m_plan.refuse(u"EL PIN %1 TIENE DOS USOS"_s.arg(pin));
    m_plan.claim(pin, use);
}

void ServiceLines::drive(const QString &pin, bool rest) {
    m_plan.markPin(u"serviceOutputs"_s, pin);
    if (rest)
        m_plan.markPin(u"outputsAtOne"_s, pin);
}

void ServiceLines::output(const QString &name, const QString &pin, QStringView what, bool negated,
                          Line line) {
    if (pin.size() != 2)
        return refuseMissing(what);
    claim(pin, PinUse::Line);
    drive(pin, negated);
    QString operands = u"%1\t%2,PORT%3_"_s;
    if (line == Line::Held && isScanned(left(pin, 1)))
        operands += lineEnd + u"\t\t%1\t%2,LINEA%3_"_s;
    for (const bool on : {true, false})
        m_plan.tell(
            name + (on ? u"On"_s : u"Off"_s),
            operands.arg(on != negated ? u"BSET"_s : u"BCLR"_s, right(pin, 1), left(pin, 1)));
}

bool ServiceLines::isScanned(const QString &port) const {
    return m_plan.hasPin(port + u'0') && isScannedOutput(m_plan.sistema, port[0].unicode() - u'A');
}

QString byteList(const QList<int> &bytes) {
    constexpr int perLine = 16;
    QString text;
    for (int at = 0; at < bytes.size(); ++at) {
        if (at > 0)
            text += at % perLine == 0 ? lineEnd + u"\t\tDC.B\t"_s : u","_s;
        text += u'$' + hexadecimal(bytes[at], 2);
    }
    return text;
}

int delayPasses(double cycles) {
    constexpr double cyclesOfPass = 8, mostPasses = 0xFFFF;
    return int(std::clamp(std::ceil(cycles / cyclesOfPass), 0.0, mostPasses));
}
