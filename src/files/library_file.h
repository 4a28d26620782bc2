#pragma once

#include <QByteArray>
#include <QByteArrayView>
#include <QString>
#include <QStringView>

#include <optional>

// The stored form of the chip and routine libraries: every byte of the text, in code page 1252,
// mixed with its position, then two bytes that do not count.

QByteArray scrambled(QStringView text);
QString unscrambled(QByteArrayView bytes); ///< empty for less than two bytes

/// The text of a library file; nothing when it cannot be read.
std::optional<QString> Recuperacodigo(const QString &path);
