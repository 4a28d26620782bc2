#pragma once

#include "build/templates/expression.h"

#include <QStringView>

#include <optional>

/// What stands between two operands of an expression.
struct ExpressionOperator {
    QStringView text;
    /// Nothing: these two values cannot be combined.
    std::optional<ExpressionValue> (*apply)(const ExpressionValue &left,
                                            const ExpressionValue &right);
    bool tellsTextsFromNumbers = false;
};

/// The operator that is written so; nullptr: the text is an operand.
const ExpressionOperator *findOperator(QStringView text);
