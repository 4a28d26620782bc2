#pragma once

#include "chip/test_chip.h"

#include <QCommandLineParser>
#include <QStringList>

#include <functional>
#include <memory>
#include <stdexcept>
#include <vector>

namespace gp32 {

/// What is wrong with an option or a typed line, in words for the developer.
struct Mistake : std::runtime_error {
    explicit Mistake(const QString &text) : std::runtime_error(text.toStdString()) {}
};

/// One run of gp32: the chip, what the options have put around it, and the lines that can be typed.
class Session {
public:
    explicit Session(const QCommandLineParser &options);
    ~Session();

    TestChip chip;
    const QCommandLineParser &options;

    /// Makes a part, a timer or whatever else is to live as long as the session.
    template<typename Thing, typename... Arguments>
    Thing &make(Arguments &&...arguments) {
        const auto thing = std::make_shared<Thing>(std::forward<Arguments>(arguments)...);
        m_things.push_back(thing);
        return *thing;
    }

    /// `usage` is the word and a name for each argument, "show ADDRESS COUNT"; `run` gets that
    /// many.
    void addCommand(const QString &usage, const std::function<void(const QStringList &)> &run);
    void execute(const QString &line);

    /// The pins of "E0,E1"; with a `count`, exactly so many.
    std::vector<Pin *> pins(const QString &names, int count = 0);

    void offerPort(const QString &device) { m_ports += device; }
    void printPorts() const;

private:
    struct Command {
        QStringList usage;
        std::function<void(const QStringList &)> run;
    };

    void setPin(const QString &name, const QString &value);
    void show(const QString &start, const QString &count) const;
    void printCommands() const;

    std::vector<std::shared_ptr<void>> m_things;
    std::vector<Command> m_commands;
    QStringList m_ports;
};

void print(const QString &line);

} // namespace gp32
