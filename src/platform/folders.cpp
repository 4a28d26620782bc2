#include "platform/folders.h"

#include "platform/aplicacion.h"
#include "platform/paths.h"
#include "platform/whole_file.h"

#include <QDir>
#include <QDirIterator>
#include <QStandardPaths>

#include <array>

namespace {

constexpr std::array expectedFolders{u"Zvs", u"Zvh", u"Asm",        u"Zvd",
                                     u"Zvp", u"Zvo", u"Tutoriales", u"S19"};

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
    while (entries.hasNext()) {
        const QString from = entries.next();
        const QString to = folders.path(installed.relativeFilePath(from));
        if (QFileInfo::exists(to))
            continue;
        if (entries.fileInfo().isDir() ? !QDir().mkpath(to) : !copyFile(from, to))
            return to;
    }
    return {};
}
