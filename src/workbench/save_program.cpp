#include "files/text_file.h"
#include "platform/paths.h"
#include "project/document_file.h"
#include "project/project_information.h"
#include "workbench/commands.h"
#include "workbench/file_kinds.h"
#include "workbench/workbench.h"

namespace {

bool writeAssembly(Workbench &workbench) {
    Servicios61 &servicios = workbench.servicios;
    if (!saveTypedText(servicios.Archivoasm, servicios.assemblyText, workbench.prompts))
        return false;
    workbench.open.programa.marks.Modificado = false;
    servicios.Mensaje(u"Archivo en Assembler ha sido Guardado Exitosamente"_s);
    return true;
}

bool writeProgram(Workbench &workbench) {
    ProgramDocument &program = workbench.open;
    const QString &path = workbench.servicios.path;
    stampLastChange(program.sistema, workbench.clock().date());
    refreshProjectInformation(program.sistema, workbench.board, baseNameOf(path));
    if (!Guardaprincipal(path, program, workbench.build))
        return false;
    program.programa.marks.Modificado = false;
    workbench.servicios.Mensaje(u"PROGRAMA DE "_s + program.sistema[cell::chip]
                                + u" GUARDADO EXITOSAMENTE"_s);
    return true;
}

} // namespace

bool Guardarprograma(Workbench &workbench, Save how) {
    Servicios61 &servicios = workbench.servicios;
    const bool assembly = servicios.assemblyMode;
    emit servicios.aboutToRead();
    if (!assembly && workbench.open.programa.Cantidadmain() < 1)
        return false;

    QString &path = assembly ? servicios.Archivoasm : servicios.path;
    const QString before = path;
    if (how == Save::As || path.isEmpty()) {
        const FileKind &kind = assembly ? fileKind::assembly : fileKind::program;
        const QString chosen = askForTarget(workbench, kind, path);
        if (chosen.isEmpty())
            return false;
        path = chosen;
    }
    const bool written = assembly ? writeAssembly(workbench) : writeProgram(workbench);
    if (!written)
        path = before;
    emit servicios.changed();
    return written;
}
