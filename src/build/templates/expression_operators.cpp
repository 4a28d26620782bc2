#include "build/templates/expression_operators.h"

#include "platform/numbers.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

using Value = ExpressionValue;
using Result = std::optional<Value>;

constexpr double yes = -1;
constexpr double no = 0;

/// A text counts as a number only when it is nothing else.
std::optional<double> numberIn(const Value &value) {
    if (value.isText() && !isNumber(value.text()))
        return std::nullopt;
    return value.number();
}

std::optional<int> wholeNumberIn(const Value &value) {
    const std::optional<double> number = numberIn(value);
    if (!number)
        return std::nullopt;
    const int whole = rounded(*number);
    return std::abs(whole - *number) <= 0.5 ? std::optional(whole) : std::nullopt;
}

/// Any number is less than any text.
int compare(const Value &left, const Value &right) {
    if (left.isText() || right.isText()) {
        const bool leftIsNumber = !left.isText() && !left.isEmpty();
        const bool rightIsNumber = !right.isText() && !right.isEmpty();
        if (leftIsNumber || rightIsNumber)
            return leftIsNumber ? -1 : 1;
        return QStringView(left.text()).compare(right.text());
    }
    const double difference = left.number() - right.number();
    return difference < 0 ? -1 : difference > 0 ? 1 : 0;
}

template<typename Relation>
Result relation(const Value &left, const Value &right) {
    return Relation()(compare(left, right), 0) ? yes : no;
}

template<double (*calculate)(double, double)>
Result arithmetic(const Value &left, const Value &right) {
    const std::optional<double> a = numberIn(left), b = numberIn(right);
    if (!a || !b)
        return std::nullopt;
    const double result = calculate(*a, *b);
    return std::isfinite(result) ? Result(result) : std::nullopt;
}

template<typename Operation>
Result bitwise(const Value &left, const Value &right) {
    const std::optional<int> a = wholeNumberIn(left), b = wholeNumberIn(right);
    return a && b ? Result(Operation()(*a, *b)) : std::nullopt;
}

double sum(double a, double b) {
    return a + b;
}
double difference(double a, double b) {
    return a - b;
}
double product(double a, double b) {
    return a * b;
}
double quotient(double a, double b) {
    return std::floor(a / b);
}
double power(double a, double b) {
    return std::pow(a, b);
}
double shiftedLeft(double a, double b) {
    return a * std::exp2(b);
}
double shiftedRight(double a, double b) {
    return std::floor(a / std::exp2(b));
}

Result joined(const Value &left, const Value &right) {
    constexpr qsizetype longest = 1'000'000; // a cell that takes itself twice, in a loop
    const QString a = left.text(), b = right.text();
    return a.size() + b.size() <= longest ? Result(a + b) : std::nullopt;
}

Result added(const Value &left, const Value &right) {
    return left.isText() && right.isText() ? joined(left, right) : arithmetic<sum>(left, right);
}

Result remaining(const Value &left, const Value &right) {
    const std::optional<int> a = wholeNumberIn(left), b = wholeNumberIn(right);
    return a && b && *b != 0 ? Result(remainder(*a, *b)) : std::nullopt;
}

/// Looks a key up in a list, "A,1;B,2;,0", whose last entry is for all other keys.
Result lookedUp(const Value &left, const Value &right) {
    const QString key = left.text() + u',', list = right.text();
    const qsizetype entry = list.indexOf(key);
    if (entry < 0)
        return Result(list.sliced(std::min(list.size(), list.indexOf(u";,") + 2)));
    const qsizetype value = entry + key.size(), end = list.indexOf(u';', value);
    return end < 0 ? std::nullopt : Result(list.sliced(value, end - value));
}

/// Two numbers as a text from which a template line is repeated.
Result range(const Value &left, const Value &right) {
    constexpr int width = 4;
    return Result(u"..."_s + ::right(left.text().rightJustified(width), width)
                  + ::right(right.text().rightJustified(width), width));
}

bool occurs(const Value &part, const Value &whole) {
    const QString text = part.text();
    return !text.isEmpty() && whole.text().contains(text);
}

Result contained(const Value &left, const Value &right) {
    return occurs(left, right) ? yes : no;
}

Result missing(const Value &left, const Value &right) {
    return occurs(left, right) ? no : yes;
}

using enum OperatorKind;
constexpr ExpressionOperator operators[] = {
    {u"==", relation<std::equal_to<>>, OfNumbers},
    {u"!=", relation<std::not_equal_to<>>, OfNumbers},
    {u"<", relation<std::less<>>, OfSizes},
    {u">", relation<std::greater<>>, OfSizes},
    {u"<=", relation<std::less_equal<>>, OfSizes},
    {u">=", relation<std::greater_equal<>>, OfSizes},
    {u"&&", bitwise<std::bit_and<>>, OfNumbers},
    {u"&", bitwise<std::bit_and<>>, OfNumbers},
    {u"||", bitwise<std::bit_or<>>, OfNumbers},
    {u"|", bitwise<std::bit_or<>>, OfNumbers},
    {u"+", added, OfNumbers},
    {u"-", arithmetic<difference>, OfNumbers},
    {u"*", arithmetic<product>, OfNumbers},
    {u"/", arithmetic<quotient>, OfNumbers},
    {u"%", remaining, OfNumbers},
    {u"^", arithmetic<power>, OfNumbers},
    {u"<<", arithmetic<shiftedLeft>, OfNumbers},
    {u">>", arithmetic<shiftedRight>, OfNumbers},
    {u"@", joined},
    {u"??", lookedUp},
    {u"...", range},
    {u"=?", contained},
    {u"!?", missing},
};

constexpr qsizetype longestOperator = 3;

} // namespace

const ExpressionOperator *findOperator(QStringView text) {
    if (text.size() > longestOperator)
        return nullptr;
    const auto found =
        std::find_if(std::begin(operators), std::end(operators),
                     [text](const ExpressionOperator &known) { return known.text == text; });
    return found == std::end(operators) ? nullptr : found;
}
