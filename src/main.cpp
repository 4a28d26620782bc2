#include "platform/aplicacion.h"
#include "platform/folders.h"
#include "platform/short_path.h"
#include "shell/frmsplash61.h"
#include "shell/guarded_application.h"
#include "shell/mdifrmppal61.h"
#include "widgets/desktop_prompts.h"
#include "widgets/desktop_style.h"
#include "widgets/window_size.h"
#include "workbench/link_session.h"
#include "workbench/session.h"
#include "workbench/workbench.h"

#include <QDir>
#include <QIcon>
#include <QLibraryInfo>
#include <QScreen>
#include <QStandardPaths>
#include <QTimer>
#include <QTranslator>

int main(int argc, char **argv) {
    Q_INIT_RESOURCE(shell);
    GuardedApplication application(argc, argv);
    application.setApplicationName(Aplicacion::programName);
    application.setDesktopFileName(u"zvd"_s);
    application.setWindowIcon(QIcon(u":/zvd.svg"_s));
    application.setStyle(new DesktopStyle);

    // What Qt itself shows, such as the columns of a file dialog, is Spanish like the program.
    QTranslator spanish;
    if (spanish.load(u"qtbase_es"_s, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        application.installTranslator(&spanish);

    DesktopPrompts prompts;
    application.report(&prompts);

    const QString programFolder = defaultProgramFolder();
    const QString installedData = application.applicationDirPath() + u"/../share/zvd"_s;
    if (const QString failed = fillProgramFolder(programFolder, installedData); !failed.isEmpty())
        prompts.message({.text = u"No se puede escribir en "_s + failed,
                         .icon = Prompts::Icon::Critical,
                         .caption = Aplicacion::Aplicacion});

    QSettings settings(Aplicacion::programName, Aplicacion::programName);
    Workbench workbench(programFolder, settings, prompts);
    workbench.assembler = application.applicationDirPath() + u"/ahc08"_s;
    workbench.ports.setDevices(qEnvironmentVariable("ZVD_PORTS"));
    askCompanyName(workbench);
    frmSplash61(companyName(workbench)).exec();

    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    MDIfrmPpal61 window(workbench, documents);
    // Questions stand in its middle also while the desktop is still maximizing it.
    resizeOnScreen(window, window.screen()->availableSize());
    window.showMaximized();
    const QString document =
        Resolverutacomando(application.arguments().value(1), QDir::currentPath());
    // From within the event loop, so that the window stands there when questions come up.
    QTimer::singleShot(0, &window, [&] {
        openSession(workbench, documents, document);
        startLink(workbench);
    });
    return application.exec();
}
