#include "build/assembler/assembler_run.h"

#include "files/text_file.h"
#include "platform/codepage.h"
#include "platform/numbers.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "platform/whole_file.h"

#include <QDir>
#include <QElapsedTimer>
#include <QProcess>

namespace {

constexpr int longestRun = 60'000; ///< milliseconds
constexpr int repaintEvery = 30;

const struct {
    QString name;
    QByteArray content;
} settingsFiles[]{
    {u"mcutools.Ini"_s, "[Ensamblador]\r\nPrograma=ahc08\r\n"},
    {u"mcuconfig.Ini"_s, "[Ensamblador]\r\nListado=X.Lst\r\nErrores=X.Err\r\nImagen=X.Sx\r\n"},
};

/// The windows stay alive while the assembler works. False: it hangs and was ended.
bool waitFor(QProcess &process, Busy &busy) {
    QElapsedTimer running;
    running.start();
    while (!process.waitForFinished(repaintEvery)) {
        if (process.state() == QProcess::NotRunning)
            return true;
        if (running.elapsed() > longestRun) {
            process.kill();
            process.waitForFinished();
            return false;
        }
        busy.progress(int(running.elapsed()), longestRun);
    }
    return true;
}

/// "Línea 12: what is wrong" and the line itself below, for each error.
QList<AssemblyError> readErrors(const QString &report) {
    const QString start = u"Línea "_s;
    QList<AssemblyError> errors;
    for (const QString &line : report.split(u"\r\n"_s)) {
        const qsizetype colon = line.indexOf(u": ");
        if (line.startsWith(start) && colon > 0)
            errors.append({wholeNumber(line.sliced(start.size(), colon - start.size())),
                           line.sliced(colon + 2),
                           {}});
        else if (!errors.isEmpty() && errors.last().source.isEmpty())
            errors.last().source = trim(line);
    }
    return errors;
}

} // namespace

AssemblyResult runAssembler(const QString &assembler, const QString &text, const Folders &folders,
                            Busy &busy) {
    const QString source = joined(folders.program(), u"X.Asm"_s);
    const QString image = joined(folders.program(), u"X.Sx"_s);
    if (QFile::exists(image) && !QFile::remove(image))
        return {u"NO SE PUEDE BORRAR "_s + image, {}};
    if (!writeFile(source, toCodePage(text)))
        return {u"NO SE PUEDE ESCRIBIR "_s + source, {}};

    QProcess process;
    process.setWorkingDirectory(folders.program());
    // Without its folder, whose letters a command line on Windows may not have.
    process.start(assembler, {fileNameOf(source)});
    if (!process.waitForStarted())
        return {u"NO SE PUEDE EJECUTAR EL ENSAMBLADOR "_s + assembler, {}};
    if (!waitFor(process, busy))
        return {u"EL ENSAMBLADOR NO TERMINA"_s, {}};
    if (process.exitStatus() != QProcess::NormalExit) {
        QFile::remove(image);
        return {u"EL ENSAMBLADOR SE HA INTERRUMPIDO"_s, {}};
    }

    enum ExitCode { Assembled, HasErrors };
    if (process.exitCode() == Assembled && QFile::exists(image))
        return {};
    if (process.exitCode() == HasErrors) {
        const QList<AssemblyError> errors =
            readErrors(Recuperacadena(folders.path(u"X.Err"_s)).value_or(QString()));
        if (!errors.isEmpty())
            return {{}, errors};
    }
    const QString said = trim(QString::fromLocal8Bit(process.readAllStandardError()));
    return {said.isEmpty() ? u"EL ENSAMBLADOR NO ENTREGA LA IMAGEN"_s : said, {}};
}

QString imageFile(const Folders &folders) {
    return folders.path(u"X.Sx"_s);
}

void Purgar(const Folders &folders, const QString &extensions) {
    for (const QString &extension : extensions.split(u';', Qt::SkipEmptyParts))
        QFile::remove(folders.path(u"X."_s + extension));
}

void writeAssemblerSettings(const Folders &folders) {
    for (const auto &[name, content] : settingsFiles)
        if (const QString path = folders.path(name); !QFile::exists(path))
            (void)writeFile(path, content);
}

void resetAssemblerSettings(const Folders &folders) {
    for (const auto &file : settingsFiles)
        QFile::remove(folders.path(file.name));
    writeAssemblerSettings(folders);
}
