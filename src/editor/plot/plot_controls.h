#pragma once

#include <QPushButton>
#include <QWidget>

#include <functional>

/// A control with the name by which tests find it, and the one that is spoken.
template<class Control>
Control *namedControl(const QString &name, const QString &spoken) {
    auto *control = new Control;
    control->setObjectName(name);
    control->setAccessibleName(spoken);
    return control;
}

/// Enter does not press it: that key belongs to the fields.
inline QPushButton *plotButton(const QString &name, const QString &caption,
                               const std::function<void()> &press) {
    auto *button = new QPushButton(caption);
    button->setObjectName(name);
    button->setAutoDefault(false);
    QObject::connect(button, &QPushButton::clicked, button, press);
    return button;
}

/// Room for so many digits, and a frame.
inline int widthOfDigits(const QWidget &control, int digits) {
    return control.fontMetrics().horizontalAdvance(u'0') * (digits + 2);
}

/// Fills a control with one colour.
inline void paintSolid(QWidget &control, const QColor &colour) {
    QPalette colours = control.palette();
    colours.setColor(QPalette::Window, colour);
    control.setPalette(colours);
    control.setAutoFillBackground(true);
}
