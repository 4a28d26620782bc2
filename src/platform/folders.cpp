#include "platform/folders.h"

#include "platform/aplicacion.h"
#include "platform/paths.h"
#include "platform/whole_file.h"

#include <QCryptographicHash>
#include <QDir>
#include <QDirIterator>
#include <QSettings>
#include <QStandardPaths>

#include <array>

namespace {

constexpr std::array expectedFolders{u"Zvs", u"Zvh", u"Asm",        u"Zvd",
                                     u"Zvp", u"Zvo", u"Tutoriales", u"S19"};

/// Tells one content from another; empty: there is no such file.
QByteArray fingerprint(const QString &path) {
    const std::optional<QByteArray> bytes = readFile(path);
    return bytes ? QCryptographicHash::hash(*bytes, QCryptographicHash::Sha1).toHex()
                 : QByteArray();
}

} // namespace

Folders::Folders(const QString &programFolder) : m_program(programFolder) {}

QString Folders::path(const QString &name) const {
    return findPath(joined(m_program, name));
}

QString defaultProgramFolder() {
    const QString chosen = qEnvironmentVariable("ZVD_FOLDER");
    if (!chosen.isEmpty())
        return QDir::toNativeSeparators(QDir(chosen).absolutePath());
    return joined(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation),
                  Aplicacion::programName);
}

QString fillProgramFolder(const QString &programFolder, const QString &installedData) {
    const Folders folders(programFolder);
    for (const QStringView name : expectedFolders)
        if (const QString folder = folders.path(name.toString()); !QDir().mkpath(folder))
            return folder;

    const QDir installed(installedData);
    if (installedData.isEmpty() || !installed.exists())
        return {};
    QDirIterator entries(installedData, QDir::AllEntries | QDir::NoDotAndDotDot | QDir::Hidden,
                         QDirIterator::Subdirectories | QDirIterator::FollowSymlinks);
    QSettings delivered(joined(programFolder, u".instalado"_s), QSettings::IniFormat);
    while (entries.hasNext()) {
        const QString from = entries.next();
        const QString name = installed.relativeFilePath(from);
        const QString to = folders.path(name);
        if (entries.fileInfo().isDir()) {
            if (!QFileInfo::exists(to) && !QDir().mkpath(to))
                return to;
            continue;
        }
        // A file that the user has not touched follows the installation.
        const QByteArray present = fingerprint(to), offered = fingerprint(from);
        const bool isDelivered = present == offered || present == delivered.value(name);
        if (!present.isEmpty() && !isDelivered)
            continue;
        if (present.isEmpty() || present != offered)
            if (!copyFile(from, to))
                return to;
        delivered.setValue(name, offered);
    }
    return {};
}
