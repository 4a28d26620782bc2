#include "build/resources/converter_plan.h"

#include "build/resources/converter_scale.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

constexpr int pointsLength = 8, mostIntegrations = 127;

/// A channel in use, in numbers.
struct AnalogInput {
    int code = 0, integrations = 1;
    ConverterFormat format;
    QString variable, field; ///< labels
    ConverterScale scale = {};

    bool isBare() const {
        return integrations == 1 && field.isEmpty() && !format.isWord() && !format.isSigned()
               && scale.isPlain();
    }
};

QString labelOf(const ServicePlan &plan, const QString &name) {
    return Aliastoreal(plan.aliases, name).text.remove(extendedMark.toString());
}

/// Refuses a name that a channel cannot work with.
void checkPlace(ServicePlan &plan, const QString &name, bool (*serves)(Thing), QStringView needed,
                int bytes, const QString &channel) {
    const auto &[thing, size, room] = thingNamed(plan.prepared, name);
    const QString subject = channel + u", "_s + name;
    if (thing == Thing::Unknown && !plan.aliases.find(name))
        plan.refuse(u"NO EXISTE EL NOMBRE QUE TIENE EL CANAL ANALOGO", subject);
    else if (!serves(thing))
        plan.refuse(u"EL CANAL ANALOGO NECESITA %1"_s.arg(needed), subject);
    else if (room < bytes)
        plan.refuse(u"LA VARIABLE O EL CAMPO DE FLASH ES MUY CORTO PARA EL CANAL ANALOGO", subject);
}

AnalogInput planInput(ServicePlan &plan, int number, const ConverterChannel &channel) {
    const QString subject = u"CANAL ADC-%1"_s.arg(number);
    plan.claim(pinOfConverterChannel(plan.sistema, number), PinUse::Analog);
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    AnalogInput input{.code = wholeNumber(plan.sistema[inPairs(cell::converterChannels, number)]),
                      .integrations = std::max(1, wholeNumber(channel.integrations)),
                      .format = format.value_or(ConverterFormat()),
                      .variable = labelOf(plan, channel.variable),
                      .field = {}};
    if (!format || input.integrations > mostIntegrations)
        plan.refuse(u"EL FORMATO VA DE 0 A 3, Y LAS INTEGRACIONES DE 1 A 127", subject);
    checkPlace(plan, channel.variable, isInRam, u"UNA VARIABLE", input.format.isWord() ? 2 : 1,
               subject);
    if (!channel.flashField.isEmpty()) {
        checkPlace(
            plan, channel.flashField, [](Thing thing) { return thing == Thing::Array; },
            u"UN ARREGLO DE FLASH", pointsLength, subject);
        input.field = labelOf(plan, channel.flashField);
    }
    const int largestReading = wholeNumber(plan.sistema[cell::largestReading]);
    input.scale = ConverterScale::of(channel, largestReading);
    if (const QString objection = input.scale.objection(input.format, largestReading);
        !objection.isEmpty())
        plan.refuse(upper(objection), subject);
    return input;
}

QString byteOperand(int value) {
    return u'$' + hexadecimal(value, 2);
}
QString wordOperands(int value) {
    return byteOperand(value >> 8) + u',' + byteOperand(value);
}
QString addressOperands(const QString &label) {
    return label.isEmpty() ? wordOperands(0) : u"{%1 / !256},{%1 % !256}"_s.arg(label);
}

/// The firmware calculates signed values with their highest bit turned over, so that one comparison
/// serves all formats.
QString entryOf(const AnalogInput &input, int index, bool scales) {
    QStringList operands{byteOperand(input.code), addressOperands(input.variable)};
    if (!scales)
        return operands.join(u',');
    constexpr int signBit = 0x8000, signedFormat = 0x80, wordFormat = 0x40, bytesOfSum = 3;
    const ConverterFormat &format = input.format;
    const int bias = format.isSigned() ? signBit : 0;
    operands << wordOperands(format.lowest + bias) << wordOperands(format.highest + bias)
             << byteOperand((format.isSigned() ? signedFormat : 0)
                            | (format.isWord() ? wordFormat : 0))
             << byteOperand(input.integrations) << byteOperand(index * bytesOfSum)
             << addressOperands(input.field);
    const ConverterScale &scale = input.scale;
    for (const int value :
         {scale.measuredHigh, scale.measuredLow, scale.presentedHigh, scale.presentedLow})
        operands << wordOperands(value);
    return operands.join(u',');
}

} // namespace

void planConverter(ServicePlan &plan) {
    const std::optional<int> groupRow = plan.groupOf(group::converter, u"CONVERSOR ANALOGO"_s);
    QList<AnalogInput> inputs;
    for (int number = 0; groupRow && number < converterChannelCount; ++number)
        if (const ConverterChannel channel = converterChannel(plan.sistema, number);
            !channel.variable.isEmpty()) {
            const AnalogInput input = planInput(plan, number, channel);
            if (std::ranges::count(inputs, input.variable, &AnalogInput::variable) > 0)
                plan.refuse(u"DOS CANALES ANALOGOS ENTREGAN SU VALOR EN LA MISMA VARIABLE"_s,
                            u"CANAL ADC-%1, %2"_s.arg(number).arg(channel.variable));
            inputs += input;
        }
    if (inputs.isEmpty() && hasRoutine(plan.sistema, cell::converterInterrupt.cell))
        plan.refuse(moduleIsOff, u"CONVERSOR ANALOGO"_s);

    const bool scales = !std::ranges::all_of(inputs, &AnalogInput::isBare);
    bool fields = false;
    int integrations = 1;
    for (int index = 0; index < inputs.size(); ++index) {
        plan.tell(u"converterEntry%1"_s.arg(index), entryOf(inputs[index], index, scales));
        fields = fields || !inputs[index].field.isEmpty();
        integrations = std::max(integrations, inputs[index].integrations);
    }
    plan.tell(u"converterGroup"_s, inputs.isEmpty() ? 0 : *groupRow);
    plan.tell(u"converterChannels"_s, int(inputs.size()));
    plan.tell(u"converterScales"_s, scales);
    plan.tell(u"converterFields"_s, fields);
    plan.tell(u"converterTurns"_s, int(inputs.size()) * integrations);
}
