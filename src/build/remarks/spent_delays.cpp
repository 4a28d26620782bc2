#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/state_exits.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/structure_check.h"
#include "tasks/sequences.h"

#include <QSet>

#include <algorithm>

namespace {

QString countOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    return block.operands.value(memoryOperand(survey.programa, block.row));
}

bool endsState(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    return stateEndedBy(survey.sistema, survey.programa, block.row, timerOutput).has_value();
}

/// The same delay stands elsewhere, too, and may see its input fall there.
bool hasTwin(const ProgramSurvey &survey, const ProgramSurvey::Block &delay) {
    const QString &input = delay.operands.first(), count = countOf(survey, delay);
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        return std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
            return block.row != delay.row && block.operands.contains(input)
                   && block.operands.contains(count);
        });
    });
}

/// Somebody who goes on working while the sequence is in this state.
bool isWrittenBeside(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const QString &name) {
    const int own = countingSequence(survey.sistema, state.sequence);
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        return (sheet.sequence < 0 || countingSequence(survey.sistema, sheet.sequence) != own)
               && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
                      return survey.writes(block, name);
                  });
    });
}

/// By any block, but for the one of this row.
bool isWritten(const ProgramSurvey &survey, const QString &name, int exceptRow = 0) {
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        return std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
            return block.row != exceptRow && survey.writes(block, name);
        });
    });
}

/// The delay switches its input off by itself, and the sequence leaves because of that before the
/// next turn.
bool leavesWithItsInput(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                        const ProgramSurvey::Block &delay, const ProgramSurvey::Block &switching) {
    const QString &enabler = switching.operands.first(), &input = delay.operands.first();
    if (switching.operation != u"RS"
        || (enabler != u"[[ BIT ]]" && enabler != delay.operands.value(timerOutput)))
        return false;
    Nesting nesting; // a conditional block may hold the change back
    return std::ranges::any_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        nesting.goOn(survey.programa, block.row);
        return block.row > switching.row && block.operands.first() == input
               && nesting.branches.isEmpty() && isNegated(survey.programa, block.row, 0)
               && sequenceNamedIn(survey.sistema, survey.programa, block.row) == state.sequence
               && !targetStateIn(survey.programa, block.row).isEmpty();
    });
}

/// Whenever the delay works, its input is true: a block above has switched it on with the state,
/// and no other one switches it off before the sequence has left.
bool isAlwaysOn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                const ProgramSurvey::Block &delay) {
    const QString always = u"[VERDADERO]"_s, &input = delay.operands.first();
    if (input == always || isNegated(survey.programa, delay.row, 0))
        return input == always;
    if (hasTwin(survey, delay) || isWrittenBeside(survey, state, input))
        return false;
    const QStringList flags = stateFlagsOf(survey.sistema, state.sequence);
    bool isOn = false;
    for (const auto &block : state.blocks) {
        if (!isOn && opensBlock(survey.programa, block.row))
            return false;
        if (!survey.writes(block, input))
            continue;
        const QString &enabler = block.operands.first();
        const bool isAbove = block.row < delay.row;
        if (isAbove && block.operation == u"ST" && (enabler == always || enabler == flags.value(0)))
            isOn = true;
        else if (isAbove
                 || (enabler != flags.value(1) && !leavesWithItsInput(survey, state, delay, block)))
            return false;
    }
    return isOn;
}

/// It begins anew when its input falls, which this one never does, or when its state ends by it.
bool isDelayWithoutEnd(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                       const ProgramSurvey::Block &block) {
    return isDelay(block.operation) && isAlwaysOn(survey, state, block)
           && !endsState(survey, block);
}

/// A timer that begins with its state, and whose output only it writes.
bool findsItsLastOutput(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                        const ProgramSurvey::Block &timer) {
    const QString &output = timer.operands.value(timerOutput);
    return hasClock(survey.programa, timer.row) && !output.isEmpty()
           && timer.operands.first() == stateFlagsOf(survey.sistema, state.sequence).value(0)
           && isStateLeftAbove(survey.sistema, survey.programa, timer.row, timerOutput)
           && !isWritten(survey, output, timer.row);
}

/// It runs only when the chip starts, and so does what counts there by itself.
bool runsOnce(int segment) {
    using namespace segment;
    return segment == initialization || segment == preconfiguration || segment == postconfiguration
           || segment == coldStart;
}

/// Another timer goes on with what this one has begun.
bool isShared(const ProgramSurvey &survey, const QString &count) {
    int users = 0;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            users += block.operands.contains(count);
    return users > 1;
}

/// A delay that works only while its input is true never sees it fall: its conditional block has
/// the same condition. One that closes its own block is to wait only once.
const ProgramSurvey::Block *findBlindDelay(const ProgramSurvey &survey,
                                           const ProgramSurvey::Sheet &sheet) {
    QList<QStringList> blocks; // that are open, each with what is true within it
    QStringList line;
    for (const auto &block : sheet.blocks) {
        const auto input = [&](int operand) {
            const QString &code = survey.programa.Main(Programa61::Instruction, block.row);
            return mid(code, block.operation.size() + operand + 1, 1) + block.operands[operand];
        };
        const auto hasItsInput = [&](const QStringList &all) { return all.contains(input(0)); };
        const auto hasItsOutput = [&](const QStringList &all) {
            return all.contains(u'C' + block.operands[timerOutput]);
        };
        if (isDelay(block.operation) && std::ranges::none_of(blocks, hasItsOutput)
            && !isWritten(survey, countOf(survey, block))
            && !(block.operands[0] == u"[VERDADERO]" && endsState(survey, block))
            && ((!blocks.isEmpty() && block.operands[0] == u"[VERDADERO]")
                || (std::ranges::any_of(blocks, hasItsInput) && !hasTwin(survey, block))))
            return &block;
        const bool switchesOn =
            (block.operation == u"ST" || block.operation == u"MB")
            && (block.operands[0] == u"[VERDADERO]" || std::ranges::any_of(blocks, hasItsInput));
        for (QStringList &known : blocks)
            known.removeIf([&](const QString &bit) { return survey.writes(block, bit.mid(1)); });
        if (switchesOn && !blocks.isEmpty())
            blocks.last() += u'B' + block.operands[1];

        line = block.operation == u"JP"   ? QStringList{input(0)}
               : block.operation == u"LA" ? line + QStringList{input(1)}
                                          : QStringList();
        const Structure structure = structureOf(survey.programa, block.row);
        if (structure == Structure::Condition || structure == Structure::Selector)
            blocks += line;
        else if (!blocks.isEmpty() && structure == Structure::Alternative)
            blocks.last().clear();
        else if (!blocks.isEmpty() && structure == Structure::End)
            blocks.removeLast();
    }
    return nullptr;
}

/// The sequence comes to this state again after it has left it, which it may have for its start.
bool isRepeated(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state) {
    const auto counting = [&](int sequence) {
        return sequence < 0 ? sequence : countingSequence(survey.sistema, sequence);
    };
    const int own = counting(state.sequence);
    QSet<QString> later;
    for (qsizetype before = -1; before != later.size();) {
        before = later.size();
        for (const auto &sheet : survey.sheets) {
            const bool isEarlier = counting(sheet.sequence) == own && sheet.state != state.state
                                   && !later.contains(sheet.state);
            for (const auto &block : sheet.blocks)
                if (const QString next = targetStateIn(survey.programa, block.row);
                    !next.isEmpty() && sheet.runners != 0 && !isEarlier
                    && counting(sequenceNamedIn(survey.sistema, survey.programa, block.row)) == own)
                    later += next;
        }
    }
    return later.contains(state.state)
           || std::ranges::any_of(later, [](const QString &next) { return next.startsWith(u'['); });
}

} // namespace

std::optional<BuildRemark> findSpentDelay(const ProgramSurvey &survey) {
    for (const auto &sheet : survey.sheets) {
        if (runsOnce(sheet.segment))
            for (const auto &block : sheet.blocks)
                if (hasClock(survey.programa, block.row)
                    && !isShared(survey, countOf(survey, block)))
                    return BuildRemark{
                        u"Este Temporizador no Llega a Contar: su Hoja Solo Trabaja una Vez, al "
                        "Encender. Póngalo en una Tarea"_s,
                        block.row};
        if (sheet.runners == 0)
            continue;
        if (sheet.sequence < 0) {
            if (const ProgramSurvey::Block *delay = findBlindDelay(survey, sheet))
                return BuildRemark{
                    u"Este RETARDO Solo Espera la Primera Vez: Mientras su Bloque de EJECUCION no "
                    "Trabaja, no Ve Apagarse su Entrada. Póngalo Antes de ese Bloque"_s,
                    delay->row};
            continue;
        }
        for (const auto &block : sheet.blocks)
            if (findsItsLastOutput(survey, sheet, block) && isRepeated(survey, sheet))
                return BuildRemark{
                    u"El CAMBIO que Espera a Este Temporizador Está Más Arriba: Cuando la "
                    u"Secuencia "
                    "Vuelve a Este Estado, Encuentra la Salida de la Vez Anterior, y No Espera. "
                    "Póngalo Debajo"_s,
                    block.row};
        for (const auto &block : sheet.blocks)
            if (isDelayWithoutEnd(survey, sheet, block)
                && !isWritten(survey, countOf(survey, block)) && isRepeated(survey, sheet))
                return BuildRemark{
                    u"Este RETARDO Solo Espera la Primera Vez: Cuando la Secuencia Vuelve a Este "
                    "Estado, su Cuenta ya Está Completa. Use el TEMPORIZADOR de Estados"_s,
                    block.row};
    }
    return {};
}
