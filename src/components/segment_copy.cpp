#include "components/segment_copy.h"

#include "build/resources/display.h"
#include "build/resources/named_times.h"
#include "build/resources/own_clock.h"
#include "components/called_parts.h"
#include "components/expression_names.h"
#include "components/pin_scan.h"
#include "components/port_bytes.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/editable_devices.h"
#include "model/program/rows.h"
#include "names/listing.h"
#include "names/registers.h"
#include "names/sequences.h"
#include "names/system_bits.h"
#include "names/values.h"
#include "peripherals/digital_pins.h"
#include "platform/numbers.h"
#include "project/program_document.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// The operands that mean the same in every program.
QStringList Armasimbolos(const Sistema61 &sistema) {
    constexpr int clocks = 8, displayFields = 8;
    QStringList names = Listavarsistema(sistema, SystemBytesListed::WithFlags)
                        + Listavarsistema(sistema) + Listatimsistema(sistema) + Listacondiciones()
                        + Listaregistros(sistema) + Listabolsistema(sistema)
                        + Listavarimplicitas(sistema) + Listabolimplicitos(sistema)
                        + Listapredefinidas(sistema);
    for (int clock = 0; clock < clocks; ++clock)
        names += u"%1,CLOCK_"_s.arg(clock);
    for (int field = 0; field < displayFields; ++field)
        names += u"[VISUALIZADOR_%1]"_s.arg(field);
    return names << u"SEL ESTADO"_s << u"VISUALIZADOR"_s << u"FORMATO"_s << u"CONT_VISUAL"_s;
}

/// By which another program finds a clock like this one, or tells that it has another one.
QString timeOf(const QString &operand, const Sistema61 &sistema) {
    const CountedClock counted = CountedClock::in(operand, sistema);
    return counted.name.isEmpty() ? NamedTime::in(operand, sistema).text() : counted.text();
}

QString kindOfBlock(int segment) {
    if (segment::sequenceOf(segment) >= 0)
        return ComponentBlock::state;
    if (segment::moduleOf(segment) >= 0)
        return ComponentBlock::module;
    const int routine = segment - segment::routines;
    return routine >= 0 && routine < segment::routineCount ? ComponentBlock::routine
                                                           : ComponentBlock::task;
}

/// Without the letter of a group, the name of an input is what the fast one has read, if it does.
std::optional<int> groupOfBareName(const Sistema61 &sistema, Cell place) {
    if (place.row < row::inputLevels || place.row >= row::outputs)
        return {};
    return groupWithPort(sistema, group::inputPorts, portLetterOf(sistema, place.cell),
                         {row::fastGroup});
}

QString mapLine(const Programa61 &programa, int segment, int copied) {
    const int all = programa.Mapa(Programa61::RowCount, segment);
    QString line;
    for (const int field :
         {programa.Mapa(Programa61::Carried, segment), programa.Mapa(Programa61::TopRow, segment),
          copied, all - copied + 1, all, 0})
        line += zeroPadded(field, Registroconfiguracion::numberDigits) + u' ';
    return line;
}

} // namespace

QList<int> copiedRows(const ProgramDocument &source, int segment) {
    const Programa61 &programa = source.programa;
    QList<int> rows;
    for (int row = programa.Mapa(Programa61::FirstRow, segment);
         row <= programa.Mapa(Programa61::LastRow, segment); ++row)
        if (!isPlaceholder(programa, row))
            rows += row;
    return rows;
}

SegmentCopier::SegmentCopier(Archivocomponente &component, RecordWriter &writer,
                             const ProgramDocument &source)
    : m_component(component),
      m_writer(writer),
      m_source(source),
      m_Simbolossistema(Armasimbolos(source.sistema)) {}

ComponentBlock SegmentCopier::Copiasegmento(int segment) {
    ComponentBlock block{kindOfBlock(segment)};
    for (const int row : copiedRows(m_source, segment)) {
        QStringList cells = m_source.programa.Arrmain().cellsOf(row);
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            cells[Programa61::OperandValue + operand] = rewritten(row, operand);
        block.rows += cells.join(u'\t') + u'\t';
    }
    block.map = mapLine(m_source.programa, segment, int(block.rows.size()));
    return block;
}

bool SegmentCopier::hasPart(int part) const {
    if (const int sequence = segment::sequenceOf(part); sequence >= 0)
        return m_writer.findSequence(sequence).has_value();
    const QString name = Propfunciones::presenta(m_source.sistema[nameCellOf(part)]);
    const std::optional<int> record = m_writer.findRoutine(name);
    return record && (m_component.block(*record) || copiedRows(m_source, part).isEmpty());
}

/// Of a routine, a module or a state.
std::optional<int> SegmentCopier::recordOfPart(int segment) const {
    const int sequence = segment::sequenceOf(segment);
    if (sequence < 0)
        return m_writer.findRoutine(Propfunciones::presenta(m_source.sistema[nameCellOf(segment)]));
    const QString state =
        m_source.sistema.Interface(segment - segment::firstState(sequence), sequence);
    return m_writer.find(recordKind::state, Quitasecuencia(state), m_writer.findSequence(sequence));
}

bool SegmentCopier::hasSameBlocks(int segment) {
    const std::optional<int> record = recordOfPart(segment);
    const ComponentBlock *block = record ? m_component.block(*record) : nullptr;
    return (block ? block->meaning() : QList<QStringList>()) == Copiasegmento(segment).meaning();
}

bool SegmentCopier::hasSamePart(int part) {
    const int sequence = segment::sequenceOf(part);
    if (sequence < 0) {
        const QString name = m_source.sistema[nameCellOf(part)];
        const QString present =
            m_component.Configobjetos.value(recordOfPart(part).value_or(0)).value;
        return Propfunciones::presfunc(present) == Propfunciones::presfunc(name)
               && hasSameBlocks(part);
    }
    const qsizetype states = Listaestados(m_source.sistema, sequence).size();
    const auto isOwnState =
        [own = m_writer.findSequence(sequence)](const Registroconfiguracion &record) {
            return record.kind == recordKind::state && record.sequence() == own;
        };
    bool same =
        std::ranges::count_if(std::as_const(m_component.Configobjetos), isOwnState) == states;
    for (int state = 0; same && state < states; ++state)
        same = hasSameBlocks(part + state);
    return same;
}

bool SegmentCopier::Verificainvocados(int segment) const {
    return std::ranges::all_of(partsCalledIn(m_source, segment),
                               [this](int part) { return hasPart(part); });
}

QString SegmentCopier::rewritten(int row, int operand) {
    const QString instruction = m_source.programa.Main(Programa61::Instruction, row);
    const QString value =
        m_writer.withFormatRecords(m_source.programa.Main(Programa61::OperandValue + operand, row));
    if (const qsizetype start = enclosureLength(value); start > 0) {
        const std::optional<int> record = recordOf(value.sliced(start).chopped(1));
        return record ? value.first(start) + referenceTo(*record) + u']' : value;
    }
    const std::optional<int> record = callsFormat(instruction, value)
                                          ? m_writer.nameIn(formatCell(formatOfOperand(value)))
                                          : recordOf(value);
    return record ? referenceTo(*record) : value;
}

std::optional<int> SegmentCopier::recordOf(const QString &operand) {
    using Record = Registroconfiguracion;
    if (operand.isEmpty())
        return {};
    if (const std::optional<int> record = partOfSequence(operand))
        return record;
    if (m_Simbolossistema.contains(operand)) {
        addPinsOf(operand);
        return m_writer.Registraargumento(RecordFamily::SystemNames,
                                          {.type = Record::Type::System,
                                           .kind = recordKind::system,
                                           .value = operand,
                                           .comment = timeOf(operand, m_source.sistema)});
    }
    if (isExpression(operand)) {
        withOperands(operand, [this](const QString &inner) {
            recordOf(inner);
            return inner;
        });
        return m_writer.Registraargumento(RecordFamily::Expressions,
                                          {.kind = recordKind::expression, .value = operand});
    }
    if (isNumber(operand))
        return m_writer.literal(operand);
    if (operand.startsWith(u"[["))
        return Agregadispositivo(operand);
    return declaredName(operand);
}

/// A sequence that is in the component, a state of it, or a register or bit named after it.
std::optional<int> SegmentCopier::partOfSequence(const QString &operand) {
    const Sistema61 &sistema = m_source.sistema;
    for (int sequence = 0; sequence < sequencesIn(sistema); ++sequence) {
        const std::optional<int> record = m_writer.findSequence(sequence);
        if (!record)
            continue;
        if (operand == sequenceOperand(sistema, sequence))
            return record;
        if (Listaestados(sistema, sequence).contains(operand))
            return m_writer.find(recordKind::state, Quitasecuencia(operand), record);
        if (operand == previousStatePrefix + decimal(sequence + 1) + u">]"_s)
            return m_writer.prefix(previousStatePrefix, *record);
        for (const Cell word :
             {cell::stateStartPrefix, cell::stateEndPrefix, cell::stateRegisterPrefix})
            if (operand == bracketed(sistema[word] + u'_' + nameOfSequence(sistema, sequence)))
                return m_writer.prefix(u'[' + sistema[word] + u'_', *record);
    }
    return {};
}

std::optional<int> SegmentCopier::declaredName(const QString &operand) {
    const Sistema61 &sistema = m_source.sistema;
    if (operand.startsWith(u'<')) {
        const std::optional<Cell> place = findDefinition(sistema, Quitamarca(operand, u'<'));
        return place ? m_writer.nameIn(*place) : std::nullopt;
    }
    const QString name = Quitamarca(Quitamarca(operand, u'('), u'[');
    if (const std::optional<NamePlace> found = findName(sistema, name))
        return found->isState
                   ? std::nullopt
                   : m_writer.nameIn(found->place, groupOfBareName(sistema, found->place));

    for (const int group : {row::fastGroup, row::normalGroup, row::slowGroup})
        if (const QString suffix = groupSuffix(group); name.endsWith(suffix))
            if (const auto input = findName(sistema, name.chopped(suffix.size()));
                input && !input->isState)
                return m_writer.nameIn(input->place, group);
    return {};
}

/// A program has such a byte only while it has names for pins of that port.
void SegmentCopier::addPinsOf(const QString &portByte) {
    const std::optional<PortByte> byte = findPortByte(m_source.sistema, portByte);
    if (byte && byte->names)
        for (const PortPin &pin : byte->port.pins)
            m_writer.nameIn({pin.number, *byte->names}, byte->readingGroup);
}

void SegmentCopier::addSecondByte(const QString &variable) {
    const auto entry = findSymbol(m_source.sistema, SymbolArea::Variables, variable);
    if (entry && !variable.isEmpty())
        m_writer.nameIn(symbolCell(SymbolArea::Variables, *entry + 1));
}

int SegmentCopier::Agregadispositivo(const QString &title) {
    QString &devices = m_component.Dispositivosobjeto;
    const QString own = findDevice(m_source.programa.Devices, title);
    if (findDevice(devices, title).isEmpty()) {
        devices = Recortalineas(devices + lineEnd + own);
        for (const QString &name : namesInDevices(own))
            if (!routineNamed(m_source.sistema, name)) // a routine goes with its blocks
                recordOf(name);
    } else if (!namesOfOtherDevices(devices, own).isEmpty())
        m_writer.differs({title});
    return m_writer.literal(title);
}
