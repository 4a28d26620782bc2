#include "build/codegen/code_writer.h"

#include "build/codegen/block_level.h"
#include "build/codegen/instructions.h"

#include <QStringBuilder>

#include <algorithm>
#include <utility>

namespace {

/// An empty row, or the one block of a new program.
bool doesNothing(const Programa61 &programa, int row) {
    const QString &instruction = programa.Main(Programa61::Instruction, row);
    return instruction.isEmpty()
           || (row == 1 && instruction == u"MEAXNNNN_"
               && programa.Main(Programa61::OperandValue + 1, row) == u"[[NOP_INSTR]]");
}

} // namespace

void CodeWriter::text(QStringView text) {
    if (!m_failure)
        m_code += text;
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
    const int first = std::max(1, programa.Mapa(Programa61::FirstRow, number));
    const int last = programa.Mapa(Programa61::LastRow, number); // 0 for a segment that is none
    for (int row = first; row <= last && !m_failure; ++row) {
        Compilafila(row, number);
        m_busy.progress(++m_done, programa.Cantidadmain());
    }
    if (!m_failure)
        checkStructures();
}

void CodeWriter::Compilafila(int row, int segment) {
    const Programa61 &programa = m_context.programa;
    if (m_state.Filasomitir > 0) { // a selection counts the blocks that are commented out, too
        --m_state.Filasomitir;
        return;
    }
    if (isCommentedOut(programa, row) || doesNothing(programa, row))
        return;
    const bool soundSoFar = m_context.prepared.Errorconfigura.isEmpty();
    const RowExpander::Code code = m_expander.Expandeinstruccion(row, segment);
    if (m_state.Operandopendiente.isEmpty())
        m_state.Modificadorpendiente = false;
    if (soundSoFar && !m_context.prepared.Errorconfigura.isEmpty())
        m_faultyRow = row;
    if (code.message)
        fail(*code.message, row);
    else if (!code.text.isEmpty())
        line(code.text);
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
