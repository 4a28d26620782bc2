#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/own_clock.h"
#include "model/program/input_boxes.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "platform/text.h"

#include <QMap>

#include <algorithm>
#include <utility>

namespace {

/// From one time that the time base sets this bit to the next. 0: it does not.
double secondsBetween(const ProgramSurvey &survey, const QString &operand) {
    for (const TimeBit &bit : timeBits(survey.sistema))
        if (bit.clock == 0 && operand == u'[' + bit.name + u']')
            return bit.seconds;
    return CountedClock::in(survey.real(operand), survey.sistema).seconds;
}

constexpr double erasesOfFlash = 10'000, writesOfEeprom = 1'000'000;

/// A memory that can be changed so often stands it for less than a year.
bool ticksSoon(const ProgramSurvey &survey, const QString &operand,
               double changes = erasesOfFlash) {
    constexpr double year = 365 * 24 * 3600;
    const double seconds = secondsBetween(survey, operand);
    return seconds > 0 && seconds * changes < year;
}

/// The converter gives it another value again and again, or it is counted by a clock, as hours.
bool changesByItself(const ProgramSurvey &survey, const QString &variable) {
    if (variable.isEmpty())
        return false;
    for (int channel = 0; channel < converterChannelCount; ++channel)
        if (converterChannel(survey.sistema, channel).variable == variable)
            return true;
    for (const auto &sheet : survey.sheets) {
        bool byClock = false; // the line works with its ticks; a counter only lets few of them on
        for (const auto &block : sheet.blocks) {
            byClock = block.operation != u"RT"
                      && ((byClock && levelOf(survey.programa, block.row) > level::first)
                          || std::ranges::any_of(block.operands, [&survey](const QString &operand) {
                                 return ticksSoon(survey, operand);
                             }));
            if (byClock && (block.operation == u"AD" || block.operation == u"SB")
                && survey.writes(block, variable))
                return true;
        }
    }
    return false;
}

/// The block that a flag has its value from: the last one above on its line, or the only one of
/// the tasks. Nothing: there are others.
const ProgramSurvey::Block *giverOf(const ProgramSurvey &survey, const ProgramSurvey::Sheet &reader,
                                    int row, const QString &flag) {
    const ProgramSurvey::Block *giver = nullptr;
    const bool isWire = flag == lastBitName;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const bool isAbove = sheet.segment == reader.segment && block.row < row;
            if ((isWire && !isAbove) || !survey.writes(block, flag))
                continue;
            if (!isWire && (giver || !isScanTask(sheet.segment) || sheet.runners == 0))
                return nullptr;
            giver = &block;
        }
    return giver;
}

/// What lets a block work, or those of a conditional block.
struct Order {
    QString name;
    bool isInverse;
    bool isEdge = false; ///< of that name

    /// A copy or an edge is traced back to what it was made of.
    static Order of(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, int row) {
        const Programa61 &programa = survey.programa;
        const Order own{programa.Main(Programa61::OperandValue, row), isNegated(programa, row, 0)};
        const ProgramSurvey::Block *giver = giverOf(survey, sheet, row, own.name);
        const bool isCopy = giver && giver->operation == u"MB";
        if (!isCopy && !(giver && (giver->operation == u"FL" || giver->operation == u"FC")))
            return own;
        const bool isTurned = own.isInverse != isNegated(programa, giver->row, isCopy ? 1 : 2);
        const QString &source = giver->operands.first();
        return isCopy ? Order{source, isTurned != isNegated(programa, giver->row, 0)}
                      : Order{source, isTurned, true};
    }
};

/// It is given again and again, and by nobody, too often for a memory that stands so many changes.
bool comesByItself(const ProgramSurvey &survey, const Order &order, double changes) {
    if (order.name == u"[VERDADERO]")
        return order.isInverse == order.isEdge;
    if (order.isInverse && (order.isEdge || briefBits(survey).contains(order.name)))
        return true; // on in all turns but a few
    const bool lastsManyTurns =
        order.isInverse || (!order.isEdge && survey.real(order.name).endsWith(u",WAVES_"));
    return lastsManyTurns ? secondsBetween(survey, order.name) > 0
                          : ticksSoon(survey, order.name, changes);
}

bool hasOrder(const ProgramSurvey &survey, int row) {
    return OperandUse::of(survey.programa, row, 0).kind == u'B';
}

/// The conditional block that begins there.
bool opensByItself(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, int row,
                   double changes) {
    return survey.programa.Main(Programa61::Instruction, row).startsWith(u"JP")
           && hasOrder(survey, row)
           && comesByItself(survey, Order::of(survey, sheet, row), changes);
}

/// How often the memory that the block changes can be changed. 0: the block changes none, or one
/// that does not wear, as a clock chip has.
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

/// It works in each turn, or with the time base, and changes the memory each time. `written` says
/// what the blocks before it put into which array: another value there needs an erase.
bool wearsMemory(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                 const ProgramSurvey::Block &block, double changes,
                 QMap<QString, QString> &written) {
    const QStringList &operands = block.operands;
    const bool isOrdered = hasOrder(survey, block.row);
    if (isOrdered ? !comesByItself(survey, Order::of(survey, sheet, block.row), changes)
                  : levelOf(survey.programa, block.row) != level::first)
        return false;
    const int first = isOrdered ? 1 : 0;
    if (block.operation != u"WR") // a block is cleared for whoever writes there
        return true;
    for (const int place : {first + 2, first + 3}) // a log goes on to the next one
        if (OperandUse::of(survey.programa, block.row, place).isIndirect)
            return false;
    const QString source = operands[first], target = operands[first + 2];
    const QString before = std::exchange(written[target], source);
    return (!before.isEmpty() && before != source) || changes == writesOfEeprom
           || changesByItself(survey, source);
}

} // namespace

QList<BuildRemark> findWornFlash(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Programa61 &programa = survey.programa;
    QMap<QString, QString> written;
    for (const auto &sheet : survey.sheets) {
        if (!isScanTask(sheet.segment) || sheet.runners == 0)
            continue;
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(programa, block.row);
            const double changes = changesLeft(survey, block);
            const auto isOpen = [&](int row) { return opensByItself(survey, sheet, row, changes); };
            if (changes > 0 && std::ranges::all_of(nesting.branches, isOpen)
                && wearsMemory(survey, sheet, block, changes, written))
                remarks += BuildRemark{
                    u"Este Dispositivo Graba o Borra la Memoria una y Otra Vez, y Eso la "
                    "Gasta Pronto. Habilítelo con un Flanco. Lo que Cambia Solo, Guárdelo con "
                    "[RUTINA_BACKUP] y el Pulso de Bajo Voltaje"_s,
                    block.row};
        }
    }
    return remarks;
}
