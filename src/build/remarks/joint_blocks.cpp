#include "build/remarks/joint_blocks.h"

#include "build/codegen/operand_use.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// Goes back from bits to the pins that decide over them.
class Causes {
public:
    explicit Causes(const Tasks &tasks) : m_tasks(tasks) {}

    void add(const QStringList &bits) {
        for (const QString &bit : bits)
            add(bit);
    }
    void addInput(const TaskBlock &reader, int operand) {
        if (const QString &name = reader.block.operands[operand]; !isWire(name))
            add(name);
        else if (&reader != &m_tasks.blocks.first())
            addInputs(*(&reader - 1));
    }

    /// No state, peripheral or flag of the system decides.
    bool areKnown() const { return m_areKnown; }
    bool haveNothingFrom(const Causes &other) const { return !m_names.intersects(other.m_names); }

private:
    void add(const QString &name) {
        const ProgramSurvey &survey = m_tasks.survey;
        const QString pin = survey.inputPin(name), cause = pin.isEmpty() ? name : pin;
        if (isWire(name) || name == u"[VERDADERO]" || isNumber(survey.real(name))
            || m_names.contains(cause))
            return;
        m_names += cause;
        if (!pin.isEmpty())
            return;
        const QList<const TaskBlock *> writers = m_tasks.writers.value(name);
        m_areKnown = m_areKnown && !writers.isEmpty()
                     && std::ranges::none_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
                            return sheet.sequence >= 0
                                   && std::ranges::any_of(sheet.blocks, [&](const auto &block) {
                                          return survey.writes(block, name);
                                      });
                        });
        for (const TaskBlock *writer : writers)
            addInputs(*writer);
    }
    void addInputs(const TaskBlock &block) {
        add(block.conditions);
        const Programa61 &programa = m_tasks.survey.programa;
        const int row = block.block.row;
        for (int operand = 0; operand < block.block.operands.size(); ++operand)
            if (const OperandUse use = OperandUse::of(programa, row, operand);
                QStringView(u"BFW").contains(use.kind) && !use.isClock && !use.writes
                && operand != memoryOperand(programa, row))
                addInput(block, operand);
    }

    const Tasks &m_tasks;
    QSet<QString> m_names; ///< of bits and variables; a pin is "2D"
    bool m_areKnown = true;
};

/// What decides over a block, but not over the conditional block around it.
QStringList ownConditions(const Tasks &tasks, const TaskBlock &block, qsizetype around) {
    if (around == 0)
        return block.conditions;
    const auto outer = std::ranges::find(tasks.blocks, block.branches[around - 1],
                                         [](const TaskBlock &each) { return each.block.row; });
    return block.conditions.mid(outer->conditions.size());
}

/// The blocks in two conditional blocks write the same, or a line goes on with results of both.
bool areJoined(const Tasks &tasks, int branch, int otherBranch) {
    QSet<QString> outputs, otherOutputs;
    for (const TaskBlock &block : tasks.blocks)
        for (const QString &output : block.outputs)
            if (!isWire(output) && block.branches.contains(branch))
                outputs += output;
            else if (!isWire(output) && block.branches.contains(otherBranch))
                otherOutputs += output;
    return std::ranges::any_of(tasks.blocks, [&](const TaskBlock &block) {
        const auto has = [&](const QSet<QString> &names) {
            return std::ranges::any_of(
                block.line, [&names](const QString &operand) { return names.contains(operand); });
        };
        return has(outputs) && has(otherOutputs);
    });
}

} // namespace

bool mayWorkTogether(const Tasks &tasks, const TaskBlock &one, const TaskBlock &other) {
    const auto apart = std::ranges::mismatch(one.branches, other.branches);
    if (apart.in1 == one.branches.end() || apart.in2 == other.branches.end())
        return false;
    const auto isConditional = [&](int branch) {
        const Structure structure = structureOf(tasks.survey.programa, branch);
        return structure == Structure::Condition || structure == Structure::Alternative;
    };
    if (!isConditional(*apart.in1) || !isConditional(*apart.in2) || areOpposite(one, other)
        || areJoined(tasks, *apart.in1, *apart.in2))
        return false;
    const qsizetype around = apart.in1 - one.branches.begin();
    const QStringList conditions = ownConditions(tasks, one, around),
                      otherConditions = ownConditions(tasks, other, around);
    const auto isBrief = [&](const QString &bit) { return tasks.edges.contains(bit); };
    if (std::ranges::any_of(conditions + otherConditions, isBrief))
        return false;
    Causes causes(tasks), otherCauses(tasks), input(tasks), otherInput(tasks);
    causes.add(conditions);
    otherCauses.add(otherConditions);
    input.addInput(one, 0);
    otherInput.addInput(other, 0);
    return causes.areKnown() && otherCauses.areKnown() && causes.haveNothingFrom(otherCauses)
           && input.haveNothingFrom(otherInput);
}
