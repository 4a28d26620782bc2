#include "build/resources/alias_table.h"

#include "build/resources/assembled_number.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <cmath>
#include <limits>
#include <optional>

namespace {

bool startsWithDigit(const QString &text) {
    return !text.isEmpty() && text.front() >= u'0' && text.front() <= u'9';
}

} // namespace

void AliasTable::clear() {
    *this = {};
}

void AliasTable::add(const QString &alias, const QString &real) {
    constexpr QChar separator = u':';
    const QString meaning = real.left(real.indexOf(separator));
    for (qsizetype start = 0;;) {
        const QString name = alias.sliced(start);
        if (const auto place = m_places.constFind(name); place == m_places.cend()) {
            m_places.insert(name, m_reals.size());
            if (startsWithDigit(name))
                m_ambiguous.append({name, m_kind, {}});
            if (name.startsWith(u"[[")) // "[[ BIT ]]": a result, or a register
                m_ambiguous.append({name, m_kind, u"SISTEMA"});
        } else if (m_reals[*place] != meaning) {
            m_ambiguous.append({name, m_kinds[*place], m_kind});
        }
        const qsizetype colon = alias.indexOf(separator, start);
        if (colon < 0 || colon + 1 == alias.size()) // "BOMBA:" has no name behind it
            break;
        start = colon + 1;
    }
    m_reals.append(meaning);
    m_kinds.append(m_kind);
}

const QString *AliasTable::find(const QString &alias) const {
    const auto place = m_places.constFind(alias);
    return place == m_places.cend() ? nullptr : &m_reals.at(*place);
}

QString AliasTable::nameOf(const QString &label) const {
    const qsizetype place = m_reals.indexOf(label);
    return m_places.key(place >= 0 ? place : m_reals.indexOf(label + extendedMark.toString()));
}

void AliasTable::Modificanombres(const QString &label) {
    for (QString &real : m_reals)
        if (real.endsWith(label))
            real += extendedMark;
}

namespace {

/// The place of an operand in the program.
struct BlockOperand {
    Programa61 &programa;
    int column, row;

    QString type() const { return programa.Main(typeColumn(), row); }
    bool isConstant() const { return type().size() > 1 && u"KD"_s.contains(type().at(1)); }

    /// Lets the block's next operand, where it is a clock, be the bit of this one: "[1 SEG.] / 3".
    /// One that the program lacks has no number: the build misses its name.
    void chooseClock(const QString &clock) const {
        constexpr int lastValue = Programa61::OperandValue + Programa61::operandCount - 1;
        if (!clock.isEmpty() && column < lastValue
            && programa.Main(typeColumn() + 1, row).endsWith(u"KT"))
            programa.Main(column + 1, row,
                          clock.back().isDigit() ? clock.back() + u",CLOCK_"_s : clock);
    }

private:
    int typeColumn() const { return column - Programa61::OperandValue + Programa61::OperandType; }
};

/// "{{:VECTOR:} + !3,X}": a name within an assembler expression.
struct OffsetForm {
    QString head, name, tail;

    static std::optional<OffsetForm> parse(const QString &operand) {
        constexpr int bracket = 2;
        const qsizetype opening = operand.indexOf(u"{:");
        if (opening < 0)
            return {};
        OffsetForm form{operand.first(opening), operand.sliced(opening + bracket), {}};
        if (const qsizetype closing = form.name.indexOf(u":}"); closing >= 0) {
            form.tail = form.name.sliced(closing + bracket);
            form.name.truncate(closing);
        }
        return form;
    }

    QString around(QString real) const {
        if (startsWithDigit(real))
            real.prepend(u'!');
        const QString indexed = u",X"_s, plus = u" + !"_s;
        if (!tail.contains(indexed))
            return head + real + tail;
        if (real == u"!0")
            real.clear();
        if (tail.startsWith(plus))
            real += plus + decimal(number(tail.sliced(plus.size())));
        return real + indexed;
    }
};

/// One operator of a constant expression; not a number when it cannot be calculated.
double applied(QStringView sign, int left, int right) {
    constexpr double nothing = std::numeric_limits<double>::quiet_NaN();
    if (sign.size() != 1)
        return nothing;
    switch (sign.front().unicode()) {
    case u'+':
        return double(left) + right;
    case u'-':
        return double(left) - right;
    case u'*':
        return double(left) * right;
    case u'/':
        return double(left) / right;
    case u'%':
        return right == 0 ? nothing : remainder(left, right);
    case u'&':
        return left & right;
    case u'|':
        return left | right;
    case u'^':
        return left ^ right;
    case u's':
        return left >> 16;
    case u'h':
        return (left >> 8) & 0xFF;
    case u'l':
        return left & 0xFF;
    default:
        return nothing;
    }
}

/// "$1F" or "&H1F", perhaps with its clock behind it, as a decimal number; "$1O" stays as it is.
QString withoutHexadecimal(const QString &real) {
    static const QRegularExpression form(uR"(^(?:\$|&H)([\dA-Fa-f ]+)(?:\.{4}.*)?$)"_s);
    if (!real.startsWith(u'$') && !real.startsWith(u'&')) // nearly all
        return real;
    const auto match = form.match(real);
    return match.hasMatch() ? decimal(hexadecimalNumber(match.captured(1))) : real;
}

/// "%101" and "{!12 * !2}" as one number. What only the assembler will know stays, a formula in
/// braces that keep it together.
QString workedOut(const QString &value) {
    static const QRegularExpression formula(
        uR"(^[\d$%][\dA-F $%&]*[-+*/|^<>&%][-\dA-F $%&+*/|^<>]*$)"_s);
    if (isNumber(value))
        return value;
    if (const std::optional<double> result = assembledNumber(value))
        return decimal(*result);
    return value.contains(formula) ? u'{' + value + u'}' : value;
}

/// Works one operand out. Names may stand for expressions over other names; the limits end those
/// that lead back to themselves, or that would take ages.
class Resolver {
public:
    explicit Resolver(const AliasTable &aliases) : m_aliases(aliases) {}

    RealOperand resolve(const QString &operand, const BlockOperand *place = nullptr) {
        const QString text = real(operand, place);
        return m_failed ? RealOperand{operand, true, m_culprit}
                        : RealOperand{text, m_constantMissing, {}, m_isCut};
    }

private:
    QString real(const QString &operand, const BlockOperand *place);
    QString nested(const QString &operand);
    QString lookedUp(const QString &name, const BlockOperand *place);
    QString calculated(const QString &real);
    QString partOf(const QString &reference);
    QString Evaluacadenas(const QString &expression);
    int value(const QString &group);
    int checked(double value);
    QString fail(const QString &culprit = {});

    static constexpr int deepest = 32, most = 1000;

    const AliasTable &m_aliases;
    int m_depth = 0, m_count = 0;
    bool m_constantMissing = false;
    bool m_failed = false, m_isCut = false;
    int m_result = 0;   ///< of the last calculation, with its sign
    QString m_culprit;  ///< the name for which there is no number
    QString m_fraction; ///< a number that is not whole: no constant can be worked out with it
};

QString Resolver::real(const QString &operand, const BlockOperand *place) {
    m_constantMissing = false;
    QString name = isItemPlaceholder(operand) ? itemVariable.toString() : operand;
    const QString lowByte = u"LB["_s;
    const bool isLowByte = name.startsWith(lowByte);
    if (isLowByte) {
        name.remove(0, lowByte.size());
        name.chop(1);
    }
    const std::optional<OffsetForm> offset = OffsetForm::parse(name);
    if (offset)
        name = offset->name;

    QString real = calculated(lookedUp(name, place));
    constexpr QStringView dots = u"....";
    if (const qsizetype end = real.indexOf(dots); place && end > 0) {
        place->chooseClock(real.sliced(end + dots.size()));
        real.truncate(end);
    }
    real = withoutHexadecimal(real);
    if (name.startsWith(u'(') || (place && startsWithDigit(name)))
        real = workedOut(real);

    // "[[A]].[_ACUMULADOR_]": a register or a condition flag by its caption
    constexpr int registerLength = 5;
    if (name.contains(u"]].[_") || name.contains(u"]] [_"))
        real = name.first(registerLength);
    if (isLowByte)
        real = u'{' + real + u" + 1}"_s;
    if (!offset)
        return real;
    const QString expression = offset->around(real), result = workedOut(expression);
    return result.startsWith(u'-') ? expression : result; // the assembler knows what is too little
}

QString Resolver::nested(const QString &operand) {
    if (m_depth == deepest || m_count == most)
        fail();
    if (m_failed)
        return {};
    ++m_count;
    ++m_depth;
    const QString text = real(operand, nullptr);
    --m_depth;
    return text;
}

QString Resolver::lookedUp(const QString &name, const BlockOperand *place) {
    if (startsWithDigit(name))
        return name;
    if (const QString *real = m_aliases.find(name))
        return *real;
    m_constantMissing = place && place->isConstant();
    return name;
}

/// What the forms "LV[NAME]", "MK[NAME]", "OP(A) + (B)", "SP(A)" ... stand for.
QString Resolver::calculated(const QString &text) {
    constexpr int prefix = 2;
    QString real = text;
    for (const QStringView reference : {u"LV[", u"MK["})
        if (real.startsWith(reference))
            real = partOf(real);

    struct Form {
        QStringView start, lastStep;
    };
    static constexpr Form forms[] = {
        {u"OP(", u""}, {u"SP(", u" s (0)"}, {u"HI(", u" h (0)"}, {u"LW(", u" l (0)"}};
    for (const Form &form : forms)
        if (real.startsWith(form.start))
            return Evaluacadenas(trim(real.sliced(prefix)).append(form.lastStep));
    return real;
}

/// The length or the mask of a vector has a name of its own. Those of other names are the names.
QString Resolver::partOf(const QString &reference) {
    const QString whole = reference.sliced(reference.indexOf(u'['));
    for (const QString &name : {reference, whole})
        if (m_aliases.find(name))
            return nested(name);
    return fail(whole.sliced(1).chopped(whole.endsWith(u']') ? 1 : 0));
}

/// "(A) + (B) * (C)": from left to right, and the low 16 bits of what comes out.
QString Resolver::Evaluacadenas(const QString &expression) {
    int result = 0;
    for (qsizetype start = 0; start < expression.size() && !m_failed;) {
        const qsizetype opening = expression.indexOf(u'(', start);
        const qsizetype end = expression.indexOf(u')', opening) + 1;
        if (opening < 0 || end == 0)
            return fail(expression);
        const QString sign = trim(expression.sliced(start, opening - start));
        const int operand = value(expression.sliced(opening, end - opening));
        result = start == 0 ? operand : checked(applied(sign, result, operand));
        start = end;
    }
    // One number alone is cut on purpose: "SP" gives the rest of it.
    const bool isCalculated = expression.count(u'(') > 1;
    m_isCut = m_isCut || (isCalculated && (result > 0xFFFF || result < -0x8000));
    m_result = result;
    return m_fraction.isEmpty() ? decimal(twosComplement(result, 16)) : m_fraction;
}

/// "(TOPE)": a constant, or a number.
int Resolver::value(const QString &group) {
    const QString name = group.sliced(1).chopped(1);
    m_result = 0;
    const QString real =
        (m_aliases.find(group) ? nested(group) : nested(name)).section(u"...."_s, 0, 0);
    if (!isNumber(real))
        fail(name);
    else if (number(real) != std::floor(number(real)))
        m_fraction = real;
    const bool isNegative = m_result < 0 && real == decimal(twosComplement(m_result, 16));
    return isNegative ? m_result : checked(number(real));
}

int Resolver::checked(double value) {
    if (!(value >= std::numeric_limits<int>::min() && value <= std::numeric_limits<int>::max()))
        fail();
    return rounded(value);
}

/// The first failure is the one to speak of.
QString Resolver::fail(const QString &culprit) {
    if (!m_failed)
        m_culprit = culprit;
    m_failed = true;
    return {};
}

} // namespace

bool isMiswrittenNumber(const QString &real) {
    static const QRegularExpression miswritten(
        uR"(^(\d+ *[A-Z]|(\$|&H)(?![\dA-F ]+END)|%(?![01 ]+END)))"_s.replace(
            u"END"_s, uR"(([-+*/%&|^<>]|\.{4}|$))"_s),
        QRegularExpression::CaseInsensitiveOption);
    return !isNumber(real) && real.contains(miswritten);
}

RealOperand Aliastoreal(const AliasTable &aliases, const QString &operand) {
    return Resolver(aliases).resolve(operand);
}

RealOperand Aliastoreal(const AliasTable &aliases, const QString &operand, Programa61 &programa,
                        int column, int row) {
    const BlockOperand place{programa, column, row};
    return Resolver(aliases).resolve(operand, &place);
}
