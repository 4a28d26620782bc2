#include "build/codegen/clock_readers.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/ports.h"
#include "model/program/pin_options.h"
#include "tasks/sequences.h"

#include <QHash>
#include <QSet>

#include <algorithm>

namespace {

/// The edges as blocks name them, "PULSA_N", with the place of their group.
QHash<QString, int> edgesOf(const Sistema61 &sistema) {
    QHash<QString, int> edges;
    const QList<ReadingGroup> groups = readingGroups(sistema);
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            for (const int names : {row::inputRises, row::inputFalls})
                for (int group = 0; group < groups.size(); ++group)
                    if (const QString &name = sistema.Interfaz(pin.number, names);
                        !name.isEmpty() && groups[group].reads(pin))
                        edges.insert(name + u'_' + groups[group].letter, group);
    return edges;
}

/// The bits that tell when a state begins or ends, with the place of the group that runs it.
QHash<QString, int> stateFlagsByGroup(const ProgramSurvey &survey) {
    QHash<QString, int> flags;
    for (const auto &[flag, sequence] : survey.sequencesByFlag.asKeyValueRange())
        for (int group = 0; group < scanGroupCount; ++group)
            if (survey.flow[std::size_t(segment::firstState(sequence))] == groupBit(group))
                flags.insert(flag, group);
    return flags;
}

/// Twice is more than once: it toggles, counts, shifts, or works out a variable from itself. What
/// is joined with itself by AND or OR, as an order that holds itself, stays the same.
bool addsUp(const Programa61 &programa, const ProgramSurvey::Block &block) {
    const auto &[row, operation, operands] = block;
    if (QStringView(u"AN OR AL OL").contains(operation))
        return false;
    if (QStringView(u"TG RT SR SL DS").contains(operation))
        return true;
    QSet<QString> read, written;
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        if (const QString &name = operands[operand]; !name.isEmpty())
            (OperandUse::of(programa, row, operand).writes ? written : read) += name;
    return read.intersects(written);
}

/// A state goes on to another one that also changes for this edge, and finds it in the next turn.
bool goesOnAgain(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                 const ProgramSurvey::Block &block, const QString &edge) {
    const QString next = targetStateIn(survey.programa, block.row);
    return sheet.sequence >= 0 && !next.isEmpty()
           && std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &other) {
                  return other.sequence == sheet.sequence && other.state == next
                         && std::ranges::any_of(other.blocks, [&](const auto &change) {
                                return !targetStateIn(survey.programa, change.row).isEmpty()
                                       && change.operands.contains(edge);
                            });
              });
}

/// An edge found by a block, or an edge and something else.
bool makesEdge(const Programa61 &programa, const ProgramSurvey::Block &block,
               const QSet<QString> &edges) {
    constexpr int output = 2; // of both, unless they have an enabler
    if (isNegated(programa, block.row, output))
        return false;
    bool joinsEdge = false;
    for (int operand = 0; operand < output; ++operand)
        joinsEdge |=
            edges.contains(block.operands[operand]) && !isNegated(programa, block.row, operand);
    return block.operation == u"FL" || block.operation == u"FC"
           || (block.operation == u"AN" && joinsEdge);
}

/// The user's own flags that last one turn, since only such blocks write them, each with the place
/// of the group that does it; without one when several do.
QHash<QString, int> ownEdges(const ProgramSurvey &survey, const QHash<QString, int> &edges) {
    QSet<QString> known{edges.keyBegin(), edges.keyEnd()}, others;
    QHash<QString, int> own;
    for (const auto &sheet : survey.sheets) {
        int group = 0;
        while (group < scanGroupCount && sheet.runners != groupBit(group))
            ++group;
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            const bool copiesEdge = block.operation == u"MB"
                                    && known.contains(block.operands.first())
                                    && !isNegated(survey.programa, block.row, 0)
                                    && !isNegated(survey.programa, block.row, 1);
            for (int index = 0; index < block.operands.size(); ++index) {
                const QString &name = block.operands[index];
                if (name.isEmpty() || index == memoryOperand(survey.programa, block.row)
                    || !OperandUse::of(survey.programa, block.row, index).writes)
                    continue;
                // Who does not work in every turn leaves the flag as it is.
                if (isScanTask(sheet.segment) && nesting.branches.isEmpty()
                    && (copiesEdge || makesEdge(survey.programa, block, known))
                    && !own.contains(name)) {
                    own.insert(name, group);
                    known += name;
                } else {
                    others += name;
                }
            }
        }
    }
    for (const QString &name : std::as_const(others))
        own.remove(name);
    return own;
}

/// A delay never ends when what it waits for lasts one turn.
std::optional<BuildRemark> findEndlessDelay(const ProgramSurvey &survey,
                                            const QSet<QString> &edges) {
    for (const auto &sheet : survey.sheets) {
        bool isWireEdge = false;
        for (const auto &block : sheet.blocks) {
            const QString &input = block.operands.first();
            if (isDelay(block.operation) && !isNegated(survey.programa, block.row, 0)
                && (input == u"[[ BIT ]]" ? isWireEdge : edges.contains(input))
                && sheet.runners != 0)
                return BuildRemark{
                    u"Este RETARDO Nunca Termina: su Entrada Solo Vale 1 Durante una Vuelta. "
                    "Use el Nivel de la Entrada o una Bandera, y en un Estado el TEMPORIZADOR "
                    "de Estados"_s,
                    block.row};
            isWireEdge = makesEdge(survey.programa, block, edges);
        }
    }
    return {};
}

BuildRemark remarkOn(const QString &bit, int row, bool isMissed, bool isOwn) {
    const bool isFlag = isOwn || bit.startsWith(u'[');
    return {u"%1 Vale 1 Durante una Vuelta del Grupo que %2, y Esta Tarea es más %3. Pase Este "
            "Dispositivo a una Tarea de Ese Grupo%4"_s.arg(
                bit,
                isOwn    ? u"la Escribe"_s
                : isFlag ? u"Ejecuta su Secuencia"_s
                         : u"Barre su Puerto"_s,
                isMissed ? u"Lenta: Casi Nunca lo Ve"_s : u"Rápida: lo Cuenta Varias Veces"_s,
                isFlag ? QString() : u", o Use el Nivel con un FLANCO"_s),
            row};
}

} // namespace

std::optional<BuildRemark> findMisreadEdge(const ProgramSurvey &survey) {
    QHash<QString, int> edges = edgesOf(survey.sistema);
    edges.insert(stateFlagsByGroup(survey));
    const QHash<QString, int> own = ownEdges(survey, edges);
    for (const auto &[name, group] : own.asKeyValueRange())
        if (!name.startsWith(u'[') && group < scanGroupCount)
            edges.insert(name, group);
    for (const auto &sheet : survey.sheets) {
        const Runners groups = sheet.runners & (groupBit(scanGroupCount) - 1);
        for (const auto &block : sheet.blocks)
            for (const QString &name : block.operands) {
                const auto edge = edges.constFind(name);
                if (addsUp(survey.programa, block)
                    && isTooFastFor(sheet.runners, survey.sistema, survey.real(name)))
                    return BuildRemark{
                        u"%1 Marca Más de una Vez en una Vuelta de Esta Tarea, que Cuenta "
                        "una Sola. Use un Reloj más Lento, o una Tarea más Rápida"_s.arg(name),
                        block.row};
                if (groups == 0 || edge == edges.cend())
                    continue;
                if (isDelay(block.operation) && name == block.operands.first()
                    && !isNegated(survey.programa, block.row, 0))
                    return BuildRemark{
                        u"Este RETARDO Nunca Termina: %1 Solo Vale 1 Durante una Vuelta. Use el "
                        "Nivel de la Entrada o una Bandera, y en un Estado el TEMPORIZADOR de "
                        "Estados"_s.arg(name),
                        block.row};
                // A routine may look for several groups, but then it must not count.
                const bool isMissed = areSlowerThan(*edge, sheet.runners);
                if (isMissed
                    || (groups != groupBit(*edge)
                        && (addsUp(survey.programa, block)
                            || goesOnAgain(survey, sheet, block, name))))
                    return remarkOn(edge.key(), block.row, groups >= groupBit(*edge + 1),
                                    own.contains(edge.key()));
            }
    }
    const QSet<QString> brief{edges.keyBegin(), edges.keyEnd()};
    return findEndlessDelay(survey, brief + QSet<QString>{own.keyBegin(), own.keyEnd()});
}
