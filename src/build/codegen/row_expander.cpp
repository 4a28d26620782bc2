#include "build/codegen/row_expander.h"

#include "build/codegen/block_level.h"
#include "build/codegen/constant_range.h"
#include "build/codegen/delay_starts.h"
#include "build/codegen/instructions.h"
#include "build/codegen/linked_conditions.h"
#include "build/codegen/local_labels.h"
#include "build/codegen/operand_checks.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/routine_keys.h"
#include "build/codegen/routine_run.h"
#include "build/codegen/state_comparisons.h"
#include "build/codegen/state_numbers.h"
#include "model/program/wires.h"

#include <QRegularExpression>

#include <algorithm>
#include <span>
#include <utility>

namespace {

constexpr QStringView removeCode = u"[[ QUITAR CODIGO ]]";

/// Where a block finds the result of the block before it, or leaves its own.
QString resultPlace(QChar letter, QChar inMemory, const QString &memory) {
    return letter == inMemory ? memory : placeholder(letter);
}

/// "[[ BIT ]]" and "[[ DATO ]]" are the last results when the block reads them, its own when it
/// writes them. A routine without a place of its own works on the last result where it is.
void findResult(QString &operand, OperandUse use, const GeneratorState &state, Block &block) {
    const ResultPlaces &last = state.Estadoresultado;
    const bool readsData = !use.writes || block.outputs.data == u'M';
    if (use.kind == u'P' && !use.writes) { // the upper end of a range goes on from its lower end
        operand = lastDataName;
        block.readsBit = true;
    }
    if (operand == lastBitName) {
        const bool reads = !use.writes || block.outputs.bit == u'M';
        block.readsBit |= reads;
        block.handsBitOn |= use.writes;
        block.writesRegisters |= use.writes ? reg::resultBit : 0;
        operand = resultPlace(reads ? last.bit : block.outputs.bit, u'B', resultBit);
    } else if (operand == lastDataName) {
        if (readsData)
            block.readsData = last.data;
        block.handsDataOn |= use.writes;
        operand = resultPlace(readsData ? last.data : block.outputs.data, u'R', u"ACUM0_"_s);
    } else if (operand.contains(u",X")) {
        block.readsRegisters |= reg::index;
    } else if (use.kind == u'B') {
        (use.writes ? block.writesRegisters : block.readsRegisters) |=
            operand == resultBit ? reg::resultBit : registersOfCondition(placeOf(operand));
    } else {
        const Registers named = registersOfData(placeOf(operand)) | cellNamed(operand);
        block.readsRegisters |= readsData ? named : 0;
        block.writesRegisters |= use.writes ? named : 0;
    }
}

bool isLoopVariable(const QString &operand, const GeneratorState &state) {
    return std::ranges::any_of(
        state.Listabucles, [&operand](const OpenLoop &loop) { return loop.variable == operand; });
}

/// Fills in the operands; what is wrong with them becomes the block's message. Answers the code
/// that has to run before the block's own.
QString resolveOperands(BuildContext &context, GeneratorState &state, Block &block) {
    Programa61 &programa = context.programa;
    QString preparation;
    for (int index = 0; index < Programa61::operandCount; ++index) {
        const int column = Programa61::OperandValue + index;
        const QString written =
            context.prepared.ownEnds.value({block.row, index}, programa.Main(column, block.row));
        const RealOperand real =
            Aliastoreal(context.prepared.aliases, written, programa, column, block.row);
        if (const QString problem = checkConstant(real, programa.Main(column, block.row));
            !problem.isEmpty()) {
            block.message = problem;
            return {};
        }
        QString &operand = state.Argumento[std::size_t(index + 1)];
        operand = real.text;
        if (index == 0 && !state.Operandopendiente.isEmpty())
            operand = std::exchange(state.Operandopendiente, {});

        const OperandUse use = OperandUse::of(programa, block.row, index);
        if (use.writes && isLoopVariable(operand, state)) {
            block.message = u"LA VARIABLE PERTENECE A UN BUCLE FOR"_s;
            return {};
        }
        findResult(operand, use, state, block);
        // A byte that the block makes a word of, and that is no index of the user's.
        if (use.writes && use.kind == u'W' && operand == placeholder(u'X')
            && programa.Main(column, block.row) == lastDataName) {
            preparation += instructions(u"TXA"_s, {}) + lineEnd;
            operand = placeholder(u'A');
        }
        if (const QString problem = checkRange(operand, use.kind); !problem.isEmpty()) {
            block.message = problem;
            return {};
        }
        operand = withoutSign(operand, use.kind);
        preparation += takeStateNumber(context, block.row, index, operand);
    }
    return preparation;
}

QString unmarked(QString text) {
    return text.remove(extendedMark.toString());
}

/// Where a block leaves something. Counters are among the inputs of their blocks, so its code
/// tells.
QStringList storedBy(const Block &block) {
    static const QRegularExpression store(
        uR"(\t(?:ST[AX]|STHX|CLR|INC|DEC|DBNZ|COM|NEG|[AL]S[LR]|RO[LR])\t(\{[^}]*\}|\w+))"_s);
    QStringList places;
    const QString code = unmarked(block.code);
    for (auto found = store.globalMatch(code); found.hasNext();)
        places += found.next().captured(1);
    return places;
}

/// A store into the flash assembles, and does nothing.
bool storesInFlash(const Programa61 &programa, const Prepared &prepared, const Block &block) {
    for (int index = 0; index < Programa61::operandCount; ++index) {
        const auto part =
            OperandPart::of(programa.Main(Programa61::OperandValue + index, block.row));
        if (!isInFlash(thingNamed(prepared, part.name).thing))
            continue;
        const QString label = unmarked(Aliastoreal(prepared.aliases, part.name).text);
        for (const QString &place : storedBy(block))
            if (place.contains(label))
                return true;
    }
    return false;
}

/// The counter of a loop around a block that it changes; empty: there is none. The blocks that
/// begin and end loops have to.
QString changedCounter(const BuildContext &context, const GeneratorState &state,
                       const Block &block) {
    if (state.Listabucles.isEmpty() || state.Argumento[argument::key].startsWith(u"[WH"))
        return {};
    const QStringList places = block.runsUsersCode ? QStringList() : storedBy(block);
    for (const OpenLoop &loop : state.Listabucles)
        if (const QString counter = context.programa.Main(Programa61::OperandValue + 1, loop.row);
            places.contains(unmarked(loop.variable))
            || (loop.row != block.row && changesVariable(context, block.row, counter)))
            return counter;
    return {};
}

bool hasItemPlaceholder(const Argumentos &arguments) {
    return std::ranges::any_of(std::span(arguments).subspan(1, Programa61::operandCount),
                               [](const QString &operand) { return operand == itemVariable; });
}

/// A condition that is built with those behind it is still the one to show for what it reads.
bool asksForBit(const Programa61 &programa, int row, const GeneratorState &state) {
    const bool isLeftOut =
        unreachableStructure(state)
        || (!state.Bloqueretirar.isEmpty() && state.Bloqueretirar.last().removed);
    return !isLeftOut
           && (programa.Main(Programa61::OperandValue, row) == lastBitName
               || programa.Main(Programa61::OperandValue + 1, row) == lastBitName);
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

/// Why a condition cannot stand where it does on its line; empty: it can.
QString checkPlaceOfCondition(const Programa61 &programa, int row) {
    if (lacksFirstCondition(programa, row))
        return u"ESTA CONDICION SOLO SE ENLAZA DETRAS DE OTRA CONDICION. QUITELA"_s;
    if (opensWithinLine(programa, row))
        return u"DETRAS DE ESTE DISPOSITIVO SOLO CABEN OTRAS CONDICIONES EN SU LINEA. PASE EL QUE "
               "SIGUE A OTRA LINEA"_s;
    return {};
}

/// What the code of a block may not change; empty: it does not. The user's own code is his affair.
QString checkStores(const BuildContext &context, const GeneratorState &state, const Block &block) {
    if (!block.runsUsersCode && storesInFlash(context.programa, context.prepared, block))
        return flashIsReadOnly.toString();
    const QString counter = changedCounter(context, state, block);
    return counter.isEmpty() ? QString()
                             : counterIsChanged.toString().arg(u"ESTE DISPOSITIVO"_s, counter);
}

} // namespace

Block RowExpander::Expandeinstruccion(int row, int segment) {
    Programa61 &programa = m_context.programa;
    m_context.prepared.Label = row * 10;

    Block block{.row = row,
                .number = row,
                .segment = segment,
                .level = levelOf(programa, row),
                .nextLevel = levelBehind(programa, row)};
    if (block.level <= level::first)
        m_state.Etiquetasalto.clear();
    const bool standsForItems = std::exchange(m_state.itemsGathered, false);
    if (standsForItems) {
        block.row = gatheredRow;
    } else if (const QString problem = checkPlaceOfCondition(programa, row); !problem.isEmpty()) {
        return {.message = problem};
    } else if (isLinked(programa, row)) {
        if (Enlazacondiciones(programa, row, m_context.prepared.ownEnds) == Chain::GoesOn)
            return {.number = row, .readsBit = asksForBit(programa, row, m_state)};
        block.row = gatheredRow;
    }

    const std::optional<RoutineIndex::Routine> routine = findRoutine(block);
    if (standsForItems)
        discardOpenChain(programa); // the class of the items looks like one
    if (!routine) {
        // The rest is compiled all the same, but nobody may burn a program that lacks code.
        m_context.prepared.fail(u"NO HAY RUTINA PARA EL DISPOSITIVO "_s
                                + m_state.Argumento[argument::key]);
        return {.number = row};
    }

    QString preparation = resolveOperands(m_context, m_state, block);
    if (standsForItems)
        block.readsRegisters = 0; // the selection has looked after them
    if (block.message || isRemoved(m_state, block))
        return {.number = row, .message = block.message};
    if (hasItemPlaceholder(m_state.Argumento)) // the items of a selector never come here
        return {.message = u"FALTA ELEGIR UN OPERANDO EN LUGAR DE ITEM: "
                           "ESTE DISPOSITIVO NO ESTA DENTRO DE UN SELECTOR"_s};

    const ResultPlaces results = m_state.Estadoresultado;
    runRoutine(m_context, m_state, m_template, block, routine->body);
    if (standsForItems) { // which one it was is not known, so none hands its result on
        m_state.Estadoresultado = results;
        block.left = {};
    }
    preparation += restartOfDelaysWithin(m_context, block, row);
    block.code.prepend(preparation);
    if (!block.message)
        if (const QString problem = checkStores(m_context, m_state, block); !problem.isEmpty())
            block.message = problem;
    if (!block.isGathered())
        block.code += checkBehindVariables(m_context, block.row);
    return block;
}

std::optional<RoutineIndex::Routine> RowExpander::findRoutine(Block &block) {
    const Programa61 &programa = m_context.programa;
    const QString firstType = programa.Main(Programa61::OperandType, block.row);
    Argumentos &arguments = m_state.Argumento;
    arguments[argument::blockClass] = left(programa.Main(Programa61::PropertyClass, block.row), 5);
    arguments[argument::keptRegister] = m_state.highIsUsers ? u"H"_s : QString();
    fillKeys(arguments, codeForStates(m_context, block.row), firstType);
    block.hasEnabler = arguments[argument::blockClass].startsWith(u'H', Qt::CaseInsensitive)
                       || firstType.endsWith(u'H');
    const auto routine = m_routines.find(arguments[argument::key]);
    if (routine)
        block.outputs = routine->outputs;
    return routine;
}
