#include "build/codegen/code_writer.h"

#include "build/codegen/bits_of_calls.h"
#include "build/codegen/block_level.h"
#include "build/codegen/instructions.h"
#include "build/codegen/mixed_results.h"
#include "build/codegen/module_operands.h"
#include "build/codegen/optional_pieces.h"
#include "build/codegen/stack_checks.h"
#include "build/codegen/switched_off.h"
#include "build/codegen/trimming.h"
#include "build/codegen/whole_changes.h"
#include "model/program/rows.h"

#include <QStringBuilder>

#include <algorithm>
#include <utility>

namespace {

/// An empty row, or the one block of a new program.
bool doesNothing(const Programa61 &programa, int row) {
    return programa.Main(Programa61::Instruction, row).isEmpty() || isPlaceholder(programa, row);
}

} // namespace

void CodeWriter::text(QStringView text) {
    if (!m_failure)
        m_parts.back().text += text;
}

void CodeWriter::line(QStringView line) {
    text(line);
    text(lineEnd);
}

void CodeWriter::instructions(const QString &brief, const QStringList &operands) {
    line(::instructions(brief, operands));
}

void CodeWriter::label(QStringView name, QStringView behind) {
    m_state.forgetIndex();
    line(QString(name % u"_:" % behind));
}

void CodeWriter::segment(int number) {
    const Programa61 &programa = m_context.programa;
    if (number >= 0 && number < segment::count)
        m_segments.set(std::size_t(number));
    const int first = std::max(1, programa.Mapa(Programa61::FirstRow, number));
    const int last = programa.Mapa(Programa61::LastRow, number); // 0 for a segment that is none
    if (!m_failure)
        m_failure = checkSwitchedOff(programa, number);
    if (!m_calls)
        m_calls = callsOf(m_context.sistema, programa, m_context.prepared.aliases);
    const ModulePlaces places = placesOf(m_context.sistema, programa, *m_calls, number);
    const Values atStart = beginSegment(places.inputs);
    m_shown = {};
    for (int row = first; row <= last && !m_failure; ++row) {
        Compilafila(row, number);
        m_busy.progress(++m_done, programa.Cantidadmain());
    }
    if (!m_failure)
        checkStructures();
    Part &part = m_parts.back();
    part.segment = number;
    part.returns = segment::isRoutine(number) || segment::moduleOf(number) >= 0;
    part.atStart = atStart;
    part.result = registersOfPlace(places.output);
    part.blocks.findTargets();
    if (!m_failure)
        m_failure = checkHandovers(part.blocks, atStart, part.result);
    if (!m_failure)
        m_failure = checkMixedResults(programa, number, part.blocks, atStart);
    m_parts.emplace_back();
}

/// No results come from another segment, but for the first input of a functional module.
Values CodeWriter::beginSegment(const QString &inputs) {
    const QChar first = inputs.isEmpty() ? QChar() : inputs.front();
    const QChar data = registersOfData(first) ? first : QChar();
    m_state.Estadoresultado = {u'B', data.isNull() ? u'A' : data};
    m_state.highIsUsers = m_state.highIsArgument = inputs.contains(u'H');
    Registers loaded = 0;
    for (const QChar input : inputs)
        loaded |= registersOfPlace(input);
    return valuesAtStart(first == u'B' ? first : QChar(), data, loaded);
}

QString CodeWriter::take() {
    if (!m_failure) {
        std::vector<SheetCode> program;
        for (const Part &part : m_parts)
            program.push_back({part.segment, part.blocks, part.text});
        m_failure = checkStack(m_context, program);
        checkBehindCalls(program);
        holdInterrupts(program);
    }
    Mentions mentions;
    for (const Part &part : m_parts) {
        mentions.add(part.text);
        for (const CodeLine &line : part.blocks.lines)
            if (!line.trimmable || line.effects.reads & reg::overflowBit)
                mentions.add(line.instruction());
    }
    // Any task may ask for the overflow, and so may the user's assembly.
    const Registers read = mentions.has(overflowBit) ? reg::all : reg::all & ~reg::overflowBit;

    QString code;
    for (Part &part : std::exchange(m_parts, std::vector<Part>(1))) {
        if (!m_failure)
            trimCode(part.blocks,
                     {.atEnd = part.returns ? reg::all : reg::overflowBit | m_namedRegisters,
                      .anywhere = read});
        code += part.text + part.blocks.text();
    }
    return code;
}

void CodeWriter::checkBehindCalls(const std::vector<SheetCode> &program) {
    if (!m_calls || m_calls->isEmpty())
        return;
    const QSet<int> leavingBits = callsThatLeaveBits(m_context.programa, *m_calls, program);
    const QHash<int, CallEffect> effects = effectsOfCalls(*m_calls, program);
    for (const Part &part : m_parts) {
        if (m_failure)
            return;
        SegmentCode blocks = part.blocks;
        bool isLost = false;
        for (CodeLine &line : blocks.lines)
            if (line.standsForBlock() && effects.contains(line.row)) {
                const auto [lost, untouched] = effects[line.row];
                line.handover.leftByUsersCode &= ~lost;
                loseCells(line.handover, lost);
                passOver(line.handover, untouched);
                if (leavingBits.contains(line.row))
                    loseBit(line.handover);
                isLost = true;
            }
        if (isLost)
            m_failure = checkHandovers(blocks, part.atStart, part.result);
    }
}

void CodeWriter::holdInterrupts(const std::vector<SheetCode> &program) {
    if (!servesInterrupts(m_context.sistema))
        return;
    const OthersChanges others(m_context, program);
    QList<QStringList> shared;
    for (const SheetCode &sheet : program)
        shared += sheet.segment < 0 ? QStringList() : others.byInterrupts(sheet.segment);
    for (Part &part : m_parts)
        keepChangesWhole(part.blocks, shared.takeFirst(), others.secondBytes());
}

void CodeWriter::Compilafila(int row, int segment) {
    const Programa61 &programa = m_context.programa;
    if (!m_state.itemsGathered) {
        if (m_state.Filasomitir > 0) { // a selection counts the blocks that are commented out, too
            --m_state.Filasomitir;
            return;
        }
        if (isCommentedOut(programa, row) || doesNothing(programa, row))
            return;
    }
    const bool soundSoFar = m_context.prepared.Errorconfigura.isEmpty();
    const Block block = m_expander.Expandeinstruccion(row, segment);
    if (m_state.Operandopendiente.isEmpty())
        m_state.Modificadorpendiente = false;
    if (soundSoFar && !m_context.prepared.Errorconfigura.isEmpty())
        m_faultyRow = row;
    if (block.message) {
        fail(*block.message, block.faultyRow > 0 ? block.faultyRow : row);
        return;
    }
    m_namedRegisters |= block.readsRegisters;
    const Registers changed = changedBy(block.code);
    if (!m_wires.follow(programa, segment, row, block, changed)) {
        fail(
            u"A ESTE DISPOSITIVO NO LE LLEGA LO QUE MUESTRA SU CABLE: OTRO DE SU LINEA LO CAMBIA O "
            "LO DETIENE. PONGALO EN UNA LINEA PROPIA, Y DELE EL RESULTADO EN UNA VARIABLE"_s,
            row);
        return;
    }
    if (!m_shown.follow(programa, row, block, changed))
        m_context.prepared.replacedResults += row;
    const bool writesHigh = (block.writesRegisters & reg::index) == reg::h, // and no word
        takesHigh = (block.readsRegisters & reg::index) == reg::h;
    if (writesHigh) {
        m_state.highIsUsers = true;
        m_state.highIsArgument = false;
    } else if ((changed & reg::h) || (takesHigh && m_state.highIsArgument)) {
        m_state.highIsUsers = false;
    }
    m_parts.back().blocks.append(block, handoverOf(block, changed));
}

/// Structures end with their segment. An open one would take the end of another, or leave out the
/// code of all that follows. Of several, the first one is named.
void CodeWriter::checkStructures() {
    int opener = 0;
    QStringView kind;
    const auto isOpen = [&](int row, QStringView what) {
        if (opener == 0 || row < opener) {
            opener = row;
            kind = what;
        }
    };
    for (const OpenStructure &open : std::exchange(m_state.Etiquetaspendientes, {}))
        if (open.condition != OpenStructure::Condition::AlwaysTrue)
            isOpen(open.row, u"CONDICIONAL");
    for (const RemovableCode &open : std::exchange(m_state.Bloqueretirar, {}))
        if (open.removed)
            isOpen(open.row, u"CONDICIONAL");
    for (const OpenLoop &open : std::exchange(m_state.Listabucles, {}))
        isOpen(open.row, u"DE REPETICION");
    if (opener > 0)
        fail(u"FALTA EL FIN DE UN BLOQUE " % kind, opener);
}
