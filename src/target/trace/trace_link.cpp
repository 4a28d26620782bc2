#include "target/trace/trace_link.h"

#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "platform/numbers.h"
#include "target/programmer/board_language.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/target_supply.h"

#include <QScopedValueRollback>

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr auto frameTimeout = 1600ms;
/// A frame has no check sum. What tells it from noise is the silence that follows it.
constexpr auto quietAfterFrame = 10ms;

/// Each turn of the group that traces puts one bit on the pin.
double tracingFrequency(const Sistema61 &sistema) {
    for (const int groupRow : scanGroups)
        if (!sistema.Interfaz(group::tracing, groupRow).isEmpty())
            return turnsInSecond(sistema, groupRow);
    return turnsInSecond(sistema, row::fastGroup);
}

} // namespace

int linkPeriod(double hertz) {
    const int period = rounded(1e6 / hertz);
    return period % 256 == 0 ? period - 1 : period;
}

int taskPeriod(double hertz) {
    constexpr double unitsInSecond = 40'000, slowest = 100, fastest = 7000;
    return rounded(unitsInSecond / std::clamp(hertz, slowest, fastest)) | 1;
}

TraceLink::~TraceLink() {
    if (m_phase != Phase::Off && m_link.context.port.isOpen()) {
        const QScopedValueRollback undisturbed(m_link.timer->servesWindows, false);
        if (m_phase == Phase::Asked)
            m_link.ComReceiver(replyLength());
        m_link.accepts(boardCommand::traceOff);
    }
    m_link.Controlpuerto(false);
}

QString TraceLink::start() {
    const Sistema61 &sistema = m_link.context.sistema;
    m_length = wholeNumber(sistema[cell::tracedBytes]);
    if (m_length <= 0)
        return m_texts.noLength;
    if (const QString refusal = enterTraceMode(); !refusal.isEmpty())
        return refusal;
    m_request = m_link.peer.Newprog ? boardCommand::frameNew(taskPeriod(tracingFrequency(sistema)))
                                    : boardCommand::frameOld;
    m_phase = Phase::Due;
    return {};
}

QString TraceLink::enterTraceMode() {
    const QScopedValueRollback undisturbed(m_link.timer->servesWindows, false);
    // The first command may only end one that was left broken.
    if (!m_link.accepts(boardCommand::traceOn) && !m_link.openPort().isEmpty())
        return m_texts.portGone;
    if (!m_link.accepts(boardCommand::traceOn))
        return m_texts.noResponse;
    Consultafrecuencia(m_link);
    if (m_link.peer.Velocidad == 0)
        return m_texts.noSpeed;
    const double hertz = tracingFrequency(m_link.context.sistema);
    return hertz > 0 && Ajustafrecuencia(m_link, linkPeriod(hertz)) ? QString() : m_texts.noPeriod;
}

std::optional<FrameCycle> TraceLink::step() {
    if (!m_link.context.port.isOpen())
        return FrameCycle{.complaint = m_texts.portGone, .portGone = true};
    const Timer1::Time now = m_link.timer->now();
    if (m_phase == Phase::Due) {
        ask();
    } else if (m_phase == Phase::Asked) {
        m_reply = m_link.takeReply(replyLength()).value_or(QByteArray());
        if (!m_reply.isEmpty() || now >= m_until) {
            m_phase = Phase::Answered;
            m_until = now + quietAfterFrame;
        }
    } else if (m_phase == Phase::Answered && now >= m_until) {
        m_phase = Phase::Due;
        return judge();
    }
    return {};
}

void TraceLink::ask() {
    const QScopedValueRollback undisturbed(m_link.timer->servesWindows, false);
    m_link.Comando(m_request);
    m_until = m_link.deadline(replyLength(), frameTimeout);
    m_phase = Phase::Asked;
}

FrameCycle TraceLink::judge() {
    constexpr int overrunBit = 0x04;
    constexpr char overrunByte = char(0xFF);
    if (m_reply.isEmpty() || m_link.hasInput())
        return {.complaint = ++m_silences >= patience ? m_texts.silence : QString()};
    m_silences = 0;
    if (m_link.peer.Newprog ? (byteAt(m_reply, 0) & overrunBit) != 0
                            : m_reply.count(overrunByte) == m_length)
        return {.complaint = ++m_overruns >= patience ? m_texts.overruns : QString()};
    m_overruns = 0;
    return {.frame = m_reply.last(m_length)};
}

/// A new board, and the chip itself, send a status first.
qsizetype TraceLink::replyLength() const {
    return m_length + (m_link.peer.Newprog ? 1 : 0);
}
