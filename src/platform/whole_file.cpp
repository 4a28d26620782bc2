#include "platform/whole_file.h"

#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

std::optional<QByteArray> readFile(const QString &path) {
    QFile file(path);
    if (!QFileInfo(path).isFile() || !file.open(QIODevice::ReadOnly))
        return std::nullopt;
    const QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError)
        return std::nullopt;
    return bytes;
}

bool writeFile(const QString &path, const QByteArray &bytes) {
    const QFileInfo present(path);
    if (present.exists() && !present.isFile())
        return false; // or a file would take the place of the device
    QSaveFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.commit();
}

bool copyFile(const QString &from, const QString &to) {
    const std::optional<QByteArray> bytes = readFile(from);
    return bytes && writeFile(to, *bytes);
}
