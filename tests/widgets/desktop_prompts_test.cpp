#include "support/printers.h"
#include "widgets/desktop_prompts.h"

#include <QApplication>
#include <QComboBox>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QPushButton>
#include <QScreen>
#include <QSettings>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <deque>
#include <functional>
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Answer = Prompts::Answer;
using Buttons = Prompts::Buttons;

/// A user before the dialogs and menus, one step after the other.
class User {
public:
    User() {
        QObject::connect(&m_timer, &QTimer::timeout, [this] { act(); });
        m_timer.setSingleShot(true);
        m_timer.start(5);
    }
    ~User() { EXPECT_TRUE(m_steps.empty()) << m_steps.size() << " steps found no dialog"; }

    User &sees(std::function<void(QWidget *)> look) {
        return waitsFor([=](QWidget *window) {
            look(window);
            return true;
        });
    }
    User &waitsFor(std::function<bool(QWidget *)> step) {
        m_steps.push_back(std::move(step));
        return *this;
    }
    User &types(const QString &text) {
        return sees([=](QWidget *window) {
            for (const QChar character : text)
                send(window, Qt::Key_unknown, character);
        });
    }
    User &presses(Qt::Key key) {
        return sees([=](QWidget *window) { send(window, key, {}); });
    }

private:
    static constexpr int patience = 30'000;

    static void send(QWidget *window, Qt::Key key, const QString &text) {
        QWidget *target = window->focusWidget() ? window->focusWidget() : window;
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, key, Qt::NoModifier, text);
            QApplication::sendEvent(target, &event);
        }
    }

    void act() {
        m_timer.start(); // anew, for a step can open the next dialog and return after it
        QWidget *window = QApplication::activePopupWidget();
        if (!window)
            window = QApplication::activeModalWidget();
        if (!window) {
            m_waiting.start();
            return;
        }
        if (m_waiting.isValid() && m_waiting.elapsed() > patience) {
            ADD_FAILURE() << "A dialog stays open: " << window->windowTitle();
            m_steps.clear();
            window->close();
        } else if (!m_steps.empty()) {
            const auto step = std::move(m_steps.front());
            m_steps.pop_front();
            if (step(window))
                m_waiting.start();
            else
                m_steps.push_front(step);
        }
    }

    QTimer m_timer;
    QElapsedTimer m_waiting;
    std::deque<std::function<bool(QWidget *)>> m_steps;
};

std::string messageText(const QWidget *box) {
    return box->findChild<QLabel *>(u"qt_msgbox_label"_s)->text().toStdString();
}

QStringList buttonTexts(const QWidget *dialog) {
    QStringList texts;
    for (const QPushButton *button : dialog->findChildren<QPushButton *>())
        texts.append(button->text().remove(u'&'));
    texts.sort();
    return texts;
}

TEST(DesktopPromptsMessage, BoxesInARowBelongToTheSameWindow) {
    QWidget dialog;
    dialog.show();
    dialog.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    const auto belongs = [&](QWidget *box) { EXPECT_EQ(box->parentWidget(), &dialog); };
    User user;
    user.sees(belongs).presses(Qt::Key_Return).sees(belongs).presses(Qt::Key_Return);
    DesktopPrompts prompts;
    prompts.message({.text = u"Uno"_s});
    QApplication::setActiveWindow(nullptr); // until the window manager has answered
    prompts.message({.text = u"Dos"_s});
}

TEST(DesktopPromptsMessage, ABoxAboutABlockLeavesTheSheetInView) {
    QWidget window;
    window.resize(1000, 700);
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    User user;
    user.sees([&](QWidget *box) {
            EXPECT_NEAR(box->geometry().right(), window.geometry().right(), 2);
        })
        .presses(Qt::Key_Return);
    DesktopPrompts().message(
        {.text = u"Este Dispositivo Lee una Variable que Ninguno Escribe "_s.repeated(5),
         .aside = true});
}

TEST(DesktopPromptsMessage, AnswersByKeyboard) {
    const struct {
        Buttons buttons;
        QStringList texts;
        Answer enter, escape;
    } cases[] = {
        {Buttons::Ok, {u"Aceptar"_s}, Answer::Ok, Answer::Ok},
        {Buttons::OkCancel, {u"Aceptar"_s, u"Cancelar"_s}, Answer::Ok, Answer::Cancel},
        {Buttons::YesNo, {u"No"_s, u"Sí"_s}, Answer::Yes, Answer::No},
        {Buttons::YesNoCancel, {u"Cancelar"_s, u"No"_s, u"Sí"_s}, Answer::Yes, Answer::Cancel},
    };
    for (const auto &expected : cases) {
        const Prompts::Message question{.text = u"Guardar <b> & salir ?"_s,
                                        .buttons = expected.buttons};
        User user;
        user.sees([&](QWidget *box) {
                EXPECT_EQ(buttonTexts(box), expected.texts);
                EXPECT_EQ(box->windowTitle(), u"Zvd Plus");
                EXPECT_EQ(box->findChild<QLabel *>(u"qt_msgbox_label"_s)->textFormat(),
                          Qt::PlainText);
            })
            .presses(Qt::Key_Return)
            .presses(Qt::Key_Escape)
            .sees([](QWidget *box) { box->close(); });
        EXPECT_EQ(DesktopPrompts().message(question), expected.enter);
        EXPECT_EQ(DesktopPrompts().message(question), expected.escape);
        EXPECT_EQ(DesktopPrompts().message(question), expected.escape);
    }
    User user;
    user.presses(Qt::Key_Return).presses(Qt::Key_N);
    EXPECT_EQ(
        DesktopPrompts().message({.text = u"?"_s, .buttons = Buttons::YesNo, .cautious = true}),
        Answer::No);
    EXPECT_EQ(DesktopPrompts().message({.text = u"?"_s, .buttons = Buttons::YesNo}), Answer::No);
}

TEST(DesktopPromptsInput, TellsAnEmptyTextFromACancelledBox) {
    const Prompts::Input question{.prompt = u"Frecuencia"_s, .proposal = u"4915200"_s};
    User user;
    user.presses(Qt::Key_Return)
        .types(u"8"_s) // in place of the proposal, which is selected
        .presses(Qt::Key_Return)
        .presses(Qt::Key_Delete)
        .presses(Qt::Key_Return)
        .presses(Qt::Key_Escape);
    EXPECT_EQ(DesktopPrompts().input(question), u"4915200"_s);
    EXPECT_EQ(DesktopPrompts().input(question), u"8"_s);
    EXPECT_EQ(DesktopPrompts().input(question), u""_s);
    EXPECT_EQ(DesktopPrompts().input(question), std::nullopt);
}

TEST(DesktopPromptsInput, TakesManyLines) {
    User user;
    user.presses(Qt::Key_Return).types(u"x"_s).presses(Qt::Key_Tab).presses(Qt::Key_Return);
    EXPECT_EQ(DesktopPrompts().input(
                  {.prompt = u"Nota"_s, .proposal = u"uno\r\ndos"_s, .manyLines = true}),
              u"\r\nxuno\r\ndos"_s);
}

TEST(DesktopPromptsPick, FiltersByTyping) {
    const QStringList items{u"SUMAR"_s, u"RESTAR"_s, u"SUMAR BYTE"_s, u"CARGAR"_s};
    const auto pick = [&](int proposal = 0) {
        return DesktopPrompts().pick(items, u"Bloques"_s, proposal);
    };
    User user;
    for (const int proposal : {0, 3}) {
        user.presses(Qt::Key_Return);
        EXPECT_EQ(pick(proposal), proposal);
    }
    user.types(u"suma"_s).presses(Qt::Key_Down).presses(Qt::Key_Return);
    EXPECT_EQ(pick(), 2);
    user.types(u"zz"_s).presses(Qt::Key_Return).presses(Qt::Key_Escape);
    EXPECT_EQ(pick(), -1);
    user.sees([](QWidget *dialog) {
        auto *list = dialog->findChild<QListWidget *>();
        list->setCurrentRow(3);
        emit list->itemClicked(list->item(3));
    });
    EXPECT_EQ(pick(), 3);
}

TEST(DesktopPromptsMenu, RunsTheChosenItemWhenTheMenuHasClosed) {
    QString chosen;
    const auto tell = [&](const QString &name) {
        return [&chosen, name] { chosen = QApplication::activePopupWidget() ? u"early"_s : name; };
    };
    const QList<Prompts::Item> items{
        {.text = u"Oculto"_s, .shown = false},
        {.text = u"Inactivo"_s, .enabled = false},
        {.text = u"A & B"_s, .action = tell(u"and"_s), .checked = true},
        {.text = u"-"_s},
        {.text = u"Aritmética"_s,
         .items = {{u"Sumar"_s, tell(u"add"_s)}, {u"Restar"_s, tell(u"subtract"_s)}}},
    };
    const auto choose = [&] { return DesktopPrompts().menu(items) ? chosen : u"nothing"_s; };
    User user;
    user.sees([](QWidget *menu) {
            const QList<QAction *> actions = menu->actions();
            EXPECT_FALSE(actions[0]->isVisible());
            EXPECT_FALSE(actions[1]->isEnabled());
            EXPECT_TRUE(actions[2]->isChecked());
            EXPECT_EQ(actions[2]->text(), u"A && B"); // one "&" on the screen
            EXPECT_TRUE(actions[3]->isSeparator());
        })
        .presses(Qt::Key_Down)
        .presses(Qt::Key_Return);
    EXPECT_EQ(choose(), u"and");
    user.presses(Qt::Key_Up) // from the end
        .presses(Qt::Key_Right)
        .presses(Qt::Key_Down)
        .presses(Qt::Key_Return);
    EXPECT_EQ(choose(), u"subtract");
    user.presses(Qt::Key_Escape);
    EXPECT_EQ(choose(), u"nothing");
    EXPECT_FALSE(DesktopPrompts().menu({{.text = u"Oculto"_s, .shown = false}}));
}

TEST(DesktopPromptsMenu, OpenedByAKeyStandsAtTheCursorOfTheControl) {
    DesktopPrompts prompts;
    QLineEdit field;
    field.setGeometry(300, 200, 200, 30);
    field.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&field));
    QCursor::setPos(20, 20);
    const auto menuIsAtField = [&] {
        bool atField = false;
        User user;
        user.sees([&](QWidget *menu) { atField = field.geometry().contains(menu->pos()); })
            .presses(Qt::Key_Escape);
        prompts.menu({{u"Sumar"_s, [] {}}});
        return atField;
    };
    QTest::keyClick(&field, Qt::Key_A);
    EXPECT_TRUE(menuIsAtField());
    QTest::mouseClick(&field, Qt::LeftButton);
    QCursor::setPos(20, 20);
    EXPECT_FALSE(menuIsAtField());
}

/// It comes where the menu has popped up, and its item would be chosen unseen.
TEST(DesktopPromptsMenu, IgnoresTheSecondClickOfADoubleClick) {
    DesktopPrompts prompts;
    QWidget window;
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    QTest::mouseClick(&window, Qt::LeftButton);
    for (const bool isSecond : {true, false}) {
        QCursor::setPos(200, 200);
        User user;
        user.sees([&](QWidget *menu) {
            if (!isSecond)
                QTest::qWait(QApplication::doubleClickInterval());
            QTest::mouseClick(menu, Qt::LeftButton, {}, menu->mapFromGlobal(QPoint(203, 203)));
        });
        if (isSecond)
            user.presses(Qt::Key_Escape);
        EXPECT_EQ(prompts.menu({{u"Sumar"_s, [] {}}}), !isSecond);
    }
}

TEST(DesktopPromptsMenu, OfManyLongNamesFitsTheScreen) {
    QList<Prompts::Item> items;
    for (int flag = 0; flag < 256; ++flag)
        items.append({u"BANDERA_CON_UN_NOMBRE_LARGO_%1"_s.arg(flag), [] {}});
    User user;
    user.sees([](QWidget *shown) {
            const auto *menu = qobject_cast<QMenu *>(shown);
            constexpr int frame = 2; // Qt may leave its lower edge below the screen
            EXPECT_TRUE(
                menu->screen()->geometry().contains(menu->geometry().adjusted(0, 0, 0, -frame)));
            EXPECT_LE(menu->actionGeometry(menu->actions().last()).right(), menu->width());
        })
        .presses(Qt::Key_Escape);
    DesktopPrompts().menu(items);
}

class DesktopPromptsFile : public testing::Test {
protected:
    void SetUp() override {
        // Where Qt remembers the look of the dialog; not among the developer's own settings.
        QSettings::setPath(QSettings::NativeFormat, QSettings::UserScope, m_folder.path());
        for (const QString &name : {u"Motor.Zvd"_s, u"leeme.txt"_s}) {
            QFile file(path(name));
            ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        }
        ASSERT_TRUE(QDir(m_folder.path()).mkdir(u"Sub"_s));
    }

    QString path(const QString &name) const { return m_folder.filePath(name); }
    QString open() const { return DesktopPrompts().openFile(m_file); }
    QString save() const { return DesktopPrompts().saveFile(m_file); }

    QTemporaryDir m_folder;
    Prompts::File m_file{.filter =
                             u"Zelvatronic (*.Zvd)|*.Zvd|Textos|*.txt;*.asm|Todos (*.*)|*.*"_s,
                         .folder = m_folder.path()};
    User m_user;
};

TEST_F(DesktopPromptsFile, OpensWhatIsThere) {
    m_file.name = u"MOTOR"_s;
    m_user.presses(Qt::Key_Return);
    EXPECT_EQ(open(), path(u"Motor.Zvd"_s));

    m_user.types(u"LEEME.TXT"_s).presses(Qt::Key_Return);
    EXPECT_EQ(open(), path(u"leeme.txt"_s));

    m_user.types(u"new"_s)
        .presses(Qt::Key_Return)
        .sees([&](QWidget *box) {
            EXPECT_THAT(messageText(box), HasSubstr(path(u"new.Zvd"_s).toStdString()));
        })
        .presses(Qt::Key_Return)
        .presses(Qt::Key_Escape);
    EXPECT_EQ(open(), u"");

    m_file.mayBeNew = true;
    m_user.types(u"new"_s).presses(Qt::Key_Return);
    EXPECT_EQ(open(), path(u"new.Zvd"_s));
    m_file.filter = u"Componentes (*.Zv*)|*.Zv*"_s;
    m_user.types(u"motor"_s).presses(Qt::Key_Return);
    EXPECT_EQ(open(), path(u"Motor.Zvd"_s));
}

TEST_F(DesktopPromptsFile, AsksBeforeItReplacesAFile) {
    m_file.name = path(u"motor"_s);
    m_file.folder = u"/elsewhere"_s;
    const auto asks = [](QWidget *box) {
        EXPECT_EQ(messageText(box), "Motor.Zvd ya existe.\n¿Desea reemplazarlo?");
    };
    m_user.presses(Qt::Key_Return)
        .sees(asks)
        .presses(Qt::Key_Return) // keeps the file
        .presses(Qt::Key_Return)
        .sees(asks)
        .presses(Qt::Key_S);
    EXPECT_EQ(save(), path(u"Motor.Zvd"_s));
}

TEST_F(DesktopPromptsFile, GivesTheExtensionOfTheChosenFilter) {
    const struct {
        int filter;
        QString typed, saved;
    } cases[] = {
        {0, u"bomba"_s, u"bomba.Zvd"_s},
        {0, u"bomba.asm"_s, u"bomba.asm"_s},
        {1, u"bomba"_s, u"bomba.txt"_s},
        {2, u"bomba"_s, u"bomba"_s},
        {0, u"sub/bomba"_s, u"Sub/bomba.Zvd"_s},
        {0, u"bomba v1.2"_s, u"bomba v1.2.Zvd"_s},
        {0, u"bomba rev.B"_s, u"bomba rev.B.Zvd"_s},
        {0, u"bomba Ing.Ruiz"_s, u"bomba Ing.Ruiz.Zvd"_s},
        {0, u"pozo.P12"_s, u"pozo.P12.Zvd"_s},
        {0, u"temp.Ent"_s, u"temp.Ent.Zvd"_s}, // which is a known ending elsewhere
        {0, u"bomba.csv"_s, u"bomba.csv.Zvd"_s},
    };
    for (const auto &expected : cases) {
        m_user
            .sees([&](QWidget *dialog) {
                auto *filters = dialog->findChild<QComboBox *>(u"fileTypeCombo"_s);
                filters->setCurrentIndex(expected.filter);
                emit filters->activated(expected.filter);
            })
            .types(expected.typed)
            .presses(Qt::Key_Return);
        EXPECT_EQ(save(), path(expected.saved)) << expected.typed;
    }
}

TEST_F(DesktopPromptsFile, EntersAFolder) {
    m_user.types(u"sub"_s)
        .presses(Qt::Key_Return)
        .types(u"bomba"_s) // in place of the folder's name
        .presses(Qt::Key_Return);
    EXPECT_EQ(save(), path(u"Sub/bomba.Zvd"_s));
}

TEST_F(DesktopPromptsFile, ShowsTheFilesOfAFilterInAnyCapitals) {
    m_file.filter = u"Zelvatronic (*.Zvd)|*.ZVP;*.ZVD"_s;
    m_file.folder = path(u"Missing/Folder"_s); // starts in what there is of it
    m_user
        .waitsFor([](QWidget *dialog) {
            const auto *names = dialog->findChild<QListView *>(u"listView"_s);
            QStringList shown;
            for (int row = 0; row < names->model()->rowCount(names->rootIndex()); ++row)
                shown.append(names->model()->index(row, 0, names->rootIndex()).data().toString());
            shown.sort();
            return shown == QStringList{u"Motor.Zvd"_s, u"Sub"_s};
        })
        .presses(Qt::Key_Escape);
    EXPECT_EQ(open(), u"");
}

} // namespace
