#include "workbench/build_remarks.h"

#include "build/assembler/listing.h"
#include "build/codegen/half_written_words.h"
#include "build/codegen/lost_outputs.h"
#include "build/codegen/misread_edges.h"
#include "build/codegen/program_flow.h"
#include "build/codegen/shared_memories.h"
#include "build/codegen/stack_depth.h"
#include "build/codegen/state_checks.h"
#include "build/codegen/unchosen_operands.h"
#include "build/codegen/unsigned_comparisons.h"
#include "build/resources/scan_tasks.h"
#include "build/templates/inclusions.h"
#include "peripherals/time_base_settings.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"
#include "workbench/workbench.h"

#include <QRegularExpression>

#include <cmath>

namespace {

void warn(Workbench &workbench, const QString &text) {
    workbench.prompts.message({.text = text, .icon = Prompts::Icon::Exclamation});
}

/// A group runs in every so many turns of the faster one, at least as many as it has work for. So a
/// build may have to slow it down, and all times that it counts with it.
void tellSlowedGroups(Workbench &workbench, const Sistema61 &before) {
    for (const auto &[row, name] :
         {std::pair(row::normalGroup, u"Normal"_s), std::pair(row::slowGroup, u"Lento"_s)}) {
        const Cell frequency{group::frequency, row};
        const QString wanted = before[frequency], got = workbench.open.sistema[frequency];
        if (!got.isEmpty() && number(got) < number(wanted))
            warn(workbench,
                 u"El Grupo %1 Trabaja Ahora a %2 Hertz, no a %3: el Grupo más Rápido no "
                 "Alcanza para Más. Sus Relojes y Tiempos Cambian"_s.arg(name, got, wanted));
    }
}

/// "1/10 SEG.", "PULSO_1.6SEG" or "0,5 SEG" in seconds. 0: the name tells no time, or one of
/// several parts, such as "1MIN30SEG".
double secondsIn(const QString &name) {
    static const QRegularExpression time(
        uR"(^\D*(?<![.,])(\d+(?:[.,]\d+)?)(?:/(\d+))? ?(SEG|MIN)(?:UND|UT)?O?S?(?![A-Z])\D*$)"_s);
    const QRegularExpressionMatch match = time.match(name);
    const double parts = match.hasCaptured(2) ? number(match.captured(2)) : 1;
    const double unit = match.captured(3) == u"MIN" ? 60 : 1;
    const double figure = number(match.captured(1).replace(u',', u'.'));
    return match.hasMatch() && parts > 0 ? figure / parts * unit : 0;
}

bool hasOperandWith(const Programa61 &programa, const QString &text) {
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (programa.Main(Programa61::OperandValue + operand, row).contains(text))
                return true;
    return false;
}

/// Clocks count the turns of a group, so another frequency changes all times of the program.
void tellUntrueClock(Workbench &workbench) {
    constexpr double meant = 0.05; // as the time base module's 1024 hertz for 1000
    const TimeBaseSettings timeBase = readTimeBase(workbench.open.sistema);
    if (timeBase.group == noGroup)
        return;
    const auto isTold = [&](const QString &name, double seconds, const QString &operand) {
        const double told = secondsIn(name);
        if (told == 0 || std::abs(told - seconds) <= meant * told
            || !hasOperandWith(workbench.open.programa, operand))
            return false;
        warn(workbench,
             u"%1 Dura Ahora %2 Segundos, y con Él Cambian los Tiempos que lo Usan. "
             "Corrija los Divisores en Bases de Tiempo y Pulsos, o Cámbiele el Nombre"_s.arg(
                 name, QString::number(seconds, 'g', 3)));
        return true;
    };
    double period = 1 / turnsInSecond(workbench.open.sistema, groupRow(timeBase.group));
    double ofPulses = 0;
    for (int clock = 1; clock <= clockCount; ++clock) {
        const int divisor = clock == 1 ? 1 : timeBase.divisors[clock - 1];
        if (divisor == 0)
            continue;
        period *= divisor;
        if (clock == timeBase.clockOfPulses)
            ofPulses = period;
        const QString &name = timeBase.clocks[clock - 1];
        if (isTold(name, period, decimal(clock) + u",CLOCK_"_s)
            || isTold(name, period, u'[' + name + u']'))
            return;
    }
    for (const QString &pulse : timeBase.pulses)
        if (ofPulses *= 2; ofPulses > 0 && isTold(pulse, ofPulses, pulse))
            return;
}

/// Lines that were copied keep their variables, and all calls of a module use the same ones.
void tellSharedMemories(Workbench &workbench) {
    if (const QStringList shared = sharedMemories(workbench.build); !shared.isEmpty())
        warn(workbench,
             u"Los Temporizadores o Flancos que Usan %1 Trabajarán Mal, Porque lo Cambian más "
             "de una Vez en Cada Vuelta. Déle a Cada Uno su Propia Variable o Bit, y Llame "
             "una Sola Vez la Rutina o el Proceso que los Tenga"_s.arg(shared.join(u", "_s)));
}

void tellMisreadEdge(Workbench &workbench) {
    const std::optional<MisreadEdge> misread = findMisreadEdge(workbench.build);
    if (!misread)
        return;
    emit workbench.servicios.showRow(misread->row, CursorMark::SearchHit);
    warn(
        workbench,
        u"%1 Vale 1 Durante una Vuelta del Grupo que Barre su Puerto, y Esta Tarea es más %2. Pase "
        "Este Dispositivo a una Tarea de Ese Grupo, o Use el Nivel con un FLANCO"_s.arg(
            misread->edge, misread->isMissed ? u"Lenta: Casi Nunca lo Ve"_s
                                             : u"Rápida: lo Cuenta Varias Veces"_s));
}

void tellUnsignedComparison(Workbench &workbench) {
    const std::optional<UnsignedComparison> comparison = findUnsignedComparison(workbench.build);
    if (!comparison)
        return;
    emit workbench.servicios.showRow(comparison->row, CursorMark::SearchHit);
    warn(
        workbench,
        u"%1 Puede Ser Negativo, y para Este Dispositivo eso es Más que Cualquier Positivo. Use la "
        "COMPARACION con Signo del Grupo FRACCIONES, con el Formato de 16 Bits"_s.arg(
            comparison->variable));
}

/// Copied lines keep their output, too.
void tellLostOutput(Workbench &workbench) {
    const std::optional<LostOutput> lost = findLostOutput(workbench.build);
    if (!lost)
        return;
    emit workbench.servicios.showRow(lost->row, CursorMark::SearchHit);
    warn(workbench,
         u"Lo que Este Dispositivo le Da a %1 se Pierde: Después Otro le Da Siempre su Propio "
         "Valor. Elija Otra Salida, o Una las Dos Entradas con un Dispositivo O"_s.arg(lost->pin));
}

void tellUnchosenOperand(Workbench &workbench) {
    const std::optional<UnchosenOperand> unchosen = findUnchosenOperand(workbench.build);
    if (!unchosen)
        return;
    emit workbench.servicios.showRow(unchosen->row, CursorMark::SearchHit);
    warn(workbench,
         u"Este Dispositivo Lee %1, que Ninguno Escribe: para Él Siempre Vale 0. Elija lo "
         "que Debe Leer"_s.arg(unchosen->name));
}

void tellHalfWrittenWord(Workbench &workbench) {
    const std::optional<HalfWrittenWord> word = findHalfWrittenWord(workbench.build);
    if (!word)
        return;
    emit workbench.servicios.showRow(word->row, CursorMark::SearchHit);
    warn(workbench,
         u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto: los que Leen el Entero "
         "Encuentran 256 Veces el Valor. Páselo con la COPIA de un Byte en un Entero, o Use un "
         "Dispositivo de Enteros"_s.arg(word->name));
}

void tellUnchosenField(Workbench &workbench) {
    if (const std::optional<UnchosenField> unchosen = findUnchosenField(workbench.build))
        warn(workbench,
             u"Ningún Dispositivo Dice qué Muestra el Campo %1 del Formato %2. Ponga una "
             "PRESENTACION en [%3_%4], o Quite ese Campo. Cada Campo Tiene Hasta Cuatro "
             "Cifras"_s.arg(decimal(unchosen->field + 1), zeroPadded(unchosen->format, 2),
                            workbench.open.sistema[cell::formatPointerPrefix],
                            decimal(unchosen->field)));
}

bool hasCode(QStringView lines) {
    return std::ranges::any_of(lines.split(lineEnd), [](QStringView line) {
        return !line.trimmed().isEmpty() && !line.trimmed().startsWith(u';');
    });
}

/// An editable device ends at its first empty line. Who has parted its code by one does not expect
/// that.
void tellCutDevice(Workbench &workbench) {
    const Programa61 &programa = workbench.open.programa;
    const auto isCut = [&](const QString &operand) {
        const QString lines = operand.startsWith(u"[[")
                                  ? deviceLines(programa, operand).value_or(QString())
                                  : QString();
        const qsizetype end = lines.indexOf(lineEnd + lineEnd);
        return end >= 0 && hasCode(QStringView(lines).sliced(end));
    };
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                if (const QString &name = programa.Main(Programa61::OperandValue + operand, row);
                    isCut(name))
                    return warn(
                        workbench,
                        u"El Dispositivo %1 Termina en su Primera Línea Vacía: lo que "
                        "Escribió Debajo no Está en el Programa. Quite esa Línea"_s.arg(name));
}

void tellForeignStateFlag(Workbench &workbench) {
    const std::optional<ForeignStateFlag> foreign = findForeignStateFlag(workbench.build);
    if (!foreign)
        return;
    emit workbench.servicios.showRow(foreign->row, CursorMark::SearchHit);
    warn(
        workbench,
        u"Este Dispositivo Está en un Estado de %1 y Usa %2, que es de Otra Secuencia. Si lo Copió "
        "de Allí, Elija la Bandera de la Suya"_s.arg(foreign->sequence, foreign->flag));
}

} // namespace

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
    tellUntrueClock(workbench);
    tellSharedMemories(workbench);
    tellMisreadEdge(workbench);
    tellUnsignedComparison(workbench);
    tellLostOutput(workbench);
    tellForeignStateFlag(workbench);
    tellUnchosenOperand(workbench);
    tellHalfWrittenWord(workbench);
    tellUnchosenField(workbench);
    tellCutDevice(workbench);
}
