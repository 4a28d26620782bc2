#include "build/remarks/finders.h"
#include "build/resources/own_clock.h"
#include "peripherals/time_base_settings.h"
#include "platform/numbers.h"

#include <cmath>

namespace {

bool hasOperandWith(const Programa61 &programa, const QString &text) {
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (programa.Main(Programa61::OperandValue + operand, row).contains(text))
                return true;
    return false;
}

} // namespace

std::optional<BuildRemark> findUntrueClock(const ProgramSurvey &survey) {
    constexpr double meant = 0.05; // as the time base module's 1024 hertz for 1000
    const TimeBaseSettings timeBase = readTimeBase(survey.sistema);
    const auto isUntrue = [&](const QString &name, double seconds, const QString &operand) {
        const double told = secondsToldBy(name);
        return told != 0 && std::abs(told - seconds) > meant * told
               && hasOperandWith(survey.programa, operand);
    };
    const auto remarkOn = [](const QString &name, double seconds) {
        return BuildRemark{
            u"%1 Dura Ahora %2 Segundos, y con Él Cambian los Tiempos que lo Usan. "
            "Corrija los Divisores en Bases de Tiempo y Pulsos, o Cámbiele el Nombre"_s.arg(
                name, QString::number(seconds, 'g', 3))};
    };
    double ofPulses = 0;
    for (int clock = 1; clock <= clockCount; ++clock) {
        const double period = secondsOfClock(survey.sistema, clock);
        if (period == 0) // it does not run
            continue;
        if (clock == timeBase.clockOfPulses)
            ofPulses = period;
        const QString &name = timeBase.clocks[clock - 1];
        if (isUntrue(name, period, decimal(clock) + u",CLOCK_"_s)
            || isUntrue(name, period, u'[' + name + u']'))
            return remarkOn(name, period);
    }
    for (int bit = 0; bit < TimeBaseSettings::pulseCount; ++bit) {
        ofPulses *= 2;
        for (const QString &name : {timeBase.pulses[bit], timeBase.ticks[bit]})
            if (ofPulses > 0 && isUntrue(name, ofPulses, name))
                return remarkOn(name, ofPulses);
    }
    return {};
}
