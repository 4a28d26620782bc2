#include "build/resources/chip_defaults.h"
#include "files/library_file.h"
#include "platform/codepage.h"
#include "platform/silent_prompts.h"
#include "platform/whole_file.h"
#include "workbench/workbench.h"

#include <QDir>
#include <QTemporaryDir>

#include <cstdint>
#include <cstdlib>

// A chip library can hold anything: it is read, and a program gets its defaults.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, std::size_t size) {
    static const QTemporaryDir folder;
    static QSettings settings(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    static SilentPrompts prompts;
    static Workbench workbench(folder.path(), settings, prompts);
    QDir(folder.path()).mkdir(u"Zvs"_s);

    const QByteArray text(reinterpret_cast<const char *>(data), qsizetype(size));
    if (!writeFile(folder.filePath(u"Zvs/X.Zvl"_s), scrambled(fromCodePage(text))))
        std::abort();
    workbench.libraries.clear();
    workbench.libraries.loadChip(u"X"_s);
    workbench.open = {};
    Leepordefecto(workbench.build);
    workbench.componentes.Cargarreglo(
        workbench.libraries.Recuperalibreria(Library::Chip, u"[DISPOSITIVOS VIRTUALES]"_s));
    return 0;
}
