#include "build/remarks/repeated_work.h"

#include "build/codegen/operand_use.h"
#include "build/remarks/output_givers.h"
#include "build/remarks/sequence_course.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <QMultiHash>

#include <algorithm>

namespace {

struct GivenNames {
    QSet<QString> goingOn; ///< from what the block finds there
    QSet<QString> anew;    ///< the same each time
};

GivenNames namesGivenBy(const Programa61 &programa, const ProgramSurvey::Block &block) {
    const auto &[row, operation, operands] = block;
    QSet<QString> read, written;
    GivenNames given;
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const QString &name = operands[operand];
        if (isWire(name) || operand == memoryOperand(programa, row))
            continue;
        if (goesOnFrom(programa, row, operand))
            given.goingOn += name;
        else
            (OperandUse::of(programa, row, operand).writes ? written : read) += name;
    }
    given.anew = written - read;
    // What is joined with itself by AND or OR, as an order that holds itself, stays the same.
    if (!QStringView(u"AN OR AL OL").contains(operation))
        given.goingOn += written & read;
    return given;
}

QSet<int> rowsThatWorkBy(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                         const QString &bit) {
    return rowsBehindFlag(survey, sheet, [&](const QString &operand) { return operand == bit; });
}

} // namespace

bool goesOnFromItself(const Programa61 &programa, const ProgramSurvey::Block &block) {
    return !namesGivenBy(programa, block).goingOn.isEmpty();
}

QList<int> RepeatedWork::rowsBehind(const ProgramSurvey::Sheet &sheet, const QString &bit) const {
    const QSet<int> working = rowsThatWorkBy(m_survey, sheet, bit);
    QList<int> rows = countingRows(
        sheet, [&](int row) { return working.contains(row); }, countingCallsIn(sheet));
    for (const int row : working)
        if (goesOnAgain(sheet, row, bit))
            rows += row;
    return rows;
}

QList<int> RepeatedWork::countingRows(const ProgramSurvey::Sheet &sheet, const IsMeant &works,
                                      const QSet<int> &countingCalls) const {
    const Programa61 &programa = m_survey.programa;
    QList<int> rows;
    QMultiHash<QString, Nesting> anew; // what blocks above have given, and where they stand
    Nesting nesting;
    for (const auto &block : sheet.blocks) {
        nesting.goOn(programa, block.row);
        if (!works(block.row))
            continue;
        const auto isGoneOnFrom = [&](const QString &name) {
            return std::ranges::none_of(
                anew.values(name), [&](const Nesting &giver) { return giver.encloses(nesting); });
        };
        const GivenNames given = namesGivenBy(programa, block);
        if ((std::ranges::any_of(given.goingOn, isGoneOnFrom) || countingCalls.contains(block.row))
            && !worksOnce(sheet, block.row, nesting))
            rows += block.row;
        if (!mayBeDisabled(programa, block.row))
            for (const QString &name : given.anew)
                anew.insert(name, nesting);
    }
    return rows;
}

/// The sheet changes below what the block hangs on, or what it adds, as who counts an edge only
/// once or sets back what he has added.
bool RepeatedWork::worksOnce(const ProgramSurvey::Sheet &sheet, int row,
                             const Nesting &nesting) const {
    const Programa61 &programa = m_survey.programa;
    const auto isChangedBelow = [&](const ProgramSurvey::Block &asking, int operand) {
        const QString &name = asking.operands[operand];
        const bool isAsked =
            asking.row == row || OperandUse::of(programa, asking.row, operand).kind == u'B';
        return isAsked && !isWire(name) && !changesOperand(programa, asking.row, operand)
               && !m_survey.writes(asking, name)
               && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &other) {
                      return other.row > row && m_survey.writes(other, name);
                  });
    };
    return std::ranges::any_of(nesting.branches + QList{row}, [&](int last) {
        const int first = lineStart(programa, last, sheet.segment);
        return std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &asking) {
            if (asking.row < first || asking.row > last)
                return false;
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                if (isChangedBelow(asking, operand))
                    return true;
            return false;
        });
    });
}

QSet<int> RepeatedWork::countingCallsIn(const ProgramSurvey::Sheet &sheet) const {
    QSet<int> rows;
    for (const SegmentCall &call : m_survey.calls)
        for (const auto &called : m_survey.sheets)
            if (call.from == sheet.segment && call.to == called.segment && called.sequence < 0
                && !countingRows(called, [](int) { return true; }, {}).isEmpty())
                rows += call.row;
    return rows;
}

/// A state goes on to another one that also changes by this bit, and finds it in the next turn.
bool RepeatedWork::goesOnAgain(const ProgramSurvey::Sheet &sheet, int row,
                               const QString &bit) const {
    const QString next = targetStateIn(m_survey.programa, row);
    return sheet.sequence >= 0 && !next.isEmpty()
           && std::ranges::any_of(m_survey.sheets, [&](const ProgramSurvey::Sheet &other) {
                  return areOfOneSequence(m_survey, other, sheet) && other.state == next
                         && std::ranges::any_of(
                             rowsThatWorkBy(m_survey, other, bit), [this](int change) {
                                 return !targetStateIn(m_survey.programa, change).isEmpty();
                             });
              });
}
