#include "project/user_folders.h"

#include "platform/paths.h"
#include "platform/settings.h"
#include "platform/text.h"
#include "platform/whole_file.h"
#include "project/working_folders.h"

#include <QDir>

#include <filesystem>

namespace {

enum class Owner { Installation, User };

/// Files that installations and users leave in the program folder itself, and where they belong.
const struct {
    QString pattern, folder;
    Owner owner; ///< the user's files never replace one another
} loose[]{
    {u"*.Zvd"_s, u"Zvd"_s, Owner::User},
    {u"*.Zvp"_s, u"Zvp"_s, Owner::User},
    {u"*.Zvo"_s, u"Zvo"_s, Owner::User},
    {u"*.Zvs"_s, u"Zvs"_s, Owner::Installation},
    {u"*.Zvq"_s, u"Zvs"_s, Owner::User},
    {u"*.Zvl"_s, u"Zvs"_s, Owner::Installation},
    {u"*.Zvf"_s, u"Zvs"_s, Owner::Installation},
    {u"*.Zvm"_s, u"Zvs"_s, Owner::Installation},
    {u"*.Zvh"_s, u"Zvh"_s, Owner::User},
    {u"Indice.Txt"_s, u"Tutoriales"_s, Owner::Installation},
    {u"*.Gif"_s, u"Tutoriales"_s, Owner::Installation},
};

/// The first pattern tells whether the user has work of the kind.
const struct {
    QString folder;
    QStringList patterns;
    const WorkingFolder *working;
} samples[]{
    {u"Asm"_s, {u"*.Asm"_s, u"*.Plt"_s}, &workingFolder::assembly},
    {u"Zvd"_s, {u"*.Zvd"_s}, &workingFolder::programs},
    {u"Zvp"_s, {u"*.Zvp"_s}, &workingFolder::templates},
    {u"Zvo"_s, {u"*.Zvo"_s, u"*.Zvn"_s, u"*.Zfo"_s}, &workingFolder::components},
    {u"Tutoriales"_s, {u"*.Gif"_s, u"Indice.Txt"_s}, nullptr},
};

QStringList filesOf(const QString &folder, const QStringList &patterns) {
    return QDir(folder).entryList(patterns, QDir::Files);
}

/// In one step: a file that cannot be taken away must not be copied again at every start.
bool moveFile(const QString &from, const QString &to, Owner owner) {
    if (owner == Owner::User)
        return QFile::rename(from, to); // not when the name is taken
    std::error_code failure;
    std::filesystem::rename(QFileInfo(from).filesystemFilePath(),
                            QFileInfo(to).filesystemFilePath(), failure);
    return !failure;
}

void moveLooseFiles(const Folders &folders, Servicios61 &servicios) {
    for (const auto &[pattern, folder, owner] : loose) {
        for (const QString &name : filesOf(folders.program(), {pattern})) {
            const QString from = joined(folders.program(), name);
            const QString to = folders.path(joined(folder, name));
            const bool isOpen = QFileInfo(servicios.path) == QFileInfo(from);
            // A link could lead elsewhere from its new place.
            if (!QFileInfo(from).isSymLink() && moveFile(from, to, owner) && isOpen)
                servicios.path = to;
        }
    }
}

/// False: there was nothing to copy.
bool copyMissing(const QString &from, const QString &to, const QStringList &patterns) {
    bool copied = false;
    for (const QString &name : filesOf(from, patterns)) {
        const QString target = findPath(joined(to, name));
        copied |= !QFile::exists(target) && copyFile(joined(from, name), target);
    }
    return copied;
}

} // namespace

void Distribuir(const Folders &folders, const QString &documents, Servicios61 &servicios,
                QSettings &settings) {
    const QString root =
        findPath(joined(documents.isEmpty() ? folders.program() : documents, u"Zelvatronic"_s));
    for (const auto &sample : samples)
        QDir().mkpath(findPath(joined(root, sample.folder)));
    for (const QString &name : {u"Zvs"_s, u"Zvh"_s, u"Tutoriales"_s})
        QDir().mkpath(folders.path(name));
    moveLooseFiles(folders, servicios);

    for (const auto &[name, patterns, working] : samples) {
        const QString folder = findPath(joined(root, name));
        if (!filesOf(folder, {patterns.first()}).isEmpty())
            continue;
        const bool filled = copyMissing(folders.path(name), folder, patterns);
        if (working && (filled || setting(settings, working->setting).isEmpty())) {
            servicios.*working->path = folder;
            storeSetting(settings, working->setting, folder);
        }
    }
}
