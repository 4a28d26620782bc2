#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "build/remarks/output_givers.h"
#include "build/remarks/task_blocks.h"
#include "build/remarks/timer_exits.h"
#include "build/resources/state_exits.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <QSet>

#include <algorithm>

namespace {

bool endsState(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    return stateEndedBy(survey.sistema, survey.programa, block.row, timerOutput).has_value();
}

/// The same delay stands elsewhere, too, and may see its input fall there.
bool hasTwin(const ProgramSurvey &survey, const ProgramSurvey::Block &delay) {
    const QString &input = delay.operands.first(), count = countOf(survey, delay);
    return survey.hasBlock([&](const ProgramSurvey::Block &block) {
        return block.row != delay.row && block.operands.contains(input)
               && block.operands.contains(count);
    });
}

/// They take turns: only one of them works at a time.
bool areOfOneSequence(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                      const ProgramSurvey::Sheet &state) {
    return sheet.sequence >= 0
           && countingSequence(survey.sistema, sheet.sequence)
                  == countingSequence(survey.sistema, state.sequence);
}

/// Alone, or with all flags of its byte.
bool writesFlag(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                const QString &name) {
    const QString byte = survey.real(name).section(u',', 1);
    return survey.writes(block, name)
           || (!byte.isEmpty() && std::ranges::any_of(block.operands, [&](const QString &operand) {
                  return !isWire(operand) && survey.real(operand) == byte
                         && survey.writes(block, operand);
              }));
}

/// When the chip has started.
bool isWrittenIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                 const QString &name) {
    return !runsOnce(sheet.segment)
           && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
                  return writesFlag(survey, block, name)
                         && !rowsAtStart(survey, sheet).contains(block.row);
              });
}

/// Somebody who goes on working while the sequence is in this state.
bool isWrittenBeside(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const QString &name) {
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        return !areOfOneSequence(survey, sheet, state) && isWrittenIn(survey, sheet, name);
    });
}

bool isWritten(const ProgramSurvey &survey, const QString &name) {
    return survey.hasBlock(
        [&](const ProgramSurvey::Block &block) { return survey.writes(block, name); });
}

/// The delay switches its input off by itself, and the sequence leaves because of that before the
/// next turn.
bool leavesWithItsInput(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                        const ProgramSurvey::Block &delay, const ProgramSurvey::Block &switching) {
    const QString &enabler = switching.operands.first(), &input = delay.operands.first();
    if (switching.operation != u"RS"
        || (!isWire(enabler) && enabler != delay.operands.value(timerOutput)))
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

/// Whoever writes it there is a timer that begins with the state.
bool isOfStateTimers(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const QString &output) {
    return std::ranges::all_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        return !writesFlag(survey, block, output) || beginsWithState(survey, state, block);
    });
}

/// The state ends in its first turn, by the output that its timer has left on.
bool findsLastOutput(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const ProgramSurvey::Block &timer) {
    const QString &output = timer.operands.value(timerOutput);
    return beginsWithState(survey, state, timer) && !isWire(output)
           && !isWrittenBeside(survey, state, output) && isOfStateTimers(survey, state, output)
           && !statesBehindTimer(survey, state, output, TimerTurn::First).isEmpty();
}

/// Another timer goes on with what this one has begun.
bool isShared(const ProgramSurvey &survey, const QString &count) {
    int users = 0;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            users += block.operands.contains(count);
    return users > 1;
}

/// Those that a sheet changes this state's sequence to.
QSet<QString> statesBehind(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                           const ProgramSurvey::Sheet &state) {
    const int own = countingSequence(survey.sistema, state.sequence);
    QSet<QString> states;
    for (const auto &block : sheet.blocks) {
        const int sequence = sequenceNamedIn(survey.sistema, survey.programa, block.row);
        const QString next = targetStateIn(survey.programa, block.row);
        if (!next.isEmpty() && countingSequence(survey.sistema, sequence) == own)
            states += next;
    }
    return states;
}

/// The states of a sequence that write an output, with those that they go on to by the end of a
/// timer that has it.
using OutputStates = QHash<QString, QSet<QString>>;
OutputStates statesWriting(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                           const QString &output) {
    OutputStates states;
    for (const auto &sheet : survey.sheets)
        if (areOfOneSequence(survey, sheet, state) && isWrittenIn(survey, sheet, output))
            states[sheet.state] = isOfStateTimers(survey, sheet, output)
                                      ? statesBehindTimer(survey, sheet, output, TimerTurn::Last)
                                      : QSet<QString>();
    return states;
}

/// The sequence comes to this state again after it has left it, which it may have for its start. Or
/// it comes there with an output on, by which a state has ended: another one that writes it, too,
/// gives it a new value on the way.
bool isRepeated(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                const OutputStates *writers = nullptr) {
    const auto isOther = [&](const ProgramSurvey::Sheet &sheet) {
        return areOfOneSequence(survey, sheet, state) && sheet.state != state.state;
    };
    QSet<QString> renewing, later;
    if (writers)
        for (const auto &[writer, next] : writers->asKeyValueRange()) {
            later += next;
            if (writer != state.state)
                renewing += writer;
        }
    for (qsizetype before = -1; before != later.size();) {
        before = later.size();
        const bool isKept = !writers || !(later - renewing).isEmpty();
        for (const auto &sheet : survey.sheets)
            if (sheet.runners != 0 && !renewing.contains(sheet.state)
                && (isOther(sheet) ? later.contains(sheet.state)
                                   : isKept || sheet.state == state.state))
                later += statesBehind(survey, sheet, state);
    }
    return later.contains(state.state)
           || std::ranges::any_of(later, [](const QString &next) { return next.startsWith(u'['); });
}

} // namespace

QList<BuildRemark> findSpentDelay(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    QHash<std::pair<int, QString>, OutputStates> known; // by sequence and output
    const auto comesWithOutput = [&](const ProgramSurvey::Sheet &state, const QString &output) {
        const std::pair place(countingSequence(survey.sistema, state.sequence), output);
        if (!known.contains(place))
            known[place] = statesWriting(survey, state, output);
        return isRepeated(survey, state, &known[place]);
    };
    for (const auto &sheet : survey.sheets) {
        if (runsOnce(sheet.segment))
            for (const auto &block : sheet.blocks)
                if (hasClock(survey.programa, block.row)
                    && !isShared(survey, countOf(survey, block)))
                    remarks += BuildRemark{
                        u"Este Temporizador no Llega a Contar: su Hoja Solo Trabaja una Vez, al "
                        "Encender. Póngalo en una Tarea"_s,
                        block.row};
        if (sheet.runners == 0 || sheet.sequence < 0)
            continue;
        for (const auto &block : sheet.blocks)
            if (findsLastOutput(survey, sheet, block)
                && comesWithOutput(sheet, block.operands[timerOutput]))
                remarks += BuildRemark{
                    u"El CAMBIO que Espera a Este Temporizador Lee su Salida Más Arriba: Cuando "
                    "Este Estado Empieza, Puede Encontrarla Aún Activa, y No Espera. Ponga el "
                    "Temporizador Antes"_s,
                    block.row};
        for (const auto &block : sheet.blocks)
            if (isDelayWithoutEnd(survey, sheet, block)
                && !isWritten(survey, countOf(survey, block)) && isRepeated(survey, sheet))
                remarks += BuildRemark{
                    u"Este RETARDO Solo Espera la Primera Vez: Cuando la Secuencia Vuelve a Este "
                    "Estado, su Cuenta ya Está Completa. Use el TEMPORIZADOR de Estados, con la "
                    "Bandera de Inicio como Entrada"_s,
                    block.row};
    }
    return remarks;
}
