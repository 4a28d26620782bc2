#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/resumed_input.h"
#include "build/remarks/timer_rest.h"
#include "build/resources/state_exits.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "names/pins.h"

#include <algorithm>
#include <optional>

namespace {

enum class Effects { SwitchedOn, Any };

/// The output of a timer and what follows from it: whatever changes by it, or what goes on with it.
QSet<QString> effectsOf(const Tasks &tasks, const TaskBlock &timer, Effects which) {
    const auto passes = [which](const BitState &state) {
        return !isWire(state.bit) && (which == Effects::Any || state.isOn);
    };
    QSet<QString> effects;
    if (const BitState &output = timer.states[timerOutput]; passes(output))
        effects += output.bit;
    const auto isEffect = [&effects](const QString &operand) { return effects.contains(operand); };
    for (qsizetype before = -1; before != effects.size();) {
        before = effects.size();
        bool isOnLine = false; // a block before has its result from the timer
        for (const TaskBlock &other : tasks.blocks) {
            const auto reads = [&](const BitState &state) {
                return passes(state) && isEffect(state.bit) && !other.outputs.contains(state.bit);
            };
            bool follows =
                (isOnLine && levelOf(tasks.survey.programa, other.block.row) != level::first)
                || std::ranges::any_of(other.states, reads);
            if (which == Effects::SwitchedOn)
                follows = follows && QStringView(u"ST MB AN OR").contains(other.block.operation);
            else
                follows = follows || std::ranges::any_of(other.conditions, isEffect);
            isOnLine = follows || &other == &timer;
            for (const BitState &state : other.states)
                if (follows && passes(state) && other.outputs.contains(state.bit))
                    effects += state.bit;
        }
    }
    return effects;
}

/// What the timer works by only changes by its input, as pumps take turns with each call.
bool changesWithInput(const TimerRest &rest, const ResumedInput &input) {
    const auto isInput = [&](const QString &name) {
        return input.bits.contains(name) || input.bits.contains(rest.tasks.edges.value(name).input);
    };
    const auto waitsForInput = [&](const TaskBlock *changer) {
        return std::ranges::any_of(changer->conditions, isInput);
    };
    return std::ranges::any_of(rest.timer.conditions, [&](const QString &mode) {
        const QList<const TaskBlock *> changers = rest.tasks.writers.value(mode);
        return !changers.isEmpty() && std::ranges::all_of(changers, waitsForInput);
    });
}

/// A low level starts a pump, and a very low one another, some time later: that one is off before
/// the block rests.
bool isInnerLevel(const TimerRest &rest, const ResumedInput &input) {
    const QStringList pins = Listasalidas(rest.tasks.survey.sistema);
    const auto isPin = [&pins](const QString &output) { return pins.contains(output); };
    const auto startsWithBlock = [&](const TaskBlock &other) {
        const BitState &enabler = other.states.first();
        return other.block.operation != u"RS" && rest.timer.known.contains(enabler)
               && (rest.includes(other) || rest.modes.contains(enabler.bit))
               && std::ranges::any_of(other.outputs, isPin);
    };
    return !input.isCaused && std::ranges::any_of(rest.tasks.blocks, startsWithBlock);
}

/// While the timer rests, the other block gives one of its effects a value.
bool takesOver(const TimerRest &rest, const std::optional<ResumedInput> &input,
               const QSet<QString> &effects, const TaskBlock &other) {
    const auto isEffect = [&](const QString &output) { return effects.contains(output); };
    if (std::ranges::none_of(other.outputs, isEffect))
        return false;
    const auto &[order, isOn] = other.states.first();
    const QString &operation = other.block.operation;
    // Who only switches it off may have paused it, and a pulse goes on then; but a delay is there
    // to be waited for.
    const bool isPause = operation == u"RS" && (!input || isInnerLevel(rest, *input));
    const bool isAlwaysOn =
        operation == u"ST" && !mayBeDisabled(rest.tasks.survey.programa, other.block.row);
    const bool hasSameOrder = input && isOn && input->bits.contains(order); // so it is on already
    return !isPause && !isAlwaysOn && !hasSameOrder
           && (areOpposite(rest.timer, other)
               || (!rest.includes(other) && rest.goesOnWithout(other)));
}

/// What the timer does as soon as its block works again, "Activar BOMBA". Empty: nothing, or
/// somebody means it to.
QString surprise(const TimerRest &rest, const std::optional<ResumedInput> &input) {
    if (input && (input->level == ResumedInput::Off || changesWithInput(rest, *input)))
        return {};
    const QSet<QString> all = effectsOf(rest.tasks, rest.timer, Effects::Any);
    if (std::ranges::any_of(rest.timer.conditions,
                            [&all](const QString &name) { return all.contains(name); }))
        return input && input->isCaused ? u"Terminar"_s : QString(); // its own block
    const QSet<QString> effects = effectsOf(rest.tasks, rest.timer, Effects::SwitchedOn);
    const auto isTakenOver = [&](const TaskBlock &other) {
        return takesOver(rest, input, effects, other);
    };
    for (const QString &output : Listasalidas(rest.tasks.survey.sistema))
        if (effects.contains(output))
            return std::ranges::any_of(rest.tasks.blocks, isTakenOver) ? u"Activar "_s + output
                                                                       : QString();
    return {};
}

/// A timer keeps its count while it rests with its conditional block. When that works again, a
/// delay that finds its input off begins anew. One whose input is always on then has waited its
/// only time. Any other may be over at once: that surprises if it ends its block again, or if
/// somebody else had the output meanwhile.
QString remarkOn(const TimerRest &rest) {
    if (rest.changesCount(rest.timer))
        return {};
    const QString count = countOf(rest.tasks.survey, rest.timer.block);
    std::optional<ResumedInput> input; // of a delay
    if (isDelay(rest.timer.block.operation))
        input = inputAfter(rest);
    const QString advice = u". Ponga %1 en 0 Siempre que no Trabaje"_s.arg(count);
    if (input && input->level == ResumedInput::On)
        return u"Este RETARDO Solo Espera la Primera Vez: Mientras su Bloque de EJECUCION no "
               "Trabaja, no Ve Apagarse su Entrada"_s
               + advice;
    const QString act = surprise(rest, input);
    return act.isEmpty() ? QString()
                         : u"Mientras no Trabaja, Este Temporizador Conserva su Cuenta: Cuando su "
                           "Bloque de EJECUCION Vuelve a Trabajar, Puede %1 Enseguida"_s.arg(act)
                               + advice;
}

} // namespace

QList<BuildRemark> findResumedTimer(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Tasks tasks(survey);
    const auto isBrief = [&](const QString &name) { return tasks.edges.contains(name); };
    const auto beginsWithState = [&survey](int row) {
        const auto end = stateEndedBy(survey.sistema, survey.programa, row, timerOutput);
        return end && end->atStart;
    };
    for (const TaskBlock &timer : tasks.blocks) {
        const QString &operation = timer.block.operation;
        if (timer.branches.isEmpty()
            || std::ranges::any_of(timer.conditions, isBrief) // it never gets to an end
            || (!isDelay(operation) && operation != u"FD" && operation != u"NR")
            || beginsWithState(timer.block.row))
            continue;
        if (const QString remark = remarkOn({tasks, timer}); !remark.isEmpty())
            remarks += BuildRemark{remark, timer.block.row};
    }
    return remarks;
}
