#pragma once

#include <QString>

/// A text of several lines without the empty ones (CR LF alone) at its start and at its end.
QString Recortalineas(const QString &text);
