#include "peripherals/timer_settings.h"

#include "build/resources/clocks.h"
#include "build/resources/timers.h"
#include "model/configuration/chip_timers.h"
#include "model/program/name_uses.h"
#include "names/in_use.h"

#include <algorithm>

namespace {

const QStringList timerDividers = u",1,2,4,8,16,32,64"_s.split(u',');

// Cells of a timer's row that hold names; a register takes two.
constexpr int counterCell = 2, moduloCell = 4, overflowCell = 7, pauseCell = 8, resetCell = 9;

/// What makes the mode of a channel: texts, or the cells that hold them.
template<class Each>
struct ChannelModeParts {
    Each use, edge, action, togglesAtOverflow;
};
constexpr ChannelModeParts<int> channelModeCells[] = {
    {timer::use0, timer::captureEdge0, 19, timer::togglesAtOverflow0},
    {timer::use1, timer::captureEdge1, 30, timer::togglesAtOverflow1}};
/// In the order of `TimerChannelSettings::Mode`.
constexpr ChannelModeParts<QStringView> channelModeTexts[] = {
    {u"", u"", u"", u""},   {u"2", u"", u"2", u"1"}, {u"2", u"", u"3", u"1"},
    {u"2", u"", u"0", u""}, {u"2", u"", u"1", u""},  {u"2", u"", u"2", u""},
    {u"2", u"", u"3", u""}, {u"1", u"1", u"", u""},  {u"1", u"2", u"", u""},
    {u"1", u"3", u"", u""}};

QString pinOfTimerChannel(const Sistema61 &sistema, int timer, int channel) {
    return sistema.Parametros(2 * (timer - 1) + channel);
}

QString readRegisterName(const Sistema61 &sistema, Cell high) {
    const QString name = sistema[high];
    return name.endsWith(u'H') ? name.chopped(1) : name;
}

void writeRegisterName(Sistema61 &sistema, Cell high, const QString &name) {
    sistema.set(high, name + u'H');
    sistema.set({high.cell + 1, high.row}, name + u'L');
}

TimerChannelSettings::Mode readChannelMode(const Sistema61 &sistema, int timer, int channel) {
    using Mode = TimerChannelSettings::Mode;
    constexpr int captures = 1, compares = 2, largestCode = 3;
    const ChannelModeParts<int> &cells = channelModeCells[channel];
    const int use = wholeNumber(sistema[timerCell(cells.use, timer)]);
    const int code =
        wholeNumber(sistema[timerCell(use == captures ? cells.edge : cells.action, timer)]);
    if (use <= 0)
        return Mode::Off;
    if (use > compares || code < 0 || code > largestCode)
        return Mode::Unknown;
    if (use == captures)
        return code == 0 ? Mode::CaptureBoth : Mode(int(Mode::CaptureRising) + code - 1);
    if (sistema[timerCell(cells.togglesAtOverflow, timer)] == u"1")
        return code % 2 == 0 ? Mode::Pwm : Mode::InversePwm;
    return Mode(int(Mode::Compare) + code);
}

TimerChannelSettings readTimerChannel(const Sistema61 &sistema, int timer, int channel) {
    const TimerChannelCells &cells = timerChannelCells[channel];
    return {.pin = pinOfTimerChannel(sistema, timer, channel),
            .mode = readChannelMode(sistema, timer, channel),
            .registerName = readRegisterName(sistema, timerCell(cells.high, timer)),
            .eventFlag = sistema[timerCell(cells.event, timer)],
            .maximumFlag = sistema[timerCell(cells.maximum, timer)],
            .toggleFlag = sistema[timerCell(cells.toggle, timer)]};
}

void writeTimerChannel(Sistema61 &sistema, int timer, int channel,
                       const TimerChannelSettings &settings) {
    const auto set = [&](int place, QStringView text) {
        sistema.set(timerCell(place, timer), text.toString());
    };
    const TimerChannelCells &names = timerChannelCells[channel];
    writeRegisterName(sistema, timerCell(names.high, timer), settings.registerName);
    set(names.event, settings.eventFlag);
    set(names.maximum, settings.maximumFlag);
    set(names.toggle, settings.toggleFlag);
    if (settings.mode == TimerChannelSettings::Mode::Unknown)
        return;
    const auto &cells = channelModeCells[channel];
    const auto &texts = channelModeTexts[int(settings.mode)];
    set(cells.use, texts.use);
    set(cells.edge, texts.edge);
    set(cells.action, texts.action);
    set(cells.togglesAtOverflow, texts.togglesAtOverflow);
}

void readPace(const Sistema61 &sistema, TimerSettings &settings) {
    using Mode = TimerSettings::Mode;
    constexpr int longestPeriod = 65536;
    const int divider = wholeNumber(sistema[timerCell(timer::prescaler, settings.number)]);
    settings.base = divider == 0 ? 0 : int(timerDividers.indexOf(decimal(divider)));
    const double clock = number(sistema[cell::busFrequency]) / std::max(1, divider);

    const QString stored = sistema[timerCell(timer::frequency, settings.number)];
    const bool paces = timerOfSampler(sistema) == settings.number;
    if (number(stored) > 1) { // when it paces, a build refuses all but the pace
        settings.mode = Mode::Limited;
        settings.frequency = stored;
    } else if (paces) {
        settings.mode = Mode::Sampler;
        settings.frequency = sistema[cell::scanFrequency];
    } else if (number(stored) == 1) {
        settings.mode = Mode::Free;
        settings.frequency = decimal(wholePart(clock / longestPeriod));
    }
    if (settings.mode == Mode::Free || (paces && !pacesByOverflow(sistema, settings.number)))
        settings.counts = decimal(longestPeriod);
    if (const int counts = countsPerPeriod(clock, number(settings.frequency));
        counts > 0 && settings.counts.isEmpty())
        settings.counts = decimal(counts);
}

void writePace(Sistema61 &sistema, const TimerSettings &settings) {
    using Mode = TimerSettings::Mode;
    const Cell divider = timerCell(timer::prescaler, settings.number);
    const Cell frequency = timerCell(timer::frequency, settings.number);
    const double hertz = number(settings.frequency);
    if (settings.base >= 0)
        sistema.set(divider, timerDividers[settings.base]);
    switch (settings.mode) {
    case Mode::Off:
        sistema.set(divider, {});
        return sistema.set(frequency, {});
    case Mode::Sampler:
        if (hertz > 0) // a fast group that stands still would take the other groups with it
            sistema.set(cell::scanFrequency, decimal(hertz));
        if (timerOfSampler(sistema) == settings.number)
            sistema.set(frequency,
                        pacesByOverflow(sistema, settings.number) ? pacingTimer : freeRunningTimer);
        return;
    case Mode::Free:
        return sistema.set(frequency, freeRunningTimer);
    case Mode::Limited:
        return sistema.set(frequency, decimal(hertz));
    }
}

/// Whichever timer is left to pace the tasks by its overflow does not run free as well.
void markSampler(Sistema61 &sistema) {
    const int timer = timerOfSampler(sistema);
    const Cell frequency = timerCell(timer::frequency, timer);
    if (pacesByOverflow(sistema, timer) && sistema[frequency] == freeRunningTimer)
        sistema.set(frequency, pacingTimer);
}

TimerSettings readTimer(const Sistema61 &sistema, int timer, int channels) {
    TimerSettings settings{.number = timer,
                           .counterName = readRegisterName(sistema, timerCell(counterCell, timer)),
                           .moduloName = readRegisterName(sistema, timerCell(moduloCell, timer)),
                           .overflowFlag = sistema[timerCell(overflowCell, timer)],
                           .pauseFlag = sistema[timerCell(pauseCell, timer)],
                           .resetFlag = sistema[timerCell(resetCell, timer)],
                           .buffered = number(sistema[timerCell(timer::buffered0, timer)]) != 0};
    readPace(sistema, settings);
    for (int channel = 0; channel < channels; ++channel)
        settings.channels += readTimerChannel(sistema, timer, channel);
    return settings;
}

bool modulatesPulses(const TimerChannelSettings &channel) {
    using Mode = TimerChannelSettings::Mode;
    return channel.mode == Mode::Pwm || channel.mode == Mode::InversePwm;
}

} // namespace

QList<TimerSettings> readTimers(const Sistema61 &sistema) {
    QList<TimerSettings> timers{
        readTimer(sistema, 1, pinOfTimerChannel(sistema, 1, 1).isEmpty() ? 1 : 2)};
    if (!pinOfTimerChannel(sistema, 2, 0).isEmpty())
        timers += readTimer(sistema, 2, 2);
    return timers;
}

void writeTimer(Sistema61 &sistema, const TimerSettings &settings) {
    const int timer = settings.number;
    writePace(sistema, settings);
    markSampler(sistema);
    writeRegisterName(sistema, timerCell(counterCell, timer), settings.counterName);
    writeRegisterName(sistema, timerCell(moduloCell, timer), settings.moduloName);
    sistema.set(timerCell(overflowCell, timer), settings.overflowFlag);
    sistema.set(timerCell(pauseCell, timer), settings.pauseFlag);
    sistema.set(timerCell(resetCell, timer), settings.resetFlag);
    sistema.set(timerCell(timer::buffered0, timer), decimal(int(settings.buffered)));
    for (int channel = 0; channel < settings.channels.size(); ++channel)
        writeTimerChannel(sistema, timer, channel, settings.channels[channel]);
}

TimerCounts timerCounts(const Sistema61 &sistema) {
    Sistema61 timed = sistema;
    timed.set(cell::busFrequency, decimal(busFrequencyOf(sistema)));
    TimerCounts counts;
    for (const TimerSettings &timer : readTimers(timed))
        if (!timer.counts.isEmpty()) {
            counts.inSecond[timer.number] = periodsPerSecond(sistema, timer.number, u"1"_s);
            if (std::ranges::any_of(timer.channels, modulatesPulses))
                counts.inPeriod[timer.number] = timer.counts;
        }
    return counts;
}

QList<int> timersOfTimes(const Sistema61 &sistema, const Programa61 &programa) {
    const QStringList operands = operandsInBlocks(programa);
    QList<int> timers;
    for (const TimerSettings &timer : readTimers(sistema)) {
        QStringList registers{timer.counterName};
        if (std::ranges::none_of(timer.channels, modulatesPulses))
            registers += timer.moduloName;
        for (const TimerChannelSettings &channel : timer.channels)
            if (!modulatesPulses(channel))
                registers += channel.registerName;
        // The low byte alone is a random number, at any pace.
        if (!usedNames(operands, registers, u"[%1H]"_s).isEmpty())
            timers += timer.number;
    }
    return timers;
}

QString periodsPerSecond(const Sistema61 &sistema, int timer, const QString &counts) {
    constexpr double parts = 100;
    const int divider = std::max(1, wholeNumber(sistema[timerCell(timer::prescaler, timer)]));
    return decimal(rounded(parts * busFrequencyOf(sistema) / divider / number(counts)) / parts);
}

QStringList baseFrequencies(const Sistema61 &sistema) {
    const int bus = wholeNumber(sistema[cell::busFrequency]);
    QStringList frequencies;
    for (const QString &divider : timerDividers)
        frequencies += decimal(divider.isEmpty() ? 0 : bus / number(divider));
    return frequencies;
}
