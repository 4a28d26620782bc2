#include "dialogs/timing/timerdialogo.h"

#include "build/resources/clocks.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/whole_figures.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/defaults.h"
#include "model/configuration/scan_frequencies.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "workbench/build_remarks.h"
#include "workbench/workbench.h"

namespace {

const QStringList timerModes =
    u"Desactivado,Muestreador,Conteo Libre,Conteo Limitado"_s.split(u',');
const QStringList channelModes =
    u"Desactivado,PWM Directo,PWM Inverso,Compara Interno,Compara Conmuta,Compara Desactiva,"
    "Compara Activa,Captura Ascendente,Captura Descendente,Captura Flanco"_s.split(u',');

/// To the firmware, 1 hertz means that the timer runs free; and one of them has to pace the tasks.
void tellOtherModes(Prompts &prompts, const Sistema61 &sistema, const QList<TimerSettings> &asked) {
    using Mode = TimerSettings::Mode;
    const QList<TimerSettings> now = readTimers(sistema);
    for (qsizetype i = 0; i < now.size(); ++i) {
        const int timer = now[i].number;
        if (asked[i].mode == Mode::Limited && now[i].mode == Mode::Free)
            prompts.message({.text = u"Con 1 Hertz, el Temporizador %1 Queda en Conteo Libre. Para "
                                     "un Período de un Segundo Digite 1.00001"_s.arg(timer)});
        else if (asked[i].mode != now[i].mode && now[i].mode == Mode::Sampler
                 && pacesByOverflow(sistema, timer))
            prompts.message({.text = u"El Temporizador %1 Da el Paso del Grupo Rápido: Queda como "
                                     "Muestreador"_s.arg(timer)});
    }
}

} // namespace

bool Timerdialogo::load() {
    if (number(sistema()[cell::busFrequency]) == 0 && !Calculafrecuencias(sistema(), prompts()))
        return false;
    m_timers = readTimers(sistema());
    return true;
}

bool Timerdialogo::store() {
    using Mode = TimerSettings::Mode;
    const QList<TimerSettings> before = readTimers(sistema());
    for (qsizetype i = 0; i < m_timers.size(); ++i) {
        const TimerSettings &timer = m_timers[i];
        const bool isUsed = timer.mode == Mode::Limited || timer.mode == Mode::Sampler;
        if (isUsed && timer.frequency != before[i].frequency
            && !isFrequency(QString(timer.frequency).remove(u' '))) {
            tell(badFrequency);
            return false;
        }
    }
    for (const TimerSettings &timer : m_timers)
        writeTimer(sistema(), timer);
    completeDividers();
    tellOtherModes(prompts(), sistema(), m_timers);
    tellNewCounts(workbench());
    const Sistema61 wanted = sistema();
    layOutSlots(sistema());
    tellSlowedGroups(workbench(), wanted);
    return true;
}

/// A build would fill them in, and the periods told here would not be those of the firmware. The
/// timer that paces the tasks runs on when the user switches it off.
void Timerdialogo::completeDividers() {
    Sistema61 complete = sistema();
    for (const TimerSettings &timer : readTimers(sistema())) {
        if (timer.mode == TimerSettings::Mode::Off)
            continue;
        const Cell divider = timerCell(timer::prescaler, timer.number);
        Pordefecto(complete, workbench().libraries, divider.row);
        sistema().set(divider, complete[divider]);
    }
}

void Timerdialogo::describe(Dialogo61 &) {
    for (TimerSettings &timer : m_timers) {
        describeTimer(timer);
        for (int channel = 0; channel < timer.channels.size(); ++channel)
            describeChannel(timer, channel);
    }
}

/// The whole hertz that a free timer shows are fewer than it makes, so it could not keep them. One
/// hertz stands for a free one.
void Timerdialogo::proposeLimit(TimerSettings &timer) {
    using Mode = TimerSettings::Mode;
    const TimerSettings stored = readTimers(sistema())[timer.number - 1];
    if (timer.mode == Mode::Limited && stored.mode == Mode::Free
        && timer.frequency == stored.frequency)
        timer.frequency = decimal(std::max(2, wholeNumber(stored.frequency) + 1));
}

/// All pages of a timer begin with its pace.
DialogPage &Timerdialogo::pageOf(TimerSettings &timer, const QString &tab) {
    const int at = timer.number - 1;
    DialogPage &page = driver().page(tab, u"Temporizadores del Microcontrolador"_s);
    page.combo(at, u"Modo de Operación del Temporizador %1"_s.arg(timer.number), timerModes,
               timer.mode)
        .then([this, &timer] { proposeLimit(timer); });
    page.combo(2 + at, u"Frecuencia Base del Temporizador %1"_s.arg(timer.number),
               baseFrequencies(sistema()), timer.base);
    page.text(at,
              timer.mode == TimerSettings::Mode::Sampler ? u"Frecuencia del Grupo Rápido   ( Hz )"_s
                                                         : u"Frecuencia de Operación   ( Hz )"_s,
              timer.frequency);
    page.apply();
    page.frame();
    return page;
}

void Timerdialogo::describeTimer(TimerSettings &timer) {
    const int at = timer.number - 1;
    DialogPage &page = pageOf(timer, u"Timer %1"_s.arg(timer.number));
    page.shown(28 + at, u"Cantidad de Conteos del Temporizador"_s, timer.counts);
    page.text(2 + at, u"Nombre del Contador del Temporizador"_s, timer.counterName);
    page.text(4 + at, u"Nombre del Registro de Módulo"_s, timer.moduloName);

    page.frame();
    page.text(6 + at, u"Nombre de la Bandera de Sobreflujo"_s, timer.overflowFlag);
    page.text(8 + at, u"Nombre de la Bandera de Pausa"_s, timer.pauseFlag);
    page.text(10 + at, u"Nombre de la Bandera de Reinicio"_s, timer.resetFlag);
}

void Timerdialogo::describeChannel(TimerSettings &timer, int number) {
    TimerChannelSettings &channel = timer.channels[number];
    const int at = 2 * (timer.number - 1) + number;
    DialogPage &page = pageOf(timer, u"T%1 Canal %2"_s.arg(timer.number).arg(number));
    page.combo(4 + at, u"Modo de Operación del Canal %1   =  PT"_s.arg(number) + channel.pin,
               channelModes, channel.mode);
    page.text(12 + at, u"Nombre del Registro del Canal %1"_s.arg(number), channel.registerName);
    Control &buffered =
        page.check(timer.number - 1, u"Comparción / PWM Buferizados"_s, timer.buffered);
    if (!timer.counts.isEmpty())
        buffered.note(at,
                      u"Cuentas por Período   =   %1   ( %2 Hz )"_s.arg(
                          timer.counts, periodsPerSecond(sistema(), timer.number, timer.counts)));

    page.frame();
    page.text(16 + at, u"Nombre de la Bandera del Canal %1"_s.arg(number), channel.eventFlag);
    page.text(20 + at, u"Nombre de la Bandera de Máximo"_s, channel.maximumFlag);
    page.text(24 + at, u"Nombre de la Bandera de Conmutación"_s, channel.toggleFlag);
}
