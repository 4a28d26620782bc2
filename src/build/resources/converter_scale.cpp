#include "build/resources/converter_scale.h"

#include "build/resources/whole_figures.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "platform/text.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

/// With the points that its flash field has from the start, unless that is erased.
ConverterChannel withPointsOfField(const Sistema61 &sistema, ConverterChannel channel) {
    const auto field = findSymbol(sistema, SymbolArea::Flash, channel.flashField);
    const QString data = field ? symbolAt(sistema, SymbolArea::Flash, *field).companion : QString();
    const QStringList bytes = data.section(u':', 1).split(u'\\', Qt::SkipEmptyParts);
    QList<int> words;
    for (int byte = 0; byte + 1 < bytes.size(); byte += 2)
        words += hexadecimalNumber(bytes[byte] + bytes[byte + 1]);
    if (words.size() < 4 || words[1] < 0 || words[0] <= words[1])
        return channel;
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    const int bits = format && format->isSigned() ? ~0 : 0xFFFF;
    channel.measuredHigh = decimal(words[0]);
    channel.measuredLow = decimal(words[1]);
    channel.presentedHigh = decimal(words[2] & bits);
    channel.presentedLow = decimal(words[3] & bits);
    return channel;
}

/// What a channel presents for no voltage and for the highest.
using PresentedEnds = std::array<double, 2>;

QMap<QString, PresentedEnds> measuresIn(const Sistema61 &sistema) {
    const int largest = wholeNumber(sistema[cell::largestReading]);
    QMap<QString, PresentedEnds> measures;
    for (int number = 0; number < converterChannelCount; ++number)
        if (const ConverterChannel channel = converterChannel(sistema, number);
            !channel.variable.isEmpty()) {
            const ConverterScale scale =
                ConverterScale::of(withPointsOfField(sistema, channel), largest);
            measures[channel.variable] = {scale.presentedFor(0), scale.presentedFor(largest)};
        }
    return measures;
}

} // namespace

ConverterScale ConverterScale::of(const ConverterChannel &channel, int largestReading) {
    const auto orElse = [](const QString &text, int value) {
        return trim(text).isEmpty() ? value : wholeNumber(text);
    };
    ConverterScale scale;
    for (const QString &figure :
         {channel.measuredHigh, channel.measuredLow, channel.presentedHigh, channel.presentedLow})
        scale.isWhole = scale.isWhole && (trim(figure).isEmpty() || isWholeFigure(figure));
    scale.measuredHigh = orElse(channel.measuredHigh, largestReading);
    scale.measuredLow = orElse(channel.measuredLow, 0);
    scale.presentedHigh = orElse(channel.presentedHigh, scale.measuredHigh);
    scale.presentedLow = orElse(channel.presentedLow, scale.measuredLow);
    return scale;
}

QString ConverterScale::objection(const ConverterFormat &format, int largestReading) const {
    if (!isWhole)
        return u"Los Valores de la Escala Deben Ser Números Enteros, sin Punto ni Coma"_s;
    if (measuredLow < 0 || measuredLow >= measuredHigh || measuredHigh > largestReading)
        return u"El Valor Medido Va de 0 a %1, y Debe Ser Mayor en el Punto Alto"_s.arg(
            largestReading);
    // What is measured can be presented in any format, as far as that goes.
    if (!isPlain()
        && (std::min(presentedLow, presentedHigh) < format.lowest
            || std::max(presentedLow, presentedHigh) > format.highest))
        return u"Con Este Formato el Valor a Presentar Va de %1 a %2"_s.arg(format.lowest)
            .arg(format.highest);
    return {};
}

double ConverterScale::presentedFor(double reading) const {
    const int measured = std::max(measuredHigh - measuredLow, 1);
    return presentedLow + (reading - measuredLow) * (presentedHigh - presentedLow) / measured;
}

QStringList measuresOfOtherScale(const Sistema61 &sistema, const Sistema61 &other) {
    constexpr double tolerance = 0.05;
    const QMap<QString, PresentedEnds> own = measuresIn(sistema), theirs = measuresIn(other);
    QStringList names;
    for (const auto &[name, ends] : theirs.asKeyValueRange()) {
        const PresentedEnds present = own.value(name, ends);
        const double margin = tolerance * std::abs(ends[1] - ends[0]);
        if (std::abs(present[0] - ends[0]) > margin || std::abs(present[1] - ends[1]) > margin)
            names += name;
    }
    for (const QString &name : own.keys() + theirs.keys())
        if (own.contains(name) != theirs.contains(name) && findName(sistema, name)
            && findName(other, name))
            names += name;
    return names;
}
