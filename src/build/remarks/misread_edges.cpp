#include "build/codegen/clock_readers.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "build/remarks/repeated_work.h"
#include "build/remarks/sequence_course.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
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
                  return block.row < row && changesSequence(survey, block, *sequence);
              });
}

/// A delay that waits for the edge never ends, which another remark tells.
bool isEndlessDelay(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                    const QString &edge) {
    return isDelay(block.operation) && edge == block.operands.first()
           && !isNegated(survey.programa, block.row, 0);
}

/// How often the fastest of them comes by in a second; 0: that is not known.
double paceOf(const Sistema61 &sistema, Runners runners) {
    for (int group = 0; group < scanGroupCount; ++group)
        if (runners & groupBit(group))
            return turnsInSecond(sistema, scanGroups[group]);
    return callsInSecond(sistema, runners);
}

/// What lasts one turn of the others has mostly gone before these look.
bool mayMiss(const ProgramSurvey &survey, Runners runners, Runners others) {
    if (someAreGroups(runners) && someAreGroups(others))
        return areSlowerThan(slowestGroupOf(others), runners);
    const double pace = paceOf(survey.sistema, runners);
    return pace > 0 && isSlower(pace, paceOf(survey.sistema, others));
}

const QString missed = u"Esta Tarea es más Lenta: Puede no Verlo"_s;

/// What becomes of an edge of one group in a sheet that counts for these.
QString countingIn(Runners runners, int groupOfEdge) {
    if (someAreInterrupts(runners))
        return u"una Interrupción Tiene su Propio Paso: Puede Contarlo Varias Veces, o Ninguna"_s;
    return runners % groupBit(groupOfEdge) != 0
               ? u"Esta Tarea es más Rápida: lo Cuenta Varias Veces"_s
               : u"Este Dispositivo También Trabaja en uno más Lento: Puede Contarlo Dos Veces"_s;
}

BuildRemark remarkOn(const QString &edge, const BriefBit &bit, const QString &reading, int row) {
    const bool isFlag = bit.isOwn || edge.startsWith(u'[');
    return {u"%1 Vale 1 Durante una Vuelta del Grupo %2, y %3. Pase Este Dispositivo a una "
            "Tarea de Ese Grupo%4"_s.arg(edge,
                                         bit.isOwn ? groupNames[bit.group].toString()
                                         : isFlag  ? u"que Ejecuta su Secuencia"_s
                                                   : u"que Barre su Puerto"_s,
                                         reading,
                                         isFlag ? QString() : u", o Use el Nivel con un FLANCO"_s),
            row};
}

/// The blocks that are misled by a bit which lasts until its interrupt comes again.
QList<BuildRemark> readersOf(const ProgramSurvey &survey, const RepeatedWork &repeated,
                             const ProgramSurvey::Sheet &interrupt, const QString &bit) {
    QList<BuildRemark> remarks;
    const QString reason = u"%1 Vale 1 Hasta que Vuelva su Interrupción, que Tiene su Propio Paso: "
                           "Esta Tarea Puede %2. Ponga Aquí el FLANCO"_s;
    for (const auto &sheet : survey.sheets) {
        if (sheet.runners == 0 || (sheet.runners & interrupt.runners) != 0)
            continue;
        if (mayMiss(survey, sheet.runners, interrupt.runners)) {
            for (const auto &block : sheet.blocks)
                if (block.operands.contains(bit))
                    remarks += BuildRemark{reason.arg(bit, u"no Verlo"_s), block.row};
        } else
            for (const int row : repeated.rowsBehind(sheet, bit))
                remarks += BuildRemark{reason.arg(bit, u"Contarlo Varias Veces, o Ninguna"_s), row};
    }
    return remarks;
}

/// A routine that others call may rest for many turns, and leaves its bits as they are meanwhile.
bool isCalled(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    return std::ranges::count(survey.calls, sheet.segment, &SegmentCall::to) > 0;
}

/// An edge found in an interrupt lasts until that comes again, which no task goes by.
QList<BuildRemark> edgesOfInterrupt(const ProgramSurvey &survey, const RepeatedWork &repeated,
                                    const ProgramSurvey::Sheet &interrupt) {
    constexpr int output = 2;
    QList<BuildRemark> remarks;
    Nesting nesting;
    for (const auto &block : interrupt.blocks) {
        nesting.goOn(survey.programa, block.row);
        if (const QString &name = block.operands[output];
            makesEdge(survey.programa, block, {}) && nesting.branches.isEmpty() && !isWire(name)
            && !name.startsWith(u'[') && !survey.writesElsewhere(block, name))
            remarks += readersOf(survey, repeated, interrupt, name);
    }
    return remarks;
}

/// An output that changes with each turn, and that a slower group brings to its pin.
QList<BuildRemark> findLostPulses(const ProgramSurvey &survey, const BriefBits &bits) {
    const Programa61 &programa = survey.programa;
    const QMap<QString, int> writing = writingGroups(survey.sistema);
    /// Whose turn the output lasts; 0: it may last longer.
    const auto turnOf = [&](const ProgramSurvey::Sheet &sheet, const ProgramSurvey::Block &block,
                            const QString &output) -> Runners {
        if (const auto bit = bits.constFind(output); bit != bits.cend())
            return bit->group < scanGroupCount ? groupBit(bit->group) : 0;
        const bool alternates = block.operation == u"TG" && !mayBeDisabled(programa, block.row);
        const bool isPulse = !someAreGroups(sheet.runners)
                             && (makesEdge(programa, block, {}) || givesPulses(programa, block));
        return (alternates || isPulse) && !survey.writesElsewhere(block, output) ? sheet.runners
                                                                                 : 0;
    };
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets) {
        if (isCalled(survey, sheet))
            continue;
        for (Nesting nesting; const auto &block : sheet.blocks) {
            nesting.goOn(programa, block.row);
            for (int operand = 0; operand < block.operands.size(); ++operand) {
                const QString &output = block.operands[operand];
                const int writer = writing.value(output, byRoutine) - row::fastGroup;
                if (writer < 0 || !nesting.branches.isEmpty() || !survey.writes(block, output))
                    continue;
                if (const Runners turn = turnOf(sheet, block, output);
                    turn != 0 && mayMiss(survey, groupBit(writer), turn))
                    remarks += BuildRemark{
                        u"%1 Cambia por una Sola Vuelta de Esta Tarea, y el Grupo %2, que lo Lleva "
                        "a su Pin, es más Lento: Puede no Salir. Pase Este Dispositivo a una Tarea "
                        "de Ese Grupo, o las Salidas de su Puerto a uno más Rápido, en la Página "
                        "Estructura"_s.arg(output, groupNames[writer]),
                        block.row};
            }
        }
    }
    return remarks;
}

} // namespace

QList<BuildRemark> findMisreadEdge(const ProgramSurvey &survey) {
    const BriefBits bits = briefBits(survey, Pulses::AndRepeated);
    QList<BuildRemark> remarks = findLostPulses(survey, bits);
    const RepeatedWork repeated(survey);
    for (const auto &sheet : survey.sheets) {
        if (someAreInterrupts(sheet.runners) && !isCalled(survey, sheet))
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
            if (mayMiss(survey, sheet.runners, groupBit(bit->group))) {
                for (const auto &block : sheet.blocks)
                    if (block.operands.contains(name) && !isEndlessDelay(survey, block, name)
                        && !seesOwnChange(survey, sheet, block.row, name))
                        remarks += remarkOn(name, *bit, missed, block.row);
            } else if (sheet.runners != groupBit(bit->group) && !bit->isKey) // see findRepeatedKey
                // A routine may look for several groups, but then it must not count.
                for (const int row : repeated.rowsBehind(sheet, name))
                    if (!bit->isOwn || std::ranges::count(remarks, row, &BuildRemark::row) == 0)
                        remarks += remarkOn(name, *bit, countingIn(sheet.runners, bit->group), row);
        }
    }
    return remarks;
}
