#include "build/codegen/clock_readers.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "build/remarks/repeated_work.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

QStringList namesIn(const ProgramSurvey::Sheet &sheet) {
    QStringList names;
    for (const auto &block : sheet.blocks)
        for (const QString &name : block.operands)
            if (!isWire(name) && !names.contains(name))
                names += name;
    return names;
}

/// The flag tells the end of a state, which lasts from the change until the sequence runs next: a
/// block below a change in its own sheet always sees it.
bool seesOwnChange(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, int row,
                   const QString &flag) {
    const auto sequence = survey.sequencesByFlag.constFind(flag);
    return sequence != survey.sequencesByFlag.cend()
           && flag == stateFlagsOf(survey.sistema, *sequence).value(1)
           && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
                  return block.row < row && !targetStateIn(survey.programa, block.row).isEmpty()
                         && sequenceNamedIn(survey.sistema, survey.programa, block.row)
                                == *sequence;
              });
}

/// A delay that waits for the edge never ends, which another remark tells.
bool isEndlessDelay(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                    const QString &edge) {
    return isDelay(block.operation) && edge == block.operands.first()
           && !isNegated(survey.programa, block.row, 0);
}

/// What becomes of an edge of one group in a sheet that works, or counts, for these.
QString readingIn(Runners runners, int groupOfEdge) {
    if (areSlowerThan(groupOfEdge, runners))
        return u"Esta Tarea es más Lenta: Puede no Verlo"_s;
    if (someAreInterrupts(runners))
        return u"una Interrupción Tiene su Propio Paso: Puede Contarlo Varias Veces, o Ninguna"_s;
    return runners % groupBit(groupOfEdge) != 0
               ? u"Esta Tarea es más Rápida: lo Cuenta Varias Veces"_s
               : u"Este Dispositivo También Trabaja en uno más Lento: Puede Contarlo Dos Veces"_s;
}

BuildRemark remarkOn(const QString &edge, const BriefBit &bit, Runners runners, int row) {
    const QString groupNames[] = {u"Rápido"_s, u"Normal"_s, u"Lento"_s};
    const bool isFlag = bit.isOwn || edge.startsWith(u'[');
    return {u"%1 Vale 1 Durante una Vuelta del Grupo %2, y %3. Pase Este Dispositivo a una "
            "Tarea de Ese Grupo%4"_s.arg(edge,
                                         bit.isOwn ? groupNames[bit.group]
                                         : isFlag  ? u"que Ejecuta su Secuencia"_s
                                                   : u"que Barre su Puerto"_s,
                                         readingIn(runners, bit.group),
                                         isFlag ? QString() : u", o Use el Nivel con un FLANCO"_s),
            row};
}

/// An edge found in an interrupt lasts until that comes again, which no task goes by.
QList<BuildRemark> edgesOfInterrupt(const ProgramSurvey &survey, const RepeatedWork &repeated,
                                    const ProgramSurvey::Sheet &interrupt) {
    constexpr int output = 2;
    QList<BuildRemark> remarks;
    for (const auto &block : interrupt.blocks) {
        const QString &name = block.operands[output];
        if (!makesEdge(survey.programa, block, {}) || isWire(name) || name.startsWith(u'[')
            || survey.writesElsewhere(block, name))
            continue;
        for (const auto &sheet : survey.sheets)
            if (someAreGroups(sheet.runners) && !someAreInterrupts(sheet.runners))
                for (const int row : repeated.rowsBehind(sheet, name))
                    remarks += BuildRemark{
                        u"%1 Vale 1 Hasta que Vuelva su Interrupción, que Tiene su Propio Paso: "
                        "Esta Tarea Puede Contarlo Varias Veces, o Ninguna. Ponga Aquí el "
                        "FLANCO"_s.arg(name),
                        row};
    }
    return remarks;
}

} // namespace

QList<BuildRemark> findMisreadEdge(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const BriefBits bits = briefBits(survey, Pulses::AndRepeated);
    const RepeatedWork repeated(survey);
    for (const auto &sheet : survey.sheets) {
        if (someAreInterrupts(sheet.runners) && !someAreGroups(sheet.runners))
            remarks += edgesOfInterrupt(survey, repeated, sheet);
        for (const QString &name : namesIn(sheet)) {
            if (isTooFastFor(sheet.runners, survey.sistema, survey.real(name)))
                for (const int row : repeated.rowsBehind(sheet, name))
                    remarks += BuildRemark{
                        u"%1 Marca Más de una Vez en una Vuelta de Esta Tarea, que Cuenta "
                        "una Sola. Use un Reloj más Lento, o una Tarea más Rápida"_s.arg(name),
                        row};
            const auto bit = bits.constFind(name);
            if (sheet.runners == 0 || bit == bits.cend() || bit->group == scanGroupCount)
                continue;
            if (areSlowerThan(bit->group, sheet.runners)) {
                for (const auto &block : sheet.blocks)
                    if (block.operands.contains(name) && !isEndlessDelay(survey, block, name)
                        && !seesOwnChange(survey, sheet, block.row, name))
                        remarks += remarkOn(name, *bit, sheet.runners, block.row);
            } else if (sheet.runners != groupBit(bit->group))
                // A routine may look for several groups, but then it must not count.
                for (const int row : repeated.rowsBehind(sheet, name))
                    if (!bit->isOwn || std::ranges::count(remarks, row, &BuildRemark::row) == 0)
                        remarks += remarkOn(name, *bit, sheet.runners, row);
        }
    }
    return remarks;
}
