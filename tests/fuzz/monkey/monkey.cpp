#include "monkey.h"

#include "editor/dialog/frmdialog61.h"
#include "model/configuration/cells.h"
#include "project/document_file.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDirIterator>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMenuBar>
#include <QPrintDialog>
#include <QTimer>
#include <QToolBar>
#include <QTreeWidget>

#include <cstdio>
#include <unistd.h>

namespace {

constexpr unsigned secondsOfAHang = 90;
constexpr int gesturesBetweenReopenings = 400;
constexpr int gesturesBetweenPromotions = 100;

constexpr Qt::Key plainKeys[]{
    Qt::Key_Return, Qt::Key_Return,   Qt::Key_Escape, Qt::Key_Tab,       Qt::Key_Space,
    Qt::Key_Up,     Qt::Key_Down,     Qt::Key_Down,   Qt::Key_Left,      Qt::Key_Right,
    Qt::Key_Home,   Qt::Key_End,      Qt::Key_PageUp, Qt::Key_Backspace, Qt::Key_Delete,
    Qt::Key_Insert, Qt::Key_PageDown,
};
constexpr Qt::Key editingKeys[]{Qt::Key_A, Qt::Key_C, Qt::Key_V, Qt::Key_X, Qt::Key_Z};
constexpr Qt::KeyboardModifier heldKeys[]{Qt::ShiftModifier, Qt::ControlModifier};
constexpr QStringView words[]{
    u"0",
    u"1",
    u"7",
    u"-1",
    u"255",
    u"256",
    u"65536",
    u"99999999999",
    u"0.5",
    u"1e99",
    u"$FF",
    u"&H80",
    u"LUZ",
    u"Motor",
    u"A",
    u"B3",
    u"ñÿ€Ω",
    u"a,b:c",
    u"<!",
    u"%1",
    u"\"' ;#",
    u"[(*",
    u"Un_nombre_mucho_mas_largo_de_lo_que_cabe",
};
/// They lie too deep in the menus to be found often.
constexpr QStringView dialogs[]{
    u"ALMACENA", u"ANALOGO",   u"BANDERAS",  u"BUSIICSOFT", u"DISPLAY",    u"ENTRADAS",
    u"FORMATOS", u"GENCONFIG", u"OPERANDOS", u"SALIDAS",    u"SERIALSC1",  u"SERIALSC2",
    u"TABLAS",   u"TECLADO",   u"TEMPORIZA", u"TERMINAL",   u"TIEMPOREAL", u"TRAZADO",
};

QString nameOf(const QWidget &widget) {
    if (widget.objectName() == u"qt_scrollarea_viewport")
        return nameOf(*widget.parentWidget());
    return u"%1 %2 %3"_s.arg(QLatin1StringView(widget.metaObject()->className()),
                             widget.objectName(), widget.property("text").toString().left(60));
}

template<class Widget>
Widget *shown(const QWidget &window) {
    for (QWidget *child : window.findChildren<QWidget *>())
        if (auto *widget = dynamic_cast<Widget *>(child); widget && widget->isVisible())
            return widget;
    return nullptr;
}

} // namespace

Monkey::Monkey(Workbench &workbench, QWidget &window, const QString &folder, quint32 seed,
               int gestures)
    : m_workbench(workbench),
      m_window(window),
      m_folder(folder),
      m_random(seed),
      m_gestures(gestures) {
    window.installEventFilter(this);
    QTimer::singleShot(0, this, &Monkey::step);
}

/// The main window stays open.
bool Monkey::eventFilter(QObject *, QEvent *event) {
    if (event->type() != QEvent::Close)
        return false;
    event->ignore();
    return true;
}

void Monkey::step() {
    // First, since this step may not return before later ones have answered what it opens.
    QTimer::singleShot(std::chrono::milliseconds(1), this, &Monkey::step);
    QWidget *waiting = waitingWindow();
    if (!waiting && (m_depth > 0 || m_workbench.busy.held()))
        return; // the program works, and keeps input back
    alarm(secondsOfAHang);

    ++m_depth;
    if (auto *chooser = qobject_cast<QFileDialog *>(waiting))
        answerFiles(*chooser);
    else if (auto *printing = qobject_cast<QPrintDialog *>(waiting))
        answerPrinter(*printing);
    else if (!m_input.isIdle())
        m_input.playNext();
    else if (m_done < m_gestures)
        plan();
    else
        finish();
    --m_depth;
}

void Monkey::plan() {
    ++m_done;
    if (m_done % gesturesBetweenPromotions == 0 && chance(70)) // much is closed to beginners
        m_workbench.open.sistema.set(cell::userProfile, u"2 Experto"_s);
    QWidget *waiting = waitingWindow();
    if (auto *menu = qobject_cast<QMenu *>(waiting); menu && chance(90))
        return useMenu(*menu);

    QWidget &window = waiting ? *waiting : anyWindow();
    if (window.windowType() != Qt::Popup)
        window.activateWindow(); // there is no window manager to do it
    if (!waiting && m_done >= m_nextReopening) {
        saveAndReopen();
    } else if (waiting && chance(30)) {
        const bool accepts = chance(70);
        tell((accepts ? u"accept "_s : u"cancel "_s) + nameOf(window) + window.windowTitle());
        m_input.press(accepts ? Qt::Key_Return : Qt::Key_Escape);
    } else if (!waiting && m_workbench.servicios.assemblyMode && chance(3)) {
        tell(u"back to the blocks"_s); // chance alone would seldom find the way
        Edicionasm(m_workbench);
        m_nextReopening = m_done;
    } else if (!waiting && mayOpenDialog() && chance(2)) {
        const QString code = anyOf(dialogs).toString();
        tell(u"dialog "_s + code);
        emit m_workbench.servicios.openDialog(code);
    } else if (auto *tree = shown<QTreeWidget>(window);
               tree && chance(shown<frmDialog61>(window) ? 1 : 8)) {
        useTree(*tree);
    } else if (chance(70)) {
        useMouse(window);
    } else {
        useKeys();
    }
}

bool Monkey::mayOpenDialog() const {
    return !m_workbench.servicios.assemblyMode && m_workbench.open.programa.Cantidadmain() > 0
           && !shown<frmDialog61>(m_window);
}

void Monkey::finish() {
    if (QWidget *waiting = waitingWindow())
        waiting->close();
    else
        QApplication::exit();
}

// --- Files

/// Goes on with what was saved, or with another program.
void Monkey::saveAndReopen() {
    m_nextReopening = m_done + gesturesBetweenReopenings;
    m_wantedFile = anyOf(files({u"*.Zvd"_s}));
    emit m_workbench.servicios.aboutToRead();
    if (!m_workbench.servicios.assemblyMode && m_workbench.open.programa.Cantidadmain() > 0) {
        const QString path = m_folder.filePath(u"Guardado.Zvd"_s);
        tell(u"save and read "_s + path);
        if (!Guardaprincipal(path, m_workbench.open, m_workbench.build)
            || !Recuperaprincipal(path, m_workbench.settings, m_workbench.prompts))
            qFatal("%s does not open again", qPrintable(path));
        if (m_done > 1 && chance(50))
            m_wantedFile = path;
    }
    m_input.press(Qt::CTRL | Qt::Key_O);
}

/// No click or key goes there: the dialog can rename and delete any file of the user's.
void Monkey::answerFiles(QFileDialog &dialog) {
    m_input.forget();
    const QString filter = dialog.nameFilters().value(0);
    const QStringList fitting = files(filter.section(u'(', -1).remove(u')').split(u' '));
    QString path;
    if (dialog.acceptMode() == QFileDialog::AcceptSave)
        path = m_folder.filePath(u"Archivo%1"_s.arg(m_random.bounded(4)));
    else if (fitting.contains(m_wantedFile))
        path = std::exchange(m_wantedFile, {});
    else if (!fitting.isEmpty())
        path = anyOf(chance(90) ? fitting : files({u"*"_s}));

    if (m_done >= m_gestures || chance(10))
        path.clear();
    tell(u"file "_s + path);
    QDialog &box = dialog;
    if (path.isEmpty())
        return box.reject();
    dialog.findChild<QLineEdit *>(u"fileNameEdit"_s)->setText(path);
    box.accept();
}

void Monkey::answerPrinter(QPrintDialog &dialog) {
    m_input.forget();
    auto *file = dialog.findChild<QLineEdit *>(u"filename"_s);
    if (!file || chance(50))
        return dialog.reject();
    tell(u"print"_s);
    file->setText(m_folder.filePath(u"Hoja%1.pdf"_s.arg(m_done)));
    dialog.accept();
}

QStringList Monkey::files(const QStringList &patterns) const {
    QStringList found;
    for (QDirIterator file(m_folder.path(), patterns, QDir::Files, QDirIterator::Subdirectories);
         file.hasNext();)
        found.append(file.next());
    found.sort();
    return found;
}

// --- Gestures

void Monkey::useMenu(QMenu &menu) {
    QList<QAction *> items = menu.actions();
    items.removeIf([](const QAction *item) { return !item->isEnabled() || item->isSeparator(); });
    if (items.isEmpty())
        return m_input.press(Qt::Key_Escape);
    QAction *item = anyOf(items);
    tell(u"pick "_s + item->text());
    m_input.click(menu, menu.mapToGlobal(menu.actionGeometry(item).center()));
}

/// Also the nodes that are folded away: they lead to most pages and dialogs.
void Monkey::useTree(QTreeWidget &tree) {
    const auto nodes = tree.findItems({}, Qt::MatchContains | Qt::MatchRecursive);
    if (nodes.isEmpty())
        return;
    const QTreeWidgetItem *node = anyOf(nodes);
    tell(u"node "_s + node->text(0));
    tree.scrollToItem(node);
    const QRect row = tree.visualItemRect(node) & tree.viewport()->rect();
    m_input.click(*tree.window(), tree.viewport()->mapToGlobal(row.center()),
                  chance(60) ? Qt::LeftButton : Qt::RightButton);
}

void Monkey::useMouse(QWidget &window) {
    const QWidget &control = anyControl(anyPart(window));
    const QPoint place = anyPlace(control);
    const auto told = [&](const QString &what) {
        tell(u"%1 %2,%3 %4"_s.arg(what).arg(place.x()).arg(place.y()).arg(nameOf(control)));
    };
    if (chance(60)) {
        told(u"click"_s);
        m_input.click(*control.window(), place, Qt::LeftButton,
                      chance(10) ? anyOf(heldKeys) : Qt::NoModifier);
    } else if (chance(45)) {
        told(u"right click"_s);
        m_input.click(*control.window(), place, Qt::RightButton);
    } else if (chance(45)) {
        told(u"double click"_s);
        m_input.doubleClick(*control.window(), place);
    } else if (chance(60)) {
        told(u"drag"_s);
        m_input.drag(*control.window(), place, anyPlace(chance(70) ? control : window));
    } else {
        told(u"wheel"_s);
        m_input.turnWheel(*control.window(), place, m_random.bounded(-5, 6));
    }
}

void Monkey::useKeys() {
    if (chance(30)) {
        const QString word = anyOf(words).toString();
        tell(u"type "_s + word);
        return m_input.type(word);
    }
    QKeyCombination key = anyOf(plainKeys);
    if (chance(15))
        key = anyOf(heldKeys) | key.key();
    else if (chance(20))
        key = Qt::ControlModifier | anyOf(editingKeys);
    else if (chance(10))
        key = Qt::ControlModifier | Qt::Key(Qt::Key_A + m_random.bounded(26));
    else if (chance(15))
        key = Qt::Key(Qt::Key_F1 + m_random.bounded(12));
    tell(u"key "_s + QKeySequence(key).toString());
    m_input.press(key);
}

// --- Where

QWidget &Monkey::anyWindow() {
    QList<QWidget *> others = m_window.findChildren<QWidget *>();
    others.removeIf([](const QWidget *other) {
        return !other->isWindow() || !other->isVisible() || other->windowType() == Qt::ToolTip;
    });
    return others.isEmpty() || chance(85) ? m_window : *anyOf(others);
}

/// Mostly where the work is done.
QWidget &Monkey::anyPart(QWidget &window) {
    if (auto *menus = shown<QMenuBar>(window); menus && chance(5))
        return *menus;
    if (auto *dialog = shown<frmDialog61>(window); dialog && chance(85))
        return *dialog;
    if (auto *area = shown<QMdiArea>(window); area && area->currentSubWindow() && chance(55))
        return *area->currentSubWindow()->widget();
    return window;
}

/// By its area, which favours the large ones, or by lot, which favours the many.
QWidget &Monkey::anyControl(QWidget &part) {
    if (chance(shown<QAbstractButton>(part) ? 30 : 90)) {
        const int x = m_random.bounded(qMax(1, part.width()));
        QWidget *hit = part.childAt(x, m_random.bounded(qMax(1, part.height())));
        return hit ? *hit : part;
    }
    const bool withToolbar = chance(30);
    QList<QWidget *> controls = part.findChildren<QWidget *>();
    controls.removeIf([&](const QWidget *control) {
        return !control->isVisible() || !control->isEnabled() || control->window() != part.window()
               || qobject_cast<const QLabel *>(control) || control->visibleRegion().isEmpty()
               || (!withToolbar && qobject_cast<QToolBar *>(control->parent()));
    });
    return controls.isEmpty() ? part : *anyOf(controls);
}

/// More often towards the upper left, where sheets, lists and bars have their contents.
QPoint Monkey::anyPlace(const QWidget &control) {
    QRect area = control.visibleRegion().boundingRect();
    if (!qobject_cast<const QAbstractButton *>(&control) && chance(60))
        area.setSize(area.size() / 2);
    const int x = m_random.bounded(qMax(1, area.width()));
    const int y = m_random.bounded(qMax(1, area.height()));
    return control.mapToGlobal(area.topLeft() + QPoint(x, y));
}

void Monkey::tell(const QString &gesture) const {
    std::printf("%d %s\n", m_done, qUtf8Printable(gesture.simplified()));
    std::fflush(stdout);
}
