#include "chip/gp32/session.h"

#include "platform/numbers.h"
#include "platform/text.h"

#include <QCoreApplication>

#include <algorithm>
#include <cstdio>

namespace gp32 {

void print(const QString &line) {
    std::puts(qUtf8Printable(line));
    std::fflush(stdout);
}

Session::Session(const QCommandLineParser &given) : options(given) {
    chip.reportFaultsTo([](Fault, const QString &message) { print(u"FAULT "_s + message); });
    addCommand(u"reset"_s, [this](const QStringList &) { chip.reset(); });
    addCommand(u"off"_s, [this](const QStringList &) { chip.powerOff(); });
    addCommand(u"on"_s, [this](const QStringList &) { chip.powerOn(); });
    addCommand(u"show ADDRESS COUNT"_s, [this](const QStringList &at) { show(at[0], at[1]); });
    addCommand(u"help"_s, [this](const QStringList &) { printCommands(); });
    addCommand(u"quit"_s, [](const QStringList &) { QCoreApplication::quit(); });
}

/// What was made later may refer to what was made earlier.
Session::~Session() {
    while (!m_things.empty())
        m_things.pop_back();
}

void Session::addCommand(const QString &usage,
                         const std::function<void(const QStringList &)> &run) {
    m_commands.push_back({usage.split(u' '), run});
}

void Session::execute(const QString &line) {
    if (line.contains(u'='))
        return setPin(line.section(u'=', 0, 0).trimmed(), line.section(u'=', 1).trimmed());
    const QStringList words = line.simplified().split(u' ', Qt::SkipEmptyParts);
    if (words.isEmpty())
        return;
    const auto command = std::ranges::find(m_commands, words[0],
                                           [](const Command &known) { return known.usage[0]; });
    if (command == m_commands.end())
        throw Mistake(u"There is no command \"%1\". Type \"help\"."_s.arg(words[0]));
    if (words.size() != command->usage.size())
        throw Mistake(u"Type: "_s + command->usage.join(u' '));
    command->run(words.sliced(1));
}

void Session::setPin(const QString &name, const QString &value) {
    Pin &pin = *pins(name, 1).front();
    if (value == u"0" || value == u"1")
        pin.set(value == u"1");
    else if (value == u"open")
        pin.set(Drive::Open);
    else if (value.endsWith(u'V', Qt::CaseInsensitive) && isNumber(value.chopped(1)))
        pin.setVolts(number(value));
    else
        throw Mistake(u"A pin takes 0, 1, open, or a voltage such as 2.5V."_s);
}

void Session::show(const QString &start, const QString &count) const {
    constexpr int perLine = 16;
    bool isAddress = false;
    const int first = start.toUShort(&isAddress, 16), length = wholeNumber(count);
    if (!isAddress || length < 1 || length > memorySize - first)
        throw Mistake(u"The address is hexadecimal, the count decimal; memory ends at FFFF."_s);
    for (int at = first; at < first + length; at += perLine) {
        const QByteArray bytes = chip.bytes(at, std::min(perLine, first + length - at));
        print(hexadecimal(at, 4) + u": "_s + QString::fromLatin1(bytes.toHex(' ').toUpper()));
    }
}

void Session::printCommands() const {
    print(u"D0=0, D0=1, D0=open, B0=2.5V"_s);
    for (const Command &command : m_commands)
        print(command.usage.join(u' '));
}

std::vector<Pin *> Session::pins(const QString &names, int count) {
    std::vector<Pin *> found;
    for (const QString &name : names.split(u',')) {
        found.push_back(chip.findPin(name.toUpper()));
        if (!found.back())
            throw Mistake(u"The chip has no pin \"%1\"."_s.arg(name));
    }
    if (count > 0 && std::ssize(found) != count)
        throw Mistake(u"\"%1\" must name %2 pins."_s.arg(names).arg(count));
    return found;
}

void Session::printPorts() const {
    QStringList entries;
    for (const QString &device : m_ports)
        entries += u"%1=%2"_s.arg(entries.size() + 1).arg(device);
    if (!entries.isEmpty())
        print(u"ZVD_PORTS=\"%1\""_s.arg(entries.join(u',')));
}

} // namespace gp32
