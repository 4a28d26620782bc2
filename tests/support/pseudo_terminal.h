#pragma once

#include <QByteArray>
#include <QString>

#include <functional>
#include <memory>

/// A serial device played by a test: the program opens device(), the test is at the other end of
/// the cable. Only Linux has what this needs.
class PseudoTerminal {
public:
    enum class Kind {
        Complete, ///< takes all settings and has modem lines
        Bare      ///< no modem lines, and nothing but eight data bits without parity
    };
    explicit PseudoTerminal(Kind kind = Kind::Complete);
    ~PseudoTerminal(); ///< pulls the device out

    /// A name that no other device ever has. The system's own goes to the next terminal of any
    /// process, and with it the lock file that a port has not yet taken away.
    QString device() const;
    QString systemName() const; ///< "/dev/pts/7"

    void send(const QByteArray &bytes);
    QByteArray received(); ///< what the program sent since the last call

    /// From now on the device answers by itself what it receives, whenever the program runs its
    /// event loop.
    void answer(const std::function<QByteArray(const QByteArray &received)> &reply);

    QString settings() const; ///< as they are on the line: "9600,n,8,2"
    bool dtr() const;
    bool rts() const;
    bool breaking() const;
    bool lowLatency() const; ///< a setting of the driver, which outlasts the program
    void setLowLatency(bool on);

    struct Line; ///< what a pseudo-terminal itself cannot keep

private:
    std::unique_ptr<Line> m_line;
};
