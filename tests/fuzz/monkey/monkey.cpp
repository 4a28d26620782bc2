#include "monkey.h"

#include "hardware.h"
#include "sight.h"
#include "workbench/workbench.h"

#include <QApplication>
#include <QDirIterator>
#include <QFileDialog>
#include <QLineEdit>
#include <QMenu>
#include <QPrintDialog>
#include <QScopedValueRollback>
#include <QTimer>
#include <QTreeWidget>

#include <cstdio>
#include <unistd.h>

namespace {

constexpr unsigned secondsOfAHang = 180;
constexpr int gesturesBetweenPromotions = 100;

} // namespace

Monkey::Monkey(Workbench &workbench, QWidget &window, Hardware &hardware, Tour &tour)
    : m_workbench(workbench),
      m_window(window),
      m_hardware(hardware),
      m_tour(tour),
      m_random(tour.random),
      m_folder(workbench.folders.program()) {
    tell(u"start"_s);
    hardware.whileLinkWaits = [this] {
        const QScopedValueRollback waits(m_linkWaits, true);
        QApplication::processEvents();
    };
    connect(&workbench.servicios, &Servicios61::changed, this, [this, last = QString()]() mutable {
        if (const QString now = m_workbench.servicios.Mensaje(); now != std::exchange(last, now))
            tell(u"reads "_s + now);
    });
    connect(&workbench.servicios, &Servicios61::traced, this,
            [this] { tell(u"sees other values"_s); });
    connect(&workbench.servicios, &Servicios61::programReplaced, this,
            [this] { m_isFresh = m_builds = true; });
    QTimer::singleShot(0, this, &Monkey::step);
}

void Monkey::step() {
    // First, since this step may not return before later ones have answered what it opens.
    QTimer::singleShot(std::chrono::milliseconds(1), this, &Monkey::step);
    QWidget *waiting = waitingWindow();
    const bool works = (m_depth > 0 || m_workbench.busy.held()) && !asks(waiting);
    if (!works)
        alarm(secondsOfAHang);
    else if (!std::exchange(m_linkWaits, false))
        return; // the program keeps input back
    m_hardware.run();

    const QScopedValueRollback deeper(m_depth, m_depth + 1);
    if (auto *chooser = qobject_cast<QFileDialog *>(waiting))
        answerFiles(*chooser);
    else if (auto *printing = qobject_cast<QPrintDialog *>(waiting))
        answerPrinter(*printing);
    else if (!m_input.isIdle())
        m_input.playNext();
    else if (m_tour.isOver())
        finish();
    else if (asks(waiting) || !usesPort() || chance(works ? 2 : 15)) // the chip needs its time
        plan();
}

void Monkey::plan() {
    if (++m_tour.done % gesturesBetweenPromotions == 0 && chance(70)) // much is closed to beginners
        m_workbench.open.sistema.set(cell::userProfile, expert);
    QWidget *waiting = waitingWindow();
    if (auto *menu = qobject_cast<QMenu *>(waiting); menu && chance(90))
        return useMenu(*menu);
    if (usesPort() && chance(2)) {
        tell(u"meddle with the cable"_s);
        return m_hardware.meddle();
    }
    if (!waiting && m_depth == 1 && !m_workbench.busy.held() && takeShortcut())
        return;

    QWidget &window = waiting ? *waiting : anyWindow();
    if (window.windowType() != Qt::Popup)
        window.activateWindow(); // there is no window manager to do it
    if (asks(waiting) && chance(30)) {
        const bool accepts = chance(70);
        tell((accepts ? u"accept "_s : u"cancel "_s) + nameOf(window) + window.windowTitle());
        m_input.press(accepts ? Qt::Key_Return : Qt::Key_Escape);
    } else if (m_random.bounded(&window == &m_window ? 400 : 50) == 0) {
        tell(u"close "_s + nameOf(window));
        window.close();
    } else if (auto *tree = shown<QTreeWidget>(window); tree && chance(10)) {
        useTree(*tree);
    } else if (chance(70)) {
        useMouse(window);
    } else {
        useKeys();
    }
}

bool Monkey::usesPort() const {
    return m_workbench.servicios.portOwner() != PortOwner::Nobody;
}

void Monkey::finish() {
    if (QWidget *waiting = waitingWindow())
        waiting->close();
    else if (!m_workbench.busy.held())
        QApplication::exit();
}

void Monkey::tell(const QString &gesture) const {
    std::printf("%d\t%s\t%s\n", m_tour.done, qUtf8Printable(whereabouts(m_workbench, m_window)),
                qUtf8Printable(gesture.simplified()));
    std::fflush(stdout);
}

// --- Files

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

    if (m_tour.isOver() || chance(10))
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
    file->setText(m_folder.filePath(u"Hoja%1.pdf"_s.arg(m_tour.done)));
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
