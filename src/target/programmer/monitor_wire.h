#pragma once

#include <QByteArray>

#include <optional>

class Grabacion61;

/// Speaks with the monitor in the chip's ROM, over one wire. The chip echoes every byte; an
/// operation whose echo is missing or wrong has failed.
class MonitorWire {
public:
    MonitorWire(Grabacion61 &link, int baud) : m_link(link), m_baud(baud) {}

    /// Sends the security code of a blank chip to one that has just been switched on, and learns
    /// whether the cable echoes too. A chip that refuses the code can still be erased.
    bool enter();

    std::optional<int> read(int address);
    bool write(int address, const QByteArray &bytes);
    /// Leaves the monitor for code in RAM.
    bool run(int address);

private:
    bool hearsSecondEcho();
    bool answersReading();
    bool sendEchoed(char value);
    std::optional<QByteArray> command(const QByteArray &bytes, qsizetype replyLength = 0);
    void pause(int bits);
    bool isBridged() const;

    Grabacion61 &m_link;
    const int m_baud;
};
