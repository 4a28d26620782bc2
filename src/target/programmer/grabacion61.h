#pragma once

#include "build/resources/build_context.h"
#include "build/resources/service_plan.h"
#include "platform/busy.h"
#include "platform/serial_port.h"
#include "project/servicios61.h"
#include "target/programmer/image.h"
#include "target/programmer/timer1.h"

#include <memory>
#include <optional>

inline constexpr int mostAttempts = 3; ///< of whatever may be repeated without harm

/// What the link works with.
struct LinkContext {
    SerialPort &port;
    const SerialPorts &ports;
    Sistema61 &sistema;
    const Prepared &prepared;
    Board &board;
    Servicios61 &servicios;
    Busy &busy;
    QSettings &settings;
    Prompts &prompts;
};

/// What the search and the status query have learned of whoever answers on the port.
struct Peer {
    static constexpr int usualBaud = 9600, usualSpeedFactor = 40;

    int Newprog = 0;                  ///< model of a new board, or of the chip itself; else 0
    int Velocidad = usualSpeedFactor; ///< clock of an old board, in 100 kHz
    int baud = usualBaud;
    int bridgedBaud = 0;     ///< of the chip, while a board is a bridge to its monitor
    bool echoes = false;     ///< what is sent comes back before the reply
    bool usb = false;        ///< as the system lists the port
    bool newlyFound = false; ///< an old board sets the firmware type only once
};

/// What the console is opened for.
enum class ConsoleMode { User, Monitor, MonitorTest };

/// The link to the programmer board, or to the chip itself: the port, commands and their replies.
/// Whatever waits serves the windows meanwhile, and ends at once when the port has gone.
class Grabacion61 : public QObject {
    Q_OBJECT
public:
    using Time = Timer1::Time;
    static constexpr Time usualTimeout = std::chrono::milliseconds(200);

    explicit Grabacion61(const LinkContext &linkContext);

    const LinkContext context;
    std::unique_ptr<Timer1> timer = std::make_unique<Timer1>();
    Peer peer;
    bool Portstate = false;      ///< a port has been found or chosen
    bool Tarjetaapagada = false; ///< the user has switched the target off
    bool monitorMode = false;    ///< decides which option shows the traffic
    bool stopRequested = false;  ///< a burner looks at it between two frames
    QString typedPort; ///< the number that the user gave last, when no programmer had answered
    Image Progr;       ///< last burned; empty: the next update sends every page
    QList<FlashArray> arraysOfProgr;
    QByteArray missedBootloader; ///< that the chip lacks, and the user has been told
    Image running;               ///< as it was built, whatever is open by now; empty: nobody knows

    bool Programador() const { return context.board.found; }
    bool isOnUsb() const; ///< by the system's word or the user's

    /// Opens the port with the modem lines of the options; `baud` 0 is the speed of the peer.
    /// Answers the system's words for what went wrong.
    [[nodiscard]] QString openPort(int baud = 0);
    /// Opens the port and tells the user when that fails, or closes it unless it is dedicated.
    bool Controlpuerto(bool open, int baud = 0);

    /// Drops what waits, sends a command of the board's language and waits for so many bytes.
    /// Nothing: they did not come in time. It never repeats.
    std::optional<QByteArray> Comando(const QByteArray &command, qsizetype replyLength = 0,
                                      Time timeout = usualTimeout);
    /// The same for a command whose whole reply is "done".
    bool accepts(const QByteArray &command, Time timeout = usualTimeout);
    /// Sends a command behind those that are still unanswered.
    bool sendCommand(const QByteArray &command) { return sendCommands({command}, all); }
    /// Hands them to the system at once, so that a busy computer leaves no gap between them. Of the
    /// bytes of each the console shows `shown` at most.
    bool sendCommands(QList<QByteArray> commands, qsizetype shown);
    /// False when the port has gone, and after so long a silence that a board may be no bridge any
    /// more: it would take the bytes of a program for commands.
    bool canSend() const;
    /// Sends bytes as they are; the console shows the text.
    bool send(const QByteArray &bytes, const QString &shownAs);

    /// The next bytes behind the echo. The time counts from when all was sent, and grows with the
    /// options for USB and wireless links.
    std::optional<QByteArray> ComReceiver(qsizetype count, Time timeout = usualTimeout,
                                          qsizetype shown = all);
    /// The same without waiting, for those who are stepped by a timer.
    std::optional<QByteArray> takeReply(qsizetype count, qsizetype shown = all);
    /// When a reply of so many bytes to what was sent is overdue.
    Time deadline(qsizetype count, Time timeout) const;
    /// Waits until nothing has come for a while, and takes all that came.
    QByteArray awaitSilence(Time silence);
    bool hasInput(); ///< more than the echo

    void Purgapuerto();
    /// Waits until all was sent, and then so long.
    void Retardo(Time time);
    Time lineTime(qsizetype bytes) const;
    Time silentFor() const { return timer->now() - m_sentAt; } ///< since the last byte left

    /// A line for the console.
    void log(const QString &line) { emit logged(line); }

signals:
    void logged(const QString &line);
    void openConsole(ConsoleMode mode);
    void closeConsole();

private:
    static constexpr qsizetype all = 0xFFFF;

    bool transmit(const QByteArray &bytes);
    void collect();
    Time allowed(Time timeout) const;
    void logTraffic(QChar direction, const QString &text);

    int m_baud = Peer::usualBaud;
    Time m_sentAt{};   ///< when the last byte has left the line
    QByteArray m_echo; ///< still to come back
    QByteArray m_received;
    bool m_garbled = false; ///< the echo was not what had been sent
};
