// Writes a file that users start from: zvd_sample DATA SOURCE TARGET
//
// DATA is the folder that holds the libraries in "Zvs". A program and a template, ".Zvd" and
// ".Zvp", are built from a description, and so are components and libraries of modules, ".Zvn",
// ".Zvo" and ".Zfo"; an assembler text becomes what the program reads: code page 1252 with CR LF.

#include "files/text_file.h"
#include "platform/paths.h"
#include "platform/silent_prompts.h"
#include "sample_component.h"
#include "sample_program.h"
#include "workbench/commands.h"
#include "workbench/save_program.h"
#include "workbench/workbench.h"

#include <QCoreApplication>
#include <QTemporaryDir>
#include <QTextStream>

#include <cstdlib>

namespace {

/// Names the target when a file dialog asks for it. A message means that something went wrong.
class TargetOnly : public SilentPrompts {
public:
    TargetOnly(const QString &target, Faults &faults) : m_target(target), m_faults(faults) {}

    Answer message(const Message &message) override {
        m_faults.add(m_target, message.text);
        return Answer::Cancel;
    }
    QString saveFile(const File &) override { return m_target; }

private:
    QString m_target;
    Faults &m_faults;
};

bool endsWith(const QString &path, const QString &extension) {
    return path.endsWith(extension, Qt::CaseInsensitive);
}

bool write(const QString &data, const PlacedLines &source, const QString &target, Faults &faults) {
    TargetOnly prompts(target, faults);
    if (endsWith(target, u".Asm"_s) || endsWith(target, u".Plt"_s)) {
        QStringList lines;
        for (const PlacedLine &line : source)
            lines += line.text;
        return Guardacadena(target, lines.join(u"\r\n"_s), prompts);
    }

    const QTemporaryDir folder;
    QSettings settings(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    Workbench workbench(data, settings, prompts);
    // The same source always gives the same file.
    workbench.clock = [] { return QDate(2026, 1, 1).startOfDay(); };
    Nuevaaplicacion(workbench, {});
    const OpenNames open = buildSample(source, workbench, faults);
    if (endsWith(target, u".Zfo"_s))
        return Guardacadena(target, sampleLibrary(workbench), prompts);
    if (endsWith(target, u".Zvn"_s) || endsWith(target, u".Zvo"_s))
        return Guardacadena(target, sampleComponent(workbench, open, endsWith(target, u".Zvo"_s)),
                            prompts);
    return endsWith(target, u".Zvp"_s) ? Crearplantilla(workbench, u"Zvd Plus"_s)
                                       : writeProgram(workbench, workbench.open, target);
}

} // namespace

int main(int argc, char **argv) {
    const QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    QTextStream errors(stderr);
    if (arguments.size() != 4) {
        errors << "zvd_sample DATA SOURCE TARGET\n";
        return EXIT_FAILURE;
    }
    const QString &target = arguments[3];
    Faults faults;
    const PlacedLines source = readSource(arguments[2], faults);
    const bool written = faults.all().isEmpty() && write(arguments[1], source, target, faults);
    for (const QString &fault : faults.all())
        errors << fault << '\n';
    if (written && faults.all().isEmpty())
        return EXIT_SUCCESS;
    QFile::remove(target);
    return EXIT_FAILURE;
}
