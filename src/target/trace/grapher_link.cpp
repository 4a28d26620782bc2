#include "target/trace/grapher_link.h"

#include "target/programmer/bytes.h"
#include "target/programmer/grabacion61.h"

using namespace std::chrono_literals;

GrapherLink::GrapherLink(Grabacion61 &link, int length, Pace pace, const TraceLink::Texts &texts)
    : m_link(link), m_length(length), m_pace(pace), m_texts(texts) {
    ask();
    if (pace == Pace::Free)
        send(bytesOf({length}));
}

GrapherLink::~GrapherLink() {
    m_link.Controlpuerto(false);
}

std::optional<FrameCycle> GrapherLink::step() {
    SerialPort &port = m_link.context.port;
    if (!port.isOpen())
        return FrameCycle{.complaint = m_texts.portGone, .portGone = true};
    const bool overdue = m_link.timer->now() >= m_until;
    FrameCycle cycle;
    if (port.bytesWaiting() >= m_length) {
        cycle.frame = port.takeAll().first(m_length);
        m_silences = 0;
    } else if (!overdue) {
        return {};
    } else if (++m_silences >= patience) {
        cycle.complaint = m_texts.silence;
    }
    ask();
    return cycle;
}

void GrapherLink::ask() {
    constexpr Timer1::Time afterRequest = 1s, afterCommand = 100ms;
    m_link.context.port.purge();
    m_until = m_link.timer->now() + (Salidapendiente.isEmpty() ? afterRequest : afterCommand);
    if (!Salidapendiente.isEmpty())
        send(std::exchange(Salidapendiente, {}));
    else if (m_pace == Pace::Asked)
        send(bytesOf({m_length}));
}

/// What fails shows at the next step: as silence, or as a port that has gone.
void GrapherLink::send(const QByteArray &bytes) {
    std::ignore = m_link.context.port.send(bytes);
}
