#include "dialogs/timing/tiemporealdialogo.h"

#include "dialogs/operands/scan_group_row.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

namespace {

const QString clockFrequencyCaption = u"-> Frecuencia"_s;

/// A caption that is too long for the column of the others has half of the line.
Control &comboWithLongCaption(DialogPage &page, int labelIndex, int index, const QString &caption,
                              const QStringList &items, const Bound<int> &position) {
    page.label(labelIndex, caption);
    return page.combo(index, caption, items, position).unlabelled().beside();
}

} // namespace

bool Tiemporealdialogo::load() {
    m_timeBase = readTimeBase(sistema());
    m_rates = ratesOf(sistema(), m_timeBase);
    m_sources = m_timeBase.pulseSources();
    m_runs = m_timeBase.group != noGroup;
    return true;
}

bool Tiemporealdialogo::store() {
    writeTimeBase(sistema(), m_timeBase);
    return true;
}

void Tiemporealdialogo::describe(Dialogo61 &dialogo) {
    const QString caption = u"Recursos de Tiempo Real"_s;
    describeClocks(dialogo.page(u"Relojes"_s, caption));
    describePulses(dialogo.page(u"Pulsos"_s, caption));
}

void Tiemporealdialogo::describeClocks(DialogPage &page) {
    constexpr QStringView ordinals[clockCount] = {u"1er", u"2do", u"3er", u"4to",
                                                  u"5to", u"6to", u"7mo"};
    for (int at = 0; at < clockCount; ++at) {
        page.text(at, u"Nombre del %1 Reloj"_s.arg(ordinals[at]), m_timeBase.clocks[at]);
        if (at == 0)
            scanGroupRow(page, workbench(), clockFrequencyCaption, m_timeBase.group).beside();
        else
            describeDivisor(page, at).beside();
    }
    // The chip's own time base is set on the page of the timers, or as a sampler.
    comboWithLongCaption(
        page, 7, 7,
        u"Frecuencia del Reloj de Tiempo por Hardware    ...    TBM_FLAG  /  TBM_ACKN"_s, {},
        {-1, {}})
        .enabled(false);

    describeSource(page);

    page.frame();
    page.text(26, u"Registro de los Relojes"_s, m_timeBase.clockRegister);
    page.text(27, u"Prefijo de Contadores"_s, m_timeBase.counterPrefix).beside();
    page.apply();
}

Control &Tiemporealdialogo::describeDivisor(DialogPage &page, int at) {
    const DivisorList &list = m_rates.choices[at];
    int &divisor = m_timeBase.divisors[at];
    const Bound<int> position(int(list.divisors.indexOf(divisor)), [&, this](int chosen) {
        divisor = list.divisors.value(chosen);
        m_rates = ratesOf(sistema(), m_timeBase); // the next clocks follow this one
    });
    Control &box = page.combo(at, clockFrequencyCaption, list.captions, position);
    if (!m_runs)
        box.text = u"No Utilizado"_s;
    return box;
}

void Tiemporealdialogo::describePulses(DialogPage &page) {
    for (int at = 0; at < pulseCount; ++at) {
        page.text(10 + at, u"Nombre del Pulso %1"_s.arg(at + 1) + m_rates.pulsePeriods[at],
                  m_timeBase.pulses[at]);
        page.text(18 + at, u"Nombre del Tick %1"_s.arg(at + 1), m_timeBase.ticks[at]).beside();
    }

    describeSource(page);

    page.frame();
    page.text(9, u"Registro de los Pulsos"_s, m_timeBase.pulseRegister);
    page.text(7, u"Registro de los Impulsos"_s, m_timeBase.tickRegister).beside();
    page.apply();
}

void Tiemporealdialogo::describeSource(DialogPage &page) {
    page.frame();
    Control &box = comboWithLongCaption(
        page, 8, 0, u"Reloj de Sincronismo de los Pulsos  ( Conmutación del Primer Pulso )"_s,
        m_sources, m_timeBase.clockOfPulses);
    if (box.number < 0)
        box.text = decimal(m_timeBase.clockOfPulses);
}
