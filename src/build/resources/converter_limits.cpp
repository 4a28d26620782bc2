#include "build/resources/converter.h"
#include "build/resources/converter_channel.h"
#include "platform/numbers.h"

#include <algorithm>
#include <optional>

namespace {

/// Brings a value into its range; one that lies in it keeps its text.
void limit(QString &text, int lowest, int highest) {
    const double value = number(text);
    if (value < lowest || value > highest)
        text = decimal(value < lowest ? lowest : highest);
}

/// What the converter of the chip is able to.
class Converter {
public:
    explicit Converter(Sistema61 &sistema)
        : m_largestReading(sistema[cell::largestReading]),
          m_mostIntegrations(mostIntegrations(sistema)) {}

    void limitIntegrations(QString &text) const { limit(text, 1, m_mostIntegrations); }

    /// Without a largest reading there is nothing to correct a value by.
    void limitReading(QString &text) const {
        if (!m_largestReading.isEmpty() && number(text) > number(m_largestReading))
            text = m_largestReading;
        else if (number(text) < 0)
            text = u"0"_s;
    }

    const QString &largestReading() const { return m_largestReading; }

private:
    /// As many as a sum of 15 bits can hold.
    static int mostIntegrations(Sistema61 &sistema) {
        constexpr int fewestBits = 8, sumBits = 15;
        const int bits = wholeNumber(sistema[cell::converterBits]);
        if (bits <= fewestBits)
            sistema.set(cell::converterBits, decimal(fewestBits));
        return std::max(1, (1 << (sumBits - std::clamp(bits, fewestBits, sumBits))) - 1);
    }

    QString m_largestReading;
    int m_mostIntegrations;
};

void limitValues(ConverterChannel &channel, const Converter &converter) {
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    if (!format)
        return;
    converter.limitReading(channel.measuredHigh);
    converter.limitReading(channel.measuredLow);
    limit(channel.presentedHigh, format->lowest, format->highest);
    limit(channel.presentedLow, format->lowest, format->highest);
}

bool inOrder(const QString &low, const QString &high) {
    return number(low) < number(high);
}

void complete(ConverterChannel &channel, const Converter &converter) {
    const ConverterChannel plain = plainConverterChannel(converter.largestReading());
    if (channel.variable.isEmpty())
        channel = plain;
    if (channel.format.isEmpty())
        channel.format = plain.format;
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    if (!format)
        return;

    converter.limitIntegrations(channel.integrations);
    if (channel.measuredHigh.isEmpty())
        channel.measuredHigh = converter.largestReading();
    if (channel.presentedHigh.isEmpty() && !format->isSigned())
        channel.presentedHigh = decimal(format->highest);
    limitValues(channel, converter);
    if (!inOrder(channel.measuredLow, channel.measuredHigh)
        && !converter.largestReading().isEmpty()) {
        channel.measuredHigh = converter.largestReading();
        channel.measuredLow = u"0"_s;
    }
    // A scale that falls needs negative numbers.
    if (!format->isSigned() && !inOrder(channel.presentedLow, channel.presentedHigh)) {
        channel.presentedHigh = decimal(format->highest);
        channel.presentedLow = decimal(format->lowest);
    }
}

QStringList cutValues(const ConverterChannel &wanted, const ConverterChannel &fitting) {
    using Channel = ConverterChannel;
    QStringList cut;
    for (const auto value :
         {&Channel::integrations, &Channel::format, &Channel::measuredHigh, &Channel::measuredLow,
          &Channel::presentedHigh, &Channel::presentedLow})
        if (const double given = number(wanted.*value);
            !(wanted.*value).isEmpty() && given != number(fitting.*value))
            cut += u"%1 Queda en %2"_s.arg(trim(wanted.*value), fitting.*value);
    return cut;
}

// Page "E5" shows the high points in its first column, the low points in its second.
constexpr int firstEntryRow = 1;
constexpr int highColumn = 1, lowColumn = 2;

} // namespace

QStringList completeConverterChannel(Sistema61 &sistema, ConverterChannel &channel) {
    const ConverterChannel wanted = channel;
    complete(channel, Converter(sistema));
    return cutValues(wanted, channel);
}

void tellCuts(Prompts &prompts, const QStringList &cut) {
    if (!cut.isEmpty())
        prompts.message({.text = u"No Cabe en el Formato: "_s + cut.join(u", ")});
}

void completeConverterValues(Sistema61 &sistema) {
    const Converter converter(sistema);
    for (int i = 0; i < converterChannelCount; ++i) {
        ConverterChannel channel = converterChannel(sistema, i);
        complete(channel, converter);
        setConverterChannel(sistema, i, channel);
    }
}

ConverterCorrections completeConverterPage(Sistema61 &sistema, GridPage &page) {
    const Converter converter(sistema);
    ConverterCorrections corrections;
    for (int i = 0; i < converterChannelCount; ++i) {
        const auto wanted = ConverterChannel::read(i, [&page](int entry, int column) {
            return page.text(firstEntryRow + entry, highColumn + column);
        });
        ConverterChannel channel = wanted;
        complete(channel, converter);
        channel.write(i, [&page](int entry, int column, const QString &text) {
            page.set(firstEntryRow + entry, highColumn + column, text);
        });
        const QStringList cut = cutValues(wanted, channel);
        if (!channel.variable.isEmpty())
            corrections.cut += cut;
        else if (converterChannel(sistema, i).variable.isEmpty())
            corrections.resetsChannel |= !cut.isEmpty();
    }
    return corrections;
}

void limitTypedConverterValue(Sistema61 &sistema, GridPage &page) {
    enum Entry { Variable, Integrations, Measured, Presented };
    const int entry = page.Fila - firstEntryRow;
    if (!page.typed || entry < 0)
        return;
    const Converter converter(sistema);
    QString &typed = *page.typed;
    const bool isHigh = page.Columna == highColumn;
    const auto fitsOtherPoint = [&] {
        return isHigh ? inOrder(page.text(page.Fila, lowColumn), typed)
                      : inOrder(typed, page.text(page.Fila, highColumn));
    };

    switch (entry % ConverterChannel::length) {
    case Integrations:
        if (isHigh) // the format stands beside them
            converter.limitIntegrations(typed);
        break;
    case Measured:
        converter.limitReading(typed);
        if (!fitsOtherPoint())
            typed = isHigh ? converter.largestReading() : u"0"_s;
        break;
    case Presented:
        if (const auto format = ConverterFormat::of(
                converterChannel(sistema, entry / ConverterChannel::length).format)) {
            limit(typed, format->lowest, format->highest);
            if (!format->isSigned() && !fitsOtherPoint())
                typed = decimal(isHigh ? format->highest : format->lowest);
        }
        break;
    default:
        break;
    }
}
