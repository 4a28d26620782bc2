#pragma once

#include "build/resources/build_context.h"

#include <QString>

#include <utility>
#include <variant>

/// A value of the small language that templates and routines calculate in: nothing, a number (truth
/// is -1) or a text.
class ExpressionValue {
public:
    ExpressionValue() = default;
    ExpressionValue(double value) : m_content(value) {}
    ExpressionValue(QString value) : m_content(std::move(value)) {}

    QString text() const;
    double number() const; ///< the one that a text begins with
    bool holds() const { return number() != 0; }

    bool isEmpty() const { return std::holds_alternative<std::monostate>(m_content); }
    bool isText() const { return std::holds_alternative<QString>(m_content); }
    qsizetype length() const { return isText() ? std::get<QString>(m_content).size() : 1; }

private:
    std::variant<std::monostate, double, QString> m_content;
};

enum class WrittenBy { Template, User };

/// Works an expression out, strictly from left to right; only parentheses group:
///
///     <#3242> + 1 > 4 && ( <$0035> == "S" )
///
/// Blanks stand around operators. The value can be asked for in a field of fixed width, which two
/// colons draw in front of the expression: ":NNNN:5" is 0005, ":HH:255" is FF.
///
/// The user's operands come as texts. In his own assembly, those that the assembler knows as
/// numbers are calculated and compared as such; the templates tell a text from a number. What a
/// variable will hold is not known yet, so he is refused a comparison whose result it decides.
///
/// What cannot be calculated keeps the build from being a success (`Prepared::Errorconfigura`), and
/// the first such failure is shown to the user; the value is then what was worked out so far.
ExpressionValue Evaluacion(BuildContext &context, const QString &expression,
                           WrittenBy author = WrittenBy::Template);

/// Whether all of a text is an expression. Evaluacion() makes do with what it understands.
bool isExpression(QStringView text);
