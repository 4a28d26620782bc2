#include "build/remarks/program_survey.h"

#include "platform/text.h"

ProgramSurvey::ProgramSurvey(const BuildContext &context)
    : sistema(context.sistema),
      programa(context.programa),
      prepared(context.prepared),
      flow(flowOf(sistema, programa, prepared.aliases)),
      calls(callsOf(sistema, programa, prepared.aliases)) {
    for (int segment = 0; segment < segment::count; ++segment) {
        Sheet sheet{segment, flow[std::size_t(segment)], {}};
        for (const int row : blocksIn(programa, segment)) {
            Block block{row, left(programa.Main(Programa61::Instruction, row), 2), {}};
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                block.operands.append(programa.Main(Programa61::OperandValue + operand, row));
            sheet.blocks.append(block);
        }
        if (!sheet.blocks.isEmpty())
            sheets.append(sheet);
    }
}

QString ProgramSurvey::real(const QString &operand) const {
    return Aliastoreal(prepared.aliases, operand).text;
}

bool ProgramSurvey::isInAssembly(const QString &label) const {
    return (programa.Rutinas + programa.Devices).contains(label, Qt::CaseInsensitive);
}
