#pragma once

#include "platform/prompts.h"

/// The questions as dialogs over the window the user works in. Their texts are Spanish, whatever
/// the desktop's language is.
class DesktopPrompts : public Prompts {
public:
    Answer message(const Message &) override;
    std::optional<QString> input(const Input &) override;
    int pick(const QStringList &items, const QString &caption) override;
    QString openFile(const File &) override;
    QString saveFile(const File &) override;

private:
    const Item *chooseItem(const QList<Item> &) override;
};
