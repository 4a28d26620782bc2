#pragma once

#include <QApplication>
#include <QTimer>
#include <QWidget>

#include <functional>
#include <gtest/gtest.h>

/// A command waits for the box that it opens. What the user does in the next one is said before; it
/// closes then, unless he has done so.
inline void inNextBox(const std::function<void(QWidget &)> &work) {
    QTimer::singleShot(0, [work] {
        QWidget *box = QApplication::activeModalWidget();
        ASSERT_NE(box, nullptr) << "No box has opened";
        try {
            work(*box);
        } catch (const std::runtime_error &error) { // which must not pass through an event loop
            ADD_FAILURE() << error.what();
        }
        box->close();
    });
}
