#include "menus/grid_sampler.h"

#include "build/resources/clocks.h"
#include "grid/page_keys.h"
#include "menus/grid_sources.h"
#include "model/configuration/chip_timers.h"
#include "names/scan_groups.h"
#include "workbench/grid_editing.h"
#include "workbench/workbench.h"

namespace {

const QString noSampler = u"0 SIN MUESTREADOR"_s;

/// What follows the caption of a sampler in its cell. Nothing: the answer is of no use.
using SamplerArgument = std::optional<QString>;

QString samplerAnswer(Workbench &workbench, const QString &prompt, const QString &proposal = {}) {
    return workbench.prompts.input({.prompt = prompt, .proposal = proposal}).value_or(QString());
}

SamplerArgument noArgument(Workbench &) {
    return QString();
}

template<int number>
SamplerArgument comparedChannel(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    const QString channel =
        channelsOfTimer(sistema, number) > 1
            ? samplerAnswer(workbench, u"Digite el Canal del Temporizador   0, 1"_s)
            : u"0"_s;
    if (channel.size() != 1 || !u"0,1"_s.contains(channel))
        return {};
    sistema.set(timerCell(timer::frequency, number), freeRunningTimer);
    return channel;
}

template<int number>
SamplerArgument variableTimer(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set(timerCell(timer::frequency, number), freeRunningTimer);
    if (const Cell prescaler = timerCell(timer::prescaler, number);
        number == 1 && sistema[prescaler].isEmpty())
        sistema.set(prescaler, u"4"_s);
    return QString();
}

SamplerArgument watchedPin(Workbench &workbench) {
    const QString pin =
        trim(samplerAnswer(workbench, u"Digite el Puerto a Detectar, IRQ, A0, A1, ..."_s));
    return pin.isEmpty() ? SamplerArgument() : pin;
}

SamplerArgument delayCycles(Workbench &workbench) {
    constexpr double tooMany = 200'001;
    const double cycles =
        number(samplerAnswer(workbench, u"Digite la Cantidad de Ciclos de Bus del Retardo"_s));
    return cycles > 0 && cycles < tooMany ? decimal(cycles) : SamplerArgument();
}

SamplerArgument timeBaseRate(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    const QString rate = Calculatbm(
        sistema,
        samplerAnswer(workbench, u"Digite la Frecuencia del Módulo TBM ( 0 ... 4096 Hertz )"_s,
                      sistema[timerCell(timer::timeBase, 1)]));
    return rate.isEmpty() ? SamplerArgument() : decimal(number(rate));
}

} // namespace

QList<Prompts::Item> Tipomuestreador(Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    const auto item = [&](const QString &text, SamplerArgument (*ask)(Workbench &),
                          bool enabled = true) {
        const auto choose = [=, &workbench] {
            const SamplerArgument argument = ask(workbench);
            putValue(workbench, argument ? text + *argument : noSampler);
        };
        return Prompts::Item{.text = text, .action = choose, .enabled = enabled};
    };
    const auto pasted = [&](const QString &text, QStringView source) {
        return sourceItem(workbench, text, source, text);
    };
    const bool twoTimers = channelsOfTimer(sistema, 2) > 0;
    const bool timeBase = sistema[cell::clockOptions].startsWith(u"PLL_")
                          && hasTimeBaseModule(sistema) && !Listafrecuencias(sistema).isEmpty();
    return {item(noSampler, noArgument),
            item(u"1 SOBREFLUJO TIM"_s, noArgument),
            item(u"2 COMPARA TIM1=>"_s, comparedChannel<1>),
            item(u"3 COMPARA TIM2=>"_s, comparedChannel<2>, twoTimers),
            item(u"4 TIM1=VARIABLE=>TIMVARH_"_s, variableTimer<1>),
            item(u"5 TIM2=VARIABLE=>TIMVARH_"_s, variableTimer<2>, twoTimers),
            item(u"6 ASCENDENTE=>"_s, watchedPin),
            item(u"7 DESCENDENTE=>"_s, watchedPin),
            pasted(u"8 DISPOSITIVO=>"_s, pageKey::components),
            item(u"9 RETARDO BUS=>"_s, delayCycles),
            pasted(u"10 SUBRUTINA =>"_s, pageKey::groups),
            item(u"11 MODULO TBM =>"_s, timeBaseRate, timeBase)};
}
