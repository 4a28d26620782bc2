#include "build/remarks/orders_by_time.h"

#include "build/remarks/brief_bits.h"
#include "build/resources/own_clock.h"
#include "model/program/pin_options.h"
#include "model/program/wires.h"

namespace {

/// From one time that the time base sets this bit to the next. 0: it does not.
double secondsBetween(const ProgramSurvey &survey, const QString &bit) {
    for (const TimeBit &known : timeBits(survey.sistema))
        if (known.clock == 0 && bit == u'[' + known.name + u']')
            return known.seconds;
    return CountedClock::in(survey.real(bit), survey.sistema).seconds;
}

/// The block that a bit has its value from: the last one above on its line, or the only one of the
/// tasks. Nothing: there are others.
const ProgramSurvey::Block *giverOf(const ProgramSurvey &survey, const ProgramSurvey::Sheet &reader,
                                    int row, const QString &bit) {
    const ProgramSurvey::Block *giver = nullptr;
    const bool isWire = bit == lastBitName;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const bool isAbove = sheet.segment == reader.segment && block.row < row;
            if ((isWire && !isAbove) || !survey.writes(block, bit))
                continue;
            if (!isWire && (giver || !isScanTask(sheet.segment) || sheet.runners == 0))
                return nullptr;
            giver = &block;
        }
    return giver;
}

struct Order {
    QString bit;
    bool isInverse;
    bool isEdge = false; ///< of that bit
};

/// A copy or an edge is traced back to what it was made of.
Order orderOf(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, int row) {
    const Programa61 &programa = survey.programa;
    const Order own{programa.Main(Programa61::OperandValue, row), isNegated(programa, row, 0)};
    const ProgramSurvey::Block *giver = giverOf(survey, sheet, row, own.bit);
    const bool isCopy = giver && giver->operation == u"MB";
    const bool isEdge = giver && (giver->operation == u"FL" || giver->operation == u"FC");
    if (!isCopy && !isEdge)
        return own;
    const bool isTurned = own.isInverse != isNegated(programa, giver->row, isCopy ? 1 : 2);
    const QString &source = giver->operands.first();
    return isCopy ? Order{source, isTurned != isNegated(programa, giver->row, 0)}
                  : Order{source, isTurned, true};
}

} // namespace

bool ticksTooOften(const ProgramSurvey &survey, const QString &bit, double changes) {
    constexpr double year = 365 * 24 * 3600;
    const double seconds = secondsBetween(survey, bit);
    return seconds > 0 && seconds * changes < year;
}

bool isOrderedByTime(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, int row,
                     double changes) {
    const auto [bit, isInverse, isEdge] = orderOf(survey, sheet, row);
    if (bit == u"[VERDADERO]")
        return isInverse == isEdge;
    if (isInverse && (isEdge || briefBits(survey).contains(bit)))
        return true; // on in all turns but a few
    const bool lastsManyTurns = isInverse || (!isEdge && survey.real(bit).endsWith(u",WAVES_"));
    return lastsManyTurns ? secondsBetween(survey, bit) > 0 : ticksTooOften(survey, bit, changes);
}
