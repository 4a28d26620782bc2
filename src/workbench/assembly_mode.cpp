#include "workbench/assembly_mode.h"

#include "files/text_file.h"
#include "platform/settings.h"
#include "tree/keys.h"
#include "workbench/commands.h"
#include "workbench/load_libraries.h"
#include "workbench/save_program.h"
#include "workbench/workbench.h"

namespace {

const QString assemblyModeKey = u"Zelvatronic Assembler_Enviroment"_s;

/// The text keeps the way to the chip, but it is not the program that was open before: a chip must
/// not take it for that one, and its first pages hold no data which a burn could leave out.
void forgetProgram(Sistema61 &sistema) {
    for (const Cell place :
         {cell::securityCode, cell::encryptedCode, cell::encryptedVector, cell::initialDataLength})
        sistema.set(place, {});
}

void showAssembly(Workbench &workbench, const QString &text, const QString &chip) {
    emit workbench.servicios.aboutToLeave();
    workbench.servicios.assemblyText = text;
    storeSetting(workbench.settings, u"Zelvatronic Assembler_Mculib"_s, chip);
    forgetProgram(workbench.open.sistema);
    workbench.open.sistema.set(cell::chipLibrary, chip);
    loadLibraries(workbench);
    workbench.open.programa.marks.Modificado = false;
    workbench.open.programa.marks.Ensamblable = true;
    emit workbench.servicios.programReplaced();
    emit workbench.servicios.changed();
}

/// The program that was open was saved or given up when the mode began; whatever the mode wrote
/// into it must not reach its file. Who chooses neither another one nor a chip for a new one stays
/// with his text.
bool leaveAssembly(Workbench &workbench) {
    if (!mayReplaceProgram(workbench))
        return false;
    bool &isModified = workbench.open.programa.marks.Modificado;
    const bool wasModified = std::exchange(isModified, false);
    workbench.servicios.assemblyMode = false;
    if (!Abrirprograma(workbench)) {
        isModified = true; // so that he may give up
        if (!Nuevaaplicacion(workbench, treeKey::root)) {
            isModified = wasModified;
            workbench.servicios.assemblyMode = true;
            return false;
        }
    }
    rememberAssemblyMode(workbench);
    return true;
}

bool enterAssembly(Workbench &workbench) {
    if (!mayReplaceProgram(workbench))
        return false;
    const QString path =
        workbench.prompts.openFile({.filter = u"Archivos Ensamblador (*.Asm;*.Plt)|*.Asm;*.Plt"_s,
                                    .folder = workbench.folders.path(u"Asm"_s)});
    if (path.isEmpty())
        return false;
    workbench.servicios.assemblyMode = true;
    if (!openAssembly(workbench, path)) {
        workbench.servicios.assemblyMode = false;
        return false;
    }
    if (path.endsWith(u".Plt", Qt::CaseInsensitive)) // one starts from it
        nameAssembly(workbench, {});
    rememberAssemblyMode(workbench);
    workbench.servicios.Mensaje(workbench.servicios.Archivoasm);
    return true;
}

} // namespace

bool openAssembly(Workbench &workbench, const QString &path) {
    const KnownFile file = presentFile(path);
    const std::optional<QString> text = Recuperacadena(path, workbench.prompts);
    if (!text)
        return false;
    workbench.file = file;
    nameAssembly(workbench, path);
    showAssembly(workbench, *text, Fijamculib(*text));
    return true;
}

bool newAssembly(Workbench &workbench) {
    const QString path =
        workbench.prompts.openFile({.filter = u"Archivos Ensamblador (*.Plt)|*.Plt"_s,
                                    .folder = workbench.folders.path(u"Asm"_s),
                                    .caption = u"Elija el Microcontrolador"_s});
    if (path.isEmpty() && !workbench.servicios.assemblyText.isEmpty())
        return false;
    const std::optional<QString> text =
        path.isEmpty() ? std::nullopt : Recuperacadena(path, workbench.prompts);
    nameAssembly(workbench, {});
    showAssembly(workbench, {}, Fijamculib(text.value_or(QString())));
    return true;
}

void nameAssembly(Workbench &workbench, const QString &path) {
    workbench.servicios.Archivoasm = path;
    emit workbench.servicios.changed();
}

void rememberAssemblyMode(Workbench &workbench) {
    storeSetting(workbench.settings, assemblyModeKey,
                 workbench.servicios.assemblyMode ? u"TRUE"_s : QString());
}

void recallAssemblyMode(Workbench &workbench) {
    workbench.servicios.assemblyMode = !setting(workbench.settings, assemblyModeKey).isEmpty();
}

bool Edicionasm(Workbench &workbench) {
    return workbench.servicios.assemblyMode ? leaveAssembly(workbench) : enterAssembly(workbench);
}
