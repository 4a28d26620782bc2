#pragma once

#include <QDate>
#include <QDateTime>
#include <QString>

#include <functional>

/// "sábado, 26 de diciembre de 2026", whatever the desktop's language is.
QString longDate(const QDate &date);

/// Where the program takes the time from. Tests set it.
using Clock = std::function<QDateTime()>;
