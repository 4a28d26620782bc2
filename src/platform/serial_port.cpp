#include "platform/serial_port.h"

#include "platform/numbers.h"

#include <QSerialPort>
#include <QSocketNotifier>
#include <QStringList>

#include <optional>
#include <system_error>
#include <utility>

#ifdef Q_OS_UNIX
#include <sys/ioctl.h>
#include <termios.h>
#endif
#ifdef Q_OS_LINUX
#include <linux/serial.h>
#endif

namespace {

/// Devices that follow each other, in the order of their port numbers.
constexpr struct {
    QStringView name;
    int first, count;
} systemDevices[] = {
#ifdef Q_OS_WIN
    {u"COM", 1, 32},
#else
    // The search for the programmer tries the first eight: what people plug in is among them.
    {u"/dev/ttyS", 0, 2},   {u"/dev/ttyUSB", 0, 4}, {u"/dev/ttyACM", 0, 2},
    {u"/dev/ttyS", 2, 2},   {u"/dev/ttyUSB", 4, 4}, {u"/dev/rfcomm", 0, 2},
    {u"/dev/ttyACM", 2, 6}, {u"/dev/ttyUSB", 8, 8}, {u"/dev/ttyS", 4, 2},
#endif
};
static_assert([] {
    int count = 0;
    for (const auto &devices : systemDevices)
        count += devices.count;
    return count;
}() == SerialPorts::count);

#ifdef Q_OS_WIN
constexpr auto oneAndHalfStop = QSerialPort::OneAndHalfStop;
#else
// One setting of the chip is both: it sends one and a half after five data bits, else two.
constexpr auto oneAndHalfStop = QSerialPort::TwoStop;
#endif

template<typename Value>
struct Choice {
    QStringView text;
    Value value;
};
constexpr Choice<QSerialPort::Parity> parities[] = {{u"n", QSerialPort::NoParity},
                                                    {u"e", QSerialPort::EvenParity},
                                                    {u"o", QSerialPort::OddParity},
                                                    {u"m", QSerialPort::MarkParity},
                                                    {u"s", QSerialPort::SpaceParity}};
constexpr Choice<QSerialPort::DataBits> dataBits[] = {{u"5", QSerialPort::Data5},
                                                      {u"6", QSerialPort::Data6},
                                                      {u"7", QSerialPort::Data7},
                                                      {u"8", QSerialPort::Data8}};
constexpr Choice<QSerialPort::StopBits> stopBits[] = {
    {u"1", QSerialPort::OneStop}, {u"1.5", oneAndHalfStop}, {u"2", QSerialPort::TwoStop}};

template<typename Value, std::size_t count>
std::optional<Value> chosen(const Choice<Value> (&choices)[count], const QString &text) {
    for (const Choice<Value> &choice : choices)
        if (choice.text == text)
            return choice.value;
    return std::nullopt;
}

struct LineSettings {
    int rate;
    QSerialPort::Parity parity;
    QSerialPort::DataBits dataBits;
    QSerialPort::StopBits stopBits;
};

std::optional<LineSettings> parse(const QString &text) {
    const QStringList fields = lower(text).split(u',');
    if (fields.size() != 4 || !isNumber(fields[0]) || wholeNumber(fields[0]) <= 0)
        return std::nullopt;
    const auto parity = chosen(parities, trim(fields[1]));
    const auto data = chosen(dataBits, trim(fields[2]));
    const auto stop = chosen(stopBits, trim(fields[3]));
    if (!parity || !data || !stop)
        return std::nullopt;
    return LineSettings{wholeNumber(fields[0]), *parity, *data, *stop};
}

/// QSerialPort sets mark and space parity but never takes them back, which turns odd and even into
/// them.
void mendParity([[maybe_unused]] const QSerialPort &port) {
#ifdef CMSPAR
    termios line{};
    if (port.parity() == QSerialPort::MarkParity || port.parity() == QSerialPort::SpaceParity
        || tcgetattr(port.handle(), &line) != 0 || !(line.c_cflag & CMSPAR))
        return;
    line.c_cflag &= ~tcflag_t(CMSPAR);
    tcsetattr(port.handle(), TCSANOW, &line);
#endif
}

bool apply(const LineSettings &line, QSerialPort &port) {
    // Every number of data bits goes with one stop bit, but not with the others: an open port
    // takes the settings one by one.
    const bool taken = port.setStopBits(QSerialPort::OneStop) && port.setDataBits(line.dataBits)
                       && port.setParity(line.parity) && port.setStopBits(line.stopBits)
                       && port.setBaudRate(line.rate);
    mendParity(port);
    return taken;
}

QString systemText(std::errc error) {
    return QString::fromLocal8Bit(std::make_error_code(error).message());
}

bool isPluggedIn(const QSerialPort &port) {
#ifdef Q_OS_UNIX
    int queued = 0;
    return ::ioctl(port.handle(), TIOCOUTQ, &queued) == 0;
#else
    return port.error() != QSerialPort::ResourceError;
#endif
}

/// A USB adapter holds a lone byte back for some 16 ms, unless its driver is asked not to. False:
/// it was so already, or the driver knows no such thing.
bool changeLowLatency([[maybe_unused]] const QSerialPort &port, [[maybe_unused]] bool on) {
#ifdef Q_OS_LINUX
    serial_struct driver{};
    if (::ioctl(port.handle(), TIOCGSERIAL, &driver) != 0
        || bool(driver.flags & ASYNC_LOW_LATENCY) == on)
        return false;
    driver.flags ^= ASYNC_LOW_LATENCY;
    return ::ioctl(port.handle(), TIOCSSERIAL, &driver) == 0;
#else
    return false;
#endif
}

} // namespace

SerialPorts::SerialPorts() {
    auto device = m_devices.begin();
    for (const auto &devices : systemDevices)
        for (int i = 0; i < devices.count; ++i)
            *device++ = devices.name.toString() + QString::number(devices.first + i);
}

QString SerialPorts::device(int number) const {
    return number >= 1 && number <= count ? m_devices[std::size_t(number - 1)] : QString();
}

void SerialPorts::setDevice(int number, const QString &path) {
    if (number >= 1 && number <= count)
        m_devices[std::size_t(number - 1)] = path;
}

void SerialPorts::setDevices(const QString &list) {
    for (const QString &entry : list.split(u','))
        if (const qsizetype sign = entry.indexOf(u'='); sign > 0)
            setDevice(wholeNumber(entry.first(sign)), trim(entry.sliced(sign + 1)));
}

SerialPort::SerialPort(const SerialPorts &ports)
    : m_ports(ports), m_port(std::make_unique<QSerialPort>()) {}

SerialPort::~SerialPort() {
    close();
}

QString SerialPort::setNumber(int number) {
    if (isOpen())
        return systemText(std::errc::device_or_resource_busy);
    if (m_ports.device(number).isEmpty())
        return systemText(std::errc::no_such_device);
    m_number = number;
    return {};
}

QString SerialPort::setSettings(const QString &settings) {
    const std::optional<LineSettings> line = parse(settings);
    if (!line)
        return systemText(std::errc::invalid_argument);
    const LineSettings old{m_port->baudRate(), m_port->parity(), m_port->dataBits(),
                           m_port->stopBits()};
    if (!apply(*line, *m_port)) {
        const QString error = m_port->errorString();
        apply(old, *m_port);
        return error;
    }
    m_settings = settings;
    return {};
}

QString SerialPort::open() {
    if (isOpen())
        return {};
    close();
    m_port->setPortName(m_ports.device(m_number));
    if (!m_port->open(QIODevice::ReadWrite))
        return m_port->errorString();
    mendParity(*m_port);
    m_latencyChanged = changeLowLatency(*m_port, true);
    setDtr(m_dtr);
    setRts(m_rts);
#ifdef Q_OS_UNIX
    // QSerialPort does not tell when the device is pulled out. As long as the port holds on to it,
    // the system gives it another name when it is plugged in again.
    auto *pulledOut =
        new QSocketNotifier(m_port->handle(), QSocketNotifier::Exception, m_port.get());
    QObject::connect(pulledOut, &QSocketNotifier::activated, m_port.get(), [this] { exchange(); });
    QObject::connect(m_port.get(), &QIODevice::aboutToClose, pulledOut, [pulledOut] {
        pulledOut->setEnabled(false);
        pulledOut->deleteLater();
    });
#endif
    return {};
}

void SerialPort::close() {
    if (std::exchange(m_latencyChanged, false) && isOpen())
        changeLowLatency(*m_port, false);
    if (m_port->isOpen())
        m_port->close();
    m_received.clear();
}

bool SerialPort::isOpen() const {
    return m_port->isOpen() && isPluggedIn(*m_port);
}

void SerialPort::setDtr(bool on) {
    m_dtr = on;
    if (isOpen())
        m_port->setDataTerminalReady(on);
}

void SerialPort::setRts(bool on) {
    m_rts = on;
    if (isOpen())
        m_port->setRequestToSend(on);
}

void SerialPort::setBreak(bool on) {
    if (isOpen())
        m_port->setBreakEnabled(on);
}

qsizetype SerialPort::bytesWaiting() {
    exchange();
    return m_received.size();
}

QByteArray SerialPort::takeAll() {
    exchange();
    return std::exchange(m_received, {});
}

QString SerialPort::send(const QByteArray &bytes) {
    if (!isOpen())
        return systemText(std::errc::no_such_device);
    m_port->clearError();
    m_port->write(bytes);
    exchange();
    if (!m_port->isOpen())
        return systemText(std::errc::no_such_device);
    const QSerialPort::SerialPortError error = m_port->error();
    return error == QSerialPort::NoError || error == QSerialPort::TimeoutError
               ? QString()
               : m_port->errorString();
}

void SerialPort::purge() {
    takeAll();
}

/// Takes over what the system has received, hands it what is to be sent, and lets go of a device
/// that has been pulled out.
void SerialPort::exchange() {
    if (!m_port->isOpen())
        return;
    while (isOpen() && m_port->waitForReadyRead(0)) {
    }
    m_received += m_port->readAll();
    if (!isOpen())
        m_port->close();
}
