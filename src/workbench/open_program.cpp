#include "model/program/clipboard.h"
#include "platform/numbers.h"
#include "platform/settings.h"
#include "project/document_file.h"
#include "project/project_information.h"
#include "project/upgrade.h"
#include "tree/keys.h"
#include "workbench/assembly_mode.h"
#include "workbench/commands.h"
#include "workbench/file_kinds.h"
#include "workbench/link_session.h"
#include "workbench/load_libraries.h"
#include "workbench/navigation.h"
#include "workbench/save_program.h"
#include "workbench/save_question.h"
#include "workbench/session.h"
#include "workbench/workbench.h"

#include <QFile>

namespace {

enum class OpenAs { Program, Model, Template };

bool openDocument(Workbench &workbench, const QString &path, OpenAs as) {
    const Busy::Scope busy = workbench.busy.begin();
    if (!busy)
        return false;
    const KnownFile file = presentFile(path);
    std::optional<ProgramDocument> document =
        Recuperaprincipal(path, workbench.settings, workbench.prompts);
    if (!document)
        return false;

    emit workbench.servicios.aboutToLeave();
    workbench.open = std::move(*document);
    Sistema61 &sistema = workbench.open.sistema;
    workbench.build.options.bootloader = wholeNumber(sistema[cell::pasteBootloader]) == 1;
    loadLibraries(workbench);
    Postcompatibilidad(sistema);
    chooseBurningMethod(sistema);
    storeSetting(workbench.settings, lastChipKey, sistema[cell::chipLibrary]);

    if (as == OpenAs::Template) // title and author are its own
        workbench.open.documentacion.info = {};
    const bool isNew = as != OpenAs::Program;
    if (isNew) // or it would take the chips of the other one for its own
        sistema.set(cell::securityCode, {});
    workbench.open.programa.marks = {.Modificado = isNew, .Compilable = true, .Ensamblable = true};
    forgetPrevious(workbench);
    workbench.compila.Iniccompilador();
    workbench.servicios.path = isNew ? QString() : path;
    workbench.file = file;
    if (!isNew) {
        workbench.clipboard->isOfOpenProgram = workbench.clipboard->leftProgram == path;
        rememberDocument(workbench);
    }
    return true;
}

bool open(Workbench &workbench, const FileKind &kind, OpenAs as, QString path) {
    if (!mayReplaceProgram(workbench))
        return false;
    if (path.isEmpty())
        path = askForFile(workbench, kind);
    if (path.isEmpty())
        return false;
    if (workbench.servicios.assemblyMode)
        return openAssembly(workbench, path);
    if (!QFile::exists(path)) {
        Nuevaaplicacion(workbench, treeKey::normalTasks);
        return false;
    }
    if (!openDocument(workbench, path, as))
        return false;
    emit workbench.servicios.programReplaced();
    emit workbench.servicios.treeChanged(treeKey::root);
    announceChip(workbench);
    return true;
}

/// A program, or in assembly mode a text.
bool openWork(Workbench &workbench, OpenAs as, const QString &path) {
    const bool assembly = workbench.servicios.assemblyMode;
    return open(workbench, assembly ? fileKind::assembly : fileKind::program, as, path);
}

} // namespace

bool hasChanges(const Workbench &workbench) {
    return workbench.open.programa.marks.Modificado;
}

bool mayReplaceProgram(Workbench &workbench) {
    emit workbench.servicios.aboutToRead();
    if (!hasChanges(workbench))
        return true;
    const Prompts::Answer answer = askWhetherToSave(workbench.prompts, u"el Programa"_s);
    return answer == Prompts::Answer::No
           || (answer == Prompts::Answer::Yes && Guardarprograma(workbench, Save::Here));
}

bool Abrirprograma(Workbench &workbench, const QString &path) {
    return openWork(workbench, OpenAs::Program, path);
}

bool Nuevoprototipo(Workbench &workbench) {
    return openWork(workbench, OpenAs::Model, {});
}

bool Nuevaplantilla(Workbench &workbench) {
    if (workbench.servicios.assemblyMode) {
        if (!open(workbench, fileKind::assemblyTemplate, OpenAs::Template, {}))
            return false;
        nameAssembly(workbench, {});
        return true;
    }
    if (!open(workbench, fileKind::programTemplate, OpenAs::Template, {}))
        return false;
    stampProjectStart(workbench.open.sistema, workbench.clock().date());
    selectTabOf(workbench, treeKey::basicDefinition);
    return true;
}
