#pragma once

#include <QDir>
#include <QImage>

/// Where a test leaves what a person should look at: the folder that ZVD_PICTURES names. Empty:
/// nobody has asked for it.
inline QString picturePath(const QString &name) {
    const QString folder = qEnvironmentVariable("ZVD_PICTURES");
    return !folder.isEmpty() && QDir().mkpath(folder) ? QDir(folder).filePath(name) : QString();
}

inline void leavePicture(const QImage &picture, const QString &name) {
    if (const QString path = picturePath(name + QStringLiteral(".png")); !path.isEmpty())
        picture.save(path);
}
