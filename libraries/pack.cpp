// Writes a library file from its sources: zvd_pack CELLS SOURCE... TARGET
//
// The sources are read as one text, one behind the other. They call cells by the names that the
// header CELLS gives them. Sections that have a form of their own in the sources are written out in
// full; all others are taken as they stand. A library is code page 1252 with CR LF.

#include "burning_section.h"
#include "cell_names.h"
#include "device_section.h"
#include "files/library_file.h"
#include "platform/whole_file.h"
#include "routine_section.h"
#include "source_lines.h"

#include <QCoreApplication>
#include <QTextStream>

#include <cstdlib>

namespace {

using Expand = QStringList (*)(const PlacedLines &lines, Faults &faults);

/// Sections that are written out from a shorter form. The title is not among the lines.
const struct {
    QStringView title;
    Expand expand;
} sections[] = {
    {u"[DISPOSITIVOS VIRTUALES]", writeOutDevices},
    {u"[COMPILADORES PRESENTES]", writeOutRoutines},
    {u"[ALGORITMO DE GRABACION]", writeOutBurningScript},
};

QStringList asTheyStand(const PlacedLines &lines, Faults &) {
    QStringList texts;
    for (const PlacedLine &line : lines)
        texts.append(line.text);
    return texts;
}

QStringList writeOut(const PlacedLines &lines, Faults &faults) {
    QStringList library;
    PlacedLines section;
    Expand expand = asTheyStand;
    const auto close = [&] { library += expand(std::exchange(section, {}), faults); };
    for (const PlacedLine &line : lines) {
        if (!line.text.startsWith(u'[')) {
            section.append(line);
            continue;
        }
        close();
        library.append(line.text);
        expand = asTheyStand;
        for (const auto &known : sections)
            if (line.text == known.title)
                expand = known.expand;
    }
    close();
    return library;
}

void pack(const QString &cells, const QStringList &sources, const QString &target, Faults &faults) {
    const CellNames names(cells, faults);
    PlacedLines lines;
    for (const QString &source : sources)
        for (const PlacedLine &line : readSource(source, faults))
            lines.append(names.withNumbers(line, faults));
    if (!faults.all().isEmpty())
        return;
    const QString library = writeOut(lines, faults).join(u"\r\n"_s);
    if (faults.all().isEmpty() && !writeFile(target, scrambled(library)))
        faults.add(target, u"cannot be written"_s);
}

} // namespace

int main(int argc, char **argv) {
    const QCoreApplication application(argc, argv);
    QStringList files = application.arguments().sliced(1);
    QTextStream errors(stderr);
    if (files.size() < 3) {
        errors << "zvd_pack CELLS SOURCE... TARGET\n";
        return EXIT_FAILURE;
    }
    const QString cells = files.takeFirst(), target = files.takeLast();
    Faults faults;
    pack(cells, files, target, faults);
    for (const QString &fault : faults.all())
        errors << fault << '\n';
    return faults.all().isEmpty() ? EXIT_SUCCESS : EXIT_FAILURE;
}
