#include "grid/function_table.h"

#include "platform/numbers.h"
#include "platform/text.h"

#include <cmath>
#include <limits>

namespace {

bool fitsWholeNumber(double value) {
    return value >= std::numeric_limits<int>::min() && value <= std::numeric_limits<int>::max();
}

double functionValue(TableFunction function, double x) {
    // With these very numbers, tables come out as those in stored programs.
    constexpr double pi = 3.14159265358979, tangentAtPole = 655335, inverseOfZero = 65535;
    const double angle = x * pi / 180;
    switch (function) {
    case TableFunction::Sine:
        return std::sin(angle);
    case TableFunction::Cosine:
        return std::cos(angle);
    case TableFunction::Tangent:
        return remainder(rounded(x), 180) == 90 ? tangentAtPole : std::tan(angle);
    case TableFunction::Inverse:
        return x == 0 ? inverseOfZero : 1 / x;
    case TableFunction::Line:
        break;
    }
    return x;
}

} // namespace

std::optional<QString> functionTableText(const FunctionTable &table) {
    constexpr int addressSpace = 65536;
    const int count = rounded(table.count);
    const double length = double(count) * table.bytes;
    if (length > addressSpace || !fitsWholeNumber(length) || !fitsWholeNumber(table.count)
        || !fitsWholeNumber(table.start) || !fitsWholeNumber(table.factor))
        return {};

    // A step as 2.55 is a little less in binary, and its hundredfold has to be 255.
    const double roundingError = table.function >= TableFunction::Inverse ? 1e-9 : 0;
    QString text = decimal(length) + u':';
    for (int point = 0; point < count; ++point) {
        const double x = table.step * point + rounded(table.start);
        const double value =
            std::floor(rounded(table.factor) * functionValue(table.function, x) + roundingError);
        if (!fitsWholeNumber(value))
            return {};
        for (int byte = table.bytes - 1; byte >= 0; --byte)
            text += u'\\' + hexadecimal(wholePart(value) >> 8 * byte, 2);
    }
    return text;
}
