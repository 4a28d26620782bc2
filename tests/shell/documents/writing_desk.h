#pragma once

#include "shell/child_area.h"
#include "shell/mdifrmppal61.h"
#include "support/blocks.h"
#include "support/controls.h"
#include "support/drawing_bench.h"
#include "support/printers.h"

#include <QAction>
#include <QApplication>
#include <QLabel>
#include <QTest>

/// A user before the main window, with a program that builds and has just been saved.
struct WritingDesk : NewProgramBench {
    MDIfrmPpal61 window{workbench};
    ChildArea &area = control<ChildArea>(window, u"Ventanas"_s);
    QString path = folder.filePath(u"motor.Zvd"_s);

    WritingDesk() {
        window.resize(1366, 740);
        window.show();
        startProgram();
        workbench.open.sistema.set(cell::oscillator, u"9830400"_s);
        addBlock(programa, segment::normalTasks, {.comment = u";bomba de agua"_s});
        workbench.servicios.path = path;
        Guardarprograma(workbench, Save::Here);
        QApplication::processEvents();
    }

    void goTo(const QString &key) {
        Seleccionamenu(workbench, key);
        QApplication::processEvents();
    }
    QAction &action(const QString &command) { return control<QAction>(window, command); }
    void run(const QString &command) {
        ASSERT_TRUE(action(command).isEnabled()) << command;
        action(command).trigger();
        QApplication::processEvents();
    }
    /// As a click on it does.
    void activate(const QString &name) {
        area.setActiveSubWindow(
            static_cast<QMdiSubWindow *>(control<QWidget>(area, name).parentWidget()));
        QApplication::processEvents();
    }

    QWidget *focused() { return window.focusWidget(); }
    void type(const QString &text) { QTest::keyClicks(focused(), text); }
    void press(Qt::Key key, Qt::KeyboardModifiers held = {}) {
        QTest::keyClick(focused(), key, held);
    }
    QString shownText() { return focused()->property("plainText").toString(); }
    QString placeName() { return control<QLabel>(window, u"StatusBar1_5"_s).text(); }
};
