#include "workbench/component_commands.h"

#include "build/resources/display.h"
#include "build/resources/scan_tasks.h"
#include "components/component_builder.h"
#include "components/component_paste.h"
#include "components/component_work.h"
#include "components/module_library.h"
#include "files/text_file.h"
#include "grid/page_keys.h"
#include "model/configuration/name_marks.h"
#include "model/program/editable_devices.h"
#include "platform/boxes.h"
#include "platform/paths.h"
#include "project/block_meaning.h"
#include "tree/explorer_state.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/file_kinds.h"
#include "workbench/navigation.h"
#include "workbench/parted_variables.h"
#include "workbench/save_question.h"
#include "workbench/shared_names.h"
#include "workbench/workbench.h"

#include <QDir>

namespace {

const QString newComponent = u"__Nuevo__"_s, libraryExtension = u".Zfo"_s;
const QString wrongFormat = u"Archivo con Formato Incorrecto. No se Puede "_s;

void tellOfComponent(Workbench &workbench, const QString &text) {
    workbench.prompts.message({.text = text, .caption = Aplicacion::Aplicacion});
}

/// One that is gone gives way to that in the program folder.
QString componentFolder(Workbench &workbench) {
    QString &folder = workbench.servicios.Dirobjeto;
    if (folder.isEmpty() || !QDir(folder).exists()) {
        folder = workbench.folders.path(workingFolder::components.standard);
        QDir().mkpath(folder);
    }
    return folder;
}

FileKind componentFiles(Workbench &workbench, const QString &filter) {
    componentFolder(workbench);
    return {filter, workingFolder::components};
}

QStringList libraryNames(Workbench &workbench) {
    return QDir(componentFolder(workbench)).entryList({u'*' + libraryExtension}, QDir::Files);
}

/// In place of the one that the path has.
QString withExtension(const QString &path, const QString &extension) {
    return findPath(joined(folderOf(path), baseNameOf(path) + extension));
}

QString endOfPath(const QString &path) {
    constexpr int shown = 24;
    return u"  ..."_s + upper(right(path, shown));
}

/// What is taken out of a program has to work in it, and a build completes the configuration.
bool programBuilds(Workbench &workbench) {
    emit workbench.servicios.aboutToRead();
    const Marks &marks = workbench.open.programa.marks;
    return (!marks.Compilable && !marks.Ensamblable) || !Generarcodhex(workbench);
}

void closePlaces(Workbench &workbench) {
    using enum Place::Kind;
    emit workbench.servicios.closeDialog();
    for (const Place::Kind kind : {Sheet, Page, Document, Record, StateDiagram})
        emit workbench.servicios.placeLeft(kind);
    workbench.explorer->Listamenus = {};
}

/// The catalogues of names follow from a compile. What it has against the program, such as a pin
/// with two uses, the user has to know.
void showChangedProgram(Workbench &workbench, const QString &key) {
    edited(workbench, Edit::Configuration);
    Seleccionamenu(workbench, key);
    const Sistema61 before = workbench.open.sistema;
    workbench.servicios.Mensaje(workbench.compila.compile().text);
    keepFrequencies(workbench.open.sistema, before); // a build tells the user of others
}

void endComponentEditing(Workbench &workbench) {
    closePlaces(workbench);
    *workbench.component = {};
    showChangedProgram(workbench, treeKey::root);
}

/// The names of the user's have been asked for.
void tellWhatChanges(Workbench &workbench, const PastedBlocks &blocks) {
    const Sistema61 &sistema = workbench.open.sistema;
    const auto allOf = [&](const Programa61 &programa) {
        return BlocksOfProgram{sistema, programa, allRowsOf(programa),
                               linesAsTexts(sistema, programa)};
    };
    workbench.prompts.notice(
        blocks.notes
        + QStringList{textOnSharedSystem(sistema, allOf(blocks.own), allOf(blocks.component))});
}

void pasteText(Workbench &workbench, const QString &text, const QString &name) {
    const std::optional<Archivocomponente> component = Archivocomponente::parse(text);
    if (!component)
        return tellOfComponent(workbench, wrongFormat + u"Pegar"_s);

    ProgramDocument &open = workbench.open;
    const QString sheet = projectTree(workbench).keyOfSegment(open.programa.Tarea);
    emit workbench.servicios.closeDialog();
    returnToSheets(workbench); // an editor would store its old text over the new one
    Dispositivosvariables(open.programa, open.sistema, workbench.folders, workbench.prompts);
    const ProgramSnapshot before(open.programa, sheet);
    const Sistema61 sistemaBefore = open.sistema;
    const std::optional<PastedBlocks> blocks =
        Pegaobjetos(*component, name, open, workbench.cursor.Puntero, workbench.prompts);
    if (!blocks)
        return;
    tellWhatChanges(workbench, *blocks);
    workbench.undo.stage(before);
    workbench.undo.commitIfLeft(open.programa);
    followNewDisplay(sistemaBefore, open.programa, open.sistema, workbench.undo);
    Dispositivosvariables(open.programa, open.sistema, workbench.folders, workbench.prompts);
    closePlaces(workbench);
    showChangedProgram(workbench, component->block(ownRecord) ? sheet : treeKey::root);
}

bool mayReplaceFile(Workbench &workbench, const QString &path) {
    return workbench.prompts.message({.text = path + u" ya Existe. Desea Reemplazarlo ?"_s,
                                      .buttons = Prompts::Buttons::YesNo,
                                      .icon = Prompts::Icon::Exclamation,
                                      .cautious = true})
           == Prompts::Answer::Yes;
}

} // namespace

// --- Components

void pasteComponent(Workbench &workbench, ComponentKind kind) {
    const QString path = askForFile(
        workbench, componentFiles(workbench, kind == ComponentKind::Core
                                                 ? u"Componentes-Núcleo (*.Zvn)|*.Zvn*"_s
                                                 : u"Componentes-Objeto (*.Zvo)|*.Zvo*"_s));
    if (path.isEmpty())
        return;
    if (const std::optional<QString> text = Recuperacadena(path, workbench.prompts))
        pasteText(workbench, *text, baseNameOf(path));
}

bool editsComponent(const Workbench &workbench) {
    return workbench.component->isEdited;
}

QString Nombreobjeto(const Workbench &workbench) {
    return baseNameOf(workbench.component->Rutaobjeto);
}

void editComponent(Workbench &workbench) {
    if (!programBuilds(workbench))
        return;
    const QString path = askForFileOrName(
        workbench, componentFiles(workbench, u"Componentes (*.Zv*)|*.Zv*"_s), newComponent);
    if (path.isEmpty())
        return;
    const std::optional<Archivocomponente> file =
        QFile::exists(path)
            ? Archivocomponente::parse(Recuperacadena(path, workbench.prompts).value_or(QString()))
            : Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    if (!file)
        return tellOfComponent(workbench, wrongFormat + u"Editar"_s);

    closePlaces(workbench);
    *workbench.component = {
        .isEdited = true, .Rutaobjeto = path, .file = *file, .opened = *file, .chosen = {}};
    workbench.explorer->Tabselec = Tab::Configura;
    workbench.explorer->Tabanterior[Tab::Configura] = pageKey::groups.toString();
    Armaarbol(workbench);
    emit workbench.servicios.showTool(Tool::Explorer);
    openComponentHelp(workbench);
}

void openComponentHelp(Workbench &workbench) {
    closePlaces(workbench);
    emit workbench.servicios.placeChosen({Place::Kind::Document, {}, ComponentWork::helpDocument});
    workbench.servicios.Mensaje(
        u"ESCRIBA LA AYUDA; LUEGO AGREGUE PARTES CON CLIC DERECHO EN LAS PAGINAS"_s);
}

void saveComponent(Workbench &workbench) {
    const ComponentWork &work = *workbench.component;
    if (!work.file.hasContent())
        return tellOfComponent(workbench, u"El Componente No Tiene Contenido Alguno"_s);
    const QString extension = work.file.extension();
    const QString chosen = askForTarget(
        workbench, componentFiles(workbench, u"Objetos (*%1)|*%1"_s.arg(extension)),
        work.Rutaobjeto.contains(newComponent) ? QString() : Nombreobjeto(workbench) + extension);
    if (chosen.isEmpty())
        return;
    const QString path = withExtension(chosen, extension);
    if (QFile::exists(path) && QFileInfo(path) != QFileInfo(chosen)
        && !mayReplaceFile(workbench, path))
        return;
    if (!saveTypedText(path, work.file.text(), workbench.prompts))
        return;
    endComponentEditing(workbench);
    workbench.servicios.Mensaje(u"HA SIDO GUARDADO EL COMPONENTE"_s + endOfPath(path));
}

bool mayLeaveComponent(Workbench &workbench) {
    emit workbench.servicios.aboutToRead();
    const ComponentWork &work = *workbench.component;
    if (work.file == work.opened)
        return true;
    const Prompts::Answer answer = askWhetherToSave(workbench.prompts, u"el Componente"_s);
    if (answer == Prompts::Answer::Yes)
        saveComponent(workbench);
    return answer == Prompts::Answer::No || !editsComponent(workbench);
}

void cancelComponentEditing(Workbench &workbench) {
    if (mayLeaveComponent(workbench) && editsComponent(workbench))
        endComponentEditing(workbench);
}

// --- Libraries of functional modules

void sendModuleToLibrary(Workbench &workbench, Cell name) {
    if (!programBuilds(workbench))
        return;
    const FileKind kind = componentFiles(workbench, u"Librerías Funcionales (*.Zfo)|*.Zfo"_s);
    const QString chosen =
        askForFileOrName(workbench, kind, libraryNames(workbench).value(0, u"NewLib.Zfo"_s));
    if (chosen.isEmpty())
        return;

    const QString module = workbench.open.sistema[name];
    const Archivocomponente component =
        moduleComponent(workbench.open, name, workbench.clock(), workbench.prompts);
    if (!component.hasContent())
        return tellOfComponent(workbench, u"La Función No Tiene Contenido Alguno"_s);

    const QString path = withExtension(chosen, libraryExtension);
    const std::optional<QString> library =
        QFile::exists(path) ? Recuperacadena(path, workbench.prompts) : QString();
    if (library
        && saveTypedText(path, withModule(*library, module, component.text()), workbench.prompts))
        workbench.servicios.Mensaje(u"AGREGADO [%1] A"_s.arg(Propfunciones::presenta(module))
                                    + endOfPath(path));
}

void pasteLibraryModule(Workbench &workbench) {
    const QStringList names = libraryNames(workbench);
    if (names.isEmpty())
        return tellOfComponent(workbench, u"No Hay Librerías de módulos funcionales"_s);

    QStringList items{u"Salir sin Seleccionar"_s};
    QList<std::optional<QString>> texts{{}};
    for (const QString &name : names) {
        const QString library =
            Recuperacadena(joined(workbench.servicios.Dirobjeto, name), workbench.prompts)
                .value_or(QString());
        for (const QString &module : modulesIn(library)) {
            items += upper(baseNameOf(name)) + uR"(\\)"_s + module;
            texts += moduleText(library, module);
        }
    }
    const int picked = workbench.prompts.pickFrom({items, ListBox::Client::Modules});
    if (picked <= 0)
        return;
    if (texts[picked])
        pasteText(workbench, *texts[picked], {});
    else
        tellOfComponent(workbench, u"No se Puede Recuperar el Módulo Funcional"_s);
}
