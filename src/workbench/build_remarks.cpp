#include "workbench/build_remarks.h"

#include "build/assembler/listing.h"
#include "build/remarks/build_remarks.h"
#include "build/remarks/stack_depth.h"
#include "build/resources/own_clock.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/chip_timers.h"
#include "model/program/pin_options.h"
#include "peripherals/digital_pins.h"
#include "peripherals/timer_settings.h"
#include "platform/numbers.h"
#include "workbench/parted_variables.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

void warn(Workbench &workbench, const QString &text) {
    workbench.prompts.message({.text = text, .icon = Prompts::Icon::Exclamation, .aside = true});
}

/// Of a new clock, the module that interrupts by itself may not get its frequency.
void tellMovedTimeBase(Workbench &workbench, const Sistema61 &before) {
    constexpr Cell frequency = timerCell(timer::timeBase, 1);
    const QString wanted = before[frequency], got = workbench.open.sistema[frequency];
    if (number(wanted) > 0 && number(got) > 0 && number(got) != number(wanted))
        warn(workbench,
             u"El Módulo TBM Interrumpe Ahora a %1 Hertz, no a %2: del Nuevo Reloj No Sale "
             "esa Frecuencia. Lo que Cuenta por Él Cambia"_s.arg(got, wanted));
}

void tellPartedVariables(Workbench &workbench) {
    if (const QStringList uses = usesOfPartedVariables(workbench); !uses.isEmpty())
        warn(workbench, u"Hay Dispositivos que Usan "_s + uses.join(u";\n"_s)
                            + u". Ponga Esas Variables como Estaban"_s);
}

/// What the user knows once he has heard the remark. Who changes its block has not heard it yet.
QStringList learnedFrom(const Programa61 &programa, const BuildRemark &remark) {
    if (!remark.names.isEmpty())
        return remark.names;
    QString text = remark.text;
    if (remark.row > 0)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            text += u'|' + programa.Main(Programa61::OperandValue + operand, remark.row);
    return {text};
}

/// Remarks in the same words, of several blocks. The user hears them once, by one of these.
struct Telling {
    QString text;
    QList<int> rows;
    QStringList learned;

    /// The block to show, if there is news for who knows that; also when one of several is mended,
    /// since he has to find the next.
    std::optional<int> news(const QStringList &told) const {
        QStringList known = told;
        for (qsizetype each = 0; each < learned.size(); ++each)
            if (!known.removeOne(learned[each]))
                return rows.value(each, rows.first());
        const bool isMended =
            rows.first() > 0 && std::ranges::any_of(known, [this](const QString &each) {
                return each.startsWith(text + u'|');
            });
        return isMended ? std::optional(rows.first()) : std::nullopt;
    }
};

QList<Telling> tellingsOf(const Programa61 &programa, const QList<BuildRemark> &remarks) {
    QList<Telling> tellings;
    for (const BuildRemark &remark : remarks) {
        auto telling = std::ranges::find(tellings, remark.text, &Telling::text);
        if (telling == tellings.end())
            telling = tellings.insert(tellings.end(), {remark.text, {}, {}});
        telling->rows += remark.row;
        telling->learned += learnedFrom(programa, remark);
    }
    return tellings;
}

} // namespace

void tellSlowedGroups(Workbench &workbench, const Sistema61 &before) {
    for (const auto &[row, name] :
         {std::pair(row::normalGroup, u"Normal"_s), std::pair(row::slowGroup, u"Lento"_s)}) {
        const Cell frequency{group::frequency, row};
        const QString wanted = before[frequency], got = workbench.open.sistema[frequency];
        if (got.isEmpty() || number(got) >= number(wanted))
            continue;
        const bool hasClocks = !workbench.open.sistema.Interfaz(group::timing, row).isEmpty();
        warn(workbench, u"El Grupo %1 Trabaja Ahora a %2 Hertz, no a %3: el Grupo más Rápido no "
                        "Alcanza para Más"_s.arg(name, got, wanted)
                            + (hasClocks ? u". Sus Relojes y Tiempos Cambian"_s : QString()));
    }
}

void tellRenamedClocks(Workbench &workbench, const Sistema61 &before) {
    const Sistema61 &sistema = workbench.open.sistema;
    const auto nameIn = [](const Sistema61 &from, int clock) {
        return from[inRows(cell::firstClock, clock - 1)];
    };
    QStringList names;
    for (int clock = 1; clock <= clockCount; ++clock)
        names += nameIn(sistema, clock);
    for (int clock = 1; clock <= clockCount; ++clock) {
        const QString was = nameIn(before, clock), is = names[clock - 1];
        const double told = secondsToldBy(was), tells = secondsToldBy(is);
        const bool isOther = was.isEmpty() ? !is.isEmpty() : told > 0 && tells > 0 && told != tells;
        if (!isOther || (!was.isEmpty() && names.contains(was))
            || !isClockUsed(sistema, workbench.open.programa, clock))
            continue;
        warn(workbench,
             u"Hay Temporizadores que Contaban con %1 y Ahora Cuentan con %2: Revise sus Tiempos"_s
                 .arg(was.isEmpty() ? u"el Reloj "_s + decimal(clock) : was, is));
    }
}

void tellPinsWithoutOptions(Workbench &workbench, const Sistema61 &before) {
    for (const QString &pin : pinsWithoutOptions(before, workbench.open.sistema))
        warn(workbench, u"%1 Pierde con su Nombre lo que Tenía Marcado: Negado, o Iniciar en 1. Si "
                        "le Da Otro Nombre, Márquelo de Nuevo"_s.arg(pin));
}

void tellNewCounts(Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    const TimerCounts now = timerCounts(sistema), told = workbench.toldCounts;
    workbench.toldCounts.inPeriod.insert(now.inPeriod); // one that is off may come back
    workbench.toldCounts.inSecond.insert(now.inSecond);
    for (const auto &[timer, counts] : now.inPeriod.asKeyValueRange())
        if (!told.inPeriod.contains(timer) && timerOfSampler(sistema) == timer
            && !pacesByOverflow(sistema, timer))
            warn(workbench,
                 u"El Temporizador %1 Da el Paso del Grupo Rápido y Cuenta Libre: su PWM Sale "
                 "a %2 Hertz. Para Otra Frecuencia Use Otro Temporizador"_s.arg(
                     decimal(timer), periodsPerSecond(sistema, timer, counts)));
        else if (const QString before = told.inPeriod.value(timer, counts); before != counts)
            warn(workbench,
                 u"El Período del Temporizador %1 Tiene Ahora %2 Cuentas, y Tenía %3. Ajuste a "
                 "Ellas los Valores que el Programa Escribe en sus Canales"_s.arg(decimal(timer),
                                                                                  counts, before));
    for (const int timer : timersOfTimes(sistema, workbench.open.programa)) {
        const QString counts = now.inSecond.value(timer),
                      before = told.inSecond.value(timer, counts);
        if (!counts.isEmpty() && before != counts)
            warn(workbench,
                 u"El Temporizador %1 Da Ahora %2 Cuentas por Segundo, y Daba %3. Ajuste "
                 "a Ellas los Tiempos que el Programa Mide o Fija con sus Registros"_s.arg(
                     decimal(timer), counts, before));
    }
}

void tellShortStack(Workbench &workbench, const Listing &listing) {
    const int room = hexadecimalNumber(workbench.open.sistema[cell::ramEnd]) + 1
                     - listing.addresses.value(u"FINRAM_"_s);
    if (const int depth = deepestStack(workbench.compila.code()); depth > room)
        warn(workbench,
             u"La Pila Puede Llegar a %1 Bytes, y las Variables Solo le Dejan %2: Escribiría "
             "Sobre Ellas. Quite o Acorte Variables, o Llame Menos Rutinas Desde Otras"_s.arg(
                 decimal(depth), decimal(room)));
}

void tellBuildRemarks(Workbench &workbench, const Sistema61 &before) {
    tellSlowedGroups(workbench, before);
    tellMovedTimeBase(workbench, before);
    tellNewCounts(workbench);
    tellPartedVariables(workbench);
    const QStringList told = std::exchange(workbench.toldRemarks, {});
    for (const Telling &telling : tellingsOf(workbench.open.programa, remarksOn(workbench.build))) {
        workbench.toldRemarks += telling.learned;
        const std::optional<int> row = telling.news(told);
        if (!row)
            continue;
        if (*row > 0)
            emit workbench.servicios.showRow(*row, CursorMark::SearchHit);
        const QString others =
            telling.rows.size() > 1
                ? u" (Hay %1 Dispositivos Así)"_s.arg(decimal(int(telling.rows.size())))
                : QString();
        warn(workbench, telling.text + others);
    }
}

QString countOfRemarks(const Workbench &workbench) {
    const int count = int(workbench.toldRemarks.size());
    return count > 0 ? u"   AVISOS: "_s + decimal(count) : QString();
}
