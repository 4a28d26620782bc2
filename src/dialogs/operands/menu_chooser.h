#pragma once

#include "model/program/operand_chooser.h"

struct Workbench;

/// Lets the user choose in the operand menus, for the operand under the workbench's cursor.
class MenuChooser : public OperandChooser {
public:
    explicit MenuChooser(Workbench &workbench) : m_workbench(workbench) {}

    std::optional<Choice> choose(Kind kind, bool indexed) override;
    std::optional<Value> value(int maximum, const Value &present) override;

private:
    Workbench &m_workbench;
};
