#pragma once

#include "platform/prompts.h"

#include <variant>

/// Answers from a script and keeps what was asked. A question that the script does not foresee
/// fails the test and is answered as cancelled.
class ScriptedPrompts : public Prompts {
public:
    /// What the next question gets: a message box its answer, an input box and a file dialog a
    /// text, a list the row, a menu the texts on the way to the item.
    using Reply = std::variant<Answer, QString, int, QStringList>;

    ~ScriptedPrompts() override; ///< fails the test when replies are left over

    ScriptedPrompts &reply(const Reply &reply);
    ScriptedPrompts &cancel(); ///< the next question, whichever it is, is cancelled

    QStringList asked;        ///< the text of every question, in order: of a list its caption, of a
                              ///< file dialog its filter, of a menu its texts with ", "
    QList<Message> messages;  ///< the message boxes among them
    QList<File> files;        ///< the file dialogs
    QList<QList<Item>> menus; ///< the menus

    Answer message(const Message &) override;
    std::optional<QString> input(const Input &) override;
    int pick(const QStringList &items, const QString &caption) override;
    QString openFile(const File &) override;
    QString saveFile(const File &) override;

private:
    const Item *chooseItem(const QList<Item> &) override;
    template<class Kind>
    std::optional<Kind> next(const char *question, const QString &text);

    QList<std::optional<Reply>> m_replies;
};
