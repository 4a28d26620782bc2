#include "build/remarks/output_givers.h"

#include "build/codegen/operand_use.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"

#include <algorithm>

PinOrder pinOf(const ProgramSurvey &survey, const QString &operand) {
    const QString real = survey.real(operand);
    return {survey.inputPin(operand), real.contains(u",ENT") ? QString() : real};
}

PinOrder pinOrderOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                    const Nesting &nesting) {
    const PinOrder order = pinOf(survey, block.operands.first());
    const bool isAlone = !order.pin.isEmpty() && nesting.branches.isEmpty()
                         && mayBeDisabled(survey.programa, block.row);
    return isAlone ? order : PinOrder();
}

namespace {

/// Follows the blocks of a sheet in their order, for the bits that are 0 whenever a flag is.
class FlagFollowers {
public:
    FlagFollowers(const ProgramSurvey &survey, const std::function<bool(const QString &)> &isFlag)
        : m_survey(survey), m_isFlag(isFlag) {}

    /// The operand by which the block asks for the flag; -1: it doesn't.
    int goOn(const ProgramSurvey::Block &block) {
        int asking = -1;
        bool asksForOn = false;
        for (int operand = 0; operand < block.operands.size() && !asksForOn; ++operand) {
            const bool isNegative = isNegated(m_survey.programa, block.row, operand);
            const QString &name = block.operands[operand];
            const bool isFlag = m_isFlag(name);
            asksForOn = !isNegative && (isFlag || isFollower(block, operand));
            if (asksForOn || (isFlag && asking < 0))
                asking = operand;
        }
        m_followers.removeOne(lastBitName);
        if (asksForOn && (block.operation == u"MB" || block.operation == u"AN"))
            follow(block, outputOfJoint(block));
        return asking;
    }

private:
    bool isFollower(const ProgramSurvey::Block &block, int operand) const {
        return m_followers.contains(block.operands[operand])
               && !OperandUse::of(m_survey.programa, block.row, operand).writes;
    }
    void follow(const ProgramSurvey::Block &block, int output) {
        const QString name = block.operands.value(output);
        if (!isNegated(m_survey.programa, block.row, output)
            && (isWire(name) || !m_survey.writesElsewhere(block, name)))
            m_followers += isWire(name) ? lastBitName : name;
    }

    const ProgramSurvey &m_survey;
    const std::function<bool(const QString &)> &m_isFlag;
    QStringList m_followers;
};

} // namespace

QSet<int> rowsBehindFlag(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                         const std::function<bool(const QString &)> &isFlag) {
    const Programa61 &programa = survey.programa;
    QSet<int> rows;
    int last = 0; // of those that the flag is asked for
    FlagFollowers followers(survey, isFlag);
    for (const ProgramSurvey::Block &block : sheet.blocks) {
        const int row = block.row, flag = followers.goOn(block);
        const Structure structure = structureOf(programa, row);
        const bool asks = flag >= 0;
        if (asks && structure == Structure::Condition && !isNegated(programa, row, flag))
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
    return rowsBehindFlag(survey, sheet,
                          [&](const QString &operand) { return operand == survey.chipStarts; });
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
