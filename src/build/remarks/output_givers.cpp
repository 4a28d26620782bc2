#include "build/remarks/output_givers.h"

#include "build/codegen/operand_use.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/structure_check.h"

#include <QRegularExpression>

#include <algorithm>

PinOrder pinOrderOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                    const Nesting &nesting) {
    static const QRegularExpression input(u"^(\\d),(ENT|FLA|FLD).([A-Z])_$"_s);
    const QString enabler = survey.real(block.operands.first());
    const QRegularExpressionMatch match = input.match(enabler);
    if (!match.hasMatch() || !nesting.branches.isEmpty() || !hasEnabler(survey.programa, block.row))
        return {};
    return {match.captured(1) + match.captured(3),
            match.captured(2) == u"ENT" ? QString() : enabler};
}

QSet<int> rowsBehindFlag(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                         const std::function<bool(const QString &)> &isFlag) {
    const Programa61 &programa = survey.programa;
    QSet<int> rows;
    int last = 0; // of those that the flag is asked for
    for (const auto &[row, operation, operands] : sheet.blocks) {
        const Structure structure = structureOf(programa, row);
        const auto flag = std::ranges::find_if(operands, isFlag);
        const bool asks = flag != operands.end();
        if (asks && structure == Structure::Condition
            && !isNegated(programa, row, int(flag - operands.begin())))
            last = endOfBlock(programa, row, sheet.segment);
        else if (structure == Structure::Alternative
                 && endOfBlock(programa, row, sheet.segment) == last)
            last = row;
        else if (asks)
            last = std::max(last, row);
        if (row <= last)
            rows += row;
    }
    return rows;
}

QSet<int> rowsAtStart(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    const QString chipStarts = u'[' + survey.sistema[cell::coldStartFlag] + u']';
    return rowsBehindFlag(survey, sheet,
                          [&](const QString &operand) { return operand == chipStarts; });
}

OutputGivers::OutputGivers(const ProgramSurvey &survey) : m_survey(survey) {
    for (const auto &sheet : survey.sheets) {
        if (sheet.runners == 0)
            continue;
        const int sequence =
            sheet.sequence < 0 ? -1 : countingSequence(survey.sistema, sheet.sequence);
        const QSet<int> atStart = rowsAtStart(survey, sheet);
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            if (atStart.contains(block.row))
                continue;
            const bool onlyStops = isScanTask(sheet.segment) && block.operation == u"RS";
            const PinOrder stop = onlyStops ? pinOrderOf(survey, block, nesting) : PinOrder();
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                if (OperandUse::of(survey.programa, block.row, operand).writes
                    || (operand == 0 && clearsEnabler(survey.programa, block.row)))
                    m_givers[survey.real(block.operands[operand])].append(
                        {sequence, sheet.state, block.row, stop});
        }
    }
}

QList<OutputGiver> OutputGivers::of(const QString &output) const {
    const QString real = m_survey.real(output); // "2,PTB_"
    return m_givers.value(real) + m_givers.value(real.section(u',', 1));
}
