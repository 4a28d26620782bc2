#pragma once

#include "platform/text.h"

#include <QList>

#include <optional>

/// One input of a functional module on its way to the place where the module wants it.
struct ModuleInput {
    QChar place; ///< the letter in the module's declaration
    QString operand;
    bool bit = false; ///< the operand is a condition or a bit
    QString code;     ///< the instructions that load it
};

/// Joins the loads of all inputs. They keep their order unless one would destroy what an earlier
/// one has loaded or a later one still has to read. Nothing: whatever the order, one would.
std::optional<QString> inLoadOrder(QList<ModuleInput> inputs);
