#include "build/codegen/interrupt_checks.h"

#include "build/codegen/assembly_line.h"
#include "build/codegen/module_operands.h"
#include "build/resources/display.h"
#include "build/resources/scan_groups.h"
#include "build/resources/service_plan.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/name_marks.h"
#include "model/program/segments.h"
#include "platform/text.h"

#include <algorithm>

namespace {

bool needsInputs(const Sistema61 &sistema, const QString &module) {
    for (int index = 0; index < segment::moduleCount; ++index)
        if (Propfunciones::presenta(sistema[moduleName(index)]) == module)
            return !certainInputs(sistema, segment::module(index)).isEmpty();
    return false;
}

/// In the user's assembly, or in the library, whose labels end in "_".
bool isLabel(const QString &assembly, const QString &name) {
    return (name.endsWith(u'_') && !name.contains(u' '))
           || std::ranges::any_of(assembly.split(lineEnd),
                                  [label = name + u':'](const QString &line) {
                                      return line.trimmed().startsWith(label);
                                  });
}

/// Follows a routine of the user's assembly to its end, past the branches that it may take.
bool endsLikeSubroutine(const QString &assembly, const QString &name) {
    const QStringList lines = upper(assembly).split(lineEnd);
    const auto lineOf = [&lines](const QString &label) {
        const auto begins = [start = label + u':'](const QString &line) {
            return line.startsWith(start);
        };
        return std::ranges::find_if(lines, begins) - lines.begin();
    };
    qsizetype jumps = 0;
    for (qsizetype at = lineOf(name); at < lines.size() && jumps < lines.size(); ++at) {
        const AssemblyLine line = AssemblyLine::parse(lines[at]);
        if (line.mnemonic == u"RTS" || line.mnemonic == u"RTI")
            return line.mnemonic == u"RTS";
        if (line.mnemonic == u"BRA" || line.mnemonic == u"JMP") {
            ++jumps;
            at = lineOf(line.operand.toString()) - 1;
        }
    }
    return false; // it ends where nobody can tell
}

QString problemOf(const BuildContext &context, const QString &routine) {
    const Thing thing = thingNamed(context.prepared, routine).thing;
    if (thing == Thing::Module && needsInputs(context.sistema, routine))
        return u"NECESITA ENTRADAS"_s;
    if (thing == Thing::Unknown && !isLabel(context.programa.Rutinas, routine))
        return u"NO EXISTE"_s;
    if (thing == Thing::Unknown)
        return endsLikeSubroutine(context.programa.Rutinas, routine)
                   ? u"TERMINA EN RTS, NO EN RTI"_s
                   : QString();
    const bool isDrawn = Aliastoreal(context.prepared.aliases, routine).text.startsWith(u"RUT");
    return isDrawn ? QString() : u"NO ES UNA RUTINA DE SERVICIO"_s;
}

/// The routines that a service calls, where it needs them.
QStringList routinesOfServices(const BuildContext &context) {
    const Sistema61 &sistema = context.sistema;
    QStringList routines;
    if (someGroupServes(sistema, group::display)
        && (ChosenDisplay::of(sistema).type == DisplayType::Routine
            || !sistema[cell::displayRoutineChange].isEmpty()))
        routines += sistema[cell::displayRoutine];
    if (const QString keypad = context.prepared.figures.value(u"keypadKind"_s);
        keypad == u"decoded" || keypad == u"coded")
        routines += sistema[cell::keyRoutine];
    if (presentSampler(sistema) == Sampler::Subroutine)
        routines += sistema[cell::samplerArgument];
    return routines;
}

} // namespace

QString checkCalledRoutine(const BuildContext &context, const QString &routine) {
    if (!servesInterrupt(context.sistema, routine))
        return {};
    return u"%1 ATIENDE UNA INTERRUPCION, Y EL PROGRAMA NO LA PUEDE LLAMAR. PASE SUS DISPOSITIVOS "
           "A OTRA RUTINA, Y LLAMELA DESDE LOS DOS LUGARES"_s.arg(routine);
}

QString checkServiceRoutines(const BuildContext &context) {
    for (int vector = vectors::first; vector <= vectors::last; ++vector) {
        const QString routine = context.sistema.Interfaz(vector, row::interruptVectors);
        if (routine.isEmpty() || routine.startsWith(u"__"))
            continue;
        if (const QString problem = problemOf(context, routine); !problem.isEmpty())
            return u"%1 NO PUEDE ATENDER UNA INTERRUPCION: %2"_s.arg(routine, problem);
    }
    for (const QString &routine : routinesOfServices(context)) {
        if (routine.isEmpty()) // the service itself says that it is missing
            continue;
        const Thing thing = thingNamed(context.prepared, routine).thing;
        if (thing == Thing::Unknown && !isLabel(context.programa.Rutinas, routine))
            return u"NO EXISTE EL NOMBRE "_s + routine;
        if (thing != Thing::Unknown && thing != Thing::Routine && thing != Thing::Module)
            return routine + u" NO ES UNA RUTINA QUE UN SERVICIO PUEDA LLAMAR"_s;
        if (const QString problem = checkCalledRoutine(context, routine); !problem.isEmpty())
            return problem;
    }
    return {};
}
