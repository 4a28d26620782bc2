#include "peripherals/converter_settings.h"

#include "peripherals/wiring.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

ConverterSettings readConverter(const Sistema61 &sistema) {
    ConverterSettings converter{.group = Tareabarrido::buscar(sistema, group::converter),
                                .scalingFlag = sistema[cell::scalingFlag]};
    constexpr int inBank = 4; // a chip has all of them or none
    for (int number = 0; number < converterChannelCount; ++number) {
        if (number % inBank == 0 && pinOfConverterChannel(sistema, number).isEmpty())
            break;
        converter.channels += converterChannel(sistema, number);
    }
    return converter;
}

void writeConverter(Sistema61 &sistema, const ConverterSettings &converter) {
    markOnlyGroup(sistema, group::converter, converter.group, u"1"_s);
    if (converter.group == noGroup)
        return;
    sistema.set(cell::scalingFlag, converter.scalingFlag);
    for (int number = 0; number < converter.channels.size(); ++number) {
        ConverterChannel channel = converter.channels[number];
        channel.integrations = decimal(wholeNumber(channel.integrations));
        channel.format = upper(channel.format);
        setConverterChannel(sistema, number, channel);
    }
}

bool needsSignedFormat(const ConverterChannel &channel) {
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    return !channel.variable.isEmpty() && format && !format->isSigned()
           && number(channel.presentedLow) >= number(channel.presentedHigh);
}

void chooseConverterVariable(const Sistema61 &sistema, ConverterChannel &channel,
                             const QString &variable) {
    channel.variable = variable;
    if (variable.isEmpty())
        return;
    const ConverterChannel plain = plainConverterChannel(sistema[cell::largestReading]);
    if (wholeNumber(channel.integrations) < 1)
        channel.integrations.clear();
    for (const auto &pair : ConverterChannel::places)
        for (const auto setting : pair)
            if ((channel.*setting).isEmpty())
                channel.*setting = plain.*setting;
}
