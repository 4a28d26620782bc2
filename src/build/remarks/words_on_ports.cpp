#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/pin_plan.h"
#include "build/resources/ports.h"

#include <QRegularExpression>

namespace {

bool hasOutputs(const Sistema61 &sistema, const Port &port) {
    return std::ranges::any_of(port.pins, [&sistema](const PortPin &pin) {
        return !sistema.Interfaz(pin.number, row::outputs).isEmpty();
    });
}

/// By a pin, or by the whole byte.
bool setsOutputsOf(const ProgramSurvey &survey, const QString &portByte) {
    return survey.hasBlock([&](const ProgramSurvey::Block &block) {
        for (int index = 0; index < block.operands.size(); ++index)
            if (OperandUse::of(survey.programa, block.row, index).writes
                && survey.real(block.operands[index]).endsWith(portByte))
                return true;
        return false;
    });
}

/// The outputs of the next port follow in the memory, and nobody else sets them. Behind the
/// register of D, which a program uses that scans no port, stands another one than that of E.
bool goesOnInNextPort(const ProgramSurvey &survey, const QString &suffix) {
    const Sistema61 &sistema = survey.sistema;
    const QList<Port> ports = portsOf(sistema);
    const auto next =
        std::ranges::find_if(ports, [&suffix](const Port &port) { return port.suffix > suffix; });
    if (next == ports.end() || !hasOutputs(sistema, *next))
        return false;
    const bool isScanned = isScannedOutput(sistema, next->number);
    return isScannedOutput(sistema, next->number - 1) == isScanned
           && (isScanned ? !isScannedInput(sistema, next->number) : next->suffix != u"E")
           && !setsOutputsOf(survey, u"SALE%1_"_s.arg(next->suffix));
}

} // namespace

QList<BuildRemark> findWordOnPort(const ProgramSurvey &survey) {
    static const QRegularExpression outputs(u"^SALE([A-E])_$"_s);
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks)
            for (int index = 0; index < operands.size(); ++index) {
                const auto port = outputs.match(survey.real(operands[index]));
                const OperandUse use = OperandUse::of(survey.programa, row, index);
                if (!port.hasMatch() || use.kind != u'W' || use.isIndirect || operation == u"MQ"
                    || bytesUsed(survey.programa, survey.prepared.aliases, row, index) < 2
                    || goesOnInNextPort(survey, port.captured(1)))
                    continue;
                const QString text =
                    use.writes
                        ? u"%1 Tiene un Byte, y Este Dispositivo Escribe Dos: Allí Queda el Alto, "
                          "que Hasta 255 es Cero, y el Bajo Cambia lo que Sigue. Use un "
                          "Dispositivo de Bytes, o la COPIA de un Entero en un Byte Bajo"_s
                        : u"%1 Tiene un Byte, y Este Dispositivo Lee Dos: Encuentra 256 Veces el "
                          "Valor. Use un Dispositivo de Bytes, o Páselo Antes a un Entero con la "
                          "COPIA de un Byte en un Entero"_s;
                remarks += BuildRemark{text.arg(operands[index]), row};
            }
    return remarks;
}
