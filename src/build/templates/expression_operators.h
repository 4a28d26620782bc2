#pragma once

#include "build/templates/expression.h"

#include <QStringView>

#include <optional>

/// Where the templates tell a text from a number, the user's own assembly takes the number that is
/// written in it, unless the operator is one of texts.
enum class OperatorKind { OfTexts, OfNumbers, OfSizes };

/// What stands between two operands of an expression.
struct ExpressionOperator {
    QStringView text;
    /// Nothing: these two values cannot be combined.
    std::optional<ExpressionValue> (*apply)(const ExpressionValue &left,
                                            const ExpressionValue &right);
    OperatorKind kind = OperatorKind::OfTexts;
};

/// The operator that is written so; nullptr: the text is an operand.
const ExpressionOperator *findOperator(QStringView text);
