#pragma once

#include "target/trace/trace_link.h"

/// Frames from a program of the user's on the open port. One byte asks for each: their length.
class GrapherLink final : public FrameSource {
public:
    enum class Pace { Asked, Free }; ///< a chip that sends freely is asked only once

    GrapherLink(Grabacion61 &link, int length, Pace pace, const TraceLink::Texts &texts);
    ~GrapherLink() override;
    Q_DISABLE_COPY_MOVE(GrapherLink)

    std::optional<FrameCycle> step() override;
    /// Goes out in the place of the next request, unless another command comes before that.
    void queue(const QByteArray &command) { Salidapendiente = command; }

private:
    void ask();
    void send(const QByteArray &bytes);

    Grabacion61 &m_link;
    int m_length;
    Pace m_pace;
    TraceLink::Texts m_texts;
    QByteArray Salidapendiente;
    Timer1::Time m_until{};
    int m_silences = 0;
};
