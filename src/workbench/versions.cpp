#include "platform/numbers.h"
#include "platform/paths.h"
#include "platform/replace_file.h"
#include "project/document_file.h"
#include "project/project_information.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/navigation.h"
#include "workbench/save_program.h"
#include "workbench/workbench.h"

namespace {

/// "_V_01_02" behind "_V_01_01"; two digits, 00 behind 99.
QString nextTag(QString tag, Change change) {
    const int position = change == Change::Version ? 3 : 6;
    const int next = wholeNumber(tag.sliced(position, 2)) + 1;
    return tag.replace(position, 2, zeroPadded(next, 2));
}

/// The path of the program without extension and version tag.
QString basePath(const QString &path) {
    QString base = path;
    const qsizetype extension = base.lastIndexOf(u'.');
    if (extension > folderOf(path).size())
        base.truncate(extension);
    return base.chopped(versionTagOf(base).size());
}

bool mayWrite(Workbench &workbench, const QString &path) {
    return path == workbench.file.path ? mayWriteOver(workbench, workbench.file)
                                       : mayReplaceFile(workbench.prompts, path);
}

void append(RichText &documentation, const QString &note) {
    documentation.insert(documentation.length(), lineEnd + note + lineEnd);
}

} // namespace

bool Cambiarversiones(Workbench &workbench, Change change) {
    Servicios61 &servicios = workbench.servicios;
    returnToSheets(workbench);
    const std::optional<QString> changes = workbench.prompts.input(
        {.prompt = u"Escriba los Cambios En La Nueva Versión"_s,
         .caption = Aplicacion::Aplicacion + u"      [ Escriba los Cambios En La Nueva Versión ]"_s,
         .manyLines = true});
    if (!changes)
        return false;
    if (workbench.prompts.message(
            {.text = u"Desea Iniciar Una Nueva Versión ?"_s, .buttons = Prompts::Buttons::YesNo})
        != Prompts::Answer::Yes)
        return false;
    emit servicios.aboutToRead();
    if (servicios.path.isEmpty() && !Guardarprograma(workbench, Save::As))
        return false;

    const QDate today = workbench.clock().date();
    Sistema61 &sistema = workbench.open.sistema;
    refreshProjectInformation(sistema, workbench.board, baseNameOf(servicios.path));
    const QString oldTag = sistema[cell::versionTag];
    const QString newTag = nextTag(oldTag, change);
    const QString base = basePath(servicios.path);

    // The archive holds the program as it was.
    const QString archive = findPath(base + oldTag + u".Zvd"_s);
    ProgramDocument archived = workbench.open;
    stampLastChange(archived.sistema, today);
    append(archived.documentacion, u"===> SE HA CREADO LA NUEVA VERSION "_s + newTag
                                       + u" ... A PARTIR DE LA VERSION "_s + oldTag);
    if (!mayWrite(workbench, archive) || !Guardaprincipal(archive, archived, workbench.build))
        return false;

    workbench.open.documentacion = archived.documentacion;
    append(workbench.open.documentacion, trim(*changes));
    stampVersion(sistema, newTag, today);
    refreshProjectInformation(sistema, workbench.board, {});
    edited(workbench, Edit::Notes);

    // A plain save must not write over the archive.
    const QString next = findPath(base + newTag + u".Zvd"_s);
    const bool named = mayWrite(workbench, next);
    servicios.path = named ? next : QString();
    if (named)
        Guardarprograma(workbench, Save::Here);
    servicios.Mensaje(u"SE HA SALVADO LA VERSION "_s + oldTag);
    return true;
}
