#pragma once

#include <QString>

/// The document that the command line names, empty when there is none: quotes taken off, shortened
/// names such as "PROGRA~1" put in full. A name without a folder lies in `startFolder`, the one
/// that the program was started from.
QString Resolverutacomando(const QString &argument, const QString &startFolder);
