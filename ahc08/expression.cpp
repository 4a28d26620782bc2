#include "ahc08/expression.h"

#include "ahc08/text.h"

#include <algorithm>

namespace ahc08 {

namespace {

// Far above what the processor can use, and no operation on two such numbers overflows.
constexpr std::int64_t largest = std::int64_t(1) << 31;
constexpr std::int64_t largestShift = 31;
constexpr int deepest = 100; ///< brackets and signs within one another

struct Operator {
    std::string_view sign;
    int precedence;
};

constexpr Operator operators[] = {{"<<", 4}, {">>", 4}, {"*", 6}, {"/", 6}, {"%", 6},
                                  {"+", 5},  {"-", 5},  {"&", 3}, {"^", 2}, {"|", 1}};

std::int64_t quotient(std::int64_t dividend, std::int64_t divisor) {
    const std::int64_t towardsZero = dividend / divisor;
    const bool roundedUp = dividend % divisor != 0 && (dividend < 0) != (divisor < 0);
    return towardsZero - (roundedUp ? 1 : 0);
}

class Expression {
public:
    Expression(std::string_view text, Surroundings &line) : m_text(text), m_line(line) {}

    Value all() {
        const Value value = operation(1);
        if (!rest().empty())
            m_line.complain("Sobra en el operando: ", rest());
        return value;
    }

private:
    std::string_view rest() {
        m_text = trimmed(m_text);
        return m_text;
    }

    const Operator *takeOperator(int leastPrecedence) {
        const auto next = std::ranges::find_if(
            operators, [text = rest()](std::string_view sign) { return text.starts_with(sign); },
            &Operator::sign);
        if (next == std::end(operators) || next->precedence < leastPrecedence)
            return nullptr;
        m_text.remove_prefix(next->sign.size());
        return next;
    }

    Value operation(int leastPrecedence) {
        Value left = operand();
        while (const Operator *next = takeOperator(leastPrecedence)) {
            const Value right = operation(next->precedence + 1);
            left = {.number = inRange(result(next->sign, left.number, right.number)),
                    .kind = kind(next->sign, left.kind, right.kind),
                    .known = left.known && right.known,
                    .defined = left.defined && right.defined};
        }
        return left;
    }

    std::int64_t result(std::string_view sign, std::int64_t left, std::int64_t right) {
        switch (sign.front()) {
        case '+':
            return left + right;
        case '-':
            return left - right;
        case '*':
            return left * right;
        case '&':
            return left & right;
        case '^':
            return left ^ right;
        case '|':
            return left | right;
        case '<':
        case '>':
            if (right < 0 || right > largestShift) {
                m_line.complain("Desplazamiento imposible: ", std::to_string(right));
                return 0;
            }
            return sign.front() == '<' ? left << right : left >> right;
        default:
            if (right == 0) {
                m_line.complain("División por cero");
                return 0;
            }
            return sign == "/" ? quotient(left, right) : left - quotient(left, right) * right;
        }
    }

    static Value::Kind kind(std::string_view sign, Value::Kind left, Value::Kind right) {
        using enum Value::Kind;
        if (left == Number && right == Number)
            return Number;
        const bool counted =
            (sign == "+" && left == Number && right == Counted)
            || ((sign == "+" || sign == "-") && left == Counted && right == Number);
        return counted ? Counted : Address;
    }

    static Value::Kind uncounted(Value::Kind kind) {
        return kind == Value::Kind::Counted ? Value::Kind::Address : kind;
    }

    Value operand() {
        if (m_depth == deepest) {
            m_line.complain("Expresión demasiado anidada");
            m_text = {};
            return {};
        }
        ++m_depth;
        const Value value = signedOperand();
        --m_depth;
        return value;
    }

    Value signedOperand() {
        const char first = rest().empty() ? '\0' : m_text.front();
        if (isDigit(first))
            return number(10);
        if (std::string_view("+-!({*$%").find(first) == std::string_view::npos)
            return nameOrFunction();
        m_text.remove_prefix(1);
        switch (first) {
        case '-': {
            Value value = operand();
            value.number = -value.number;
            value.kind = uncounted(value.kind);
            return value;
        }
        case '(':
        case '{':
            return bracketed();
        case '*':
            return here();
        case '$':
            return isDigitOf(16, m_text) ? number(16) : here();
        case '%':
            return number(2);
        default: // "!" says that a decimal number follows, which all are that bear no other mark
            return operand();
        }
    }

    /// Generated texts may close a round bracket with a curly one: they exchange the two in nested
    /// operands without looking for the partner.
    Value bracketed() {
        const Value value = operation(1);
        if (rest().starts_with(')') || rest().starts_with('}'))
            m_text.remove_prefix(1);
        else
            m_line.complain("Falta cerrar un paréntesis");
        return value;
    }

    Value here() const { return {.number = m_line.address, .kind = Value::Kind::Counted}; }

    std::string_view takeWord() {
        const auto end = std::ranges::find_if_not(m_text, isNameCharacter);
        const std::string_view word = m_text.substr(0, std::size_t(end - m_text.begin()));
        m_text.remove_prefix(word.size());
        return word;
    }

    static int digit(char character) {
        const char letter = char(character | 0x20);
        if (isDigit(character))
            return character - '0';
        return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : 16;
    }

    static bool isDigitOf(int base, std::string_view text) {
        return !text.empty() && digit(text.front()) < base;
    }

    Value number(int base) {
        const std::string_view word = takeWord();
        std::int64_t value = 0;
        bool sound = !word.empty();
        for (const char character : word) {
            sound = sound && digit(character) < base;
            value = std::min(value * base + digit(character), largest + 1);
        }
        if (!sound)
            m_line.complain("Número mal escrito: ", word.empty() ? m_text : word);
        return {.number = sound ? inRange(value) : 0};
    }

    /// Tells LOW(X) from a name LOW that somebody gave.
    static bool startsOperand(std::string_view text) {
        return !text.empty() && (isNameCharacter(text.front()) || text.find_first_of("({$") == 0);
    }

    Value nameOrFunction() {
        const std::string_view word = takeWord();
        if (word.empty()) {
            m_line.complain(m_text.empty() ? "Falta un operando" : "No se entiende: ", m_text);
            m_text = {};
            return {};
        }
        if (const bool low = upper(word) == "LOW";
            (low || upper(word) == "HIGH") && startsOperand(rest())) {
            Value value = operand();
            value.number = (low ? value.number : value.number >> 8) & 0xFF;
            value.kind = uncounted(value.kind);
            return value;
        }
        const Value value = m_line.names.valueOf(word);
        if (!value.defined)
            m_line.complain("Nombre sin definir: ", word);
        return value;
    }

    std::int64_t inRange(std::int64_t value) {
        if (value >= -largest && value <= largest)
            return value;
        m_line.complain("Valor demasiado grande");
        return 0;
    }

    std::string_view m_text; ///< what is left to read
    Surroundings &m_line;
    int m_depth = 0;
};

/// A place counted in bytes is missed when the assembler makes a line longer on the way to it.
bool crossesStretchedLine(const Value &place, const Surroundings &line) {
    const auto [from, to] = std::minmax(place.number, line.address);
    const auto next = line.stretched.lower_bound(from);
    return next != line.stretched.end() && *next < to;
}

} // namespace

void Surroundings::complain(std::string_view spanish, std::string_view subject) {
    if (problem.empty())
        problem = inCodePage(spanish) + std::string(subject);
}

Value evaluate(std::string_view text, Surroundings &line) {
    Value value = Expression(text, line).all();
    if (!value.defined)
        value.number = 0;
    if (value.kind == Value::Kind::Counted && crossesStretchedLine(value, line))
        line.complain("Entre * y su destino hay una instrucción que creció; use una etiqueta");
    return value;
}

} // namespace ahc08
