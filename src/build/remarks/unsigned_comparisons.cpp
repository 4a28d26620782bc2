#include "build/codegen/program_flow.h"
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

std::optional<BuildRemark> findUnsignedComparison(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    QSet<QString> withSign;
    if (someGroupServes(context.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number) {
            const ConverterChannel channel = converterChannel(context.sistema, number);
            if (canBeNegative(channel, wholeNumber(context.sistema[cell::largestReading])))
                withSign += channel.variable;
        }
    withSign.remove({});
    if (withSign.isEmpty())
        return {};
    const ProgramFlow flow = flowOf(context.sistema, programa, context.prepared.aliases);
    for (int segment = 0; segment < segment::count; ++segment) {
        if (flow[std::size_t(segment)] == 0) // nobody runs it
            continue;
        for (const int row : blocksIn(programa, segment)) {
            const QString operation = left(programa.Main(Programa61::Instruction, row), 2);
            if (operation != u"GT" && operation != u"LT")
                continue;
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                if (const QString &name = programa.Main(Programa61::OperandValue + operand, row);
                    withSign.contains(name))
                    return BuildRemark{
                        u"%1 Puede Ser Negativo, y para Este Dispositivo eso es Más que Cualquier "
                        "Positivo. Use la COMPARACION con Signo del Grupo FRACCIONES, con el "
                        "Formato de 16 Bits"_s.arg(name),
                        row};
        }
    }
    return {};
}
