#include "chip/gp32/options.h"
#include "chip/wall_clock.h"
#include "platform/text.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <cstdio>
#include <unistd.h>

// Runs the test chip in real time, for a developer or for a test of the whole program.

namespace {

volatile std::sig_atomic_t toldToEnd = 0;

/// Gives the session each line of the standard input. At its end the chip runs on.
class TypedLines {
public:
    explicit TypedLines(gp32::Session &session) : m_session(session) {
        QObject::connect(&m_notifier, &QSocketNotifier::activated, [this] { take(); });
    }

private:
    void take() {
        char part[256];
        const ssize_t count = read(STDIN_FILENO, part, sizeof part);
        if (count <= 0)
            return m_notifier.setEnabled(false);
        QList<QByteArray> lines = (m_unfinished + QByteArray(part, count)).split('\n');
        m_unfinished = lines.takeLast();
        for (const QByteArray &line : lines)
            try {
                m_session.execute(QString::fromLocal8Bit(line));
            } catch (const gp32::Mistake &mistake) {
                gp32::print(QString::fromUtf8(mistake.what()));
            }
    }

    gp32::Session &m_session;
    QSocketNotifier m_notifier{STDIN_FILENO, QSocketNotifier::Read};
    QByteArray m_unfinished;
};

} // namespace

int main(int argc, char **argv) try {
    QCoreApplication application(argc, argv);
    QCommandLineParser parser;
    parser.setApplicationDescription(u"An MC68HC908GP32. While it runs, type \"help\"."_s);
    parser.addHelpOption();
    const auto options = gp32::allOptions();
    for (const auto &[option, apply] : options)
        parser.addOption(option);
    parser.process(application);
    if (!parser.positionalArguments().isEmpty())
        parser.showHelp(EXIT_FAILURE);

    gp32::Session session(parser);
    for (const auto &[option, apply] : options)
        if (parser.isSet(option))
            apply(session, parser.value(option));
    session.printPorts();

    for (const int number : {SIGINT, SIGTERM}) // so that the flash is kept
        std::signal(number, [](int) { toldToEnd = 1; });
    const TypedLines typed(session);
    const gp32::WallClock clock(session.chip, {}, [] {
        if (toldToEnd)
            QCoreApplication::quit();
    });
    return application.exec();
} catch (const gp32::Mistake &mistake) {
    std::fprintf(stderr, "%s\n", mistake.what());
    return EXIT_FAILURE;
}
