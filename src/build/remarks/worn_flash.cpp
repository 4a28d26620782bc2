#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/orders_by_time.h"
#include "build/remarks/sequence_course.h"
#include "model/program/input_boxes.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "platform/text.h"

#include <QHash>

#include <algorithm>
#include <utility>

namespace {

constexpr double erasesOfFlash = 10'000, writesOfEeprom = 1'000'000;

/// The first operand is the order by which the block works.
bool hasOrder(const ProgramSurvey &survey, int row) {
    return OperandUse::of(survey.programa, row, 0).kind == u'B';
}

/// How often the memory that a block changes can be changed. 0: the block changes none, or one that
/// does not wear, as a clock chip has.
double changesLeft(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    constexpr int kindOfDevice = 0xF0, eeprom = 0xA0; // in its address on the I2C bus
    if (block.operation == u"LL")
        return block.operands[1] == u"[RUTINA_BACKUP]" ? erasesOfFlash : 0;
    if (block.operation != u"WR")
        return block.operation == u"CL" ? erasesOfFlash : 0;
    const int device = hasOrder(survey, block.row) ? 3 : 2;
    if (block.operands.value(device + 1).isEmpty()) // an array in flash stands there
        return erasesOfFlash;
    const int address = writtenNumber(survey.real(block.operands[device]));
    return (address & kindOfDevice) == eeprom ? writesOfEeprom : 0;
}

/// In each turn, or with the time base, and so do the conditional blocks around it.
bool worksByItself(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, int row,
                   const QList<int> &branches, double changes) {
    const auto isOpen = [&](int branch) {
        return survey.programa.Main(Programa61::Instruction, branch).startsWith(u"JP")
               && hasOrder(survey, branch) && isOrderedByTime(survey, sheet, branch, changes);
    };
    return std::ranges::all_of(branches, isOpen)
           && (hasOrder(survey, row) ? isOrderedByTime(survey, sheet, row, changes)
                                     : levelOf(survey.programa, row) == level::first);
}

/// A line works with the ticks of a clock: as hours are counted.
bool isCountedByClock(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                      const QString &variable) {
    const auto ticks = [&survey](const QString &operand) {
        return ticksTooOften(survey, operand, erasesOfFlash);
    };
    bool byClock = false;
    for (const auto &block : sheet.blocks) {
        const bool goesOn = byClock && levelOf(survey.programa, block.row) > level::first;
        byClock = block.operation != u"RT" // a counter only lets few of them on
                  && (goesOn || std::ranges::any_of(block.operands, ticks));
        if (byClock && (block.operation == u"AD" || block.operation == u"SB")
            && survey.writes(block, variable))
            return true;
    }
    return false;
}

/// It has another value again and again.
bool changesByItself(const ProgramSurvey &survey, const QString &variable) {
    return survey.isMeasured(variable)
           || std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
                  return !variable.isEmpty() && isCountedByClock(survey, sheet, variable);
              });
}

/// The state goes on when a button or a timer says so. Until then what it saves is saved again and
/// again.
bool outlastsSave(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state) {
    bool isLeft = false;
    for (const auto &sheet : survey.sheets)
        for (Nesting nesting; const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            if (!leavesState(survey, block, state))
                continue;
            const QString &order = block.operands.first();
            const bool isLate =
                isWire(order) ? u"ND SD"_s.contains(operationOf(survey.programa, block.row - 1))
                              : !survey.inputPin(order).isEmpty();
            if (!nesting.branches.isEmpty() || !isLate)
                return false;
            isLeft = true;
        }
    return isLeft;
}

/// What blocks write by themselves, in the order of their work.
class RepeatedWrites {
public:
    explicit RepeatedWrites(const ProgramSurvey &survey) : m_survey(survey) {}

    /// The block changes the memory each time. What is already there needs no erase.
    bool wear(const ProgramSurvey::Block &block, double changes) {
        if (block.operation != u"WR") // a block is cleared for whoever writes there
            return true;
        const int first = hasOrder(m_survey, block.row) ? 1 : 0;
        for (const int place : {first + 2, first + 3}) // a log goes on to the next one
            if (OperandUse::of(m_survey.programa, block.row, place).isIndirect)
                return false;
        const QString &source = block.operands[first], &target = block.operands[first + 2];
        const QString before = std::exchange(m_sources[target], source);
        return (!before.isEmpty() && before != source) || changes == writesOfEeprom
               || changesByItself(m_survey, source);
    }

private:
    const ProgramSurvey &m_survey;
    QHash<QString, QString> m_sources; ///< by the array that was last written from them
};

} // namespace

QList<BuildRemark> findWornFlash(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    RepeatedWrites writes(survey);
    for (const auto &sheet : survey.sheets) {
        const bool isState = sheet.sequence >= 0 && outlastsSave(survey, sheet);
        if ((!isScanTask(sheet.segment) && !isState) || sheet.runners == 0)
            continue;
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            const double changes = changesLeft(survey, block);
            if (changes > 0 && (!isState || usesI2cBus(survey.programa, block.row))
                && worksByItself(survey, sheet, block.row, nesting.branches, changes)
                && writes.wear(block, changes))
                remarks += BuildRemark{
                    u"Este Dispositivo Graba o Borra la Memoria una y Otra Vez, y Eso la "
                    "Gasta Pronto. Habilítelo con un Flanco. Lo que Cambia Solo, Guárdelo con "
                    "[RUTINA_BACKUP] y el Pulso de Bajo Voltaje"_s,
                    block.row};
        }
    }
    return remarks;
}
