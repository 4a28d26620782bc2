#include "model/program/value_adjustment.h"

#include "model/program/input_boxes.h"
#include "model/program/pin_options.h"
#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

#include <algorithm>

namespace {

std::optional<OperandChooser::Value> convert(Prompts &prompts, const Sistema61 &sistema,
                                             int minimum, int maximum,
                                             const OperandChooser::Value &present) {
    ValueBox box{.prompt = u"Ajuste de Valores"_s,
                 .value = std::clamp(present.value, minimum, maximum),
                 .maximum = maximum,
                 .converts = true,
                 .minimum = minimum};
    if (present.timeBase) {
        for (int clock = 1; clock <= clockCount; ++clock)
            box.timeBases.append(Nombrereloj(sistema, clock));
        if (!Nombrereloj(sistema, *present.timeBase).isEmpty())
            box.timeBase = *present.timeBase - 1;
    }
    if (!prompts.fill(box))
        return {};
    return OperandChooser::Value{box.value,
                                 present.timeBase ? std::optional(box.timeBase + 1) : std::nullopt};
}

std::pair<int, int> rangeOfCell(CellValue kind) {
    if (kind == CellValue::Character)
        return {8, 127};
    using enum CellValue; // a long delay counts to a word
    return {0, kind == Word || kind == Time || kind == ExternalAddress ? 0xFFFF : 0xFF};
}

OperandChooser::Value valueInCell(CellValue kind, const QString &text) {
    constexpr int tenths = 2; ///< the clock of a number that has none yet
    if (kind == CellValue::ExternalAddress && text.startsWith(u'('))
        return {hexadecimalNumber(mid(text, 2))};
    if (kind != CellValue::Time)
        return {writtenNumber(text)};
    const int clock = text.contains(u'/') ? wholeNumber(right(text, 1)) : 0;
    return {wholeNumber(text), clock == 0 ? tenths : clock};
}

} // namespace

std::optional<OperandChooser::Value> adjustValue(Prompts &prompts, const Sistema61 &sistema,
                                                 int maximum,
                                                 const OperandChooser::Value &present) {
    return convert(prompts, sistema, 0, std::max(maximum, 0), present);
}

std::optional<QString> adjustCell(Prompts &prompts, const Sistema61 &sistema, CellValue kind,
                                  const QString &text) {
    const auto [minimum, maximum] = rangeOfCell(kind);
    OperandChooser::Value present = valueInCell(kind, text);
    present.value &= maximum;
    const auto chosen = convert(prompts, sistema, minimum, maximum, present);
    if (!chosen)
        return {};
    const QString number = decimal(chosen->value);
    switch (kind) {
    case CellValue::Time:
        return u"%1....%2 / %3"_s.arg(number, Nombrereloj(sistema, *chosen->timeBase),
                                      decimal(*chosen->timeBase));
    case CellValue::Character:
    case CellValue::CharacterCode:
        return number + u" {ASCII}"_s;
    case CellValue::ExternalAddress:
        return u'(' + hexadecimal(chosen->value, 4) + u"):"_s;
    case CellValue::Byte:
    case CellValue::Word:
        break;
    }
    return number;
}
