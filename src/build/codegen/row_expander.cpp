#include "build/codegen/row_expander.h"

#include "build/codegen/block_level.h"
#include "build/codegen/constant_range.h"
#include "build/codegen/instructions.h"
#include "build/codegen/linked_conditions.h"
#include "build/codegen/macro_language.h"
#include "build/codegen/routine_keys.h"
#include "build/codegen/routine_run.h"

#include <algorithm>
#include <utility>

namespace {

constexpr QStringView removeCode = u"[[ QUITAR CODIGO ]]";

/// Where a block finds the result of the block before it, or leaves its own.
QString resultPlace(QChar letter, QChar inMemory, const QString &memory) {
    return letter == inMemory ? memory : placeholder(letter);
}

/// "[[ BIT ]]" and "[[ DATO ]]" are the last results when the block reads them, its own when it
/// writes them. The role of an operand is the last letter of its type.
void findResult(QString &operand, const QString &role, const GeneratorState &state,
                const Block &block) {
    const bool readsData = role == u"E" || role == u"I";
    const bool readsBit = readsData || role == u"H";
    const QString &last = state.Estadoresultado;
    if (operand == u"[[ BIT ]]")
        operand = resultPlace(readsBit ? last[0] : block.bitOutput, u'B', resultBit);
    else if (operand == u"[[ DATO ]]")
        operand = resultPlace(readsData ? last[1] : block.dataOutput, u'R', u"ACUM0_"_s);
}

bool isLoopVariable(const QString &operand, const GeneratorState &state) {
    return std::ranges::any_of(
        state.Listabucles, [&operand](const OpenLoop &loop) { return loop.variable == operand; });
}

/// Fills in the operands; what is wrong with them becomes the block's message.
void resolveOperands(BuildContext &context, GeneratorState &state, Block &block) {
    Programa61 &programa = context.programa;
    for (int index = 0; index < argument::operands; ++index) {
        const int column = Programa61::OperandValue + index;
        const RealOperand real =
            Aliastoreal(context.prepared.aliases, programa.Main(column, block.row), programa,
                        column, block.row);
        if (real.constantMissing) {
            block.message = u"CONSTANTE NO EXISTENTE. AGREGUELA POR FAVOR"_s;
            return;
        }
        QString &operand = state.Argumento[std::size_t(index + 1)];
        operand = real.text;
        if (index == 0 && !state.Operandopendiente.isEmpty())
            operand = std::exchange(state.Operandopendiente, {});

        const QString &type = programa.Main(Programa61::OperandType + index, block.row);
        const QString role = right(type, 1);
        if ((role == u"Q" || role == u"S") && isLoopVariable(operand, state)) {
            block.message = u"LA VARIABLE PERTENECE A UN BUCLE FOR"_s;
            return;
        }
        findResult(operand, role, state, block);
        if (const QString problem = checkRange(operand, type.size() > 1 ? type[1] : QChar());
            !problem.isEmpty()) {
            block.message = problem;
            return;
        }
    }
    // A time comes with the clock that counts it.
    const QString &counter = state.Argumento[2];
    if (programa.Main(Programa61::OperandType + 2, block.row).endsWith(u"KT")
        && counter.contains(u'/'))
        state.Argumento[3] = right(counter, 1) + u",CLOCK_"_s;
}

/// Opens and closes the structures whose condition is "[[ QUITAR CODIGO ]]". Tells whether the
/// block belongs to one of them or lies in code that is removed.
bool isRemoved(GeneratorState &state, Block &block) {
    const QString &key = state.Argumento[argument::key];
    const QString &condition = state.Argumento[1];
    const QString structure = mid(state.Argumento[2], 3);
    QList<RemovableCode> &open = state.Bloqueretirar;

    if (key == u"[LEAANNNN_]" && !open.isEmpty() && open.last().structure == structure) {
        block.message = u"ALTERNATIVA EN UN BLOQUE DE RETIRAR CODIGO"_s;
        return true;
    }
    if (key == u"[LPAANNNN_]" && !open.isEmpty()
        && state.Argumento[2] == u"EI"_s + open.last().structure) {
        open.removeLast();
        return true;
    }
    if (!open.isEmpty() && open.last().removed)
        return true;
    if ((key == u"[JPCJNNNN_]" || key == u"[JPBJNNNN_]") && condition.startsWith(u'[')) {
        block.message = u"VARIABLE INVALIDA PARA UN HABILITADOR CON BORRADO"_s;
        return true;
    }
    if ((key == u"[JPCANNNN_]" || key == u"[JPBANNNN_]") && condition == removeCode) {
        open.append({key[3] == u'B', structure, block.row});
        return true;
    }
    return false;
}

} // namespace

RowExpander::Code RowExpander::Expandeinstruccion(int row, int segment) {
    Programa61 &programa = m_context.programa;
    Argumentos &arguments = m_state.Argumento;
    m_context.prepared.Label = row * 10;

    Block block;
    block.row = block.number = row;
    block.segment = segment;
    block.level = levelOf(programa, row);
    block.nextLevel = levelBehind(programa, row);
    if (block.level <= level::first)
        m_state.Etiquetasalto.clear();
    if (isLinked(programa, row)) {
        if (Enlazacondiciones(programa, row) == Chain::GoesOn)
            return {};
        block.row = 0; // where the conditions were gathered
    }

    arguments[argument::blockClass] = left(programa.Main(Programa61::PropertyClass, block.row), 5);
    fillKeys(arguments, programa.Main(Programa61::Instruction, block.row),
             programa.Main(Programa61::OperandType, block.row));
    const std::optional<RoutineIndex::Routine> routine = m_routines.find(arguments[argument::key]);
    if (!routine) {
        // The rest is compiled all the same, but nobody may burn a program that lacks code.
        m_context.prepared.fail(u"NO HAY RUTINA PARA EL DISPOSITIVO "_s + arguments[argument::key]);
        return {};
    }
    block.bitOutput = routine->bitOutput;
    block.dataOutput = routine->dataOutput;

    resolveOperands(m_context, m_state, block);
    if (block.message || isRemoved(m_state, block))
        return {{}, block.message};
    const QString code = runRoutine(m_context, m_state, m_template, block, routine->body);
    return {code, block.message};
}
