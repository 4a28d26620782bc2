#include "model/program/operand_expression.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gtest/gtest.h>

namespace {

std::optional<QString> edited(const QString &value, const QString &answer) {
    ScriptedPrompts prompts;
    prompts.reply(answer);
    return Crearexpresion(value, prompts);
}

TEST(OperandExpression, TheFormulaGoesAroundTheSymbol) {
    const struct {
        QString value, answer, result;
    } cases[] = {
        {u"[VAR]"_s, u"# + 5"_s, u"{{:[VAR]:} + !5}"_s},
        {u"[VAR]"_s, u"+ 2"_s, u"{{:[VAR]:} + !2}"_s},
        {u"[VAR]"_s, u"low #"_s, u"{LOW {:[VAR]:}}"_s},
        {u"[Var]"_s, u"#,x + 1"_s, u"{{:[Var]:},X}"_s},
        {u"N"_s, u"(3)"_s, u"{{:N:} (!3)}"_s},
        {u"N"_s, u"10 + # * (25 + !7)"_s, u"{!10 + {:N:} * (!25 + !7)}"_s},
        {u"N"_s, u"#+5"_s, u"{{:N:}+5}"_s},
        {u"{{:N:} + !5}"_s, u"  "_s, u"N"_s},
        {u"{LOW {:N:}}"_s, u"HIGH #"_s, u"{HIGH {:N:}}"_s},
    };
    for (const auto &[value, answer, result] : cases)
        EXPECT_EQ(edited(value, answer), result) << value << " <- " << answer;
}

/// Keeps the proposal of the only question.
struct Editor : ScriptedPrompts {
    QString proposal;
    std::optional<QString> input(const Input &input) override {
        proposal = input.proposal;
        return {};
    }
};

TEST(OperandExpression, TheEditorShowsTheFormulaAgain) {
    const std::pair<QString, QString> cases[] = {
        {u"{{:[VAR]:} + !5}"_s, u"# + !5"_s},
        {u"{LOW {:[VAR]:}}"_s, u"LOW #"_s},
        {u"{{:[VAR]:} ,X}"_s, u"#,X"_s},
        {u"[VAR]"_s, u""_s},
    };
    for (const auto &[value, formula] : cases) {
        Editor editor;
        EXPECT_EQ(Crearexpresion(value, editor), std::nullopt);
        EXPECT_EQ(editor.proposal, formula);
    }
}

TEST(OperandExpression, SomeOperandsTakeNone) {
    ScriptedPrompts prompts;
    for (const QString &value : {u"LB[[VAR]]"_s, u"[[ DATO ]]"_s, QString()})
        EXPECT_EQ(Crearexpresion(value, prompts), std::nullopt) << value;
    prompts.reply(QString());
    EXPECT_EQ(Crearexpresion(u"N"_s, prompts), std::nullopt);
}

} // namespace
