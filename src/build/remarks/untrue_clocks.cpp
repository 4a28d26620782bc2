#include "build/remarks/finders.h"
#include "build/remarks/packed_digits.h"
#include "build/resources/clocks.h"
#include "build/resources/named_things.h"
#include "build/resources/own_clock.h"
#include "model/configuration/chip_timers.h"
#include "model/program/rows.h"
#include "platform/numbers.h"

#include <QRegularExpression>

namespace {

bool hasOperandWith(const Programa61 &programa, const QString &text) {
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (programa.Main(Programa61::OperandValue + operand, row).contains(text))
                return true;
    return false;
}

/// "0.0391", "7200": three digits tell it, and more only where there are no decimals.
QString shortNumber(double seconds) {
    return seconds < 100 ? QString::number(seconds, 'g', 3) : QString::number(seconds, 'f', 0);
}

/// Each turn takes the sampler's delay and the time of its blocks, which fill less than half of it.
/// Empty: together they may last as long as the clocks reckon with.
QString untrueDelay(const Sistema61 &sistema) {
    if (presentSampler(sistema) != Sampler::BusDelay)
        return {};
    const double cycles = number(argumentOfSampler(sistema));
    const int due = int(busFrequencyOf(sistema) / number(sistema[cell::scanFrequency]));
    if (cycles >= due / 2 && (cycles <= due || areAlike(due, cycles)))
        return {};
    return u"Con el Muestreador RETARDO BUS=>%1, la Tarea Rápida No Tiene su Frecuencia, y los "
           "Tiempos del Programa son Otros. El Retardo y lo que Tardan los Bloques Deben Sumar %2 "
           "Ciclos de Bus. Corríjalo en la Página Estructura"_s.arg(decimal(cycles), decimal(due));
}

/// Only assembly can wait for the next turn: the blocks of a routine don't, nor do the assembler
/// routine and the device that a new program has.
bool isIdleSampler(const ProgramSurvey &survey) {
    const QString chosen = argumentOfSampler(survey.sistema);
    const Sampler sampler = presentSampler(survey.sistema);
    if (sampler != Sampler::Subroutine)
        return sampler == Sampler::Device && chosen == noOperation;
    const QRegularExpression onlyReturns(
        u"^%1:\\s+RTS\\b"_s.arg(QRegularExpression::escape(chosen)),
        QRegularExpression::MultilineOption | QRegularExpression::CaseInsensitiveOption);
    return thingNamed(survey.prepared, chosen).thing == Thing::Routine
           || survey.programa.Rutinas.contains(onlyReturns);
}

/// The counter of a clock has the marks that are missing, and not those that have passed.
QList<BuildRemark> findClearedCounters(const ProgramSurvey &survey) {
    static const QRegularExpression counter(u"^CNCK1\\d_$"_s);
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (const QString &name : block.operands)
                if (sheet.runners != 0 && block.operation == u"MK" && constantIn(survey, block) == 0
                    && survey.real(name).contains(counter))
                    remarks += BuildRemark{
                        u"%1 Cuenta hacia Atrás, y Desde 0 Tarda 256 Marcas: se Atrasa Todo lo que "
                        "Usa su Reloj. Para Contar Tiempo, Súmele 1 a una Variable con Cada Marca"_s
                            .arg(name),
                        block.row};
    return remarks;
}

} // namespace

QList<BuildRemark> findUntrueClock(const ProgramSurvey &survey) {
    QStringList untrue;
    bool isTimeCounted = false;
    QList<BuildRemark> remarks = findClearedCounters(survey);
    for (const auto &[name, seconds, clock] : timeBits(survey.sistema)) {
        // Its name has gone to another one, and these timers have not.
        if (name.isEmpty() && clock > 0 && isClockOfBlocks(survey.sistema, survey.programa, clock))
            remarks += BuildRemark{
                u"Hay Temporizadores que Cuentan con el Reloj %1, que No Tiene Nombre y Dura %2 "
                "Segundos. Elíjales Otro, o Déle un Nombre"_s.arg(decimal(clock),
                                                                  shortNumber(seconds))};
        const bool isUsed = clock == 0 ? !name.isEmpty() && hasOperandWith(survey.programa, name)
                                       : isClockOfBlocks(survey.sistema, survey.programa, clock)
                                             || hasOperandWith(survey.programa, u'[' + name + u']');
        isTimeCounted |= isUsed;
        if (isUsed && !areAlike(secondsToldBy(name), seconds))
            untrue += u"%1 Dura Ahora %2 Segundos"_s.arg(name, shortNumber(seconds));
    }
    if (const bool isIdle = isIdleSampler(survey);
        isTimeCounted && (isIdle || presentSampler(survey.sistema) == Sampler::None))
        remarks += {(isIdle ? u"Con un Muestreador que No Espera"_s : u"Sin Muestreador"_s)
                    + u", una Vuelta de la Tarea Rápida Dura lo que Tardan sus Bloques, y los "
                      "Tiempos del Programa son Otros. Elija un Muestreador en la Página "
                      "Estructura"_s};
    if (const QString text = untrueDelay(survey.sistema); isTimeCounted && !text.isEmpty())
        remarks += {text};
    if (!untrue.isEmpty())
        remarks += {untrue.join(u", "_s)
                        + u", y Cambian los Tiempos que Dependen de Eso. Corrija los Divisores en "
                          "Bases de Tiempo y Pulsos, o Cambie el Nombre"_s,
                    0, untrue};
    return remarks;
}
