#include "support/pseudo_terminal.h"

#include <QtGlobal>

#ifdef Q_OS_LINUX

#include "platform/text.h"

#include <QFile>
#include <QSocketNotifier>
#include <QTemporaryDir>

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <cstring>
#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/serial.h>
#include <optional>
#include <stdlib.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <termios.h>
#include <unistd.h>
#include <vector>

/// The system's own settings with any rate; TCGETS2 needs it, and no header has it beside termios.
struct termios2 {
    tcflag_t c_iflag, c_oflag, c_cflag, c_lflag;
    cc_t c_line, c_cc[19];
    speed_t c_ispeed, c_ospeed;
};

struct PseudoTerminal::Line {
    explicit Line(Kind kindOfDevice);
    ~Line();
    Q_DISABLE_COPY_MOVE(Line)

    static Line *find(int descriptor); ///< the line whose end the program has open there
    static inline std::vector<Line *> all;

    const Kind kind;
    const int device, program; ///< the two ends; the program's is held open between its openings
    dev_t id = 0;
    tcflag_t frame = CS8;
    int modemLines = TIOCM_DTR | TIOCM_RTS; ///< as the system sets them when a port is opened
    bool breaking = false;
    serial_struct driver{};
    std::unique_ptr<QSocketNotifier> notifier;
    std::optional<QTemporaryDir> folder; ///< of the link to the program's end
};

namespace {

int openDevice() {
    const int device = posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    EXPECT_TRUE(device >= 0 && grantpt(device) == 0 && unlockpt(device) == 0) << strerror(errno);
    // A test in another process may have just closed a port of this name, and not yet unlocked it.
    const QString number = QString::fromLocal8Bit(ptsname(device)).section(u'/', -1);
    if (!QFile::exists(u"/var/lock/LCK..pts_"_s + number))
        return device;
    const int another = openDevice();
    ::close(device);
    return another;
}

dev_t idOf(int descriptor) {
    struct stat status {};
    return fstat(descriptor, &status) == 0 ? status.st_rdev : 0;
}

} // namespace

PseudoTerminal::Line::Line(Kind kindOfDevice)
    : kind(kindOfDevice),
      device(openDevice()),
      program(::open(ptsname(device), O_RDWR | O_NOCTTY | O_CLOEXEC)),
      id(idOf(program)) {
    termios attributes{};
    tcgetattr(program, &attributes);
    cfmakeraw(&attributes);
    tcsetattr(program, TCSANOW, &attributes);
    all.push_back(this);
}

PseudoTerminal::Line::~Line() {
    std::erase(all, this);
    notifier.reset();
    folder.reset();
    ::close(device);
    ::close(program);
}

PseudoTerminal::Line *PseudoTerminal::Line::find(int descriptor) {
    const auto line = std::ranges::find(all, idOf(descriptor), &Line::id);
    return line == all.end() ? nullptr : *line;
}

PseudoTerminal::PseudoTerminal(Kind kind) : m_line(std::make_unique<Line>(kind)) {}
PseudoTerminal::~PseudoTerminal() = default;

QString PseudoTerminal::device() const {
    const QString name = u"tty"_s;
    if (!m_line->folder) {
        EXPECT_TRUE(QFile::link(systemName(), m_line->folder.emplace().filePath(name)));
    }
    return m_line->folder->filePath(name);
}

QString PseudoTerminal::systemName() const {
    return QString::fromLocal8Bit(ptsname(m_line->device));
}

void PseudoTerminal::send(const QByteArray &bytes) {
    EXPECT_EQ(::write(m_line->device, bytes.constData(), size_t(bytes.size())), bytes.size());
}

QByteArray PseudoTerminal::received() {
    QByteArray bytes, part(4096, '\0');
    for (;;) {
        const ssize_t count = ::read(m_line->device, part.data(), size_t(part.size()));
        if (count <= 0)
            return bytes;
        bytes += part.first(count);
    }
}

void PseudoTerminal::answer(const std::function<QByteArray(const QByteArray &)> &reply) {
    m_line->notifier = std::make_unique<QSocketNotifier>(m_line->device, QSocketNotifier::Read);
    QObject::connect(m_line->notifier.get(), &QSocketNotifier::activated,
                     [this, reply] { send(reply(received())); });
}

QString PseudoTerminal::settings() const {
    termios2 line{};
    ioctl(m_line->device, TCGETS2, &line);
    const tcflag_t frame = m_line->frame;
    const int parity = (frame & PARODD ? 1 : 0) + (frame & CMSPAR ? 2 : 0);
    return u"%1,%2,%3,%4"_s.arg(line.c_ospeed)
        .arg(QChar(frame & PARENB ? u"eosm"[parity] : u'n'))
        .arg(5 + (frame & CSIZE) / CS6)
        .arg(frame & CSTOPB ? 2 : 1);
}

bool PseudoTerminal::dtr() const {
    return m_line->modemLines & TIOCM_DTR;
}
bool PseudoTerminal::rts() const {
    return m_line->modemLines & TIOCM_RTS;
}
bool PseudoTerminal::breaking() const {
    return m_line->breaking;
}
bool PseudoTerminal::lowLatency() const {
    return m_line->driver.flags & ASYNC_LOW_LATENCY;
}
void PseudoTerminal::setLowLatency(bool on) {
    m_line->driver.flags = on ? ASYNC_LOW_LATENCY : 0;
}

// A pseudo-terminal knows neither modem lines nor BREAK, nor any frame but eight bits without
// parity. These three functions stand in front of the system's own and keep all that in the Line.

namespace {

constexpr tcflag_t unknownBits = CSIZE | PARENB;

template<typename Function>
Function *systems(const char *name) {
    return reinterpret_cast<Function *>(dlsym(RTLD_NEXT, name));
}

} // namespace

extern "C" int tcgetattr(int descriptor, termios *attributes) noexcept {
    static const auto system = systems<int(int, termios *)>("tcgetattr");
    const int result = system(descriptor, attributes);
    if (const auto *line = PseudoTerminal::Line::find(descriptor); line && result == 0)
        attributes->c_cflag = (attributes->c_cflag & ~unknownBits) | (line->frame & unknownBits);
    return result;
}

extern "C" int tcsetattr(int descriptor, int when, const termios *attributes) noexcept {
    static const auto system = systems<int(int, int, const termios *)>("tcsetattr");
    auto *line = PseudoTerminal::Line::find(descriptor);
    if (!line)
        return system(descriptor, when, attributes);
    if (line->kind == PseudoTerminal::Kind::Bare && (attributes->c_cflag & unknownBits) != CS8) {
        errno = EINVAL;
        return -1;
    }
    termios known = *attributes;
    known.c_cflag = (known.c_cflag & ~unknownBits) | CS8;
    const int result = system(descriptor, when, &known);
    if (result == 0)
        line->frame = attributes->c_cflag;
    return result;
}

extern "C" int ioctl(int descriptor, unsigned long request, ...) noexcept {
    static const auto system = systems<int(int, unsigned long, ...)>("ioctl");
    va_list arguments;
    va_start(arguments, request);
    void *argument = va_arg(arguments, void *);
    va_end(arguments);
    auto *line = PseudoTerminal::Line::find(descriptor);
    if (!line || line->kind == PseudoTerminal::Kind::Bare)
        return system(descriptor, request, argument);
    switch (request) {
    case TIOCMGET:
        *static_cast<int *>(argument) = line->modemLines;
        return 0;
    case TIOCMBIS:
        line->modemLines |= *static_cast<int *>(argument);
        return 0;
    case TIOCMBIC:
        line->modemLines &= ~*static_cast<int *>(argument);
        return 0;
    case TIOCSBRK:
    case TIOCCBRK:
        line->breaking = request == TIOCSBRK;
        return 0;
    case TIOCGSERIAL:
        *static_cast<serial_struct *>(argument) = line->driver;
        return 0;
    case TIOCSSERIAL:
        line->driver = *static_cast<serial_struct *>(argument);
        return 0;
    default:
        return system(descriptor, request, argument);
    }
}

#endif
