#include "platform/silent_prompts.h"
#include "platform/whole_file.h"
#include "project/document_file.h"

#include <QTemporaryDir>

#include <cstdint>
#include <cstdlib>

// Whatever is taken for a program fits together, and can be written and read again.

namespace {

void require(bool condition) {
    if (!condition)
        std::abort();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, std::size_t size) {
    static const QTemporaryDir folder;
    static const QString path = folder.filePath(u"x.Zvd"_s);
    static QSettings settings(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    static SilentPrompts prompts;
    require(writeFile(path, QByteArray(reinterpret_cast<const char *>(data), qsizetype(size))));

    std::optional<ProgramDocument> program = Recuperaprincipal(path, settings, prompts);
    if (!program)
        return 0;
    const Programa61 &programa = program->programa;
    require(programa.Cantidadmain() < Programa61::Entradas);
    for (int row = programa.Cantidadmain() + 1; row < Programa61::Entradas; row += 100)
        require(programa.Main(Programa61::Instruction, row).isEmpty());

    require(Guardartf(path, {programa.Rutinas, program->documentacion}, prompts));
    const std::optional<StoredProgram> again = Recuperartf(path, prompts);
    require(again.has_value());
    return 0;
}
