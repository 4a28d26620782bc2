#pragma once

#include <QStringList>

/// The items of a list whose setting may stay empty: a choice can be taken back.
inline QStringList orNone(const QStringList &items) {
    return QStringList{QString()} + items;
}
