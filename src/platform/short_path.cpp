#include "platform/short_path.h"

#include "platform/numbers.h"
#include "platform/paths.h"
#include "platform/text.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

#include <algorithm>

namespace {

constexpr int maximumShortNames = 20;
constexpr int maximumCandidates = 32;

QString withoutQuotes(QStringView argument) {
    if (argument.startsWith(u'"')) {
        argument = argument.sliced(1);
        if (argument.endsWith(u'"'))
            argument.chop(1);
    }
    return argument.toString();
}

/// The oldest first: the number in a short name counts them in this order.
void Ordenafechas(QFileInfoList &entries) {
    std::stable_sort(entries.begin(), entries.end(), [](const QFileInfo &a, const QFileInfo &b) {
        return a.lastModified() < b.lastModified();
    });
}

QFileInfoList candidates(const QString &folder, const QString &start, const QString &end,
                         QDir::Filters kinds) {
    QFileInfoList found;
    for (const QFileInfo &entry :
         QDir(findPath(folder)).entryInfoList(kinds, QDir::Name | QDir::IgnoreCase)) {
        const QString name = entry.fileName();
        if (name.size() >= start.size() + end.size() && name.startsWith(start, Qt::CaseInsensitive)
            && name.endsWith(end, Qt::CaseInsensitive))
            found.append(entry);
        if (found.size() == maximumCandidates)
            break;
    }
    return found;
}

struct Resolved {
    QString path;       ///< empty when the short name means nothing
    qsizetype done = 0; ///< up to here all names are in full
};

/// Puts the name in full whose tilde stands at this position.
Resolved withNameInFull(const QString &path, qsizetype tilde) {
    const qsizetype digits = tilde + 1;
    const qsizetype separator =
        std::find_if(path.begin() + digits, path.end(), isSeparator) - path.begin();
    const bool isDocument = separator == path.size();
    const qsizetype end = isDocument ? path.indexOf(u'.', digits) : separator;
    if (end <= digits)
        return {};

    const QString start = fileNameOf(QStringView(path).first(tilde));
    const QString folder = path.first(tilde - start.size());
    if (folder.isEmpty())
        return {};
    QFileInfoList entries =
        isDocument ? candidates(folder, start, u".Zvd"_s, QDir::Files)
                   : candidates(folder, start, {}, QDir::AllEntries | QDir::NoDotAndDotDot);
    Ordenafechas(entries);
    const int chosen = wholeNumber(QStringView(path).sliced(digits, end - digits));
    if (chosen < 1 || chosen > entries.size())
        return {};

    const QString inFull = folder + entries[chosen - 1].fileName();
    return {isDocument ? inFull : inFull + path.sliced(end), inFull.size()};
}

} // namespace

QString Resolverutacomando(const QString &argument, const QString &startFolder) {
    QString path = withoutQuotes(argument);
    if (path.isEmpty())
        return {};
    if (!isAbsolute(path))
        path = joined(startFolder, path);
    if (const QString found = findPath(path); QFileInfo(found).isFile())
        return found; // a real name may hold a tilde

    qsizetype done = 0;
    for (int count = 0; count < maximumShortNames; ++count) {
        const qsizetype tilde = path.indexOf(u'~', done);
        if (tilde < 0)
            break;
        const Resolved resolved = withNameInFull(path, tilde);
        if (resolved.path.isEmpty())
            return {};
        path = resolved.path;
        done = resolved.done;
    }
    return path;
}
