#include "menus/grid_sampler.h"

#include "build/resources/clocks.h"
#include "dialogs/operands/sampler_menu.h"
#include "grid/page_keys.h"
#include "menus/grid_sources.h"
#include "names/scan_groups.h"
#include "platform/numbers.h"
#include "tasks/sampler.h"
#include "workbench/grid_editing.h"
#include "workbench/workbench.h"

namespace {

const QString noSampler = u"0 SIN MUESTREADOR"_s;

/// The text of the cell for the sampler of this caption. Nothing: the user has cancelled, or given
/// an answer that is of no use, and the group keeps its pace.
using SamplerText = std::optional<QString>;

/// The sampler takes its timer, and leaves the one it had to its other users. Nothing, and a
/// message, when the timer has another use.
SamplerText withTimer(Workbench &workbench, const SamplerChoice &choice, const QString &text) {
    if (takeTimer(workbench.open.sistema, choice))
        return text;
    workbench.prompts.message({.text = samplersTimerInUse.toString()});
    return {};
}

SamplerText withoutSampler(Workbench &workbench, const QString &caption) {
    return withTimer(workbench, {Sampler::None}, caption);
}

SamplerText timerOverflow(Workbench &workbench, const QString &caption) {
    const int timer = hasPacingMark(workbench.open.sistema, 2) ? 2 : 1;
    return withTimer(workbench, {Sampler::Overflow, decimal(timer)}, caption);
}

template<int number>
SamplerText comparedChannel(Workbench &workbench, const QString &caption) {
    const std::optional<QString> channel =
        channelsOfTimer(workbench.open.sistema, number) > 1
            ? workbench.prompts.input({.prompt = u"Digite el Canal del Temporizador   0, 1"_s})
            : u"0"_s;
    if (channel != u"0" && channel != u"1")
        return {};
    constexpr Sampler sampler = number == 1 ? Sampler::CompareTimer1 : Sampler::CompareTimer2;
    return withTimer(workbench, {sampler, *channel}, caption + *channel);
}

template<int number>
SamplerText variableTimer(Workbench &workbench, const QString &caption) {
    return withTimer(workbench, {number == 1 ? Sampler::VariableTimer1 : Sampler::VariableTimer2},
                     caption);
}

SamplerText watchedPin(Workbench &workbench, const QString &caption) {
    const auto pin =
        workbench.prompts.input({.prompt = u"Digite el Puerto a Detectar, IRQ, A0, A1, ..."_s});
    if (!pin || trim(*pin).isEmpty())
        return {};
    return withTimer(workbench, {Sampler::RisingEdge}, caption + trim(*pin));
}

SamplerText delayCycles(Workbench &workbench, const QString &caption) {
    const std::optional<QString> cycles = askBusCycles(workbench.prompts);
    return cycles ? withTimer(workbench, {Sampler::BusDelay}, caption + *cycles) : SamplerText();
}

SamplerText timeBaseRate(Workbench &workbench, const QString &caption) {
    Sistema61 &sistema = workbench.open.sistema;
    const auto answer = workbench.prompts.input(
        {.prompt = u"Digite la Frecuencia del Módulo TBM ( 0 ... 4096 Hertz )"_s,
         .proposal = sistema[timerCell(timer::timeBase, 1)]});
    if (!answer)
        return {};
    const QString rate = Calculatbm(sistema, *answer);
    if (rate.isEmpty())
        return {};
    return withTimer(workbench, {Sampler::TimeBase}, caption + decimal(number(rate)));
}

} // namespace

QList<Prompts::Item> Tipomuestreador(Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    const auto item = [&](const QString &text, SamplerText (*ask)(Workbench &, const QString &),
                          bool enabled = true) {
        const auto choose = [=, &workbench] {
            if (const SamplerText chosen = ask(workbench, text))
                putValue(workbench, *chosen);
        };
        return Prompts::Item{.text = text, .action = choose, .enabled = enabled};
    };
    const auto pasted = [&](const QString &text, QStringView source) {
        return sourceItem(workbench, text, source, text);
    };
    const bool twoTimers = channelsOfTimer(sistema, 2) > 0;
    const bool timeBase = sistema[cell::clockOptions].startsWith(u"PLL_")
                          && hasTimeBaseModule(sistema) && !Listafrecuencias(sistema).isEmpty();
    return {item(noSampler, withoutSampler),
            item(u"1 SOBREFLUJO TIM"_s, timerOverflow),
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
