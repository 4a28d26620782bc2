#pragma once

#include "platform/aplicacion.h"
#include "platform/text.h"

#include <QList>
#include <QString>
#include <QStringList>

#include <functional>
#include <optional>

struct InputBox;
struct ListBox;
struct OptionsBox;
struct ValueBox;

/// A text of a notice, with the names that it is about below it. Empty: there are none.
QString listedUnder(const QString &text, QStringList names, const QString &between = u", "_s);

/// Questions to the user: dialogs in the program, a script in tests.
class Prompts {
public:
    enum class Icon { None, Information, Exclamation, Question, Critical };
    enum class Buttons { Ok, OkCancel, YesNo, YesNoCancel };
    enum class Answer { Ok, Cancel, Yes, No };
    struct Message {
        QString text;
        Buttons buttons = Buttons::Ok;
        Icon icon = Icon::None;
        QString caption = Aplicacion::programName;
        bool cautious = false; ///< Enter gives the answer of Escape: something could be lost
        bool aside = false;    ///< it speaks of a block, and leaves the sheet in view
    };
    struct Input {
        QString prompt, proposal = {}, caption = Aplicacion::programName;
        bool manyLines = false; ///< CR LF between them
    };
    struct File {
        QString filter; ///< "caption|pattern|caption|pattern"; patterns match in any letter case
        QString folder = {}, name = {}; ///< where the dialog starts, and the name it proposes
        bool mayBeNew = false; ///< an open dialog that also takes the name of a file to be made
        QString caption = {};  ///< what the file is for; empty: it is just opened or saved
    };
    struct Item {
        QString text; ///< "-" is a separator
        std::function<void()> action = {};
        bool shown = true, enabled = true, checked = false;
        QList<Item> items = {}; ///< of a submenu
    };

    virtual ~Prompts() = default;
    virtual Answer message(const Message &) = 0;
    /// What the user has to look at, in one box with a paragraph for each text that is not empty.
    void notice(QStringList texts);
    virtual std::optional<QString> input(const Input &) = 0; ///< nothing: cancelled
    virtual bool fill(InputBox &) = 0;                       ///< false: cancelled
    virtual bool fill(ValueBox &) = 0;
    virtual bool fill(OptionsBox &) = 0;
    virtual int pickFrom(const ListBox &) = 0; ///< -1: cancelled
    int pick(const QStringList &items, const QString &caption, int proposal = 0);
    virtual QString openFile(const File &) = 0; ///< empty: cancelled
    virtual QString saveFile(const File &) = 0; ///< asks before it replaces a file

    /// Pops up a menu. The action of the chosen item runs when the menu has closed, so it may ask
    /// the next question. False: nothing was chosen.
    bool menu(const QList<Item> &items);

private:
    virtual const Item *chooseItem(const QList<Item> &) = 0; ///< null: cancelled
};
