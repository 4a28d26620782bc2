#include "build/codegen/linked_conditions.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

const QRegularExpression beginOfState(u"^7,ESTD"_s);

/// What the system sets for one turn: the edge of an input, a tick, the start of the chip, and the
/// begin of a state.
bool isPulse(const QString &real) {
    static const QRegularExpression others(u"^(\\d,(FL[AD].[A-Z]|CLOCK|PTICKS)|6,FLAG0)_$"_s);
    return real.contains(others) || real.contains(beginOfState);
}

/// Which operand the block switches off whenever that is on; -1: none.
int clearedIn(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
              const QList<int> &branches) {
    const Programa61 &programa = survey.programa;
    const int cleared = clearsEnabler(programa, block.row) ? 0 : block.operation == u"RS" ? 1 : -1;
    if (cleared < 0 || isNegated(programa, block.row, cleared))
        return -1;
    const QString real = survey.real(block.operands[cleared]);
    const auto comesWithIt = [&](int row) {
        return survey.real(programa.Main(Programa61::OperandValue, row)) == real
               && !isNegated(programa, row, 0) && !isLinked(programa, row);
    };
    const auto isOpenedByIt = [&](int row) {
        return operationOf(programa, row) == u"JP" && comesWithIt(row);
    };
    // Under any other condition it may be there to keep a button from those behind it.
    const bool hasOwnReason = cleared == 1 && !mayBeDisabled(programa, block.row);
    const bool isAlways =
        (hasOwnReason || comesWithIt(block.row)) && std::ranges::all_of(branches, isOpenedByIt);
    return isPulse(real) && isAlways ? cleared : -1;
}

/// In the order of their work.
int placeInGroup(int segment) {
    for (int slot = 0; slot < segment::fastTaskCount; ++slot)
        if (segment::fastTask(slot) == segment)
            return slot;
    return segment;
}

/// Those that run in the same turn, and only behind that row of a task.
Segments segmentsBehind(const ProgramSurvey &survey, const ProgramSurvey::Sheet &task, int row) {
    Segments before, behind;
    for (const auto &other : survey.sheets)
        if (isScanTask(other.segment) && other.runners == task.runners
            && other.segment != task.segment)
            (placeInGroup(other.segment) < placeInGroup(task.segment) ? before : behind)
                .set(std::size_t(other.segment));
    for (const SegmentCall &call : survey.calls)
        if (call.from == task.segment)
            (call.row < row ? before : behind).set(std::size_t(call.to));
    const CalledSegments called = calledSegments(survey.calls);
    return reachedFrom(behind, called) & ~reachedFrom(before, called);
}

bool isReadBehind(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, int row,
                  const QString &real) {
    const auto reads = [&](const ProgramSurvey::Block &block) {
        for (int index = 0; index < block.operands.size(); ++index)
            if (survey.real(block.operands[index]) == real
                && !OperandUse::of(survey.programa, block.row, index).writes)
                return true;
        return false;
    };
    // The next state may begin there.
    const auto runsSequence = [](const ProgramSurvey::Block &block) {
        return block.operation == u"SE";
    };
    const bool isOfState = real.contains(beginOfState);
    const auto first = std::ranges::upper_bound(sheet.blocks, row, {}, &ProgramSurvey::Block::row);
    const auto last =
        isOfState ? std::find_if(first, sheet.blocks.end(), runsSequence) : sheet.blocks.end();
    if (std::any_of(first, last, reads))
        return true;
    if (isOfState || !isScanTask(sheet.segment))
        return false;
    const Segments behind = segmentsBehind(survey, sheet, row);
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &other) {
        return behind[std::size_t(other.segment)] && other.runners == sheet.runners
               && std::ranges::any_of(other.blocks, reads);
    });
}

} // namespace

QList<BuildRemark> findClearedPulse(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets) {
        if (sheet.runners == 0)
            continue;
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            const int cleared = clearedIn(survey, block, nesting.branches);
            nesting.goOn(survey.programa, block.row);
            if (cleared < 0)
                continue;
            const QString &pulse = block.operands[cleared];
            if (isReadBehind(survey, sheet, block.row, survey.real(pulse)))
                remarks += BuildRemark{
                    u"Este Dispositivo Borra %1, y los que Siguen en la Misma Vuelta ya no lo Ven. "
                    "No lo Borre: se Apaga Solo"_s.arg(pulse),
                    block.row};
        }
    }
    return remarks;
}
