#include "target/trace/grapher_link.h"

#include "platform/numbers.h"
#include "target/programmer/bytes.h"
#include "target/programmer/grabacion61.h"

using namespace std::chrono_literals;

GrapherLink::GrapherLink(Grabacion61 &link, std::function<int()> length, Pace pace,
                         const TraceLink::Texts &texts)
    : m_link(link),
      m_neededLength(std::move(length)),
      m_pace(pace),
      m_texts(texts),
      m_heard(link.timer->now()) {
    m_link.context.port.purge();
    ask();
}

GrapherLink::~GrapherLink() {
    m_link.Controlpuerto(false);
}

std::optional<FrameCycle> GrapherLink::step() {
    if (!m_link.context.port.isOpen())
        return FrameCycle{.complaint = m_texts.portGone, .portGone = true};
    receive();
    FrameCycle cycle;
    if (m_received.size() >= m_period) {
        cycle.frame = m_received.first(m_length);
        m_received = m_received.last(m_received.size() % m_period);
        m_silences = 0;
    } else if (m_link.timer->now() < m_until) {
        return {};
    } else {
        if (++m_silences >= patience)
            cycle.complaint = m_texts.silence;
    }
    ask();
    return cycle;
}

/// Frames have no mark. Those of a chip that sends freely follow each other, however late they are
/// read, and begin anew behind a pause. An adapter may make pauses of its own within a frame: they
/// are shorter than those of late, and never reach 17 ms. Frames may be longer than was asked for:
/// as long as what comes between two pauses, and again before the next.
void GrapherLink::receive() {
    constexpr Timer1::Time beyondAdapters = 17ms;
    SerialPort &port = m_link.context.port;
    const Timer1::Time byteTime = Timer1::Time(11s) / wholeNumber(port.settings());
    const Timer1::Time asked = m_link.timer->now();
    const QByteArray bytes = port.takeAll();
    if (bytes.isEmpty()) {
        m_pause = asked - m_heard;
        return;
    }
    if (m_pace == Pace::Free && m_pause >= 3 * byteTime) {
        m_longPause = std::max(m_pause, m_longPause * 15 / 16);
        if (m_pause >= std::min(beyondAdapters, m_longPause * 3 / 4)) {
            if (std::exchange(m_lastBurst, m_burst) == m_burst)
                m_period = std::max(m_length, m_burst);
            m_received.clear();
        }
        if (m_received.isEmpty()) // also behind a whole frame
            m_burst = 0;
    }
    m_heard = m_link.timer->now();
    m_pause = {};
    m_burst += bytes.size();
    m_received += bytes;
}

void GrapherLink::ask() {
    constexpr Timer1::Time afterRequest = 1s, afterCommand = 100ms;
    m_until = m_link.timer->now() + (Salidapendiente.isEmpty() ? afterRequest : afterCommand);
    if (m_pace == Pace::Asked) {
        m_link.context.port.purge();
        m_received.clear();
    }
    if (!Salidapendiente.isEmpty())
        return send(std::exchange(Salidapendiente, {}));
    const qsizetype needed = m_neededLength(), before = m_length;
    if (needed > 0 && needed != before)
        m_length = m_period = needed;
    if (m_pace == Pace::Asked || m_length != before)
        send(bytesOf({int(m_length)}));
}

/// What fails shows at the next step: as silence, or as a port that has gone.
void GrapherLink::send(const QByteArray &bytes) {
    std::ignore = m_link.context.port.send(bytes);
}
