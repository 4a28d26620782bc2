#include "build/templates/substitutions.h"

#include "build/templates/data_table.h"
#include "build/templates/expression.h"
#include "build/templates/template_text.h"
#include "build/templates/users_assembly.h"
#include "platform/aplicacion.h"
#include "platform/numbers.h"

#include <QRegularExpression>
#include <QVersionNumber>

#include <algorithm>

namespace {

constexpr QStringView versionField = u"[VERSION_]";

/// What Valoroperando() makes of an operand that is a condition of the processor, "[[C]] ...": the
/// letter of the condition follows, and behind "]]" and another character an operand to be written.
constexpr QStringView conditionMark = u"[[ARGUMENTO_INVALIDO=";
constexpr qsizetype conditionOperand = 4;

struct ConditionBranch {
    QChar condition;
    QStringView whenSet, whenClear;
};
constexpr ConditionBranch conditionBranches[] = {
    {u'B', u"BRSET\t0,FLAG0_,", u"BRCLR\t0,FLAG0_,"},
    {u'C', u"BCS\t", u"BCC\t"},
    {u'V', u"BLT\t", u"BGE\t"},
    {u'U', u"BLE\t", u"BGT\t"},
    {u'H', u"BHCS\t", u"BHCC\t"},
    {u'L', u"BLS\t", u"BHI\t"},
    {u'Q', u"BIH\t", u"BIL\t"},
    {u'I', u"BMS\t", u"BMC\t"},
    {u'N', u"BMI\t", u"BPL\t"},
    {u'Z', u"BEQ\t", u"BNE\t"}, // any other letter, too
};

/// The branch that is taken when a condition holds or, for its small letter, when it does not.
QStringView branch(QChar condition, bool whenSet) {
    const QChar letter = condition.toUpper();
    const auto known = std::find_if(std::begin(conditionBranches), std::end(conditionBranches) - 1,
                                    [letter](const auto &b) { return b.condition == letter; });
    const bool inverted = condition != letter && known->condition == letter;
    return whenSet != inverted ? known->whenSet : known->whenClear;
}

/// A bit test of an operand that is a condition: "BRSET [x]" branches on the condition instead.
/// Leaves the operand in the place of the brackets.
void branchOnCondition(QString &before, QString &value) {
    constexpr QStringView instruction = u"\tBR";
    const qsizetype found = before.indexOf(instruction);
    if (found < 0 || !value.startsWith(conditionMark) || value.size() == conditionMark.size())
        return;
    const QStringView test = QStringView(before).sliced(found + instruction.size()).left(3);
    const bool whenSet = test == u"SET";
    if (!whenSet && test != u"CLR")
        return;
    before = before.first(found + 1) + branch(value[conditionMark.size()], whenSet).toString();
    value = mid(value, conditionMark.size() + conditionOperand + 1);
}

/// An address above $7FFF reads as a negative number of 16 bits.
QString hexadecimalValue(const ExpressionValue &value) {
    constexpr int wordDigits = 4, lowestWord = -0x8000;
    const int number = rounded(value.number());
    return number < 0 && number >= lowestWord ? hexadecimal(number, wordDigits)
                                              : hexadecimal(number);
}

/// What stands between the brackets at these places gives way to its value.
QString withValue(BuildContext &context, const QString &line, qsizetype opening, qsizetype closing,
                  WrittenBy author) {
    constexpr QStringView range = u"...";
    if (opening < 0 || closing < opening)
        return line + lineEnd;
    const QString expression = line.sliced(opening + 1, closing - opening - 1);
    const ExpressionValue result = Evaluacion(context, expression, author);
    QString before = line.first(opening), value = result.text();
    const QString after = line.sliced(closing + 1) + lineEnd;
    if (value.startsWith(range)) {
        QString lines;
        const int last = wholeNumber(right(value, 4));
        for (int i = wholeNumber(mid(value, 4, 4)); i <= last; ++i)
            lines += before + decimal(i) + after;
        return lines;
    }
    branchOnCondition(before, value);
    if (before.endsWith(u'$') && !expression.startsWith(u':'))
        value = hexadecimalValue(result);
    return before + value + after;
}

/// "MASK_:→=([1],[<#0041> > 99])" is the binary constant of these conditions.
QString bitConstant(BuildContext &context, const QString &line, WrittenBy author) {
    constexpr qsizetype fromClosingToNext = 3; // "],["
    QString result = line.first(line.indexOf(u':') + 1) + u"\tEQU\t%"_s;
    qsizetype start = line.indexOf(u'[') + 1;
    for (qsizetype end = line.indexOf(u']', start); end >= 0; end = line.indexOf(u']', start)) {
        const QString expression = line.sliced(start, end - start);
        result += Evaluacion(context, expression, author).holds() ? u'1' : u'0';
        start = end + fromClosingToNext;
    }
    return result + lineEnd;
}

bool isBitConstant(const QString &line) {
    static const QRegularExpression constant(uR"(^[^;"]+:\s*=\(\[)"_s);
    return line.contains(u"=([") && line.contains(constant);
}

/// "2.04.06": a zero stands before every number but the first, however many digits it has.
QString version() {
    const QVersionNumber version = QVersionNumber::fromString(Aplicacion::version);
    return decimal(version.majorVersion()) + u".0"_s + decimal(version.minorVersion()) + u".0"_s
           + decimal(version.microVersion());
}

} // namespace

QString generatedLines(BuildContext &context, const QString &line) {
    if (line.startsWith(dataTableDirective))
        return dataTable(context, line);
    if (isBitConstant(line))
        return bitConstant(context, line, WrittenBy::Template);
    if (line.contains(versionField))
        return QString(line).replace(line.indexOf(versionField), versionField.size(), version())
               + lineEnd;
    if (line.startsWith(u";'"))
        return {};
    return withValue(context, line, line.indexOf(u'['), line.indexOf(u']'), WrittenBy::Template);
}

std::optional<QString> assemblyLines(BuildContext &context, const QString &line) {
    if (isBitConstant(line))
        return bitConstant(context, line, WrittenBy::User);
    if (line.startsWith(u";'") || line.contains(versionField))
        return generatedLines(context, line);
    const Brackets brackets = expressionIn(line);
    if (brackets.isUnclear)
        return {};
    return withValue(context, line, brackets.opening, brackets.closing, WrittenBy::User);
}
