#pragma once

#include "model/program/operand_chooser.h"

#include <QList>

#include <gtest/gtest.h>
#include <vector>

/// Chooses from a script and keeps what was asked. A question that the script does not foresee
/// fails the test and is answered as cancelled.
class ScriptedOperandChooser : public OperandChooser {
public:
    QList<std::optional<Choice>> choices; ///< nothing: cancelled
    QList<std::optional<Value>> values;

    std::vector<Kind> kinds; ///< asked for, in order
    std::vector<bool> indexed;
    std::vector<int> maxima;
    std::vector<Value> proposals;

    ~ScriptedOperandChooser() override {
        EXPECT_TRUE(choices.isEmpty() && values.isEmpty()) << "Replies were never asked for";
    }

    std::optional<Choice> choose(Kind kind, bool withIndex) override {
        kinds.push_back(kind);
        indexed.push_back(withIndex);
        return next(choices);
    }
    std::optional<Value> value(int maximum, const Value &present) override {
        maxima.push_back(maximum);
        proposals.push_back(present);
        return next(values);
    }

private:
    template<class Reply>
    std::optional<Reply> next(QList<std::optional<Reply>> &replies) {
        if (!replies.isEmpty())
            return replies.takeFirst();
        ADD_FAILURE() << "Nobody foresaw this question for an operand";
        return {};
    }
};
