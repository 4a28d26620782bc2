#include "build/remarks/joint_blocks.h"

#include "build/remarks/causes.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"

#include <algorithm>

namespace {

/// What decides over a block, but not over the conditional block around it.
QStringList ownConditions(const Tasks &tasks, const TaskBlock &block, qsizetype around) {
    if (around == 0)
        return block.conditions;
    return block.conditions.mid(tasks.blockIn(block.branches[around - 1])->conditions.size());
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
