#pragma once

#include "shell/mdifrmppal61.h"
#include "widgets/desktop_prompts.h"
#include "workbench/workbench.h"

#include <QTemporaryDir>
#include <QTimer>

class Picturetsk;

/// The whole program as it starts, and a user who has only mouse and keyboard. Its menus and boxes
/// are the real ones. They wait in their own event loops, so what he will do in them is said before
/// the click that opens them. What he cannot do ends the test.
class Hands {
public:
    Hands();

    // --- In the next menu or box

    /// An item, in whichever submenu it is, by the start of its text.
    Hands &willPick(const QString &item);
    /// Into the fields, each over what it holds, with Tab between them and Enter at the end.
    Hands &willType(const QStringList &texts);
    Hands &willCancel();

    // --- Main window and explorer

    void command(const QString &name);
    void clickNode(const QString &key);
    void nodeMenu(const QString &key);

    // --- The open dialog, whose controls are called by the start of their caption

    void goToTab(const QString &caption);
    void choose(const QString &caption, const QString &item);
    void type(const QString &caption, const QString &text);
    void tick(const QString &caption);
    void press(const QString &caption);

    // --- Palette and active sheet. Operands and menus are those of the sheet's last block.

    void iconMenu(int device);
    void startLine(int device);
    void continueLine(int device);
    void clickOperand(int operand);
    void blockMenu();

    QTemporaryDir folder;
    QSettings settings{folder.filePath(u"settings.ini"_s), QSettings::IniFormat};
    DesktopPrompts prompts;
    Workbench workbench{folder.path(), settings, prompts};
    MDIfrmPpal61 window{workbench};

private:
    void answer();
    void settle();
    void click(QWidget &widget, QPoint place, Qt::MouseButton button = Qt::LeftButton);
    void clickSheet(QPoint place, Qt::MouseButton button = Qt::LeftButton);
    void clickTree(const QString &key, Qt::MouseButton button);
    void clickIcon(int device, Qt::MouseButton button);
    Picturetsk &activeSheet();
    QWidget &inDialog(const QString &caption);

    QList<std::function<void(QWidget &)>> m_answers;
    QTimer m_glance; ///< for a menu or a box that waits
    QString m_trouble;
};
