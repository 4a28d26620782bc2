#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "model/program/rows.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

/// The codes of the blocks that start a transfer: with the sense of their enabler, if they have
/// one, and the kind of their length.
const QRegularExpression transferCode(u"^(?:RD([BC]?)[Mm]|WR([BC]?)[Ww])([FK])[KÑ]"_s);

/// A block that has the bus from then on, until the next call of its service.
struct Owner {
    int row;
    QString enabler, sense;
    Nesting nesting;

    bool isAlways() const { return enabler == u"[VERDADERO]" && sense == u"B"; }
    bool hasEachTurn() const { return isAlways() && nesting.branches.isEmpty(); }
    bool worksBefore(const Owner &other) const {
        return row != other.row && nesting.encloses(other.nesting)
               && (isAlways() || (enabler == other.enabler && sense == other.sense));
    }
};

/// Who calls the service.
Runners serverOf(const ProgramSurvey &survey) {
    Runners runners = 0;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (block.operation == u"LL" && block.operands.contains(u"I2CDEVICE"_s))
                runners |= sheet.runners;
    return runners;
}

} // namespace

QList<BuildRemark> findStarvedTransfer(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Programa61 &programa = survey.programa;
    const Runners server = serverOf(survey);
    QList<Owner> ofGroup; // its tasks take turns, and only they let go of the bus
    // Who takes it last in one turn may have it in the next one.
    for (const bool isNextTurn : {false, true}) {
        ofGroup.removeIf([](const Owner &owner) { return !owner.hasEachTurn(); });
        for (const auto &sheet : survey.sheets) {
            if (sheet.runners == 0)
                continue;
            QList<Owner> ofSheet;
            const bool isServer = isScanTask(sheet.segment) && sheet.runners == server;
            QList<Owner> &owners = isServer ? ofGroup : ofSheet;
            Nesting nesting;
            for (const auto &block : sheet.blocks) {
                nesting.goOn(programa, block.row);
                const auto code =
                    transferCode.match(programa.Main(Programa61::Instruction, block.row));
                if (!code.hasMatch()) {
                    owners.removeIf([&](const Owner &owner) {
                        return block.operation == u"LL" || survey.writes(block, owner.enabler);
                    });
                    continue;
                }
                const QString sense = code.captured(1) + code.captured(2);
                const Owner owner = sense.isEmpty()
                                        ? Owner{block.row, u"[VERDADERO]"_s, u"B"_s, nesting}
                                        : Owner{block.row, block.operands[0], sense, nesting};
                const bool starves = std::ranges::any_of(
                    owners, [&](const Owner &earlier) { return earlier.worksBefore(owner); });
                if (starves && isNextTurn)
                    remarks += BuildRemark{
                        u"Este Dispositivo Nunca Trabaja: en Cada Vuelta Encuentra el Bus I2C "
                        "Ocupado por Otro. Habilítelos por Turnos, Como Dice la Ayuda del Bus "
                        "I2C"_s,
                        block.row};
                // What hangs on a wire has its own enabler, and no bytes are no transfer.
                if (levelOf(programa, block.row) == level::first && code.captured(3) == u"K")
                    owners += owner;
            }
        }
    }
    return remarks;
}
