#include "monkey.h"
#include "shell/mdifrmppal61.h"
#include "support/no_ports.h"
#include "widgets/desktop_prompts.h"
#include "workbench/link_session.h"
#include "workbench/session.h"
#include "workbench/workbench.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QTimer>

#include <csignal>

/// An abort tells where it happened. What Qt's plug-ins keep to the end is no finding.
extern "C" const char *__asan_default_options() {
    return "handle_abort=1:detect_leaks=0";
}

/// A screen of the smallest size that the program is made for, no printer, and a home in `folder`.
static void isolate(const QTemporaryDir &folder) {
    QFile screen(folder.filePath(u"screen.json"_s));
    if (!screen.open(QIODevice::WriteOnly))
        qFatal("cannot write in %s", qPrintable(folder.path()));
    screen.write(R"({"screens": [{"name": "monkey", "width": 1366, "height": 768}]})");
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + QFile::encodeName(screen.fileName()));
    qputenv("CUPS_SERVER", QFile::encodeName(folder.filePath(u"no_printers"_s)));
    for (const char *name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(name, QFile::encodeName(folder.path()));
    QDir::setCurrent(folder.path());
}

int main(int argc, char **argv) {
    if (argc != 3) {
        qWarning("monkey SEED GESTURES");
        return 2;
    }
    std::signal(SIGALRM, [](int) { std::abort(); });
    Q_INIT_RESOURCE(shell);
    const QTemporaryDir folder; // stays when the run aborts
    const QString programs = QFileInfo(QFile::decodeName(argv[0])).absolutePath();
    isolate(folder);
    // Not the guarded one: an exception is a finding.
    QApplication application(argc, argv);

    if (!fillProgramFolder(folder.path(), programs + u"/../share/zvd"_s).isEmpty())
        qFatal("cannot fill %s", qPrintable(folder.path()));
    QSettings settings(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    DesktopPrompts prompts;
    Workbench workbench(folder.path(), settings, prompts);
    workbench.assembler = programs + u"/ahc08"_s;
    unplugAll(workbench.ports, folder);

    MDIfrmPpal61 window(workbench);
    window.showMaximized();
    const QDir samples(folder.filePath(u"Zvd"_s));
    openSession(workbench, {}, samples.filePath(samples.entryList(QDir::Files).value(0)));
    QTimer::singleShot(0, &window, [&] { startLink(workbench); });
    Monkey monkey(workbench, window, folder.path(), QByteArray(argv[1]).toUInt(),
                  QByteArray(argv[2]).toInt());
    return application.exec();
}
