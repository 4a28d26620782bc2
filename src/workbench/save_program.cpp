#include "workbench/save_program.h"

#include "build/resources/security_code.h"
#include "files/text_file.h"
#include "model/program/placement.h"
#include "platform/paths.h"
#include "project/document_file.h"
#include "project/project_information.h"
#include "workbench/commands.h"
#include "workbench/file_kinds.h"
#include "workbench/session.h"
#include "workbench/workbench.h"

#include <QFileInfo>

bool writeAssembly(Workbench &workbench, const QString &path) {
    if (!saveTypedText(path, workbench.servicios.assemblyText, workbench.prompts))
        return false;
    workbench.servicios.Mensaje(u"Archivo en Assembler ha sido Guardado Exitosamente"_s);
    return true;
}

bool writeProgram(Workbench &workbench, ProgramDocument &program, const QString &path) {
    stampLastChange(program.sistema, workbench.clock().date());
    refreshProjectInformation(program.sistema, workbench.board, baseNameOf(path));
    if (!Guardaprincipal(path, program, workbench.build))
        return false;
    workbench.servicios.Mensaje(u"PROGRAMA DE "_s + program.sistema[cell::chip]
                                + u" GUARDADO EXITOSAMENTE"_s);
    return true;
}

KnownFile presentFile(const QString &path) {
    return {path, QFileInfo(path).lastModified()};
}

bool mayWriteOver(Workbench &workbench, const KnownFile &known) {
    const QDateTime written = presentFile(known.path).written;
    return !written.isValid() || written == known.written
           || workbench.prompts.message(
                  {.text =
                       known.path + u" ha Cambiado Desde que se Abrió Aquí. Desea Reemplazarlo ?"_s,
                   .buttons = Prompts::Buttons::YesNo,
                   .icon = Prompts::Icon::Exclamation,
                   .cautious = true})
                  == Prompts::Answer::Yes;
}

bool Guardarprograma(Workbench &workbench, Save how) {
    Servicios61 &servicios = workbench.servicios;
    const bool assembly = servicios.assemblyMode;
    emit servicios.aboutToRead();
    if (!assembly && workbench.open.programa.Cantidadmain() < 1) {
        if (!hasChanges(workbench))
            return false;
        // Its blocks were deleted, but not what it has set up. A file has at least the first one.
        ProgramDocument &open = workbench.open;
        Pegardispositivo(open.programa, open.sistema, workbench.componentes);
    }

    QString &name = assembly ? servicios.Archivoasm : servicios.path;
    const FileKind &kind = assembly ? fileKind::assembly : fileKind::program;
    const QString path =
        how == Save::As || name.isEmpty() ? askForTarget(workbench, kind, name) : name;
    if (path.isEmpty()
        || (how == Save::Here && path == workbench.file.path
            && !mayWriteOver(workbench, workbench.file)))
        return false;
    if (!assembly) // so that the file has the code with which the program will be burned
        completeSecurityCode(workbench.open.sistema);
    if (!(assembly ? writeAssembly(workbench, path)
                   : writeProgram(workbench, workbench.open, path)))
        return false;
    name = path;
    workbench.file = presentFile(path);
    rememberDocument(workbench);
    Marks &marks = workbench.open.programa.marks;
    marks.Modificado = marks.codeIsNew = false;
    emit servicios.changed();
    return true;
}
