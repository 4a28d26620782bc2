#include "build/resources/assembled_number.h"

#include "ahc08/expression.h"
#include "platform/numbers.h"

std::optional<double> assembledNumber(const QString &text) {
    if (isNumber(text))
        return number(text);
    const ahc08::Names noNames;
    ahc08::Surroundings line{.names = noNames, .stretched = {}};
    const ahc08::Value value = ahc08::evaluate(text.toStdString(), line);
    const bool isNumber = line.problem.empty() && value.kind == ahc08::Value::Kind::Number;
    return isNumber ? std::optional(double(value.number)) : std::nullopt;
}
