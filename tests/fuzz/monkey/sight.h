#pragma once

#include <QWidget>

struct Workbench;

// What the monkey sees on the screen.

/// The first of its kind that is in sight, if any.
template<class Widget>
Widget *shown(const QWidget &window) {
    for (QWidget *child : window.findChildren<QWidget *>())
        if (auto *widget = dynamic_cast<Widget *>(child); widget && widget->isVisible())
            return widget;
    return nullptr;
}

/// The menu or the modal window that takes all input, if any.
QWidget *waitingWindow();
/// A menu or a box, for which the program stands still. The modal windows of the link are none.
bool asks(const QWidget *window);

QString nameOf(const QWidget &widget);
/// The window that has the keys, or the child of the main window; and who has the port.
QString whereabouts(const Workbench &workbench, const QWidget &main);
