#include "components/component_builder.h"

#include "build/resources/service_plan.h"
#include "components/called_parts.h"
#include "components/peripheral_settings.h"
#include "components/shared_memory.h"
#include "components/task_places.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/editable_devices.h"
#include "names/sequences.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "project/documentation.h"
#include "project/kept_variables.h"
#include "project/program_document.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

const QString invokedMissing = u"Primero Debe Pegar Los Mòdulos Invocados en la "_s;

QString withoutBlocks(const QString &part) {
    return u"LA %1 NO TIENE DISPOSITIVOS"_s.arg(part);
}

QString partAdded(const QString &part, const QString &name) {
    return u"ADICIONADA LA %1   %2"_s.arg(part, name);
}

/// The other half has the rest of its states.
bool isHalf(const Sistema61 &sistema, int sequence) {
    return linkedStates(sistema, sequence) != Listaestados(sistema, sequence);
}

QString nameOfPart(const Sistema61 &sistema, int part) {
    const int sequence = segment::sequenceOf(part);
    return sequence >= 0 ? nameOfSequence(sistema, sequence)
                         : Propfunciones::presenta(sistema[nameCellOf(part)]);
}

/// The blocks of the tasks with the name and the place that this record has.
QList<ComponentBlock> blocksNamedAs(const Archivocomponente &component, int record) {
    const Registroconfiguracion own = component.Configobjetos.value(record);
    QList<ComponentBlock> blocks = component.Objeto;
    blocks.removeIf([&](const ComponentBlock &block) {
        const Registroconfiguracion other = component.Configobjetos.value(block.number);
        return other.kind != own.kind || other.field != own.field || other.value != own.value;
    });
    return blocks;
}

/// What the component has otherwise than the program, for a message.
QString differingIn(const ComponentBuilder::Draft &draft) {
    QStringList names = draft.writer.differing();
    names.removeDuplicates();
    return names.join(u", "_s);
}

/// What the project's documentation says of a task, a state, a routine or a module.
QString Extraedocumentacion(const ProgramDocument &source, const QString &name) {
    const QString title = sectionTitle(upper(Propfunciones::presfunc(name)));
    return Recortalineas(Extraecomentarios(source.documentacion, title).text());
}

} // namespace

Archivocomponente moduleComponent(const ProgramDocument &source, Cell name, const QDateTime &now,
                                  Prompts &prompts) {
    Archivocomponente component = Archivocomponente::begun(now, u"FUNCIONAL"_s);
    ComponentBuilder builder(component, source, prompts);
    if (const std::optional<int> module = segmentNamedIn(name))
        for (const int part : partsInOrder(source, *module)) {
            if (const int sequence = segment::sequenceOf(part); sequence >= 0)
                builder.Agregasecuencia(sequence);
            else
                builder.Agregarutina(nameCellOf(part));
        }
    if (const QString help = Extraedocumentacion(source, source.sistema[name]); !help.isEmpty())
        component.Ayudaobjetos = help;
    return component;
}

ComponentBuilder::Draft::Draft(const Archivocomponente &original, const ProgramDocument &source)
    : component(original), writer(component, source), copier(component, writer, source) {}

QString ComponentBuilder::addNames(Cell first, int count) {
    Draft draft(m_component, m_source);
    draft.writer.nameIn(first);
    for (int next = 1; next < count; ++next)
        draft.writer.nameIn(
            symbolCell(SymbolArea::Variables,
                       (first.row - row::ramVariables) * listLength + first.cell + next));
    return accept(draft,
                  partAdded(u"CONFIGURACION"_s, Longvariables::presenta(m_source.sistema[first])));
}

QString ComponentBuilder::Agregarutina(Cell place) {
    const std::optional<int> segment = segmentNamedIn(place);
    const QString name = m_source.sistema[place];
    if (!segment || name.isEmpty())
        return {};
    const QString part = segment::moduleOf(*segment) >= 0 ? u"FUNCION"_s : u"RUTINA"_s;
    if (copiedRows(m_source, *segment).isEmpty())
        return withoutBlocks(part);
    const QString report = addPart(*segment, part, name);
    if (!report.isEmpty() && servesInterrupt(m_source.sistema, name))
        m_prompts.message(
            {.text = u"A %1 la Llama una Interrupción, y Esa no Va en el Componente. Diga en "
                     "su Ayuda que Hay que Declararla"_s.arg(name)});
    return report;
}

QString ComponentBuilder::Agregasecuencia(int sequence) {
    return addPart(segment::firstState(sequence), u"SECUENCIA"_s,
                   nameOfSequence(m_source.sistema, sequence));
}

QString ComponentBuilder::addPart(int part, const QString &what, const QString &name) {
    Draft draft(m_component, m_source);
    compareParts(draft, partsInOrder(m_source, part));
    if (draft.copier.hasPart(part))
        return alreadyIn(draft, what);
    // All have their records before the first one is copied: it names the others.
    QMap<int, int> records; ///< by segment
    for (const int bound : partsBoundTo(m_source, part)) {
        if (const int sequence = segment::sequenceOf(bound);
            sequence >= 0 && isHalf(m_source.sistema, sequence))
            return refuse(
                u"No Se Agregó Nada: %1 Continúa en Otra Secuencia, y un Componente Solo Lleva "
                "Secuencias de Hasta 32 Estados"_s.arg(nameOfSequence(m_source.sistema, sequence)));
        if (!draft.copier.hasPart(bound))
            records.insert(declare(draft, bound));
    }
    for (const auto &[segment, record] : records.asKeyValueRange()) {
        ComponentBlock block = draft.copier.Copiasegmento(segment);
        block.number = record;
        draft.component.Objeto += block;
    }
    for (const int segment : records.keys())
        if (!draft.copier.Verificainvocados(segment))
            return refuse(invokedMissing + what);
    return accept(draft, partAdded(what, name));
}

void ComponentBuilder::compareParts(Draft &draft, const QList<int> &parts) const {
    Draft copies(m_component, m_source);
    for (const int part : parts)
        if (copies.copier.hasPart(part) && !copies.copier.hasSamePart(part))
            draft.writer.differs({nameOfPart(m_source.sistema, part)});
    draft.writer.differs(copies.writer.differing());
}

QMap<int, int> ComponentBuilder::declare(Draft &draft, int part) const {
    const int sequence = segment::sequenceOf(part);
    if (sequence >= 0)
        return declareSequence(draft, sequence);
    const Cell place = nameCellOf(part);
    const int record = draft.writer.nameIn(place).value();
    document(draft, record, m_source.sistema[place]);
    return {{part, record}};
}

QMap<int, int> ComponentBuilder::declareSequence(Draft &draft, int sequence) const {
    using Record = Registroconfiguracion;
    const Sistema61 &sistema = m_source.sistema;
    const QString indexedForm = u"I"_s;
    RecordWriter &writer = draft.writer;
    const int own = writer.add(RecordFamily::Sequences,
                               {.mode = Record::Mode::Declared,
                                .kind = recordKind::sequence,
                                .reference = writer.literal(indexedForm),
                                .value = Quitasecuencia(nameOfSequence(sistema, sequence))});
    for (const Cell word : {cell::stateStartPrefix, cell::stateEndPrefix})
        writer.prefix(u'[' + sistema[word] + u'_', own);

    QMap<int, int> records;
    for (const QString &state : Listaestados(sistema, sequence)) {
        const int record = writer.add(
            RecordFamily::States,
            {.kind = recordKind::state, .reference = own, .value = Quitasecuencia(state)});
        document(draft, record, state);
        records[segment::firstState(sequence) + int(records.size())] = record;
    }
    return records;
}

QString ComponentBuilder::Agregatarea(int segment, bool atCursor) {
    const QString part = u"TAREA"_s, name = nameOfTask(m_source.sistema, segment);
    if (copiedRows(m_source, segment).isEmpty())
        return withoutBlocks(part);
    Draft draft(m_component, m_source);
    if (!draft.copier.Verificainvocados(segment))
        return refuse(invokedMissing + u"Tarea"_s);
    QList<int> called = partsInOrder(m_source, segment);
    called.removeLast(); // the task itself
    compareParts(draft, called);

    ComponentBlock block = draft.copier.Copiasegmento(segment);
    const Registroconfiguracion record{
        .kind = recordKind::code, .field = Registroconfiguracion::fieldOf(segment), .value = name};
    block.number = atCursor ? ownRecord : draft.writer.add(RecordFamily::Tasks, record);
    const QList<ComponentBlock> namesakes = blocksNamedAs(draft.component, block.number);
    if (std::ranges::count(namesakes, block.meaning(), &ComponentBlock::meaning))
        return alreadyIn(draft, part);
    if (!namesakes.isEmpty() && !mayComeBeside(name, atCursor))
        return {};

    // Tasks stand before all else, and the one for the cursor before them.
    QList<ComponentBlock> &blocks = draft.component.Objeto;
    blocks.insert(!blocks.isEmpty() && blocks.first().number == ownRecord ? 1 : 0, block);
    document(draft, block.number, name);
    return accept(draft, partAdded(part, name));
}

/// Tasks of several programs may have the same name and place: both are run there.
bool ComponentBuilder::mayComeBeside(const QString &task, bool atCursor) {
    if (atCursor) {
        refuse(u"No Se Agregó Nada: el Componente ya Tiene Otra Tarea Como Punto de Inserción"_s);
        return false;
    }
    return wants(u"El Componente ya Tiene una Tarea %1 con Otros Bloques. Desea Agregar También "
                 "Estos ?"_s.arg(task));
}

bool ComponentBuilder::wants(const QString &question) {
    return m_prompts.message({.text = question,
                              .buttons = Prompts::Buttons::YesNo,
                              .icon = Prompts::Icon::Question,
                              .cautious = true})
           == Prompts::Answer::Yes;
}

QString ComponentBuilder::Agregadispositivo(const QString &title) {
    Draft draft(m_component, m_source);
    QString &devices = draft.component.Dispositivosobjeto;
    if (!namesOfOtherDevices(devices, findDevice(m_source.programa.Devices, title)).isEmpty()) {
        if (!wants(u"El Componente ya Tiene %1 con Otro Texto. Desea Reemplazarlo por el de este "
                   "Programa ?"_s.arg(title)))
            return {};
        devices.remove(findDevice(devices, title));
    }
    draft.copier.Agregadispositivo(title);
    return accept(draft, u"ADICIONADO EL DISPOSITIVO   "_s + title);
}

QString ComponentBuilder::Agregaperiferico(ComponentPeripheral peripheral, int group) {
    const PeripheralSettings settings = settingsOf(m_source.sistema, peripheral, group);
    if (!areDeclared(m_source.sistema, settings))
        return refuse(settings.undeclared);
    Draft draft(m_component, m_source);
    for (const PeripheralSettings::Entry &entry : settings.entries) {
        if (isSetOtherwise(m_component, m_source.sistema, entry))
            draft.writer.differs({captionOf(peripheral)});
        Registracelda(draft, m_source.sistema, entry);
        const std::optional<int> routine =
            routineNamed(m_source.sistema, m_source.sistema[entry.place]);
        if (entry.content == PeripheralSettings::Routine && routine
            && !draft.copier.hasPart(*routine))
            return refuse(settings.undeclared);
    }
    if (peripheral == ComponentPeripheral::Display)
        offerFormats(draft.writer, m_source.sistema, m_prompts);
    return accept(draft, u"ADICIONADO EL PERIFERICO"_s);
}

QString ComponentBuilder::accept(const Draft &draft, const QString &report) {
    if (draft.writer.overflowed())
        return refuse(u"No Se Agregó Nada: el Componente No Tiene Espacio para Tantos Operandos de "
                      "un Mismo Tipo"_s);
    if (!draft.writer.tablesOfStrangeStates().isEmpty())
        return refuse(
            u"No Se Agregó Nada: la Tabla %1 Tiene Estados. Agregue Primero su Secuencia"_s.arg(
                draft.writer.tablesOfStrangeStates().first()));
    const QString differing = differingIn(draft);
    QStringList shared = sharedWithOtherPrograms(m_component, draft.component, m_source.sistema);
    shared.removeIf([&](const QString &name) { return draft.writer.differing().contains(name); });
    if (!differing.isEmpty()
        && !wants(u"El Componente ya Tiene %1 con Otros Bloques, Pin, Valor o Longitud, y lo Nuevo "
                  "Usaría Eso. Desea Agregarlo ?"_s.arg(differing)))
        return {};
    if (!shared.isEmpty()
        && !wants(u"Partes de Otro Programa ya Usan %1 en el Componente, y lo Nuevo lo Compartiría "
                  "con Ellas. Si es Otra Cosa, Diga No y Cambie el Nombre en este Programa. Desea "
                  "Agregarlo ?"_s.arg(shared.join(u", "_s))))
        return {};
    const bool hasNewBlocks = draft.component.Objeto != m_component.Objeto,
               areAllKept = m_component.Objeto.isEmpty() || m_component.keepsVariables();
    m_component = draft.component;
    if (hasNewBlocks)
        m_component.keepsVariables(areAllKept && keepsVariables(m_source));
    return report;
}

QString ComponentBuilder::alreadyIn(const Draft &draft, const QString &part) {
    const QString differing = differingIn(draft);
    if (differing.isEmpty())
        return u"LA %1 YA PERTENECE AL OBJETO"_s.arg(part);
    return refuse(
        u"No Se Agregó Nada: el Componente ya Tiene %1 con Otros Bloques, Pin, Valor o Longitud.\n"
        "Para Llevar Ambos, Cambie el Nombre en este Programa; para Corregirlo, Empiece un "
        "Componente Nuevo"_s.arg(differing));
}

QString ComponentBuilder::refuse(const QString &why) {
    m_prompts.message({.text = why, .icon = Prompts::Icon::Exclamation});
    return {};
}

void ComponentBuilder::document(Draft &draft, int block, const QString &name) const {
    draft.component.Comentariosobjeto[block] = Extraedocumentacion(m_source, name);
}
