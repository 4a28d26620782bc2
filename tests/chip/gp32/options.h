#pragma once

#include "chip/gp32/session.h"

#include <QCommandLineOption>

namespace gp32 {

/// An option of gp32 with what it puts into the session. It throws a Mistake for a bad value.
struct Option {
    QCommandLineOption option;
    void (*apply)(Session &session, const QString &value);
};

/// In the order in which they are applied. A new part is a function and a row in options.cpp.
std::vector<Option> allOptions();

} // namespace gp32
