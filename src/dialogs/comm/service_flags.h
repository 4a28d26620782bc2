#pragma once

#include <QStringList>

struct Workbench;

/// Declares the flags of a service as bits of a variable that the user names, and that variable
/// when it is new. He is told what keeps them from being declared: `whenTaken` when one of the
/// names is in use.
void declareServiceFlags(Workbench &workbench, const QStringList &flags, const QString &whenTaken);
