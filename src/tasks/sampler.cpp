#include "tasks/sampler.h"

#include "tasks/fast_tasks.h"
#include "tasks/timer_users.h"

namespace {

constexpr QStringView samplerNames[] = {u"SIN MUESTREADOR",
                                        u"SOBREFLUJO TIM",
                                        u"COMPARA TIM1",
                                        u"COMPARA TIM2",
                                        u"TIM1=VARIABLE=>TIMVARH_",
                                        u"TIM2=VARIABLE=>TIMVARH_",
                                        u"ASCENDENTE",
                                        u"DESCENDENTE",
                                        u"DISPOSITIVO",
                                        u"RETARDO BUS",
                                        u"SUBRUTINA ",
                                        u"MODULO TBM "};

/// As the timer's own cell tells it: hertz, or that it runs free. Without a number it stands still.
QString paceOf(const Sistema61 &sistema, int timer) {
    if (timerOfSampler(sistema) != timer)
        return sistema[timerCell(timer::frequency, timer)];
    return pacesByOverflow(sistema, timer) ? sistema[cell::scanFrequency] : freeRunningTimer;
}

/// Whoever else uses the timer that paced finds it running as before, or as he has set it up.
void keepPaceForUsers(Sistema61 &sistema) {
    const int timer = timerOfSampler(sistema);
    if (timer == 0 || !TimerUsers::of(sistema, timer).any())
        return;
    if (const Cell own = timerCell(timer::frequency, timer); number(sistema[own]) == 0)
        sistema.set(own, paceOf(sistema, timer));
}

void releasePacingTimers(Sistema61 &sistema) {
    for (const int timer : {1, 2})
        if (hasPacingMark(sistema, timer))
            sistema.set(timerCell(timer::frequency, timer), {});
}

/// These samplers drop the parts of a count. With the finest divider the clocks are nearest to the
/// truth, and each build finds the counts of fast tasks.
void countFinely(Sistema61 &sistema, int timer) {
    constexpr int countsInRound = 0x10000;
    const auto count = Calculaprescaler(sistema, sistema[cell::scanFrequency], countsInRound);
    if (count && !TimerUsers::of(sistema, timer).others)
        sistema.set(timerCell(timer::prescaler, timer), decimal(count->prescaler));
}

void runFree(Sistema61 &sistema, int timer) {
    sistema.set(timerCell(timer::frequency, timer), freeRunningTimer);
}

void paceByVariable(Sistema61 &sistema, int timer) {
    runFree(sistema, timer);
    if (sistema[timerCell(timer::prescaler, timer)].isEmpty())
        sistema.set(timerCell(timer::prescaler, timer), u"4"_s);
}

void setUpTimers(Sistema61 &sistema, const SamplerChoice &choice) {
    using enum Sampler;
    keepPaceForUsers(sistema);
    if (choice.sampler == CompareTimer1 || choice.sampler == CompareTimer2
        || choice.sampler == Overflow)
        countFinely(sistema, choice.sampler == CompareTimer2 || choice.argument == u"2" ? 2 : 1);
    switch (choice.sampler) {
    case Sampler::None:
        return;
    case Sampler::CompareTimer1:
        return runFree(sistema, 1);
    case Sampler::CompareTimer2:
        return runFree(sistema, 2);
    default:
        releasePacingTimers(sistema);
    }
    if (choice.sampler == Sampler::Overflow)
        sistema.set(timerCell(timer::frequency, choice.argument == u"2" ? 2 : 1), pacingTimer);
    else if (choice.sampler == Sampler::VariableTimer1)
        paceByVariable(sistema, 1);
    else if (choice.sampler == Sampler::VariableTimer2)
        paceByVariable(sistema, 2);
}

/// What follows the sampler's name in its cell.
QString argumentsOf(const SamplerChoice &choice) {
    const QString argument = choice.argument.isEmpty() ? QString() : u"=>"_s + choice.argument;
    switch (choice.sampler) {
    case Sampler::None:
    case Sampler::Overflow:
    case Sampler::VariableTimer1:
    case Sampler::VariableTimer2:
        return {};
    case Sampler::CompareTimer1:
    case Sampler::CompareTimer2:
        return u"=>1"_s + argument;
    default:
        return argument;
    }
}

/// The slot of `Tareaveloz` for the channel that a sampler compares with.
std::optional<int> slotOfSampler(const SamplerChoice &choice) {
    if (choice.sampler != Sampler::CompareTimer1 && choice.sampler != Sampler::CompareTimer2)
        return {};
    const int first = choice.sampler == Sampler::CompareTimer1 ? 1 : 5;
    return first + (choice.argument == u"1");
}

} // namespace

QList<Sampler> offeredSamplers(const Sistema61 &sistema) {
    QList<Sampler> samplers;
    for (std::size_t i = 0; i < std::size(samplerNames); ++i)
        samplers.append(Sampler(i));
    if (channelsOfTimer(sistema, 2) <= 0) {
        samplers.removeOne(Sampler::CompareTimer2);
        samplers.removeOne(Sampler::VariableTimer2);
    }
    if (!hasTimeBaseModule(sistema))
        samplers.removeOne(Sampler::TimeBase);
    return samplers;
}

QString samplerName(Sampler sampler) {
    return samplerNames[int(sampler)].toString();
}

QString samplerCaption(const Sistema61 &sistema) {
    const QString name = mid(sistema[cell::sampler], 3);
    return presentSampler(sistema) == Sampler::Overflow ? name + decimal(timerOfSampler(sistema))
                                                        : name;
}

bool takeTimer(Sistema61 &sistema, const SamplerChoice &choice) {
    if (const auto slot = slotOfSampler(choice);
        slot && (fastTaskIn(sistema, *slot) || isTakenFromTasks(sistema, *slot)))
        return false;
    Sistema61 changed = sistema;
    setUpTimers(changed, choice);
    changed.set(cell::sampler, decimal(int(choice.sampler)));
    if (const int timer = timerOfSampler(changed); timer != 0) {
        const double before = number(paceOf(sistema, timer));
        const TimerUsers users = TimerUsers::of(sistema, timer);
        const bool isSetFree =
            pacesByOverflow(sistema, timer) && paceOf(changed, timer) == freeRunningTimer;
        if (before != 0 && before != number(paceOf(changed, timer))
            && (isSetFree ? users.needPeriod : users.any()))
            return false;
    }
    changed.set(cell::sampler, sistema[cell::sampler]);
    sistema = std::move(changed);
    return true;
}

bool setSampler(Sistema61 &sistema, const SamplerChoice &choice) {
    if (!takeTimer(sistema, choice))
        return false;
    if (choice.sampler == Sampler::TimeBase) {
        sistema.set(timerCell(timer::timeBase, 1), choice.argument);
        sistema.set(cell::timeBaseDivider, decimal(choice.timeBaseDivider));
    }
    sistema.set(cell::sampler, decimal(int(choice.sampler)) + u' ' + samplerName(choice.sampler)
                                   + argumentsOf(choice));
    return true;
}
