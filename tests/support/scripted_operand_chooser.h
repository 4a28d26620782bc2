#pragma once

#include "model/program/operand_chooser.h"

#include <QList>

#include <gtest/gtest.h>

/// Chooses from a script and keeps what was asked. A question that the script does not foresee
/// fails the test and is answered as cancelled.
class ScriptedOperandChooser : public OperandChooser {
public:
    QList<std::optional<Choice>> choices; ///< nothing: cancelled
    QList<std::optional<Value>> values;

    QList<Kind> kinds; ///< asked for, in order
    QList<bool> indexed;
    QList<int> maxima;
    QList<Value> proposals;

    ~ScriptedOperandChooser() override {
        EXPECT_TRUE(choices.isEmpty() && values.isEmpty()) << "Replies were never asked for";
    }

    std::optional<Choice> choose(Kind kind, bool withIndex) override {
        kinds.append(kind);
        indexed.append(withIndex);
        return next(choices);
    }
    std::optional<Value> value(int maximum, const Value &present) override {
        maxima.append(maximum);
        proposals.append(present);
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
