#include "platform/whole_file.h"

#include "platform/text.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include <cerrno>

#ifdef Q_OS_UNIX
#include <fcntl.h>
#include <unistd.h>
#else
#include <io.h>
#endif

namespace {

/// A disk may accept what does not fit, and say so only here. QSaveFile does not ask.
bool reachesDisk(const QFileDevice &file) {
#ifdef Q_OS_UNIX
    // Some file systems know no such order, and have lost nothing.
    return ::fsync(file.handle()) == 0 || (errno != EIO && errno != ENOSPC && errno != EDQUOT);
#else
    return ::_commit(file.handle()) == 0;
#endif
}

/// The new file has its name there: without this, a power cut brings the old one back.
void keepEntryOf(const QString &path) {
#ifdef Q_OS_UNIX
    const QByteArray folder =
        QFile::encodeName(QFileInfo(QFileInfo(path).canonicalFilePath()).path());
    const int handle = ::open(folder.constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0)
        return;
    ::fsync(handle);
    ::close(handle);
#else
    Q_UNUSED(path)
#endif
}

/// QSaveFile writes under the file's name, a point and six letters.
void removeRemains(const QFileInfo &document, const QDateTime &begun) {
    constexpr int letters = 6, longestSave = 10; // seconds
    const QString stem = document.fileName() + u'.';
    for (const QFileInfo &file : document.dir().entryInfoList(QDir::Files))
        if (file.fileName().startsWith(stem) && file.fileName().size() == stem.size() + letters
            && file.lastModified() >= begun && file.lastModified() <= begun.addSecs(longestSave))
            QFile::remove(file.filePath());
}

} // namespace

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
    // What commit() cannot flush is lost without a word, so that is done and asked before.
    return file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.flush()
           && reachesDisk(file) && file.commit();
}

bool writeDocument(const QString &path, const QByteArray &bytes) {
    // It stands there while the file is written, so its date tells when a save was cut short. Only
    // by that can its remains be told from a copy of the user's, such as "Motor.Zvd.backup".
    const QFileInfo document(path);
    QFile sign(document.dir().filePath(u'.' + document.fileName() + u".saving"_s));
    if (const QDateTime cut = QFileInfo(sign).lastModified(); cut.isValid())
        removeRemains(document, cut);
    sign.remove();
    const bool standing = sign.open(QIODevice::WriteOnly | QIODevice::NewOnly);
    const bool written = writeFile(path, bytes);
    if (written)
        keepEntryOf(path);
    if (standing)
        sign.remove();
    return written;
}

bool copyFile(const QString &from, const QString &to) {
    const std::optional<QByteArray> bytes = readFile(from);
    return bytes && writeFile(to, *bytes);
}
