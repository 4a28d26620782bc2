#include "build/codegen/instructions.h"

QString withOperands(QStringView text, const QStringList &operands) {
    QString result;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const int operand =
            text[at] == u'%' && at + 1 < text.size() ? text[at + 1].digitValue() : -1;
        if (operand < 1) {
            result += text[at];
        } else {
            result += operands.value(operand - 1);
            ++at;
        }
    }
    return result;
}

QString instructions(const QString &brief, const QStringList &operands, bool negated) {
    QStringList lines;
    for (QStringView instruction : QStringView(brief).split(u"; ", Qt::SkipEmptyParts)) {
        if (instruction.startsWith(negated ? u'+' : u'~'))
            continue;
        if (instruction.startsWith(u'+') || instruction.startsWith(u'~'))
            instruction = instruction.sliced(1);
        const qsizetype blank = instruction.indexOf(u' ');
        lines += blank < 0 ? u"\t\t"_s + instruction.toString()
                           : u"\t\t"_s + withOperands(instruction.first(blank), operands) + u'\t'
                                 + withOperands(instruction.sliced(blank + 1), operands);
    }
    return lines.join(u"\r\n");
}

QString joinLines(QStringList pieces) {
    pieces.removeAll(QString());
    return pieces.join(u"\r\n");
}

void nestBraces(QString &code) {
    for (const QString &nested : {u"{{"_s, u"({"_s}) {
        const qsizetype at = code.indexOf(nested);
        if (at < 0)
            continue;
        code[at + 1] = u'(';
        if (const qsizetype end = code.indexOf(u'}'); end >= 0)
            code[end] = u')';
    }
}

bool isNumeric(const QString &operand) {
    return !operand.isEmpty() && operand[0] >= u'0' && operand[0] <= u'9';
}

QString asDecimal(const QString &constant) {
    return isNumeric(constant) ? u'!' + constant : constant;
}

QString byteBehind(const QString &operand) {
    const QString index = operand.endsWith(u",X") ? u",X"_s : QString();
    return u"{"_s + left(operand, operand.size() - index.size()) + u" + 1}"_s + index;
}

QString placeholder(QChar place) {
    return u"[["_s + place + u"]]"_s;
}

bool isPlaceholder(const QString &operand) {
    return operand.startsWith(u"[[");
}

QChar placeOf(const QString &operand) {
    return operand.size() == 5 && isPlaceholder(operand) && operand.endsWith(u"]]") ? operand[2]
                                                                                    : QChar();
}

QString branchUnless(QChar condition) {
    static const struct {
        char16_t condition;
        const char *unless, *unlessOpposite;
    } branches[] = {
        {u'C', "BCC", "BCS"},   // carry
        {u'Z', "BNE", "BEQ"},   // zero
        {u'N', "BPL", "BMI"},   // negative
        {u'H', "BHCC", "BHCS"}, // half carry
        {u'I', "BMC", "BMS"},   // interrupts masked
        {u'Q', "BIL", "BIH"},   // interrupt pin high
        {u'V', "BGE", "BLT"},   // signed: less
        {u'U', "BGT", "BLE"},   // signed: less or equal
        {u'L', "BHI", "BLS"},   // unsigned: lower or same
    };
    for (const auto &[letter, unless, unlessOpposite] : branches) {
        if (condition == letter)
            return QString::fromLatin1(unless);
        if (condition == opposite(letter))
            return QString::fromLatin1(unlessOpposite);
    }
    return {};
}

QString oppositeBranch(QStringView mnemonic) {
    constexpr QStringView pairs[][2] = {{u"BEQ", u"BNE"}, {u"BCC", u"BCS"}, {u"BHS", u"BLO"},
                                        {u"BHI", u"BLS"}, {u"BGE", u"BLT"}, {u"BRSET", u"BRCLR"}};
    for (const auto &[one, other] : pairs)
        if (mnemonic == one || mnemonic == other)
            return (mnemonic == one ? other : one).toString();
    return {};
}

QChar opposite(QChar condition) {
    return condition.isUpper() ? condition.toLower() : condition.toUpper();
}
