#include "components/component_paste.h"

#include "build/resources/named_times.h"
#include "build/resources/scan_tasks.h"
#include "components/binder.h"
#include "components/block_placement.h"
#include "components/called_parts.h"
#include "components/flag_bytes.h"
#include "components/name_check.h"
#include "components/named_records.h"
#include "components/port_bytes.h"
#include "components/present_tasks.h"
#include "components/replaced_settings.h"
#include "components/task_order.h"
#include "components/task_placement.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/editable_devices.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "platform/prompts.h"
#include "project/added_routines.h"
#include "project/documentation.h"
#include "project/import_sequences.h"
#include "project/relied_services.h"
#include "project/served_names.h"

#include <algorithm>
#include <utility>

namespace {

void Documentaobjetos(RichText &documentation, const QString &name, const QString &help) {
    const QString title = sectionTitle(section::components);
    RichText body = Extraecomentarios(documentation, title);
    body.insert(body.length(),
                lineEnd + u"<COMPONENTE:   "_s + name + u'>' + lineEnd + help + lineEnd);
    storeSection(documentation, title, body);
}

/// What the component says of a block that has come under this name, behind what the user has
/// written of a part with it, as of the first task of every program.
void note(Pasting &paste, int block, const QString &name) {
    RichText &documentation = paste.target.documentacion;
    const QString notes = paste.component.Comentariosobjeto.value(block);
    const QString title = sectionTitle(upper(Propfunciones::presfunc(name)));
    RichText body = Extraecomentarios(documentation, title);
    if (name.isEmpty() || notes.isEmpty() || body.text().contains(notes))
        return;
    if (body.text().trimmed().isEmpty())
        body = {};
    else if (!body.text().endsWith(lineEnd))
        body.insert(body.length(), lineEnd);
    body.insert(body.length(), notes + lineEnd);
    storeSection(documentation, title, body);
}

/// The program keeps its own device where it has another one of the same name, and the pasted
/// blocks use that.
void addDevices(Pasting &paste) {
    const QString &brought = paste.component.Dispositivosobjeto;
    const QString &devices = paste.target.programa.Devices;
    for (const QString &name : namesOfOtherDevices(devices, brought))
        paste.leftOut += name + u": ya Existe, con Otro Texto"_s;
    Pegaeditables(paste.target.programa, brought + lineEnd);
    if (paste.takesNamesBack)
        return;

    const QStringList named = namesInDevices(brought);
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        const QString name = Propfunciones::presenta(record.value);
        if (!isNamedAmong(named, record) || !findName(paste.before, name))
            continue;
        const QString values = otherValue(paste, record, name);
        paste.namedByDevices += values.isEmpty() ? name : name + u": Aquí es "_s + values;
    }
}

/// One below the other, as many as a box can show.
QString listed(QStringList names) {
    constexpr int mostNamed = 20;
    names.removeDuplicates();
    if (names.size() > mostNamed)
        names = names.mid(0, mostNamed) << u"..."_s;
    return names.join(u'\n');
}

/// The program's may be an earlier version, or something else of the same name.
void offerOtherBlocks(Pasting &paste) {
    QStringList names;
    for (const int record : std::as_const(paste.otherHere))
        names += Propfunciones::presenta(paste.valueOf(record));
    if (names.isEmpty()
        || paste.prompts.message(
               {.text = u"El Programa ya Tiene Estas Partes, con Otros Bloques que los del "
                        "Componente:\n%1\nDesea Reemplazarlas por las del Componente ?"_s.arg(
                            listed(names)),
                .buttons = Prompts::Buttons::YesNo,
                .icon = Prompts::Icon::Question,
                .cautious = true})
               != Prompts::Answer::Yes)
        return;
    for (const auto &[segment, record] : paste.otherHere.asKeyValueRange())
        note(paste, record, replaceSheet(paste, *paste.component.block(record), segment));
}

/// Blocks that read the time by a name get what the program has under it.
QStringList namesOfOtherTimes(const Pasting &paste) {
    QStringList names;
    for (const Registroconfiguracion &record : paste.component.Configobjetos)
        if (const NamedTime time = NamedTime::parse(record.comment);
            record.kind == recordKind::system && record.value == time.operand()
            && time.isOtherIn(paste.target.sistema))
            names += time.name;
    return names;
}

/// Without the other versions of the component's parts.
Programa61 ownBlocks(const Pasting &paste) {
    Programa61 own = paste.blocksBefore;
    for (const int segment : paste.otherHere.keys())
        Borrarsegmento(own, own.Mapa(Programa61::FirstRow, segment),
                       own.Mapa(Programa61::LastRow, segment), segment);
    return own;
}

QList<BlockAt> blocksOf(const Programa61 &programa, const Pasting &paste) {
    QList<BlockAt> blocks;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        blocks += {&programa, row, &paste.target.programa};
    return blocks;
}

/// What these blocks find otherwise than in `other`, with which they worked.
QStringList changesFor(const Programa61 &programa, const Pasting &paste, const Sistema61 &other) {
    const Sistema61 &sistema = paste.target.sistema;
    const QList<BlockAt> blocks = blocksOf(programa, paste);
    return changedServices(blocks, sistema, other)
           + namesOfOtherMeaning(operandsOf(blocks), sistema, other);
}

/// There is only one display, keypad or converter. The pasted blocks need it as the component sets
/// it up, and those of the program as it was.
QStringList changesOfPeripherals(const Pasting &paste) {
    QStringList changes = changesFor(boundProgram(paste), paste, withPeripheralsOfComponent(paste));
    if (paste.hasReplacedSettings)
        changes += changesFor(ownBlocks(paste), paste, paste.before);
    return changes;
}

/// No component brings the text of its assembler routines. Here their names may be those of drawn
/// ones, and even of what the component brings from another program.
QStringList ownRoutinesCalled(const Pasting &paste) {
    const QMap<int, Registroconfiguracion> &records = paste.component.Configobjetos;
    Pasting withoutBrought = paste;
    for (const Registroconfiguracion &record : records)
        if (record.kind == recordKind::routine)
            withoutBrought.Vrvalor.remove(record.number);
    const Programa61 pasted = boundProgram(withoutBrought);

    const QStringList operands = operandsOf(blocksOf(pasted, paste));
    QStringList called = routinesCalledIn(paste.target.programa, operands);
    for (const QString &name : operands) {
        const Registroconfiguracion *record = recordNamed(records, name);
        const bool isBrought = record && isNamedByDevice(paste, *record, name);
        if (routineNamed(paste.target.sistema, name) && !isBrought)
            called += name;
    }
    return called;
}

/// The first state of a sequence has its lowest record.
QStringList keptBeginningsIn(const Pasting &paste) {
    QSet<int> visited;
    QStringList kept;
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        const std::optional<int> sequence =
            record.kind == recordKind::state ? sequenceOfRecord(paste, record) : std::nullopt;
        if (!sequence || visited.contains(*sequence))
            continue;
        visited += *sequence;
        if (const auto beginning =
                keptBeginning(paste.target, *sequence, paste.valueOf(record.number)))
            kept += *beginning;
    }
    return kept;
}

/// A block uses them together, and the user has chosen some that do not stand so.
QStringList partedVariables(const Pasting &paste) {
    const Sistema61 &sistema = paste.target.sistema;
    QStringList parted;
    for (const auto &[variable, next] : paste.joined.asKeyValueRange()) {
        const QString first = paste.valueOf(variable), second = paste.valueOf(next);
        const auto entry = findSymbol(sistema, SymbolArea::Variables, first);
        if (entry
            && Longvariables::presenta(symbolAt(sistema, SymbolArea::Variables, *entry + 1).name)
                   != second)
            parted += first + u" y "_s + second;
    }
    return parted;
}

/// A module that only reckons does not care what a reset does.
bool hasMemory(const Archivocomponente &component) {
    const QStringList kinds{recordKind::variable, recordKind::vector, recordKind::flag,
                            recordKind::digital, recordKind::state};
    return std::ranges::any_of(component.Configobjetos, [&](const Registroconfiguracion &record) {
        return kinds.contains(record.kind);
    });
}

QStringList whatToCheck(const Pasting &paste, bool hasOwnBlocks) {
    QStringList notes;
    const auto add = [&notes](const QString &what, const QStringList &names) {
        notes += listedUnder(what, {listed(names)});
    };
    add(u"Estas Partes del Componente No Tienen Lugar en el Programa y No Se Pegaron"_s,
        paste.leftOut);
    add(u"El Componente Activa Estos Periféricos, que Estaban Desactivados. Trabajan Solo con lo "
        "que Él Trae, y ya No con"_s,
        paste.released);
    add(u"Un Dispositivo Editable del Componente Usa por su Nombre lo que el Programa ya Tenía, y "
        "los Bloques Pegados lo Comparten. Revise que Sea lo Mismo"_s,
        paste.namedByDevices);
    add(u"Los Bloques Pegados Llaman a Estas Rutinas en Assembler, cuyo Texto el Componente no "
        "Trae, y Usan las que el Programa Tiene con Esos Nombres. Revise que Sean las Mismas"_s,
        ownRoutinesCalled(paste));
    add(changedPortBytesTitle.toString(), changedPortBytes(paste));
    add(u"Estas Variables del Componente Son Nuevas, pues sus Bloques las Usan con Todas sus "
        "Banderas, y el Programa Tiene Otras en los Mismos Bits. Los Bloques que él ya Tenía no "
        "Ven las Nuevas"_s,
        paste.ownFlagBytes);
    add(u"Revise los Dispositivos que Usan"_s, usesOfChangedFlags(paste));
    add(u"Un Dispositivo Usa Estas Variables Juntas, y en el Programa No Están una Detrás de la "
        "Otra: También Cambiaría las que Siguen. Póngalas Juntas"_s,
        partedVariables(paste));
    add(u"El Programa Atiende Estos Pines de Otro Modo que el Componente, y Podría Perder Pulsos "
        "o Contar Rebotes. Use Otro Puerto, o Cambie el Grupo en la Página Estructura o el Filtro "
        "en Recursos"_s,
        paste.otherScans);
    add(heldInputsTitle.toString(), paste.heldInputs);
    add(u"Estos Relojes o Pulsos Tienen en el Programa Otro Tiempo que en el Componente. Revise "
        "los Bloques Pegados que los Usan"_s,
        namesOfOtherTimes(paste));
    add(changedServicesTitle.toString(), changesOfPeripherals(paste));
    add(keptBeginnings, keptBeginningsIn(paste));
    add(u"Estas Tareas ya Tenían Bloques que Hacen lo Mismo que los Pegados, Quizá de Otra "
        "Versión del Componente, y Ambos Trabajan. Borre los que Sobren"_s,
        paste.doubled);
    add(u"Estas Tareas Tienen Más Bloques que las del Componente, Quizá de Otra Versión, y Todos "
        "Siguen Trabajando. Borre los que Sobren"_s,
        tasksWithMoreLines(paste));
    add(u"Estas Tareas Eran de un Grupo Más Lento, que Este Programa No Tiene: lo que Hacen en "
        "Cada Vuelta va Aquí Más Rápido"_s,
        paste.inFasterGroup);
    add(u"Estas Tareas Siguen en el Grupo que Tenían, y en el Componente Están en Otro. Si Ese es "
        "el Correcto, Pase Allí sus Bloques"_s,
        paste.inOtherGroup);
    add(u"Estas Tareas Trabajan en el Programa en Otro Orden que en el Componente, y el Resultado "
        "Puede Ser Otro. Mueva sus Bloques"_s,
        tasksInOtherOrder(paste));
    const bool keeps = keepsVariables(paste.target);
    if (!paste.filledSheets.isEmpty() && hasMemory(paste.component)
        && keeps != paste.component.keepsVariables())
        notes += textOnRestart(keeps, u"en el Componente"_s, u"Pegados"_s);
    if (hasOwnBlocks && keeps != paste.keptVariables)
        notes += textOnRestart(keeps, u"Antes"_s, u"que ya Tenía"_s);
    return notes;
}

} // namespace

std::optional<PastedBlocks> Pegaobjetos(const Archivocomponente &component,
                                        const QString &Nombreobjeto, ProgramDocument &target,
                                        int cursorRow, Prompts &prompts) {
    if (prompts.message({.text = component.Ayudaobjetos, .buttons = Prompts::Buttons::OkCancel})
        != Prompts::Answer::Ok)
        return {};

    Pasting paste{component, target, prompts};
    Enlazaoperandos(paste);
    if (!Nombreobjeto.isEmpty())
        Documentaobjetos(target.documentacion, Nombreobjeto, component.Ayudaobjetos);
    addDevices(paste);

    countTasks(target.sistema); // names the task that every group has
    findTasks(paste);
    for (const ComponentBlock &block : inPastingOrder(paste))
        note(paste, block.number, placeBlock(paste, block, cursorRow));
    offerOtherBlocks(paste);
    // A selector finds the sequence of its first state, which comes with blocks of its own.
    for (const int sheet : std::as_const(paste.filledSheets))
        Armacondicionales(target.programa, target.sistema, sheet);
    const Programa61 own = ownBlocks(paste);
    const bool hasOwnBlocks = own.Cantidadmain() > 1; // each program has one
    return PastedBlocks{own, boundProgram(paste), whatToCheck(paste, hasOwnBlocks)};
}
