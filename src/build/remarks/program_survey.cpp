#include "build/remarks/program_survey.h"

#include "build/codegen/operand_use.h"
#include "build/resources/converter_channel.h"
#include "build/resources/state_machines.h"
#include "model/program/structure_check.h"

#include <QRegularExpression>

ProgramSurvey::ProgramSurvey(const BuildContext &context)
    : sistema(context.sistema),
      programa(context.programa),
      prepared(context.prepared),
      flow(flowOf(sistema, programa, prepared.aliases)),
      calls(callsOf(sistema, programa, prepared.aliases)),
      registers(context),
      chipStarts(u'[' + sistema[cell::coldStartFlag] + u']') {
    for (int segment = 0; segment < segment::count; ++segment) {
        const int sequence = segment::sequenceOf(segment);
        Sheet sheet{segment, flow[std::size_t(segment)], sequence, {}, {}};
        if (sequence >= 0)
            sheet.state = sistema.Interface(segment - segment::firstState(sequence), sequence);
        int before = 0;
        for (const int row : blocksIn(programa, segment)) {
            Block block{row, operationOf(programa, row), {}};
            // The items of a selector share an operand of the first one, even if that is off.
            const bool isFirstItem = structureOf(programa, before) == Structure::Selector;
            for (int column = Programa61::OperandValue;
                 column < Programa61::OperandValue + Programa61::operandCount; ++column) {
                const QString &operand = programa.Main(column, row);
                block.operands.append(isFirstItem && isItemPlaceholder(operand)
                                          ? programa.Main(column, before + 1)
                                          : operand);
            }
            sheet.blocks.append(block);
            before = row;
        }
        if (!sheet.blocks.isEmpty())
            sheets.append(sheet);
    }
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        for (const QString &flag : stateFlagsOf(sistema, sequence))
            sequencesByFlag[flag] = sequence;
}

QString ProgramSurvey::real(const QString &operand) const {
    return Aliastoreal(prepared.aliases, operand).text.remove(extendedMark.toString());
}

QString ProgramSurvey::inputPin(const QString &operand) const {
    static const QRegularExpression input(u"^(\\d),(?:ENT|FLA|FLD).([A-Z])_$"_s);
    const QRegularExpressionMatch match = input.match(real(operand));
    return match.captured(1) + match.captured(2);
}

bool ProgramSurvey::isPulseWidth(const QString &operand) const {
    static const QRegularExpression label(u"^T[12]CH[01]H"_s);
    return real(operand).contains(label);
}

bool ProgramSurvey::isMeasured(const QString &variable) const {
    if (variable.isEmpty())
        return false;
    for (int channel = 0; channel < converterChannelCount; ++channel)
        if (converterChannel(sistema, channel).variable == variable)
            return true;
    return false;
}

bool ProgramSurvey::isInAssembly(const QString &label) const {
    return (programa.Rutinas + programa.Devices).contains(label, Qt::CaseInsensitive);
}

bool ProgramSurvey::writes(const Block &block, const QString &name) const {
    for (int operand = 0; operand < block.operands.size(); ++operand)
        if (block.operands[operand] == name && OperandUse::of(programa, block.row, operand).writes)
            return true;
    return false;
}

bool ProgramSurvey::reads(const Block &block, const QString &name) const {
    for (int operand = 0; operand < block.operands.size(); ++operand)
        if (block.operands[operand] == name && !OperandUse::of(programa, block.row, operand).writes)
            return true;
    return false;
}

bool ProgramSurvey::counts(const Block &block, int operand) const {
    const bool addsOne =
        QStringView(u"AD SB").contains(block.operation) && mayBeDisabled(programa, block.row)
        && block.operands.value(operand + 1) == u"1" && writes(block, block.operands[operand]);
    const bool isOfLoop =
        beginsLoop(programa, block.row) && OperandUse::of(programa, block.row, operand).writes;
    return addsOne || isOfLoop
           || (block.operation != u"CH" && changesInput(programa, block.row, operand));
}

bool ProgramSurvey::writesElsewhere(const Block &block, const QString &name) const {
    return hasBlock(
        [&](const Block &other) { return other.row != block.row && writes(other, name); });
}
