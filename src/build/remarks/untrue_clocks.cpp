#include "build/remarks/finders.h"
#include "build/resources/own_clock.h"
#include "platform/numbers.h"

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
    for (const auto &[name, seconds, clock] : timeBits(survey.sistema)) {
        const double told = secondsToldBy(name);
        if (areAlike(told, seconds))
            continue;
        const bool isUsed = clock == 0
                                ? hasOperandWith(survey.programa, name)
                                : hasOperandWith(survey.programa, decimal(clock) + u",CLOCK_"_s)
                                      || hasOperandWith(survey.programa, u'[' + name + u']');
        if (isUsed)
            return BuildRemark{
                u"%1 Dura Ahora %2 Segundos, y con Él Cambian los Tiempos que lo Usan. "
                "Corrija los Divisores en Bases de Tiempo y Pulsos, o Cámbiele el Nombre"_s.arg(
                    name, QString::number(seconds, 'g', 3))};
    }
    return {};
}
