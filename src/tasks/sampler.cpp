#include "tasks/sampler.h"

#include "model/configuration/chip_timers.h"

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

void releasePacingTimers(Sistema61 &sistema) {
    for (const int timer : {1, 2})
        if (pacesFastGroup(sistema, timer))
            sistema.set(timerCell(timer::frequency, timer), {});
}

void paceByVariable(Sistema61 &sistema, int timer) {
    sistema.set(timerCell(timer::frequency, timer), freeRunningTimer);
    if (sistema[timerCell(timer::prescaler, timer)].isEmpty())
        sistema.set(timerCell(timer::prescaler, timer), u"4"_s);
}

/// Answers what follows the sampler's name in its cell.
QString setUpSampler(Sistema61 &sistema, const SamplerChoice &choice) {
    const QString argument = choice.argument.isEmpty() ? QString() : u"=>"_s + choice.argument;
    switch (choice.sampler) {
    case Sampler::None:
        return {};
    case Sampler::Overflow:
        releasePacingTimers(sistema);
        sistema.set(timerCell(timer::frequency, choice.argument == u"2" ? 2 : 1), pacingTimer);
        return {};
    case Sampler::CompareTimer1:
    case Sampler::CompareTimer2:
        sistema.set(timerCell(timer::frequency, choice.sampler == Sampler::CompareTimer1 ? 1 : 2),
                    freeRunningTimer);
        return u"=>1"_s + argument;
    case Sampler::VariableTimer1:
    case Sampler::VariableTimer2:
        releasePacingTimers(sistema);
        paceByVariable(sistema, choice.sampler == Sampler::VariableTimer1 ? 1 : 2);
        return {};
    case Sampler::TimeBase:
        sistema.set(timerCell(timer::timeBase, 1), choice.argument);
        sistema.set(cell::timeBaseDivider, decimal(choice.timeBaseDivider));
        [[fallthrough]];
    default:
        releasePacingTimers(sistema);
        return argument;
    }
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
    if (presentSampler(sistema) != Sampler::Overflow)
        return name;
    return name + (pacesFastGroup(sistema, 1) ? u'1' : u'2');
}

void setSampler(Sistema61 &sistema, const SamplerChoice &choice) {
    const QString arguments = setUpSampler(sistema, choice);
    sistema.set(cell::sampler,
                decimal(int(choice.sampler)) + u' ' + samplerName(choice.sampler) + arguments);
}
