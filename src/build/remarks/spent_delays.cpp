#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "build/remarks/output_givers.h"
#include "build/remarks/sequence_course.h"
#include "build/remarks/stale_outputs.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_exits.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "names/pins.h"
#include "tasks/sequences.h"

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
               && changesSequence(survey, block, state.sequence);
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
    const bool isPulse = block.operation == u"NR"; // which only its input lets begin anew
    return (isPulse || isDelay(block.operation)) && isAlwaysOn(survey, state, block)
           && (isPulse || !endsState(survey, block));
}

/// Another timer goes on with what this one has begun.
bool isShared(const ProgramSurvey &survey, const QString &count) {
    int users = 0;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            users += block.operands.contains(count);
    return users > 1;
}

/// A button, or another input, works the output by a block of that line.
bool isWorkedByHand(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                    const QString &output) {
    const Programa61 &programa = survey.programa;
    return std::ranges::any_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        const int start = lineStart(programa, block.row, state.segment);
        return block.operation != u"RS" && !hasClock(programa, block.row)
               && survey.writes(block, output)
               && std::ranges::any_of(state.blocks, [&](const ProgramSurvey::Block &before) {
                      return before.row >= start && before.row <= block.row
                             && std::ranges::any_of(before.operands, [&](const QString &operand) {
                                    return !survey.inputPin(operand).isEmpty();
                                });
                  });
    });
}

/// The sequence may leave the state while that input of a block is on.
bool leavesWithInput(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const ProgramSurvey::Block &delay) {
    const BitState off = stateOf(survey.programa, delay.row, 0).opposite();
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        const bool mayLeave = sheet.segment == state.segment || sheet.sequence < 0;
        return mayLeave
               && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
                      return leavesState(survey, block, state)
                             && stateOf(survey.programa, block.row, 0) != off;
                  });
    });
}

/// The output that a delay switches on at once when the sequence comes back from a state in which
/// somebody works it by hand: an input from outside may be on then as it was before. Empty: none.
QString resumedOutput(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                      const ProgramSurvey::Block &delay) {
    const PinOrder input = pinOf(survey, delay.operands.first());
    if (!isDelay(delay.operation) || input.pin.isEmpty() || !input.edge.isEmpty()
        || isNegated(survey.programa, delay.row, timerOutput)
        || isShared(survey, countOf(survey, delay)) || endsState(survey, delay))
        return {};
    const QString &output = delay.operands[timerOutput];
    const auto isManual = [&](const ProgramSurvey::Sheet &other) {
        return other.segment != state.segment && areOfOneSequence(survey, other, state)
               && isWorkedByHand(survey, other, output);
    };
    return Listasalidas(survey.sistema).contains(output)
                   && std::ranges::any_of(survey.sheets, isManual)
                   && leavesWithInput(survey, state, delay) && isRepeated(survey, state)
               ? output
               : QString();
}

} // namespace

QList<BuildRemark> findSpentDelay(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    StaleOutputs staleOutputs(survey);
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
            if (staleOutputs.endAtOnce(sheet, block))
                remarks += BuildRemark{
                    u"El CAMBIO que Espera a Este Temporizador Lee su Salida Más Arriba: Cuando "
                    "Este Estado Empieza, Puede Encontrarla Aún Activa, y No Espera. Ponga el "
                    "Temporizador Antes"_s,
                    block.row};
        for (const auto &block : sheet.blocks)
            if (isDelayWithoutEnd(survey, sheet, block)
                && !isWritten(survey, countOf(survey, block)) && isRepeated(survey, sheet))
                remarks += BuildRemark{
                    block.operation == u"NR"
                        ? u"Este Dispositivo Da su Pulso Solo la Primera Vez: su Entrada No Vuelve "
                          "a 0. Use la Bandera de Inicio del Estado como Entrada"_s
                        : u"Este RETARDO Solo Espera la Primera Vez: Cuando la Secuencia Vuelve a "
                          "Este Estado, su Cuenta ya Está Completa. Use el TEMPORIZADOR de "
                          "Estados, con la Bandera de Inicio como Entrada"_s,
                    block.row};
            else if (const QString output = resumedOutput(survey, sheet, block); !output.isEmpty())
                remarks += BuildRemark{
                    u"Este RETARDO Conserva su Cuenta Mientras la Secuencia Está en Otro Estado: "
                    "Cuando Vuelve a Este, Puede Activar %1 Enseguida. Ponga %2 en 0 en los Demás "
                    "Estados"_s.arg(output, countOf(survey, block)),
                    block.row};
    }
    return remarks;
}
