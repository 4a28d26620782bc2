#include "chip/parts/cable.h"

#include "platform/text.h"

#include <QStringList>

#include <utility>

#ifdef Q_OS_LINUX

namespace gp32 {

namespace {

/// From "9600,n,8,2".
SerialLine::Format formatOf(const QString &settings) {
    const QStringList fields = settings.split(u',');
    return {fields[0].toDouble(), SerialLine::Parity(u"neosm"_s.indexOf(fields[1])),
            fields[2].toInt(), fields[3].toInt()};
}

QByteArray through(const Cable::Filter &filter, const QByteArray &bytes) {
    return filter && !bytes.isEmpty() ? filter(bytes) : bytes;
}

} // namespace

Cable::Cable(TestChip &chip, SerialLine &line, Pace pace) : m_chip(chip), m_line(line) {
    if (pace == Pace::RealTime)
        m_clock.emplace(
            chip, [this] { takeInput(); }, [this] { handOver(); });
}

void Cable::exchange() {
    takeInput();
    handOver();
}

void Cable::takeInput() {
    if (m_terminal)
        m_input += m_terminal->received();
}

/// The chip has caught up since the input was taken, so it has lived through every pause that the
/// program made before it, however long this process was held back.
void Cable::handOver() {
    if (!m_terminal)
        return;
    if (const auto format = formatOf(m_terminal->settings()); format.baud > 0)
        m_line.format = format;
    if (m_switchesSupply)
        followModemLines();
    if (std::exchange(m_breaking, m_terminal->breaking()) != m_terminal->breaking())
        m_line.setBreak(m_breaking);
    m_line.send(through(towardsChip, std::exchange(m_input, {})));
    if (const QByteArray bytes = through(fromChip, m_line.received()); !bytes.isEmpty())
        m_terminal->send(bytes);
}

/// Only changes count: a supply that a test has cut stays off until the program switches it.
void Cable::followModemLines() {
    if (std::exchange(m_rts, m_terminal->rts()) != m_terminal->rts())
        m_chip.setTestVoltage(!m_rts);
    if (std::exchange(m_dtr, m_terminal->dtr()) != m_terminal->dtr())
        m_chip.setSupply(m_dtr ? Circuit::usualSupply : 0);
}

} // namespace gp32

#endif
