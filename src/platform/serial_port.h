#pragma once

#include "platform/text.h"

#include <QByteArray>

#include <array>
#include <memory>

class QSerialPort;

/// The devices behind the port numbers 1 to 32 by which the user knows them. A number means the
/// same device name whatever is plugged in. Tests put pseudo-terminals in their place.
class SerialPorts {
public:
    static constexpr int count = 32;

    SerialPorts();                    ///< the devices of this system
    QString device(int number) const; ///< empty for a number that does not exist
    void setDevice(int number, const QString &path);
    void setDevices(const QString &list); ///< "1=/dev/pts/5,2=/dev/ttyAMA0"

private:
    std::array<QString, count> m_devices;
};

/// The serial port of the program. It is polled: nothing arrives by itself, whoever waits for bytes
/// asks for them, and each question also moves on what is still to be sent. No event loop is
/// needed. An operation that answers a text answers the system's words for what went wrong, and an
/// empty text when all went well.
class SerialPort {
public:
    explicit SerialPort(const SerialPorts &ports);
    ~SerialPort();

    int number() const { return m_number; }
    /// A number without a device, or any number while the port is open, is refused and the old one
    /// stays.
    [[nodiscard]] QString setNumber(int number);

    /// Rate, parity, data bits, stop bits: "9600,n,8,2" in either letter case. Also while open.
    /// Settings that are refused leave the old ones.
    [[nodiscard]] QString setSettings(const QString &settings);
    QString settings() const { return m_settings; }

    /// Asks the driver for low latency, where it can; close() takes that back.
    [[nodiscard]] QString open();
    void close();        ///< drops what was not taken, and what did not fit the system's queue
    bool isOpen() const; ///< false also when the device has been pulled out

    /// Both lines hold when the port is opened later. A device without them does without.
    void setDtr(bool on);
    void setRts(bool on);
    void setBreak(bool on); ///< only while open

    /// Received and not yet taken. What came before the device was pulled out can still be taken.
    qsizetype bytesWaiting();
    QByteArray takeAll();
    [[nodiscard]] QString send(const QByteArray &bytes);
    void purge(); ///< drops what was received and not taken

private:
    void exchange();

    const SerialPorts &m_ports;
    std::unique_ptr<QSerialPort> m_port;
    int m_number = 1;
    QString m_settings = u"9600,n,8,1"_s;
    bool m_dtr = false, m_rts = false;
    bool m_latencyChanged = false;
    QByteArray m_received;
};
