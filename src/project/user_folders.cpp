#include "project/user_folders.h"

#include "platform/paths.h"
#include "platform/settings.h"
#include "platform/text.h"
#include "platform/whole_file.h"

#include <QDir>

namespace {

enum class Taken { Replace, Stay };

/// Files that installations and users leave in the program folder itself, and where they belong.
const struct {
    QString pattern, folder;
    Taken taken; ///< what happens when the name is taken there
} loose[]{
    {u"*.Zvd"_s, u"Zvd"_s, Taken::Stay},
    {u"*.Zvp"_s, u"Zvp"_s, Taken::Stay},
    {u"*.Zvo"_s, u"Zvo"_s, Taken::Stay},
    {u"*.Zvs"_s, u"Zvs"_s, Taken::Replace},
    {u"*.Zvq"_s, u"Zvs"_s, Taken::Replace},
    {u"*.Zvl"_s, u"Zvs"_s, Taken::Replace},
    {u"*.Zvf"_s, u"Zvs"_s, Taken::Replace},
    {u"*.Zvm"_s, u"Zvs"_s, Taken::Replace},
    {u"*.Zvh"_s, u"Zvh"_s, Taken::Stay},
    {u"Indice.Txt"_s, u"Tutoriales"_s, Taken::Replace},
    {u"*.Swf"_s, u"Tutoriales"_s, Taken::Replace},
};

/// The first pattern tells whether the user has work of the kind.
const struct {
    QString folder;
    QStringList patterns;
    QString Servicios61::*workingFolder;
    QString setting;
} samples[]{
    {u"Asm"_s, {u"*.Asm"_s, u"*.Plt"_s}, &Servicios61::Dirasm, u"Zelvatronic Dirasm"_s},
    {u"Zvd"_s, {u"*.Zvd"_s}, &Servicios61::Dirzvd, u"Zelvatronic Dirzvd"_s},
    {u"Zvp"_s, {u"*.Zvp"_s}, &Servicios61::Dirzvp, u"Zelvatronic Dirzvp"_s},
    {u"Zvo"_s, {u"*.Zvo"_s, u"*.Zvn"_s}, &Servicios61::Dirobjeto, u"Zelvatronic Dirobjeto"_s},
    {u"Tutoriales"_s, {u"*.Swf"_s, u"Indice.Txt"_s}, nullptr, {}},
};

QStringList filesOf(const QString &folder, const QStringList &patterns) {
    return QDir(folder).entryList(patterns, QDir::Files);
}

void moveLooseFiles(const Folders &folders) {
    for (const auto &[pattern, folder, taken] : loose) {
        for (const QString &name : filesOf(folders.program(), {pattern})) {
            const QString from = joined(folders.program(), name);
            const QString to = folders.path(joined(folder, name));
            if (taken == Taken::Stay && QFile::exists(to))
                continue;
            if (copyFile(from, to))
                QFile::remove(from);
        }
    }
}

void copyMissing(const QString &from, const QString &to, const QStringList &patterns) {
    for (const QString &name : filesOf(from, patterns)) {
        const QString target = findPath(joined(to, name));
        if (!QFile::exists(target))
            (void)copyFile(joined(from, name), target);
    }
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
    moveLooseFiles(folders);

    for (const auto &[name, patterns, workingFolder, key] : samples) {
        const QString folder = findPath(joined(root, name));
        if (!filesOf(folder, {patterns.first()}).isEmpty())
            continue;
        copyMissing(folders.path(name), folder, patterns);
        if (workingFolder) {
            servicios.*workingFolder = folder;
            storeSetting(settings, key, folder);
        }
    }
}
