#include "build/remarks/packed_digits.h"

#include "build/codegen/operand_use.h"
#include "build/remarks/sizes_used.h"
#include "build/remarks/task_blocks.h"
#include "model/configuration/name_marks.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace {

constexpr int lettersOfOperation = 2;
constexpr int longestCopy = 256;
const QString somethingElse; ///< a source that is no place

QString byteOf(const QString &memory, int place) {
    return memory + u':' + decimal(place);
}

/// The low byte of a word may have a name of its own.
std::optional<PackedDigits> digitsAt(const QString &place,
                                     const QHash<QString, PackedDigits> &digits) {
    const QString &low = Longvariables::lowByte;
    if (const auto found = digits.constFind(place); found != digits.cend())
        return *found;
    return place.endsWith(low) ? digitsAt(place.chopped(low.size()), digits) : std::nullopt;
}

/// Two digits for each byte that a keypad's digits fill. 0: they may have letters. A single one is
/// a quantity, too.
std::optional<int> highestTyped(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    if (block.operation == u"DH" && constantIn(survey, block).value_or(1) > 1)
        return 0;
    static const QHash<QString, int> highest{{u"DG"_s, 99}, {u"DD"_s, 9999}, {u"DT"_s, 999999}};
    const auto found = highest.constFind(block.operation);
    return found == highest.cend() ? std::nullopt : std::optional(*found);
}

/// Where more than 9 are typed, the program puts one digit: it never has two to go on with.
bool keepsOneDigit(const ProgramSurvey &survey, const QString &variable) {
    const Programa61 &programa = survey.programa;
    const auto putsDigit = [&](const ProgramSurvey::Block &block) {
        return block.operation == u"MK" && survey.writes(block, variable)
               && constantIn(survey, block).value_or(10) < 10;
    };
    const auto findsTwo = [&](const ProgramSurvey::Block &block) {
        const int constant = constantIn(survey, block).value_or(0);
        return block.operands.contains(variable)
               && ((block.operation == u"GT" && constant == 9)
                   || (block.operation == u"LT" && constant == 10));
    };
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        QString result; // of the comparison, where it has a name
        bool isBefore = false;
        int last = 0; // of the rows that work by it
        const auto isResult = [&](const QString &operand) {
            return !operand.isEmpty() && (isWire(operand) ? isBefore : operand == result);
        };
        return std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
            if (std::ranges::any_of(block.operands, isResult))
                last = std::max(last, opensBlock(programa, block.row)
                                          ? endOfBlock(programa, block.row, sheet.segment)
                                          : block.row);
            isBefore = findsTwo(block);
            if (isBefore)
                result = block.operands.value(firstOperand(survey, block) + 2);
            return block.row <= last && putsDigit(block);
        });
    });
}

/// A mask that leaves both digits, or a sum with a constant: 50 and 2 is $52.
bool keepsDigits(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    constexpr int units = 0x0F;
    const int constant = constantIn(survey, block).value_or(0);
    if (block.operation == u"AL")
        return (constant & units) == units && constant > units;
    return QStringView(u"AD SB").contains(block.operation)
           && (sumsDigits(survey, block) || !convertsDigits(block, constant));
}

} // namespace

int firstOperand(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const QString &code = survey.programa.Main(Programa61::Instruction, block.row);
    return QStringView(u"BC").contains(mid(code, lettersOfOperation + 1, 1)) ? 1 : 0;
}

std::optional<int> constantIn(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    for (int index = 0; index < block.operands.size(); ++index)
        if (QStringView(u"KD").contains(OperandUse::of(survey.programa, block.row, index).kind))
            if (const QString real = survey.real(block.operands[index]); isNumber(real))
                return wholeNumber(real) & 0xFFFF; // "$9876" is a negative number
    return {};
}

bool areDigits(int number) {
    return std::ranges::all_of(hexadecimal(number), [](QChar digit) { return digit.isDigit(); });
}

bool sumsDigits(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const QString &code = survey.programa.Main(Programa61::Instruction, block.row);
    const int result = firstOperand(survey, block) + 2;
    return mid(code, lettersOfOperation + 1 + result, 1) == u"G";
}

bool convertsDigits(const ProgramSurvey::Block &block, int constant) {
    const bool isCorrection = constant % 6 == 0;
    return constant % 16 == 0
           || (isCorrection && (block.operation == u"SB" || areDigits(constant)));
}

PackedVariables::PackedVariables(const ProgramSurvey &survey) : m_survey(survey) {
    constexpr int highestOfClock[] = {59, 59, 23, 0, 31, 12, 99}; // a weekday has one digit
    const QString clock = survey.real(u"[RTC_DSXX]"_s);
    for (int place = 0; const int highest : highestOfClock)
        if (const QString name = byteOf(clock, place++); highest > 0)
            m_digits[name] = {highest, true};
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            addBlock(block);
    m_digits = carried(m_digits, m_ofDigits);
}

std::optional<PackedDigits> PackedVariables::at(const QString &operand) const {
    return digitsAt(bytesAt(operand, 1).value(0), m_digits);
}

QSet<QString> PackedVariables::quantitiesFrom(const QSet<QString> &variables) const {
    DigitsByPlace places;
    for (const QString &variable : variables)
        places.insert(variable, {});
    const QList<QString> reached = carried(places, m_ofQuantities).keys();
    return {reached.begin(), reached.end()};
}

QStringList PackedVariables::broughtToDigits(const ProgramSurvey::Block &block) const {
    QStringList places;
    if (const std::optional<Move> move = moveBy(block))
        for (qsizetype byte = 0; byte < std::min(move->from.size(), move->to.size()); ++byte)
            if (m_digits.contains(move->to[byte]))
                places += move->from[byte];
    return places;
}

void PackedVariables::addSource(const QString &from, const QString &to) {
    if (m_digits.value(to).isOfClock) // which counts on in digits, whatever it is given
        return;
    for (Sources *sources : {&m_ofDigits, &m_ofQuantities})
        if (QSet<QString> &ofPlace = (*sources)[to]; from != to)
            ofPlace += from;
}

void PackedVariables::addBlock(const ProgramSurvey::Block &block) {
    if (const std::optional<Move> move = moveBy(block)) {
        for (qsizetype byte = 0; byte < std::min(move->from.size(), move->to.size()); ++byte)
            addSource(move->from[byte], move->to[byte]);
        return;
    }
    const bool copies = QStringView(u"MK MX MV MQ RD WR").contains(block.operation);
    // A constant clears them, or is there before some are typed.
    if (block.operation == u"MK"
        && (mayBeDisabled(m_survey.programa, block.row)
            || areDigits(constantIn(m_survey, block).value_or(0))))
        return;
    const std::optional<int> highest = highestTyped(m_survey, block);
    for (int index = 0; index < block.operands.size(); ++index)
        if (const QString place = bytesAt(block.operands[index], 1).value(0);
            changesInput(m_survey.programa, block.row, index) && block.operation == u"CH")
            addSource(somethingElse, place);
        else if (place.isEmpty() || !OperandUse::of(m_survey.programa, block.row, index).writes)
            continue;
        else if (highest && keepsOneDigit(m_survey, block.operands[index]))
            continue;
        else if (highest)
            m_digits[place] = {*highest};
        else if (copies)
            m_shared += place;
        else {
            m_ofDigits[place] += somethingElse;
            m_ofQuantities[place] += termsOf(block, place);
        }
}

/// A quantity comes of quantities; but who makes digits of one takes multiples of 6 or 16, too.
QSet<QString> PackedVariables::termsOf(const ProgramSurvey::Block &block,
                                       const QString &result) const {
    const std::optional<int> constant = constantIn(m_survey, block);
    const bool divides = QStringView(u"DI DV RN").contains(block.operation),
               calculates = divides || QStringView(u"AD SB MU").contains(block.operation);
    if (!calculates || (constant && !divides && convertsDigits(block, *constant)))
        return {somethingElse};
    QSet<QString> terms;
    for (int index = firstOperand(m_survey, block); index < block.operands.size(); ++index)
        if (const OperandUse use = OperandUse::of(m_survey.programa, block.row, index);
            use.isIndirect)
            return {somethingElse};
        else if (!use.writes && QStringView(u"FW").contains(use.kind))
            terms += bytesAt(block.operands[index], 1).value(0);
    return terms -= result;
}

/// What it brings from one place to another without making a quantity of it.
std::optional<PackedVariables::Move>
PackedVariables::moveBy(const ProgramSurvey::Block &block) const {
    const auto &[row, operation, operands] = block;
    const int first = firstOperand(m_survey, block);
    const auto use = [&](int index) { return OperandUse::of(m_survey.programa, row, index); };
    const auto length = [&] { return wholeNumber(m_survey.real(operands[first + 1])); };
    for (int index = first; index < operands.size(); ++index)
        if (use(index).isIndirect)
            return {};
    if (operation == u"RD")
        return Move{bytesIn(operands[first + 2], operands[first], length()),
                    bytesAt(operands[first + 3], length())};
    if (operation == u"WR" && use(first + 2).kind == u'K')
        return Move{bytesAt(operands[first], length()),
                    bytesIn(operands[first + 2], operands[first + 3], length())};
    if (operation == u"WR" || (operation == u"MQ" && use(first).kind == u'W'))
        return Move{bytesAt(operands[first], length()), bytesAt(operands[first + 2], length())};
    if (operation == u"MV" || operation == u"MX")
        return Move{bytesAt(operands[first], 1), bytesAt(operands[first + 1], 1)};
    if (!keepsDigits(m_survey, block))
        return {};
    const int source = QStringView(u"KD").contains(use(first).kind) ? first + 1 : first;
    return Move{bytesAt(operands[source], 1), bytesAt(operands[first + 2], 1)};
}

/// The variables, or the places of an array, that an operand and the bytes behind it are.
QStringList PackedVariables::bytesAt(const QString &operand, int count) const {
    const auto part = OperandPart::of(operand);
    const NamedThing named = thingNamed(m_survey.prepared, part.name);
    const int end = part.first + std::min(count, longestCopy);
    QStringList bytes;
    if (named.thing == Thing::Array || named.thing == Thing::Vector)
        for (int place = 0; place < end; ++place)
            bytes += byteOf(part.name, place);
    for (QString name = isWire(part.name) ? QString() : part.name;
         bytes.size() < end && !name.isEmpty();) {
        for (int byte = 0; byte < std::max(thingNamed(m_survey.prepared, name).bytes, 1); ++byte)
            bytes += name;
        if (bytes.size() < end)
            name = variableBehind(m_survey.sistema, name);
    }
    return bytes.mid(part.first, count);
}

QStringList PackedVariables::bytesIn(const QString &device, const QString &place, int count) const {
    const int start = wholeNumber(m_survey.real(place));
    QStringList bytes;
    for (int byte = 0; byte < std::min(count, longestCopy); ++byte)
        bytes += byteOf(m_survey.real(device), start + byte);
    return bytes;
}

/// What all that comes there has in common.
std::optional<PackedDigits> PackedVariables::broughtBy(const QSet<QString> &sources,
                                                       const DigitsByPlace &digits) {
    std::optional<PackedDigits> common;
    for (const QString &source : sources)
        if (const auto found = digitsAt(source, digits); !found)
            return {};
        else if (!common || found->highest < common->highest)
            common = found;
    return common;
}

/// What stands in a memory that the program never writes is unknown.
bool PackedVariables::getsOthers(const QString &place, const DigitsByPlace &digits,
                                 const Sources &sources) {
    return std::ranges::any_of(sources.value(place), [&](const QString &source) {
        const bool isUnknown = source.contains(u':') && !sources.contains(source);
        return !isUnknown && !digitsAt(source, digits);
    });
}

PackedVariables::DigitsByPlace PackedVariables::carried(DigitsByPlace first,
                                                        const Sources &sources) const {
    for (;;) {
        DigitsByPlace digits = first;
        for (qsizetype before = -1; before != digits.size();) {
            before = digits.size();
            for (const auto &[place, ofPlace] : sources.asKeyValueRange())
                if (const auto brought = broughtBy(ofPlace, digits);
                    brought && !digits.contains(place) && !m_shared.contains(place))
                    digits.insert(place, *brought);
        }
        const auto isMixed = [&](const auto &each) {
            return getsOthers(each.key(), digits, sources);
        };
        if (first.removeIf(isMixed) == 0)
            return digits;
    }
}
