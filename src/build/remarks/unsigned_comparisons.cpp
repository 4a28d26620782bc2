#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"

#include <QSet>

std::optional<BuildRemark> findUnsignedComparison(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    QSet<QString> withSign;
    if (someGroupServes(context.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number) {
            const ConverterChannel channel = converterChannel(context.sistema, number);
            const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
            if (format && format->isSigned())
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
