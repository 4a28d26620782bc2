#include "hardware.h"
#include "monkey.h"
#include "platform/silent_prompts.h"
#include "shell/mdifrmppal61.h"
#include "support/no_ports.h"
#include "trial.h"
#include "widgets/desktop_prompts.h"
#include "widgets/desktop_style.h"
#include "workbench/commands.h"
#include "workbench/link_session.h"
#include "workbench/session.h"
#include "workbench/workbench.h"

#include <QApplication>
#include <QFileInfo>
#include <QTemporaryDir>
#include <QTimer>

#include <csignal>
#include <cstdio>

/// An abort tells where it happened.
extern "C" const char *__asan_default_options() {
    return "handle_abort=1";
}

/// A screen of the smallest size that the program is made for, no printer, and a home in `folder`.
static void isolate(const QTemporaryDir &folder) {
    QFile screen(folder.filePath(u"screen.json"_s));
    if (!screen.open(QIODevice::WriteOnly))
        qFatal("cannot write in %s", qPrintable(folder.path()));
    screen.write(R"({"screens": [{"name": "monkey", "width": 1366, "height": 768}]})");
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + QFile::encodeName(screen.fileName()));
    qputenv("CUPS_SERVER", QFile::encodeName(folder.filePath(u"no_printers"_s)));
    for (const char *name :
         {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
        qputenv(name, QFile::encodeName(folder.path()));
    QDir::setCurrent(folder.path());
}

static void tellUnlessNoise(QtMsgType, const QMessageLogContext &, const QString &text) {
    if (!text.startsWith(u"This plugin does not support") && !text.contains(u"OpenType support"))
        std::fprintf(stderr, "%s\n", qUtf8Printable(text));
}

/// One run of the program, from its start until the monkey closes it or has made all his gestures.
static void runProgram(const QTemporaryDir &folder, Tour &tour) {
    QSettings settings(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    DesktopPrompts prompts;
    Workbench workbench(folder.path(), settings, prompts);
    workbench.assembler = QStringLiteral(ZVD_AHC08);
    unplugAll(workbench.ports, folder);
    Hardware hardware(workbench, tour.random);

    const QString documents = folder.filePath(u"Documentos"_s);
    MDIfrmPpal61 window(workbench, documents);
    window.showMaximized();
    QTimer::singleShot(0, &window, [&] {
        openSession(workbench, documents, {});
        startLink(workbench);
    });
    const Monkey monkey(workbench, window, hardware, tour);
    QApplication::exec();
}

/// For a program that an earlier run has kept.
static bool runsAgain(const QTemporaryDir &folder, const QString &path) {
    QSettings settings(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    SilentPrompts prompts;
    Workbench workbench(folder.path(), settings, prompts);
    workbench.assembler = QStringLiteral(ZVD_AHC08);
    const Trial trial = Abrirprograma(workbench, path) ? buildAndRun(workbench) : Trial();
    std::printf("%s\n%s\n", qUtf8Printable(workbench.servicios.Mensaje()),
                qUtf8Printable(trial.runs ? u"it runs"_s : trial.finding));
    return trial.runs;
}

int main(int argc, char **argv) {
    if (argc != 2 && argc != 3) {
        qWarning("monkey SEED GESTURES\nmonkey PROGRAM");
        return 2;
    }
    const QString program = QFileInfo(QString::fromLocal8Bit(argv[1])).absoluteFilePath();
    std::signal(SIGALRM, [](int) { std::abort(); });
    Q_INIT_RESOURCE(shell);
    QTemporaryDir folder; // stays after a finding
    isolate(folder);
    qInstallMessageHandler(tellUnlessNoise);
    // Not the guarded one: an exception is a finding.
    const QApplication application(argc, argv);
    QApplication::setStyle(new DesktopStyle);
    if (!fillProgramFolder(folder.path(), QStringLiteral(ZVD_DATA)).isEmpty())
        qFatal("cannot fill %s", qPrintable(folder.path()));

    if (argc == 2)
        return runsAgain(folder, program) ? EXIT_SUCCESS : EXIT_FAILURE;
    Tour tour{QRandomGenerator(QByteArray(argv[1]).toUInt()), QByteArray(argv[2]).toInt()};
    while (!tour.isOver())
        runProgram(folder, tour);
    std::printf("%d builds, %d successes, %d runs, %d findings\n", tour.builds, tour.successes,
                tour.runs, tour.findings);
    folder.setAutoRemove(tour.findings == 0);
    return tour.findings == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}
