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
#include <utility>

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

/// What was typed since a variable came to its channel. One that is new there may yet go.
void keepTypedScales(ConverterSettings &converter) {
    for (const ConverterChannel &channel : std::as_const(converter.channels))
        if (converter.scales.contains(channel.variable))
            converter.scales[channel.variable] = channel;
}

/// A new variable takes over from the one that it replaces, unless that has gone to another
/// channel.
ConverterChannel settingsOfNew(const Sistema61 &sistema, const ConverterSettings &converter,
                               int number) {
    const QString replaced = converterChannel(sistema, number).variable;
    for (int other = 0; other < converter.channels.size(); ++other)
        if (replaced.isEmpty()
            || (other != number && converter.channels[other].variable == replaced))
            return plainConverterChannel(sistema[cell::largestReading]);
    const ConverterChannel &shown = converter.channels[number];
    const bool isNew = !shown.variable.isEmpty() && !converter.scales.contains(shown.variable);
    return isNew ? shown : converter.scales.value(replaced);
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
    keepTypedScales(converter);
    if (!variable.isEmpty() && variable != channel.variable)
        channel = converter.scales.value(variable, settingsOfNew(sistema, converter, number));
    channel.variable = variable;
    if (variable.isEmpty())
        return;
    // A byte would be the high one of a word, which then shows 256 times the value.
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    if (format && !format->isWord() && hasTwoBytes(sistema, programa, variable))
        channel.format =
            format->isSigned() ? u"3 SIGNADO DE 16 BITS"_s : u"2 NO_SIGNADO DE 16 BITS"_s;
}
