#include "build/resources/timer_plan.h"

#include "build/resources/clocks.h"
#include "build/resources/port_settings.h"
#include "build/resources/timers.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/tareaveloz.h"
#include "platform/numbers.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr QStringView impossibleFrequency =
    u"EL TEMPORIZADOR NO PUEDE DAR ESA FRECUENCIA DE OPERACION CON SU FRECUENCIA BASE";
constexpr QStringView timerInUse = u"EL TEMPORIZADOR O SU CANAL YA TIENE OTRO USO";

constexpr int timerCount = 2, channelsPerTimer = 2;
constexpr int largestCount = 0xFFFF;
/// Bus cycles from reading the counter until the sampler has set its next time.
constexpr int samplerLatency = 64;

enum class ChannelMode { Off, Capture, Compare };

class TimerPlanner {
public:
    TimerPlanner(ServicePlan &plan, int timer)
        : m_plan(plan),
          m_sistema(plan.sistema),
          m_timer(timer),
          m_divider(dividerOfTimer(plan.sistema, timer)) {}

    void run() {
        planCounter();
        for (int channel = 0; channel < channelsPerTimer; ++channel)
            planChannel(channel);
        checkBuffering();
    }

private:
    double setting(int cell) const { return number(m_sistema[timerCell(cell, m_timer)]); }
    bool isOn(int cell) const { return setting(cell) != 0; }
    ChannelMode modeOf(int channel) const {
        const double mode = setting(channel == 0 ? timer::use0 : timer::use1);
        return mode == 1 || mode == 2 ? ChannelMode(mode) : ChannelMode::Off;
    }
    /// What a compare does to the channel's pin; 0: nothing.
    static int actionCell(int channel) {
        return (channel == 0 ? timer::captureEdge0 : timer::captureEdge1) + 1;
    }
    /// The fast tasks have four slots for each timer: its overflow, then its channels.
    int overflowSlot() const { return (m_timer - 1) * 4; }
    int slotOf(int channel) const { return slotOfChannel(m_timer, channel); }
    bool isServed(int slot) const {
        return hasRoutine(m_sistema, Tareaveloz::vectors[std::size_t(slot)]);
    }
    std::optional<Tareaveloz> taskIn(int slot) const {
        return isServed(slot) ? fastTaskIn(m_sistema, slot) : std::nullopt;
    }

    bool pacesBy(Sampler ofFirstTimer) const {
        return int(presentSampler(m_sistema)) == int(ofFirstTimer) + m_timer - 1;
    }
    bool pacesByOverflow() const { return ::pacesByOverflow(m_sistema, m_timer); }
    bool pacesByChannel(int channel) const {
        return pacesBy(Sampler::CompareTimer1)
               && argumentOfSampler(m_sistema).endsWith(u'0') == (channel == 0);
    }
    bool pacesByCounting() const {
        return pacesBy(Sampler::CompareTimer1) || pacesBy(Sampler::VariableTimer1);
    }

    double bus() const { return number(m_sistema[cell::busFrequency]); }
    int countsFor(double frequency) const { return countsPerPeriod(bus() / m_divider, frequency); }

    QString name() const { return u"TEMPORIZADOR %1"_s.arg(m_timer); }
    QString nameOf(int channel) const { return name() + u", CANAL %1"_s.arg(channel); }

    void planCounter() {
        const double own = setting(timer::frequency);
        const double pace = number(m_sistema[cell::scanFrequency]);
        if ((pacesByOverflow() && own != 0 && own != pace) || (pacesByCounting() && own > 1))
            m_plan.refuse(u"EL TEMPORIZADOR QUE MARCA EL PASO DE LA TAREA RAPIDA NO PUEDE TENER "
                          "OTRA FRECUENCIA");
        const double frequency = pacesByOverflow() ? pace : pacesByCounting() ? 1 : own;
        m_runs = frequency != 0;
        // The 1 that means "runs free" is also what a fast task of one hertz leaves there.
        const std::optional<Tareaveloz> task = taskIn(overflowSlot());
        m_runsFree = frequency == 1 && (pacesByCounting() || !task || number(task->frequency) != 1);
        constexpr double dividers[] = {1, 2, 4, 8, 16, 32, 64};
        if (m_runs && std::ranges::count(dividers, m_divider) == 0)
            m_plan.refuse(impossibleFrequency, name());

        const QString figure = u"timer%1"_s.arg(m_timer);
        m_plan.tell(figure + u"Divider"_s, m_runs ? rounded(m_divider) : 0);
        m_plan.tell(figure + u"Modulo"_s, m_runs && !m_runsFree ? moduloFor(frequency) : 0);
        m_plan.tell(figure + u"Paces"_s, pacesByCounting() || pacesByOverflow());
        if (pacesByCounting())
            planSampler();
        checkOverflowRoutine(frequency);
    }

    int moduloFor(double frequency) {
        const int modulo = countsFor(frequency) - 1;
        if (frequency < 1 || frequency > bus() / m_divider / 2)
            m_plan.refuse(impossibleFrequency, name());
        else if (modulo > largestCount)
            m_plan.refuse(u"ELIJA UNA FRECUENCIA BASE MENOR PARA EL "_s + name());
        return modulo;
    }

    void checkOverflowRoutine(double frequency) {
        if (isServed(overflowSlot()) && !m_runs)
            m_plan.refuse(moduleIsOff, name());
        const std::optional<Tareaveloz> task = taskIn(overflowSlot());
        if (!task || !m_runs)
            return;
        if (m_runsFree)
            m_plan.refuse(timerInUse, name());
        else if (number(task->frequency) != frequency)
            m_plan.refuse(u"LA TAREA VELOZ Y SU TEMPORIZADOR TIENEN FRECUENCIAS DISTINTAS", name());
        checkTaskSpeed(frequency, name());
    }

    void checkTaskSpeed(double frequency, const QString &subject) {
        if (isTooFastForTask(frequency, bus()))
            m_plan.refuse(u"LA TAREA VELOZ ES DEMASIADO RAPIDA PARA LA FRECUENCIA DEL BUS",
                          subject);
    }

    void planSampler() {
        const double frequency = number(m_sistema[cell::scanFrequency]);
        const int counts = countsFor(frequency);
        // A variable is compared with the counter by their signed difference.
        const int most = pacesBy(Sampler::VariableTimer1) ? largestCount / 2 : largestCount;
        const int latency = wholePart(samplerLatency / m_divider) + 2;
        if (counts > most || counts <= latency)
            m_plan.refuse(impossibleFrequency, name());
        m_plan.tell(u"samplerCounts"_s, counts);
        // A fifth of a count in each turn makes a quarter of a minute in a day.
        const double rest = frequency > 0 ? bus() / m_divider / frequency - counts : 0;
        constexpr int parts = 256;
        m_plan.tell(u"samplerRest"_s, rounded(std::abs(rest) * parts));
        m_plan.tell(u"samplerStep"_s, rest < 0 ? -1 : 1);
        m_plan.tell(u"samplerLatency"_s, latency);
    }

    /// The page tells what a cell takes. More would reach into other bits of the register.
    void checkChoices(int channel) {
        const bool first = channel == 0;
        const int edge = first ? timer::captureEdge0 : timer::captureEdge1;
        PortSettings settings(m_plan, nameOf(channel));
        const auto check = [&](int cell, int lowest, int highest) {
            settings.value(timerCell(cell, m_timer), lowest, highest);
        };
        check(first ? timer::use0 : timer::use1, 0, 2);
        check(first ? timer::buffered0 : timer::buffered1, 0, 1);
        if (modeOf(channel) == ChannelMode::Capture)
            check(edge, 1, 3);
        if (modeOf(channel) != ChannelMode::Compare)
            return;
        check(actionCell(channel), 0, 3);
        check(first ? timer::togglesAtOverflow0 : timer::togglesAtOverflow1, 0, 1);
    }

    void planChannel(int channel) {
        checkChoices(channel);
        const int number = (m_timer - 1) * channelsPerTimer + channel;
        const ChannelMode mode = modeOf(channel);
        const bool served = isServed(slotOf(channel));
        if (pacesByChannel(channel) && (served || mode != ChannelMode::Off))
            m_plan.refuse(timerInUse, nameOf(channel));
        if (mode == ChannelMode::Off ? served : !m_runs)
            m_plan.refuse(moduleIsOff, nameOf(channel));

        const QString pin = m_sistema.Parametros(number);
        if (mode == ChannelMode::Capture)
            m_plan.claim(pin, PinUse::Input);
        else if (mode == ChannelMode::Compare && isOn(actionCell(channel)))
            m_plan.claim(pin, PinUse::Pulses);

        m_plan.tell(u"channel%1Paces"_s.arg(number), pacesByChannel(channel));
        m_plan.tell(u"channel%1Task"_s.arg(number), planTask(channel));
    }

    /// At its end the routine sets the next time of its channel.
    bool servesMore(int slot) const {
        const auto routineOn = [this](int vector) {
            return m_sistema.Interfaz(vector, row::interruptVectors);
        };
        const int own = Tareaveloz::vectors[std::size_t(slot)];
        int vectors = 0;
        for (int vector = 1; vector < cell::vectorsUsed.cell; ++vector)
            vectors += routineOn(vector) == routineOn(own);
        return vectors > 1;
    }

    /// The divider or the bus may have changed since the task was declared.
    int planTask(int channel) {
        std::optional<Tareaveloz> task = taskIn(slotOf(channel));
        if (!task)
            return 0;
        const bool pulses =
            isOn(channel == 0 ? timer::togglesAtOverflow0 : timer::togglesAtOverflow1);
        if (!m_runsFree || modeOf(channel) != ChannelMode::Compare || pulses
            || isOn(timer::buffered0))
            m_plan.refuse(timerInUse, nameOf(channel));
        checkTaskSpeed(number(task->frequency), nameOf(channel));
        if (servesMore(slotOf(channel)))
            m_plan.refuse(u"ESTA RUTINA ES DE UNA TAREA VELOZ POR COMPARACION, Y NO PUEDE ATENDER "
                          "OTRA INTERRUPCION",
                          m_sistema.Interfaz(task->vector, row::interruptVectors));
        task->prescaler = rounded(m_divider);
        task->modulo = countsFor(number(task->frequency));
        if (task->modulo < 1 || task->modulo > largestCount)
            m_plan.refuse(impossibleFrequency, nameOf(channel));
        if (m_plan.refusal().isEmpty())
            setFastTask(m_sistema, slotOf(channel), task);
        return task->modulo;
    }

    void checkBuffering() {
        const bool possible = modeOf(0) == ChannelMode::Compare && modeOf(1) == ChannelMode::Off
                              && !pacesByChannel(1);
        if (isOn(timer::buffered1) || (isOn(timer::buffered0) && !possible))
            m_plan.refuse(u"EL MODO BUFERIZADO NECESITA EL CANAL 0 EN COMPARACION O PWM Y EL "
                          "CANAL 1 LIBRE",
                          name());
    }

    ServicePlan &m_plan;
    Sistema61 &m_sistema;
    int m_timer;
    double m_divider;
    bool m_runs = false, m_runsFree = false;
};

} // namespace

double callsOfSlot(const Sistema61 &sistema, int slot) {
    if (const std::optional<Tareaveloz> task = fastTaskIn(sistema, slot))
        return number(task->frequency);
    if (slot == timeBaseSlot)
        return number(sistema[timerCell(timer::timeBase, 1)]);
    const QString &frequency = sistema[timerCell(timer::frequency, timerOfSlot(slot))];
    return isOverflowSlot(slot) && frequency != freeRunningTimer ? number(frequency) : 0;
}

bool isTooFastForTask(double hertz, double busFrequency) {
    constexpr int shortestPeriod = 250; // an interrupt takes most of it, besides its blocks
    return hertz * shortestPeriod > busFrequency;
}

bool leaveNoTime(const Sistema61 &sistema) {
    // Each call also looks whether a task that compares is late.
    constexpr int ofOverflow = 99, ofCompare = 109, ofLookingAtTask = 26, ofTurn = 160;
    double calls = 0, cycles = number(sistema[cell::scanFrequency]) * ofTurn;
    int compareTasks = 0;
    for (int slot = 0; slot < timeBaseSlot; ++slot)
        if (const double own = callsOfSlot(sistema, slot);
            own > 0 && hasRoutine(sistema, Tareaveloz::vectors[std::size_t(slot)])) {
            calls += own;
            cycles += own * (isOverflowSlot(slot) ? ofOverflow : ofCompare);
            compareTasks += !isOverflowSlot(slot);
        }
    return calls > 0 && cycles + calls * compareTasks * ofLookingAtTask > busFrequencyOf(sistema);
}

void planTimers(ServicePlan &plan) {
    for (int timer = 1; timer <= timerCount; ++timer)
        if (channelsOfTimer(plan.sistema, timer) > 0)
            TimerPlanner(plan, timer).run();
    if (leaveNoTime(plan.sistema))
        plan.refuse(u"LAS TAREAS VELOCES OCUPAN TODO EL TIEMPO. BAJE SUS FRECUENCIAS"_s);
    if (hasRoutine(plan.sistema, Tareaveloz::vectors.back())
        && number(plan.sistema[timerCell(timer::timeBase, 1)]) == 0)
        plan.refuse(moduleIsOff, u"MODULO TBM"_s);
}

double dividerOfClock(const Sistema61 &sistema, int clock) {
    return number(sistema[inRows(cell::secondClockPeriod, clock - 2)]);
}

void planClocks(ServicePlan &plan) {
    const std::optional<int> groupRow = plan.groupOf(group::timing, u"BASE DE TIEMPO"_s);
    if (!groupRow)
        return;
    const int clockOfPulses = wholeNumber(plan.sistema.Interfaz(group::timing, *groupRow));
    if (clockOfPulses < 0 || clockOfPulses > clockCount)
        plan.refuse(clockNeedsDivider, u"RELOJ %1"_s.arg(clockOfPulses));
    for (int clock = 2; clock <= clockCount; ++clock) {
        const double divider = dividerOfClock(plan.sistema, clock);
        if (divider != std::clamp(wholePart(divider), clock == clockOfPulses ? 1 : 0, 0xFF))
            plan.refuse(clockNeedsDivider, u"RELOJ %1"_s.arg(clock));
    }
}
