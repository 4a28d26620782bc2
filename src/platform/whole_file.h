#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

// Devices and pipes are no files: they have no end, and none may take their place.

/// All bytes of a file; nothing when it cannot be read to its end.
std::optional<QByteArray> readFile(const QString &path);

/// Puts the bytes in the place of what the file held. When that fails the file is as it was. Links
/// are followed, and the file keeps its permissions.
[[nodiscard]] bool writeFile(const QString &path, const QByteArray &bytes);
/// The same among the user's own files: it clears away what a save that was killed left there.
[[nodiscard]] bool writeDocument(const QString &path, const QByteArray &bytes);
/// Copies a file, whole or not at all. The copy belongs to the user, however the source is
/// protected.
[[nodiscard]] bool copyFile(const QString &from, const QString &to);
