#pragma once

#include <QObject>

#include <stdexcept>

/// The control of that name within a window. Without one the test ends there, and fails.
template<typename Control>
Control &control(const QObject &window, const QString &name) {
    auto *found = window.findChild<Control *>(name);
    if (!found)
        throw std::runtime_error("no control " + name.toStdString());
    return *found;
}
