#include "build/remarks/finders.h"
#include "build/resources/converter_scale.h"
#include "platform/numbers.h"

#include <QSet>

#include <algorithm>

namespace {

/// A scale that falls needs a format with a sign, and may still end at 0.
bool canBeNegative(const ConverterChannel &channel, int largestReading) {
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    if (!format || !format->isSigned())
        return false;
    const auto scale = ConverterScale::of(channel, largestReading);
    const auto presented = [&scale](double measured) {
        return scale.presentedLow
               + (measured - scale.measuredLow) * (scale.presentedHigh - scale.presentedLow)
                     / (scale.measuredHigh - scale.measuredLow);
    };
    // The firmware may change the points that it keeps in flash.
    return !channel.flashField.isEmpty() || std::min(presented(0), presented(largestReading)) < 0;
}

} // namespace

std::optional<BuildRemark> findUnsignedComparison(const ProgramSurvey &survey) {
    QSet<QString> withSign;
    if (someGroupServes(survey.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number) {
            const ConverterChannel channel = converterChannel(survey.sistema, number);
            if (canBeNegative(channel, wholeNumber(survey.sistema[cell::largestReading])))
                withSign += channel.variable;
        }
    withSign.remove({});
    if (withSign.isEmpty())
        return {};
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks) {
            if (sheet.runners == 0 || (operation != u"GT" && operation != u"LT"))
                continue;
            for (const QString &name : operands)
                if (withSign.contains(name))
                    return BuildRemark{
                        u"%1 Puede Ser Negativo, y para Este Dispositivo eso es más que Cualquier "
                        "Positivo. Use la COMPARACION con Signo del Grupo FRACCIONES, con el "
                        "Formato de 16 Bits"_s.arg(name),
                        row};
        }
    return {};
}
