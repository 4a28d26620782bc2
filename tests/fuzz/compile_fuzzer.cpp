#include "files/library_file.h"
#include "model/program/rows.h"
#include "platform/codepage.h"
#include "platform/numbers.h"
#include "platform/silent_prompts.h"
#include "platform/whole_file.h"
#include "workbench/workbench.h"

#include <QDir>
#include <QTemporaryDir>

#include <algorithm>
#include <cstdint>
#include <cstdlib>

// A program is compiled with any template, with any routines, and with blocks and settings that no
// editor would let pass. A line of "=" stands between the four. A block is a row of its cells, a
// setting its cell, its row and its text, each between semicolons.

namespace {

void writeLibrary(const QTemporaryDir &folder, const QString &name, const QString &text) {
    if (!writeFile(folder.filePath(u"Zvs/"_s + name), scrambled(text)))
        std::abort();
}

void addBlocks(Programa61 &programa, const QStringList &lines) {
    constexpr int mostBlocks = 50;
    for (const QString &line : lines.first(std::min<qsizetype>(lines.size(), mostBlocks))) {
        const int row = programa.Cantidadmain() + 1;
        addRows(programa, 1, 1);
        const QStringList cells = line.split(u';');
        for (int column = 0; column < cells.size(); ++column)
            programa.Main(column, row, cells[column]);
    }
}

void configure(Sistema61 &sistema, const QStringList &lines) {
    for (const QString &line : lines)
        sistema.Interfaz(wholeNumber(line.section(u';', 0, 0)),
                         wholeNumber(line.section(u';', 1, 1)), line.section(u';', 2));
    sistema.set(cell::oscillator, u"9830400"_s); // the user would be asked for it
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, std::size_t size) {
    static const QTemporaryDir folder;
    static QSettings settings(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    static SilentPrompts prompts;
    static Workbench workbench(folder.path(), settings, prompts);
    QDir(folder.path()).mkdir(u"Zvs"_s);

    const QByteArray bytes(reinterpret_cast<const char *>(data), qsizetype(size));
    const QStringList parts = fromCodePage(bytes).split(u"\n=\n"_s);
    const auto library = [&](int part) { return parts.value(part).replace(u"\n"_s, u"\r\n"_s); };
    writeLibrary(folder, u"X.Zvl"_s, library(0));
    writeLibrary(folder, u"Zelvatronic.Zvm"_s, library(1));
    workbench.libraries.clear();
    workbench.libraries.loadChip(u"X"_s);
    workbench.libraries.loadRoutines();

    workbench.open = {};
    addBlocks(workbench.open.programa, parts.value(2).split(u'\n'));
    configure(workbench.open.sistema, parts.value(3).split(u'\n'));
    workbench.open.programa.marks.Compilable = true;
    workbench.compila.compile();
    return 0;
}
