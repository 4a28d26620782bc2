#include "platform/paths.h"

#include "platform/text.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>

namespace {

/// Position behind the last separator, 0 when there is none.
qsizetype nameStart(QStringView path) {
    return std::find_if(path.rbegin(), path.rend(), isSeparator).base() - path.begin();
}

QString withSlashes(QString path) {
    return path.replace(u'\\', u'/');
}

QString nameInFolder(const QString &folder, const QString &name) {
    if (name.isEmpty() || QFileInfo::exists(folder + name))
        return name;
    const QStringList names =
        QDir(folder).entryList(QDir::AllEntries | QDir::Hidden | QDir::System, QDir::Name);
    const auto found = std::find_if(names.begin(), names.end(), [&](const QString &other) {
        return other.compare(name, Qt::CaseInsensitive) == 0;
    });
    return found == names.end() ? name : *found;
}

/// The path with its links followed, also when its last names are still to be made. Empty behind a
/// link that leads nowhere: what is written there would land wherever it points.
QString withoutLinks(const QString &path) {
    const QFileInfo entry(path);
    if (entry.exists())
        return entry.canonicalFilePath();
    if (entry.isSymLink() || entry.path() == path)
        return {};
    const QString folder = withoutLinks(entry.path());
    return folder.isEmpty() ? QString() : QDir(folder).filePath(entry.fileName());
}

} // namespace

QString folderOf(QStringView path) {
    return left(path, nameStart(path) - 1);
}

QString fileNameOf(QStringView path) {
    return path.sliced(nameStart(path)).toString();
}

QString baseNameOf(QStringView path) {
    const QString name = fileNameOf(path);
    const qsizetype point = name.lastIndexOf(u'.');
    return point < 0 ? name : name.first(point);
}

bool isAbsolute(QStringView path) {
    return !path.isEmpty() && (isSeparator(path.front()) || path.sliced(1).startsWith(u':'));
}

QString joined(const QString &folder, const QString &name) {
    const bool apart = !folder.isEmpty() && !name.isEmpty() && !isSeparator(folder.back())
                       && !isSeparator(name.front());
    return QDir::toNativeSeparators(withSlashes(apart ? folder + u'/' + name : folder + name));
}

QString findPath(const QString &path) {
    if (QFileInfo::exists(path))
        return path;
    QString found;
    for (const QString &name : withSlashes(path).split(u'/'))
        found += nameInFolder(found, name) + u'/';
    found.chop(1);
    return QDir::toNativeSeparators(found);
}

QString pathInside(const QString &folder, const QString &name) {
    if (isAbsolute(name))
        return {};
    // "missing/../../name" must not hide its way out behind a folder that is not there yet.
    const QString path = withoutLinks(findPath(QDir::cleanPath(joined(folder, name))));
    QString inside = withoutLinks(folder);
    if (!inside.endsWith(u'/'))
        inside += u'/';
    return path.size() > inside.size() && path.startsWith(inside) ? QDir::toNativeSeparators(path)
                                                                  : QString();
}
