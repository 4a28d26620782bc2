#include "peripherals/converter_settings.h"

#include "build/codegen/operand_use.h"
#include "build/resources/converter.h"
#include "build/resources/converter_scale.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "peripherals/wiring.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <algorithm>

namespace {

bool isWrittenByBlocks(const Programa61 &programa, const QString &name) {
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (programa.Main(Programa61::OperandValue + operand, row) == name
                && OperandUse::of(programa, row, operand).writes)
                return true;
    return false;
}

/// "2: TOTAL", or TOTAL and TOTAL_BAJO.
bool hasTwoBytes(const Sistema61 &sistema, const Programa61 &programa, const QString &variable) {
    const auto entry = findSymbol(sistema, SymbolArea::Variables, variable);
    return entry
           && (wholeNumber(symbolAt(sistema, SymbolArea::Variables, *entry).name) == 2
               || (separateBytes(sistema, *entry) == 2 && !fillsLowByteApart(sistema, variable)
                   && !isWrittenByBlocks(programa, Longvariables::separadas(variable, 2).last())));
}

std::optional<int> channelStoredFor(const Sistema61 &sistema, const QString &variable) {
    for (int number = 0; number < converterChannelCount; ++number)
        if (!variable.isEmpty() && converterChannel(sistema, number).variable == variable)
            return number;
    return {};
}

/// As they are on the page of the channel, unless those there came with a variable, from its own
/// channel or as plain ones to a free channel.
ConverterChannel ownSettings(const Sistema61 &sistema, const ConverterSettings &converter,
                             int number) {
    const ConverterChannel stored = converterChannel(sistema, number);
    const ConverterChannel &shown = converter.channels[number];
    const bool cameWithVariable =
        !shown.variable.isEmpty()
        && (stored.variable.isEmpty()
            || channelStoredFor(sistema, shown.variable).value_or(number) != number);
    return cameWithVariable ? stored : shown;
}

/// A new variable takes over from the one that it replaces, unless that has gone to another
/// channel.
ConverterChannel settingsFor(const Sistema61 &sistema, const ConverterSettings &converter,
                             int number, const QString &variable) {
    if (const auto stored = channelStoredFor(sistema, variable))
        return ownSettings(sistema, converter, *stored);
    const QString replaced = converterChannel(sistema, number).variable;
    bool stays = !replaced.isEmpty();
    for (int other = 0; other < converter.channels.size(); ++other)
        stays &= other == number || converter.channels[other].variable != replaced;
    return stays ? ownSettings(sistema, converter, number)
                 : plainConverterChannel(sistema[cell::largestReading]);
}

} // namespace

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

QStringList writeConverter(Sistema61 &sistema, const ConverterSettings &converter) {
    markOnlyGroup(sistema, group::converter, converter.group, u"1"_s);
    sistema.set(cell::scalingFlag, converter.scalingFlag);
    QStringList cut;
    for (int number = 0; number < converter.channels.size(); ++number) {
        ConverterChannel channel = converter.channels[number];
        channel.integrations = decimal(wholeNumber(channel.integrations));
        channel.format = upper(channel.format);
        if (converter.group > 0 && !channel.variable.isEmpty())
            cut += completeConverterChannel(sistema, channel);
        setConverterChannel(sistema, number, channel);
    }
    return cut;
}

QString objectionToScale(const Sistema61 &sistema, const ConverterChannel &channel) {
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    if (channel.variable.isEmpty() || !format)
        return {};

    const int largest = wholeNumber(sistema[cell::largestReading]);
    const ConverterScale scale = ConverterScale::of(channel, largest);
    const QString objection = scale.objection(*format, largest);
    if (objection.isEmpty() && !format->isSigned() && scale.presentedLow >= scale.presentedHigh)
        return u"Una Escala que No Sube Necesita un Formato Signado"_s;
    return objection;
}

bool fillsLowByteApart(Sistema61 sistema, const QString &variable) {
    for (int item = 0; item < listLength; ++item) // who only sends or traces it fills nothing
        sistema.Interfaz(item, row::serialTransmit, {});
    for (const int tracing : {row::system, row::system + 1})
        sistema.Interfaz(cell::firstTraced.cell, tracing, {});
    for (int number = 0; number < converterChannelCount; ++number)
        if (converterChannel(sistema, number).variable == variable)
            setConverterChannel(sistema, number, {});
    return isUsedInSettings(sistema, Longvariables::separadas(variable, 2).last())
           && !isUsedInSettings(sistema, variable);
}

void chooseConverterVariable(const Sistema61 &sistema, const Programa61 &programa,
                             ConverterSettings &converter, int number, const QString &variable) {
    ConverterChannel &channel = converter.channels[number];
    if (variable != channel.variable)
        channel = variable.isEmpty() ? ownSettings(sistema, converter, number)
                                     : settingsFor(sistema, converter, number, variable);
    channel.variable = variable;
    if (variable.isEmpty())
        return;
    // A byte would be the high one of a word, which then shows 256 times the value.
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    if (format && !format->isWord() && hasTwoBytes(sistema, programa, variable))
        channel.format =
            format->isSigned() ? u"3 SIGNADO DE 16 BITS"_s : u"2 NO_SIGNADO DE 16 BITS"_s;
}
