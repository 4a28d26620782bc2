#include "build/codegen/clock_readers.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"
#include "tasks/sequences.h"

#include <QSet>

#include <algorithm>

namespace {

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

QList<BuildRemark> findMisreadEdge(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const BriefBits bits = briefBits(survey);
    for (const auto &sheet : survey.sheets) {
        const Runners groups = sheet.runners & (groupBit(scanGroupCount) - 1);
        for (const auto &block : sheet.blocks)
            for (const QString &name : block.operands) {
                if (addsUp(survey.programa, block)
                    && isTooFastFor(sheet.runners, survey.sistema, survey.real(name)))
                    remarks += BuildRemark{
                        u"%1 Marca Más de una Vez en una Vuelta de Esta Tarea, que Cuenta "
                        "una Sola. Use un Reloj más Lento, o una Tarea más Rápida"_s.arg(name),
                        block.row};
                const auto bit = bits.constFind(name);
                const bool isEndless = isDelay(block.operation) && name == block.operands.first()
                                       && !isNegated(survey.programa, block.row, 0);
                if (groups == 0 || bit == bits.cend() || bit->group == scanGroupCount || isEndless)
                    continue;
                // A routine may look for several groups, but then it must not count.
                if (areSlowerThan(bit->group, sheet.runners)
                    || (groups != groupBit(bit->group)
                        && (addsUp(survey.programa, block)
                            || goesOnAgain(survey, sheet, block, name))))
                    remarks +=
                        remarkOn(name, block.row, groups >= groupBit(bit->group + 1), bit->isOwn);
            }
    }
    return remarks;
}
