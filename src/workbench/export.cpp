#include "build/assembler/assembler_run.h"
#include "files/text_file.h"
#include "platform/paths.h"
#include "platform/replace_file.h"
#include "platform/whole_file.h"
#include "project/report.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

#include <QDir>

namespace {

/// Asks for the file to write; the name gets the extension unless it ends with it already.
QString askForExport(Workbench &workbench, const Prompts::File &dialog, const QString &extension) {
    const QString chosen = workbench.prompts.saveFile(dialog);
    if (chosen.isEmpty() || chosen.endsWith(extension, Qt::CaseInsensitive))
        return chosen;
    const qsizetype nameStart = chosen.size() - fileNameOf(chosen).size();
    const qsizetype inName = chosen.indexOf(extension, nameStart + 1, Qt::CaseInsensitive);
    const QString path = (inName < 0 ? chosen : chosen.first(inName)) + extension;
    // The dialog asked about another name.
    return mayReplaceFile(workbench.prompts, path) ? path : QString();
}

/// In assembly mode the program that was open before has nothing to do with it.
QString exportName(const Workbench &workbench) {
    const Servicios61 &servicios = workbench.servicios;
    return baseNameOf(servicios.assemblyMode ? servicios.Archivoasm : servicios.path);
}

/// The folders of the exports are not where a user would look for them.
bool tellWritten(Workbench &workbench, const QString &path) {
    workbench.servicios.Mensaje(u"ARCHIVO GUARDADO  "_s + path);
    return true;
}

} // namespace

bool canExportAssembly(const Workbench &workbench) {
    return workbench.open.programa.Cantidadmain() > 0
           && workbench.servicios.path.contains(u".ZVD"_s, Qt::CaseInsensitive);
}

bool canExportImage(const Workbench &workbench) {
    const QFileInfo image(imageFile(workbench.folders));
    return image.exists() && image.lastModified() == workbench.image.written;
}

bool isImageCurrent(const Workbench &workbench) {
    const Marks &marks = workbench.open.programa.marks;
    const bool isCompiled = workbench.servicios.assemblyMode || !marks.Compilable;
    return isCompiled && !marks.Ensamblable && workbench.image.written.isValid();
}

std::optional<QByteArray> builtImage(const Workbench &workbench) {
    std::optional<QByteArray> image = readFile(imageFile(workbench.folders));
    return canExportImage(workbench) ? image : std::nullopt; // another run may have built meanwhile
}

bool Guardarasm(Workbench &workbench, const QString &shownText) {
    if (!canExportAssembly(workbench))
        return false;
    if (shownText.isEmpty()) {
        workbench.servicios.Mensaje(u"Aún no hay texto que exportar: use Generar ASM"_s);
        return false;
    }
    const QString path = askForExport(workbench,
                                      {.filter = u"Assembler (*.Asm)|*.Asm|Todos (*.*)|*.*"_s,
                                       .folder = workbench.folders.path(u"Asm"_s),
                                       .name = exportName(workbench)},
                                      u".ASM"_s);
    return !path.isEmpty() && saveTypedText(path, shownText, workbench.prompts)
           && tellWritten(workbench, path);
}

bool Guardars19(Workbench &workbench) {
    emit workbench.servicios.aboutToRead();
    if (!isImageCurrent(workbench)) {
        workbench.servicios.Mensaje(u"El programa cambió después de su imagen: use Generar HEX"_s);
        return false;
    }
    // Read before the dialog, which may stand open while another run builds.
    const std::optional<QByteArray> image = builtImage(workbench);
    if (!image) {
        workbench.servicios.Mensaje(u"La imagen ya no está: use Generar HEX de nuevo"_s);
        return false;
    }
    const QString folder = workbench.folders.path(u"S19"_s);
    QDir().mkpath(folder);
    const QString path = askForExport(workbench,
                                      {.filter = u"Sx File (*.Sx)|*.Sx|Todos (*.*)|*.*"_s,
                                       .folder = folder,
                                       .name = exportName(workbench)},
                                      u".Sx"_s);
    if (path.isEmpty())
        return false;
    if (writeFile(path, *image))
        return tellWritten(workbench, path);
    showWriteError(workbench.prompts);
    return false;
}

bool Generareporte(Workbench &workbench) {
    const QString path = workbench.prompts.saveFile({.filter = u"Reportes (*.Rpt)|*.Rpt"_s,
                                                     .folder = workbench.folders.path(u"Zvd"_s),
                                                     .name = exportName(workbench) + u".Rpt"_s});
    return !path.isEmpty() && Guardareporte(path, workbench.open.sistema, workbench.prompts)
           && tellWritten(workbench, path);
}
