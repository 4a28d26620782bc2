#include "components/component_builder.h"

#include "components/peripheral_settings.h"
#include "components/task_places.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "names/sequences.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "project/documentation.h"
#include "project/program_document.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

const QString invokedMissing = u"Primero Debe Pegar Los Mòdulos Invocados en la "_s;

QString alreadyIn(const QString &part) {
    return u"LA %1 YA PERTENECE AL OBJETO"_s.arg(part);
}

QString withoutBlocks(const QString &part) {
    return u"LA %1 NO TIENE DISPOSITIVOS"_s.arg(part);
}

QString partAdded(const QString &part, const QString &name) {
    return u"ADICIONADA LA %1   %2"_s.arg(part, name);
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
    ComponentBuilder(component, source, prompts).Agregarutina(name);
    if (const QString help = Extraedocumentacion(source, source.sistema[name]); !help.isEmpty())
        component.Ayudaobjetos = help;
    return component;
}

ComponentBuilder::Draft::Draft(const Archivocomponente &original, const ProgramDocument &source)
    : component(original), writer(component, source.sistema), copier(component, writer, source) {}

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
    const bool isModule = segment::moduleOf(*segment) >= 0;
    const QString part = isModule ? u"FUNCION"_s : u"RUTINA"_s;

    Draft draft(m_component, m_source);
    const int number = draft.writer.nameIn(place).value();
    if (!draft.copier.Verificainvocados(*segment))
        return refuse(invokedMissing + part);
    if (m_component.block(number))
        return alreadyIn(part);
    if (copiedRows(m_source, *segment).isEmpty())
        return withoutBlocks(part);

    ComponentBlock block = draft.copier.Copiasegmento(*segment, isModule ? ComponentBlock::module
                                                                         : ComponentBlock::routine);
    block.number = number;
    draft.component.Objeto += block;
    document(draft, number, name);
    return accept(draft, partAdded(part, name));
}

QString ComponentBuilder::Agregasecuencia(int sequence) {
    using Record = Registroconfiguracion;
    const Sistema61 &sistema = m_source.sistema;
    const QString part = u"SECUENCIA"_s, indexedForm = u"I"_s;
    const QString name = nameOfSequence(sistema, sequence);
    Draft draft(m_component, m_source);
    RecordWriter &writer = draft.writer;
    if (writer.findSequence(sequence))
        return alreadyIn(part);

    const int own = writer.add(RecordFamily::Sequences, {.mode = Record::Mode::Declared,
                                                         .kind = recordKind::sequence,
                                                         .reference = writer.literal(indexedForm),
                                                         .value = Quitasecuencia(name)});
    for (const Cell word : {cell::stateStartPrefix, cell::stateEndPrefix})
        writer.prefix(u'[' + sistema[word] + u'_', own);

    // All states have their records before the first one is copied: it names the others.
    QList<int> numbers;
    for (const QString &state : Listaestados(sistema, sequence)) {
        numbers += writer.add(
            RecordFamily::States,
            {.kind = recordKind::state, .reference = own, .value = Quitasecuencia(state)});
        document(draft, numbers.last(), state);
    }
    for (int state = 0; state < numbers.size(); ++state) {
        ComponentBlock block = draft.copier.Copiasegmento(segment::firstState(sequence) + state,
                                                          ComponentBlock::state);
        block.number = numbers[state];
        draft.component.Objeto += block;
    }
    return accept(draft, partAdded(part, name));
}

QString ComponentBuilder::Agregatarea(int segment, bool atCursor) {
    const QString part = u"TAREA"_s, name = nameOfTask(m_source.sistema, segment);
    const Registroconfiguracion record{
        .kind = recordKind::code, .field = Registroconfiguracion::fieldOf(segment), .value = name};
    const auto isSameTask = [&](const Registroconfiguracion &other) {
        return other.kind == record.kind && other.field == record.field && other.value == name;
    };
    Draft draft(m_component, m_source);
    if (!draft.copier.Verificainvocados(segment))
        return refuse(invokedMissing + u"Tarea"_s);
    if (atCursor ? m_component.block(ownRecord) != nullptr
                 : std::ranges::any_of(std::as_const(m_component.Configobjetos), isSameTask))
        return alreadyIn(part);
    if (copiedRows(m_source, segment).isEmpty())
        return withoutBlocks(part);

    ComponentBlock block = draft.copier.Copiasegmento(segment, ComponentBlock::task);
    block.number = atCursor ? ownRecord : draft.writer.add(RecordFamily::Tasks, record);
    // Tasks stand before all else, and the one for the cursor before them.
    QList<ComponentBlock> &blocks = draft.component.Objeto;
    blocks.insert(!blocks.isEmpty() && blocks.first().number == ownRecord ? 1 : 0, block);
    document(draft, block.number, name);
    return accept(draft, partAdded(part, name));
}

QString ComponentBuilder::Agregadispositivo(const QString &title) {
    Draft draft(m_component, m_source);
    draft.copier.Agregadispositivo(title);
    return accept(draft, u"ADICIONADO EL DISPOSITIVO   "_s + title);
}

QString ComponentBuilder::Agregaperiferico(ComponentPeripheral peripheral, int group) {
    const PeripheralSettings settings = settingsOf(m_source.sistema, peripheral, group);
    if (!areDeclared(m_source.sistema, settings))
        return refuse(settings.undeclared);
    Draft draft(m_component, m_source);
    for (const PeripheralSettings::Entry &entry : settings.entries)
        Registracelda(draft, m_source.sistema, entry);
    if (peripheral == ComponentPeripheral::Display)
        offerFormats(draft.writer, m_source.sistema, m_prompts);
    return accept(draft, u"ADICIONADO EL PERIFERICO"_s);
}

QString ComponentBuilder::accept(const Draft &draft, const QString &report) {
    if (draft.writer.overflowed())
        return refuse(u"No Se Agregó Nada: el Componente No Tiene Espacio para Tantos Operandos de "
                      "un Mismo Tipo"_s);
    m_component = draft.component;
    return report;
}

QString ComponentBuilder::refuse(const QString &why) {
    m_prompts.message({.text = why, .icon = Prompts::Icon::Exclamation});
    return {};
}

void ComponentBuilder::document(Draft &draft, int block, const QString &name) const {
    draft.component.Comentariosobjeto[block] = Extraedocumentacion(m_source, name);
}
