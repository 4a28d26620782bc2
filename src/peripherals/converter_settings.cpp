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

/// A byte would be the high one of a word, which then shows 256 times the value.
QString formatOfWord(const QString &chosen) {
    const std::optional<ConverterFormat> format = ConverterFormat::of(chosen);
    if (!format || format->isWord())
        return chosen;
    return format->isSigned() ? u"3 SIGNADO DE 16 BITS"_s : u"2 NO_SIGNADO DE 16 BITS"_s;
}

void keepTypedScales(ConverterSettings &converter) {
    for (int number = 0; number < converter.channels.size(); ++number)
        if (const ConverterChannel &channel = converter.channels[number];
            channel != converter.given[number])
            converter.scales[channel.variable] = channel;
}

bool isOnOtherChannel(const Sistema61 &sistema, const ConverterSettings &converter, int number,
                      const QString &variable) {
    for (int other = 0; other < converter.channels.size(); ++other)
        if (other != number
            && (converter.channels[other].variable == variable
                || converterChannel(sistema, other).variable == variable))
            return true;
    return false;
}

/// A new variable takes over from the one that it replaces, unless that is on another channel.
ConverterChannel settingsOfNew(const Sistema61 &sistema, const ConverterSettings &converter,
                               int number) {
    const QString stored = converterChannel(sistema, number).variable;
    if (!stored.isEmpty()) // else the page shows no settings
        for (const ConverterChannel &replaced :
             {converter.channels[number], converter.scales.value(stored)})
            if (!replaced.variable.isEmpty()
                && !isOnOtherChannel(sistema, converter, number, replaced.variable))
                return replaced;
    return plainConverterChannel(sistema[cell::largestReading]);
}

} // namespace

ConverterSettings readConverter(const Sistema61 &sistema, const ConverterScales &former) {
    ConverterSettings converter{.group = Tareabarrido::buscar(sistema, group::converter),
                                .scalingFlag = sistema[cell::scalingFlag],
                                .scales = former};
    constexpr int inBank = 4; // a chip has all of them or none
    for (int number = 0; number < converterChannelCount; ++number) {
        if (number % inBank == 0 && pinOfConverterChannel(sistema, number).isEmpty())
            break;
        const ConverterChannel channel = converterChannel(sistema, number);
        converter.channels += channel;
        if (!channel.variable.isEmpty())
            converter.scales[channel.variable] = channel;
    }
    converter.given = converter.channels;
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
    const bool isForNext = channel.variable.isEmpty() && channel != converter.given[number];
    keepTypedScales(converter);
    if (!variable.isEmpty() && variable != channel.variable && !isForNext)
        channel = converter.scales.value(variable, settingsOfNew(sistema, converter, number));
    channel.variable = variable;
    if (!variable.isEmpty() && hasTwoBytes(sistema, programa, variable))
        channel.format = formatOfWord(channel.format);
    converter.given = converter.channels;
}
