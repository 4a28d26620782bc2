#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/repeated_work.h"
#include "build/remarks/task_blocks.h"
#include "model/configuration/name_marks.h"
#include "model/program/structure_check.h"

#include <algorithm>

namespace {

/// The user's own variables and flags that a block gives a value, whatever they held before. An
/// interrupt keeps those of the system, and an order to switch on or off stays one.
QStringList givenBy(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    QStringList names;
    for (int index = 0; index < block.operands.size() && !isLatch(block); ++index)
        if (const QString &name = block.operands[index];
            !name.isEmpty() && !name.startsWith(u'[')
            && OperandUse::of(survey.programa, block.row, index).writes)
            names += name;
    return names;
}

bool isReadIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, const QString &name) {
    return std::ranges::any_of(
        sheet.blocks, [&](const ProgramSurvey::Block &block) { return survey.reads(block, name); });
}

/// What a sheet leaves in variables for a routine that it calls below.
QStringList argumentsOf(const ProgramSurvey &survey, const ProgramSurvey::Sheet &caller, int call,
                        const ProgramSurvey::Sheet &routine) {
    QStringList names;
    for (const ProgramSurvey::Block &block : caller.blocks)
        if (block.row < call)
            names += givenBy(survey, block);
    names.removeIf([&](const QString &name) { return !isReadIn(survey, routine, name); });
    return names;
}

/// What a routine counts, and other blocks of it go by.
QStringList countsIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &routine) {
    QStringList names;
    for (const ProgramSurvey::Block &block : routine.blocks) {
        if (!goesOnFromItself(survey.programa, block))
            continue;
        for (int index = 0; index < block.operands.size(); ++index) {
            const QString &name = block.operands[index];
            const auto goesByIt = [&](const ProgramSurvey::Block &other) {
                return other.row != block.row && survey.reads(other, name)
                       && (!givenBy(survey, other).isEmpty()
                           || structureOf(survey.programa, other.row) != Structure::None);
            };
            if (!name.startsWith(u'[') && changesOperand(survey.programa, block.row, index)
                && std::ranges::any_of(routine.blocks, goesByIt))
                names += name;
        }
    }
    return names;
}

/// What both leave there for the same routine, and what that works out from it.
QStringList exchangedIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &routine,
                        const ProgramSurvey::Sheet &task, const QStringList &arguments,
                        const QStringList &ofInterrupt) {
    QStringList names;
    for (const QString &name : arguments)
        if (ofInterrupt.contains(name))
            names += name;
    if (names.isEmpty())
        return {};
    for (const ProgramSurvey::Block &block : routine.blocks)
        for (const QString &name : givenBy(survey, block))
            if (isReadIn(survey, routine, name) || isReadIn(survey, task, name))
                names += name;
    return names;
}

} // namespace

QList<BuildRemark> findInterruptedRoutine(const ProgramSurvey &survey) {
    const auto sheetOf = [&survey](int segment) {
        const auto sheet =
            std::ranges::find(survey.sheets, segment, &ProgramSurvey::Sheet::segment);
        return sheet == survey.sheets.end() ? nullptr : &*sheet;
    };
    QList<BuildRemark> remarks;
    for (const SegmentCall &call : survey.calls) {
        const ProgramSurvey::Sheet *task = sheetOf(call.from), *routine = sheetOf(call.to);
        if (!task || !routine || !nameOfCalled(call.to) || !someAreGroups(task->runners)
            || !someAreInterrupts(routine->runners))
            continue;
        QStringList names = countsIn(survey, *routine);
        const QStringList arguments = argumentsOf(survey, *task, call.row, *routine);
        for (const SegmentCall &other : survey.calls)
            if (const ProgramSurvey::Sheet *interrupt = sheetOf(other.from);
                other.to == call.to && interrupt && interrupt != task
                && someAreInterrupts(interrupt->runners))
                names += exchangedIn(survey, *routine, *task, arguments,
                                     argumentsOf(survey, *interrupt, other.row, *routine));
        names.removeDuplicates();
        if (!names.isEmpty())
            remarks += BuildRemark{
                u"Una Interrupción También Ejecuta %1, y Puede Entrar en Medio de Esta Tarea y "
                "Cambiarle %2. Llámela Solo Desde la Tarea, Cuando la Interrupción Encienda un "
                "Booleano, o Haga para la Interrupción una Copia con Otras Variables"_s.arg(
                    Propfunciones::presenta(survey.sistema[*nameOfCalled(call.to)]),
                    names.join(u", ")),
                call.row};
    }
    return remarks;
}
