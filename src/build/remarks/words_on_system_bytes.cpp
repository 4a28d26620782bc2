#include "build/codegen/effects.h"
#include "build/codegen/module_operands.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/pin_plan.h"
#include "build/resources/ports.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"

#include <QRegularExpression>

#include <algorithm>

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

bool writesWordTo(const ProgramSurvey &survey, const QString &label) {
    return survey.hasBlock([&](const ProgramSurvey::Block &block) {
        for (int index = 0; index < block.operands.size(); ++index)
            if (const OperandUse use = OperandUse::of(survey.programa, block.row, index);
                use.writes && use.kind == u'W' && survey.real(block.operands[index]) == label)
                return true;
        return false;
    });
}

/// A count, a code or a state of the system, which has nothing to do with the byte behind it.
bool isByteOfSystem(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                    const QString &label, const OperandUse &use) {
    static const QRegularExpression alone(
        u"^([RT]XCNT|(CN|DR|FN)(COM|DAT)[RT]X|SP(CNT|BITS|DR)|CNCK1\\d|VSPNT|INDSTR)_$"_s),
        state(u"^ESTD(\\d)_$"_s), scratch(u"^REG[ABC]_$"_s);
    if (const auto found = state.match(label); found.hasMatch()) {
        // The build takes its size for a comparison with a state.
        const QString &code = survey.programa.Main(Programa61::Instruction, block.row);
        return countsStates(stateFormOf(survey.sistema, found.captured(1).toInt()))
               && !(isComparison(code) && QStringView(u"KD").contains(code[3]));
    }
    if (label.contains(scratch)) // as a division leaves its remainder
        return !use.writes && !writesWordTo(survey, label) && !survey.isInAssembly(label);
    return label.contains(alone);
}

/// A functional module finds a word there, too.
bool isArgument(const ProgramSurvey &survey, int segment, const QString &label) {
    const QString places = declaredPlaces(survey.sistema, segment);
    return std::ranges::any_of(places, [&](QChar place) { return cellOfPlace(place) == label; });
}

} // namespace

QList<BuildRemark> findWordOnSystemByte(const ProgramSurvey &survey) {
    static const QRegularExpression outputs(u"^SALE([A-E])_$"_s);
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                const QString label = survey.real(block.operands[index]);
                const OperandUse use = OperandUse::of(survey.programa, block.row, index);
                const auto port = outputs.match(label);
                if (use.kind != u'W' || use.isIndirect || isArgument(survey, sheet.segment, label)
                    || hasLength(survey.programa, block.row, index)
                    || isUnmeasured(survey.programa, block.row, index)
                    || !(port.hasMatch() ? !goesOnInNextPort(survey, port.captured(1))
                                         : isByteOfSystem(survey, block, label, use)))
                    continue;
                const QString text =
                    use.writes
                        ? u"%1 Tiene un Byte, y Este Dispositivo Escribe Dos: Allí Queda el Alto, "
                          "que Hasta 255 es Cero, y el Bajo Cambia lo que Sigue. Use un "
                          "Dispositivo de Bytes, o la COPIA de un Entero en un Byte Bajo"_s
                        : u"%1 Tiene un Byte, y Este Dispositivo Lee Dos: Encuentra 256 Veces el "
                          "Valor. Use un Dispositivo de Bytes, o Páselo Antes a un Entero con la "
                          "COPIA de un Byte en un Entero"_s;
                remarks += BuildRemark{text.arg(block.operands[index]), block.row};
            }
    return remarks;
}
