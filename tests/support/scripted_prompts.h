#pragma once

#include "platform/boxes.h"
#include "platform/prompts.h"

#include <variant>

/// What the user does in the input box or the value editor before he accepts. The rest stays as it
/// is proposed.
struct Typed {
    std::optional<QString> text = {};
    std::optional<int> number = {};
    std::optional<int> option = {};     ///< position of an option button, or of a time base
    std::optional<QString> line = {};   ///< the second text
    std::optional<QString> listed = {}; ///< item of the second drop-down
    QList<int> pressed = {};            ///< buttons that leave the box open, by their position
};

/// Answers from a script and keeps what was asked. A question that the script does not foresee
/// fails the test and is answered as cancelled.
class ScriptedPrompts : public Prompts {
public:
    /// What the next question gets: a message box its answer, an input box and a file dialog a
    /// text, a list the row, a menu the texts on the way to the item. The input box takes a text
    /// or `Typed`, the value editor a number or `Typed`, a box of options the captions of the lines
    /// that are clicked before "Salir".
    using Reply = std::variant<Answer, QString, int, QStringList, Typed>;

    ~ScriptedPrompts() override; ///< fails the test when replies are left over

    ScriptedPrompts &reply(const Reply &reply);
    ScriptedPrompts &cancel(); ///< the next question, whichever it is, is cancelled

    QStringList asked;        ///< the text of every question, in order: of a list its caption, of a
                              ///< file dialog its filter, of a menu its texts with ", "
    QList<Message> messages;  ///< the message boxes among them
    QList<File> files;        ///< the file dialogs
    QList<QList<Item>> menus; ///< the menus
    QList<InputBox> inputBoxes; ///< as they opened
    QList<ValueBox> valueBoxes;
    QList<OptionsBox> optionsBoxes;
    QList<ListBox> lists;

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
    template<class Kind>
    std::optional<Kind> next(const char *question, const QString &text);

    QList<std::optional<Reply>> m_replies;
};
