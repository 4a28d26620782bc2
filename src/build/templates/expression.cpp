#include "build/templates/expression.h"

#include "build/resources/assembled_number.h"
#include "build/templates/expression_operands.h"
#include "build/templates/expression_operators.h"
#include "platform/numbers.h"

#include <array>
#include <optional>
#include <utility>

namespace {

/// Cuts an expression into operands, operators and parentheses.
class Tokens {
public:
    /// `outerParenthesis`: the text closes a parenthesis that was opened in front of it.
    Tokens(QStringView text, bool outerParenthesis)
        : m_text(text), m_outerParenthesis(outerParenthesis) {}

    /// The next one, without blanks around it; empty at the end.
    QStringView next() {
        if (!m_parenthesis.isEmpty())
            return std::exchange(m_parenthesis, {});
        m_start = m_position;
        for (; m_position < m_text.size(); ++m_position) {
            const QChar character = m_text[m_position];
            if (character == u'"') {
                skipQuoted();
            } else if (const qsizetype name = namedItemLength(m_text.sliced(m_position))) {
                m_position += name - 1;
            } else if (character == u'(') { // what stands right before it is no operand
                m_droppedText |= !token().isEmpty();
                return parenthesis();
            } else if (character == u')' && !std::exchange(m_outerParenthesis, false)) {
                const QStringView before = token();
                const QStringView closing = parenthesis();
                if (before.isEmpty())
                    return closing;
                m_parenthesis = closing;
                return before;
            } else if (character == u' ' || character == u')') {
                const QStringView found = token();
                m_start = m_position + 1;
                if (!found.isEmpty()) {
                    ++m_position;
                    return found;
                }
            }
        }
        return token();
    }

    /// A part of the text was neither operand nor operator.
    bool droppedText() const { return m_droppedText; }

private:
    QStringView token() const { return m_text.sliced(m_start, m_position - m_start); }

    QStringView parenthesis() { return m_text.sliced(m_position++, 1); }

    void skipQuoted() {
        const qsizetype closing = m_text.indexOf(u'"', m_position + 1);
        m_position = closing < 0 ? m_text.size() - 1 : closing;
    }

    QStringView m_text;
    bool m_outerParenthesis;
    qsizetype m_position = 0, m_start = 0;
    QStringView m_parenthesis; ///< found behind the token that was answered last
    bool m_droppedText = false;
};

/// Combines the tokens of one expression.
class Calculation {
public:
    /// `unknown`: how a comparison of what has no size yet comes out.
    Calculation(BuildContext &context, WrittenBy author, bool unknown = false)
        : m_context(context), m_author(author), m_unknown(unknown ? -1 : 0) {}

    ExpressionValue run(Tokens tokens) {
        for (QStringView token = tokens.next(); !token.isEmpty(); token = tokens.next())
            if (!take(token))
                break;
        return m_levels.front().value;
    }

    /// The first thing without a size that was compared by it.
    const std::optional<QString> &sizeless() const { return m_sizeless; }

private:
    struct Level {
        ExpressionValue value;
        const ExpressionOperator *pending = nullptr;
    };

    /// False: the parentheses cannot be followed any further.
    bool take(QStringView token) {
        if (token == u"(") {
            if (m_level + 1 == m_levels.size())
                return fail();
            m_levels[++m_level] = {};
        } else if (token == u")") {
            if (m_level == 0)
                return fail();
            --m_level;
            combine(m_levels[m_level + 1].value);
        } else if (const ExpressionOperator *found = findOperator(token)) {
            m_levels[m_level].pending = found;
        } else {
            combine(Valoroperando(m_context, token));
        }
        return true;
    }

    void combine(const ExpressionValue &right) {
        Level &level = m_levels[m_level];
        if (!m_context.prepared.templateWork.add(level.value.length() + right.length()))
            return; // the template stops with its next line
        if (!level.pending) {
            level.value = right;
        } else if (std::optional<ExpressionValue> result =
                       apply(*level.pending, level.value, right)) {
            level = {std::move(*result), nullptr};
        } else {
            fail();
        }
    }

    std::optional<ExpressionValue> apply(const ExpressionOperator &pending,
                                         const ExpressionValue &left,
                                         const ExpressionValue &right) {
        if (m_author == WrittenBy::Template || pending.kind == OperatorKind::OfTexts)
            return pending.apply(left, right);
        const auto a = assembledNumber(left.text()), b = assembledNumber(right.text());
        if (a && b)
            return pending.apply(*a, *b);
        if (pending.kind != OperatorKind::OfSizes)
            return pending.apply(left, right);
        if (!m_sizeless)
            m_sizeless = (a ? right : left).text();
        return m_unknown;
    }

    /// Told once a build: a template may hold the same fault for each row of the program.
    bool fail() {
        const QString complaint = u"Falla en Directiva, No se Compila Correctamente"_s;
        if (m_context.prepared.Errorconfigura.isEmpty()) {
            m_context.prepared.fail(complaint);
            m_context.prompts.message({.text = complaint});
        }
        return false;
    }

    BuildContext &m_context;
    const WrittenBy m_author;
    const ExpressionValue m_unknown;
    std::optional<QString> m_sizeless;
    std::array<Level, 16> m_levels;
    std::size_t m_level = 0;
};

/// The field of fixed width that is drawn in front of an expression.
struct Field {
    enum class Kind { None, Whole, LeadingNumber, Broken };
    Kind kind = Kind::None;
    qsizetype width = 0;
    bool hexadecimal = false;

    /// Takes the field off the expression.
    static Field takeFrom(QStringView &expression) {
        const Kind kind = expression.startsWith(u':')    ? Kind::Whole
                          : expression.startsWith(u"(:") ? Kind::LeadingNumber
                                                         : Kind::None;
        if (kind == Kind::None)
            return {};
        const qsizetype start = kind == Kind::Whole ? 1 : 2;
        const qsizetype end = expression.indexOf(u':', start);
        if (end <= start)
            return {.kind = Kind::Broken};
        const Field field{kind, end - start, expression[start] == u'H'};
        expression = expression.sliced(end + 1);
        return field;
    }

    QString write(const ExpressionValue &value) const {
        const QString text = value.text();
        const double number = value.number();
        const QString digits = ::hexadecimal(rounded(number));
        if (kind == Kind::Whole)
            return filled(hexadecimal ? digits : text);
        if (hexadecimal)
            return filled(digits) + mid(text, decimal(number).size() + 1);
        return filled(decimal(number)) + mid(text, width + 1);
    }

private:
    QString filled(const QString &digits) const { return right(u"00000000"_s + digits, width); }
};

} // namespace

QString ExpressionValue::text() const {
    if (const double *number = std::get_if<double>(&m_content))
        return decimal(*number);
    const QString *text = std::get_if<QString>(&m_content);
    return text ? *text : QString();
}

double ExpressionValue::number() const {
    if (const double *number = std::get_if<double>(&m_content))
        return *number;
    const QString *text = std::get_if<QString>(&m_content);
    return text ? ::number(*text) : 0;
}

bool isExpression(QStringView text) {
    QStringView rest = withoutOuterBlanks(text);
    const Field field = Field::takeFrom(rest);
    Tokens tokens(rest, field.kind == Field::Kind::LeadingNumber);
    int open = 0;
    bool hasOperand = false;
    for (QStringView token = tokens.next(); !token.isEmpty(); token = tokens.next()) {
        const bool isOperator = findOperator(token) != nullptr;
        if (token == u"(" || token == u")")
            open += token == u"(" ? 1 : -1;
        else if (!isOperator && !isOperand(token))
            return false;
        // An operator and ")" stand behind an operand, all else in front of one.
        if ((isOperator || token == u")") != hasOperand || open < 0)
            return false;
        hasOperand = !isOperator && token != u"(";
    }
    return hasOperand && open == 0 && !tokens.droppedText() && field.kind != Field::Kind::Broken;
}

ExpressionValue Evaluacion(BuildContext &context, const QString &expression, WrittenBy author) {
    QStringView rest = withoutOuterBlanks(expression);
    const Field field = Field::takeFrom(rest);
    if (field.kind == Field::Kind::Broken)
        return 0;
    const Tokens tokens(rest, field.kind == Field::Kind::LeadingNumber);
    Calculation calculation(context, author);
    const ExpressionValue value = calculation.run(tokens);
    if (const auto &sizeless = calculation.sizeless();
        sizeless && Calculation(context, author, true).run(tokens).text() != value.text()) {
        const QString name = context.prepared.aliases.nameOf(*sizeless);
        context.prepared.fail(
            u"AL GENERAR NO SE SABE CUANTO VALE %1, Y SOLO SE COMPARAN "
            "CONSTANTES:  %2"_s.arg(name.isEmpty() ? *sizeless : name, trim(expression)));
    }
    return field.kind == Field::Kind::None ? value : field.write(value);
}
