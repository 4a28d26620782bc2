#include "build/remarks/timer_rest.h"

#include "build/codegen/operand_use.h"
#include "model/program/rows.h"
#include "model/program/wires.h"

#include <algorithm>

QSet<QString> TimerRest::findModes() const {
    QSet<QString> found(timer.conditions.begin(), timer.conditions.end());
    for (const QString &mode : timer.conditions)
        for (const TaskBlock *changer : tasks.writers.value(mode))
            found += changer->states.first().bit;
    found.removeIf([](const QString &name) { return isWire(name) || name == u"[VERDADERO]"; });
    return found;
}

bool TimerRest::includes(const TaskBlock &other) const {
    return other.branches.contains(timer.branches.last());
}

bool TimerRest::isApart(const TaskBlock &other) const {
    const qsizetype around =
        other.branches.size() - mayBeDisabled(tasks.survey.programa, other.block.row);
    return std::ranges::any_of(other.branches.first(around),
                               [this](int branch) { return !timer.branches.contains(branch); });
}

bool TimerRest::goesOnWithout(const TaskBlock &other) const {
    const auto isMode = [this](const QString &operand) { return modes.contains(operand); };
    const auto joinsModes = [&](const TaskBlock *maker) {
        return QStringView(u"AN OR").contains(maker->block.operation)
               && std::ranges::any_of(maker->line, isMode);
    };
    const QStringList deciding = includes(other) ? other.line : other.line + other.conditions;
    const bool followsMode = std::ranges::any_of(deciding, [&](const QString &operand) {
        return isMode(operand) || std::ranges::any_of(tasks.writers.value(operand), joinsModes);
    });
    return followsMode || (!isLatch(other.block) && !includes(other) && isApart(other));
}

bool TimerRest::changes(const QString &name, const Choice &isMeant) const {
    const auto changesIt = [&](const ProgramSurvey::Block &other) {
        return tasks.survey.writes(other, name) || countOf(tasks.survey, other) == name;
    };
    if (std::ranges::any_of(tasks.survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
            return sheet.sequence >= 0 && std::ranges::any_of(sheet.blocks, changesIt);
        }))
        return true;
    const auto isLasting = [this](const QString &bit) { return tasks.lasting.contains(bit); };
    const TaskBlock *outer = nullptr; // it works, and only what is in it may rest
    for (const TaskBlock &condition : tasks.blocks) {
        if (!timer.branches.contains(condition.block.row))
            continue;
        if (!std::ranges::all_of(condition.conditions, isLasting)
            && std::ranges::none_of(tasks.blocks, [&](const TaskBlock &other) {
                   return changesIt(other.block) && isMeant(other)
                          && !(outer && areOpposite(*outer, other))
                          && (includes(other) || !other.branches.contains(condition.block.row));
               }))
            return false;
        outer = &condition;
    }
    return true;
}

bool TimerRest::changesCount(const TaskBlock &counting) const {
    return changes(countOf(tasks.survey, counting.block),
                   [&](const TaskBlock &other) { return other.block.row != counting.block.row; });
}
