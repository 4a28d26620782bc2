#pragma once

#include "target/programmer/timer1.h"

#include <QByteArray>
#include <QString>

#include <optional>

class Grabacion61;

/// What one request for a frame came to.
struct FrameCycle {
    QByteArray frame = {};  ///< empty: none came
    QString complaint = {}; ///< too many have failed, or the port has gone
    bool portGone = false;
};

/// Whoever fetches frames from the chip, one after the other. It lets go of chip and port when it
/// goes away.
class FrameSource {
public:
    /// After so many failures the user is told.
    static constexpr int patience = 9;

    virtual ~FrameSource() = default;
    /// Never waits. Answers a cycle when one has ended.
    virtual std::optional<FrameCycle> step() = 0;
};

/// The trace mode of the programmer, or of the chip itself.
class TraceLink final : public FrameSource {
public:
    /// The sheet and the plotter each have their own words.
    struct Texts {
        QString noLength, noResponse, noSpeed, noPeriod, overruns, silence, portGone;
    };

    TraceLink(Grabacion61 &link, const Texts &texts) : m_link(link), m_texts(texts) {}
    ~TraceLink() override;
    Q_DISABLE_COPY_MOVE(TraceLink)

    /// On the open port. Answers why it refuses; nothing: frames can be fetched.
    [[nodiscard]] QString start();
    std::optional<FrameCycle> step() override;

private:
    enum class Phase { Off, Due, Asked, Answered };

    QString enterTraceMode();
    void ask();
    FrameCycle judge();
    qsizetype replyLength() const;

    Grabacion61 &m_link;
    Texts m_texts;
    Phase m_phase = Phase::Off;
    QByteArray m_request, m_reply;
    int m_length = 0;
    Timer1::Time m_until{}; ///< end of the phase
    int m_silences = 0, m_overruns = 0;
};

/// The time of a bit of the trace, in microseconds, for a task of so many hertz.
int linkPeriod(double hertz);
/// The same as a new board is told it: odd, in units of 25 microseconds.
int taskPeriod(double hertz);
