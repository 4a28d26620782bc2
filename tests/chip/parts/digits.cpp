#include "chip/parts/digits.h"

#include "platform/text.h"

#include <QHash>

namespace gp32 {

Digits::Digits(Wiring wiring)
    : Part(wiring.digits.front()->circuit()), m_wiring(std::move(wiring)) {
    for (const auto &pins : {m_wiring.segments, m_wiring.digits, {m_wiring.point}})
        for (Pin *pin : pins)
            if (pin)
                watch(*pin);
    clear();
}

void Digits::clear() {
    m_seen.assign(m_wiring.digits.size(), {});
    m_since = now();
}

QString Digits::text() const {
    QString text;
    for (const Seen &digit : m_seen)
        text += digit.text;
    return text;
}

QString Digits::shown() const {
    static const QHash<int, char> font = {
        {0x00, ' '}, {0x3F, '0'}, {0x06, '1'}, {0x5B, '2'}, {0x4F, '3'}, {0x66, '4'}, {0x6D, '5'},
        {0x7D, '6'}, {0x07, '7'}, {0x7F, '8'}, {0x6F, '9'}, {0x77, 'A'}, {0x7C, 'B'}, {0x39, 'C'},
        {0x5E, 'D'}, {0x79, 'E'}, {0x71, 'F'}, {0x76, 'H'}, {0x38, 'L'}, {0x40, '-'}, {0x08, '_'}};
    const auto isLit = [this](const Pin *pin) { return pin->level() != m_wiring.negatedSegments; };
    int pattern = 0;
    for (int bit = 0; const Pin *pin : m_wiring.segments)
        pattern |= isLit(pin) << bit++;
    const bool decodes = m_wiring.segments.size() == 4;
    const QString sign =
        QChar::fromLatin1(decodes ? "0123456789ABCDEF"[pattern] : font.value(pattern, '?'));
    return m_wiring.point && isLit(m_wiring.point) ? sign + u'.' : sign;
}

void Digits::driveChanged(Pin &) {
    int lit = -1;
    for (int digit = 0; const Pin *pin : m_wiring.digits) {
        if (!pin->isOpen() && pin->level() != m_wiring.negatedDigits) {
            if (lit >= 0)
                report(u"two digits are on at once"_s);
            lit = digit;
        }
        ++digit;
    }
    const QString sign = shown();
    if (lit >= 0 && lit == m_lit && sign != m_shown)
        report(u"the segments of a lit digit change"_s);
    if (m_lit >= 0)
        m_seen[std::size_t(m_lit)].time += now() - m_since;
    if (lit >= 0)
        m_seen[std::size_t(lit)].text = sign;
    m_lit = lit;
    m_shown = sign;
    m_since = now();
}

} // namespace gp32
