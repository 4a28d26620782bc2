#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"
#include "names/pins.h"
#include "names/sequences.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

bool isSystemBit(const QString &operand) {
    return operand.startsWith(u'[') && !operand.startsWith(u"[[");
}

/// It is 0 when the chip starts, since only timers and what switches on or off write it.
bool isOffAtStart(const ProgramSurvey &survey, const QString &bit) {
    bool isWritten = false;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (survey.writes(block, bit)) {
                // "[ARRANQUE]" and the like may be on then.
                const bool isKnown =
                    isScanTask(sheet.segment) && !isSystemBit(block.operands.first())
                    && (QStringView(u"ST RS").contains(block.operation)
                        || (hasClock(survey.programa, block.row)
                            && !isNegated(survey.programa, block.row, timerOutput)));
                if (!isKnown)
                    return false;
                isWritten = true;
            }
    return isWritten;
}

/// A block further down, or a state, does not let it stay on without an order.
bool isHeldBack(const ProgramSurvey &survey, const ProgramSurvey::Sheet &starting, int row,
                const QString &output) {
    const auto holdsBack = [&](const ProgramSurvey::Block &block) {
        return survey.writes(block, output)
               && (block.operation != u"RS" || isSystemBit(block.operands.first())
                   || isNegated(survey.programa, block.row, 0));
    };
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        return std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
            const bool isLater = sheet.segment == starting.segment && block.row > row;
            return (isLater || sheet.sequence >= 0) && holdsBack(block);
        });
    });
}

/// The sequence begins there by itself.
bool isFirstState(const ProgramSurvey &survey, const ProgramSurvey::Block &change) {
    const int sequence = sequenceNamedIn(survey.sistema, survey.programa, change.row);
    return sequence < 0
           || Listaestados(survey.sistema, sequence).value(0)
                  == targetStateIn(survey.programa, change.row);
}

/// What the block switches on by the edge, as far as the machine shows it: a state, or an output,
/// perhaps by a flag that is copied there.
QString startedBy(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                  const ProgramSurvey::Block &block) {
    if (block.operation == u"CE")
        return isFirstState(survey, block) ? QString() : targetStateIn(survey.programa, block.row);
    if (block.operation != u"ST")
        return {};
    const QStringList pins = Listasalidas(survey.sistema);
    const QString &bit = block.operands.value(1);
    if (isHeldBack(survey, sheet, block.row, bit))
        return {};
    if (pins.contains(bit))
        return bit;
    for (const auto &copy : sheet.blocks)
        if (copy.operation == u"MB" && copy.operands.first() == bit
            && !isNegated(survey.programa, copy.row, 0) && pins.contains(copy.operands.value(1)))
            return copy.operands[1];
    return {};
}

constexpr int edgeMemory = 1, edgeOutput = 2;

/// It finds the end of something that has not begun.
bool findsEndAtStart(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    return block.operation == u"FL" && isNegated(survey.programa, block.row, 0)
           && !isNegated(survey.programa, block.row, edgeOutput)
           && isOffAtStart(survey, block.operands.first())
           && !survey.writesElsewhere(block, block.operands[edgeMemory]);
}

/// By its name, or by the wire.
bool takesEdge(const ProgramSurvey::Block &edge, const ProgramSurvey::Block &block) {
    const QString &input = block.operands.first();
    return input == edge.operands[edgeOutput]
           || (block.row == edge.row + 1 && input == u"[[ BIT ]]");
}

} // namespace

QList<BuildRemark> findEdgeAtStart(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets) {
        if (!isScanTask(sheet.segment) || sheet.runners == 0)
            continue;
        Nesting nesting;
        const ProgramSurvey::Block *edge = nullptr; // the last one of this kind
        for (const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            if (!nesting.branches.isEmpty())
                continue;
            const QString started =
                edge && takesEdge(*edge, block) ? startedBy(survey, sheet, block) : QString();
            if (!started.isEmpty())
                remarks += BuildRemark{
                    u"Al Encender, %1 Vale 0, y el FLANCO lo Toma por su Final: %2 se Activa Sin "
                    "que Nadie lo Pida. Únalo con una Bandera que Diga que %1 ya Estuvo Activa"_s
                        .arg(edge->operands.first(), started),
                    block.row};
            if (findsEndAtStart(survey, block))
                edge = &block;
            else if (edge && survey.writes(block, edge->operands[edgeOutput]))
                edge = nullptr;
        }
    }
    return remarks;
}
