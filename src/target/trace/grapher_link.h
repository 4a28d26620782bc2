#pragma once

#include "target/trace/trace_link.h"

#include <functional>

/// Frames from a program of the user's on the open port. One byte asks for each: their length,
/// which may change while they come.
class GrapherLink final : public FrameSource {
public:
    enum class Pace { Asked, Free }; ///< a chip that sends freely is asked once for each length

    /// `length` answers 0 when there is nothing to ask for: the last one stays.
    GrapherLink(Grabacion61 &link, std::function<int()> length, Pace pace,
                const TraceLink::Texts &texts);
    ~GrapherLink() override;
    Q_DISABLE_COPY_MOVE(GrapherLink)

    std::optional<FrameCycle> step() override;
    /// Goes out in the place of the next request, unless another command comes before that.
    void queue(const QByteArray &command) { Salidapendiente = command; }

private:
    void receive();
    void ask();
    void send(const QByteArray &bytes);

    Grabacion61 &m_link;
    std::function<int()> m_neededLength;
    qsizetype m_length = 0, m_period = 0; ///< of what is asked for, and from frame to frame
    Pace m_pace;
    TraceLink::Texts m_texts;
    QByteArray Salidapendiente, m_received;
    qsizetype m_burst = 0, m_lastBurst = 0; ///< bytes since the last pause, and before it
    Timer1::Time m_heard{}, m_until{};
    Timer1::Time m_pause{}, m_longPause{}; ///< since then, and the longest of late
    int m_silences = 0;
};
