#pragma once

#include "dialogs/framework/value_limits.h"
#include "platform/prompts.h"
#include "widgets/menu_place.h"

/// The questions as dialogs over the window the user works in. Their texts are Spanish, whatever
/// the desktop's language is.
class DesktopPrompts : public Prompts {
public:
    Answer message(const Message &) override;
    std::optional<QString> input(const Input &) override;
    bool fill(InputBox &) override;
    bool fill(ValueBox &) override;
    bool fill(OptionsBox &) override;
    int pickFrom(const ListBox &) override;
    QString openFile(const File &) override;
    QString saveFile(const File &) override;

private:
    const Item *chooseItem(const QList<Item> &) override;

    MenuPlace m_menuPlace;
    // What a box keeps from one use to the next.
    bool m_wideInput = false;
    ValueBase m_valueBase = ValueBase::Dec;
};
