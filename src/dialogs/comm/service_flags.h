#pragma once

#include <QStringList>

struct Workbench;

/// Declares the flags of a service as bits of a variable that the user names, and that variable
/// when it is new. False: they are not declared, and he knows why. `whenTaken` is what he is told
/// when one of the names is in use.
bool declareServiceFlags(Workbench &workbench, const QStringList &flags, const QString &whenTaken);
