#pragma once

#include "platform/prompts.h"

/// A user who closes everything, or is not there: for tools.
class SilentPrompts : public Prompts {
public:
    Answer message(const Message &) override { return Answer::Cancel; }
    std::optional<QString> input(const Input &) override { return {}; }
    bool fill(InputBox &) override { return false; }
    bool fill(ValueBox &) override { return false; }
    bool fill(OptionsBox &) override { return false; }
    int pickFrom(const ListBox &) override { return -1; }
    QString openFile(const File &) override { return {}; }
    QString saveFile(const File &) override { return {}; }
    const Item *chooseItem(const QList<Item> &) override { return nullptr; }
};
