// Writes a library file from its source: zvd_pack SOURCE TARGET
//
// A source is UTF-8 with whatever line ends the version control gives it; a library is code page
// 1252 with CR LF.

#include "files/library_file.h"
#include "platform/codepage.h"
#include "platform/text.h"
#include "platform/whole_file.h"

#include <QCoreApplication>
#include <QStringList>
#include <QTextStream>

#include <algorithm>
#include <cstdlib>

namespace {

/// What keeps a line out of a library, or an empty text.
QString faultOf(const QByteArray &bytes, const QString &line) {
    if (!bytes.isValidUtf8())
        return u"not UTF-8"_s;
    const auto foreign = std::find_if_not(line.begin(), line.end(), inCodePage);
    if (foreign == line.end())
        return {};
    const QString character(foreign, foreign->isHighSurrogate() ? 2 : 1);
    return u"code page 1252 has no "_s + character;
}

/// Answers what went wrong, each fault as "file:line: reason" or "file: reason".
QStringList pack(const QString &source, const QString &target) {
    const std::optional<QByteArray> bytes = readFile(source);
    if (!bytes)
        return {source + u": cannot be read"_s};

    QStringList lines, faults;
    for (QByteArray line : bytes->split('\n')) {
        if (line.endsWith('\r'))
            line.chop(1);
        lines.append(QString::fromUtf8(line));
        if (const QString fault = faultOf(line, lines.last()); !fault.isEmpty())
            faults.append(u"%1:%2: %3"_s.arg(source).arg(lines.size()).arg(fault));
    }
    if (faults.isEmpty() && !writeFile(target, scrambled(lines.join(u"\r\n"_s))))
        faults.append(target + u": cannot be written"_s);
    return faults;
}

} // namespace

int main(int argc, char **argv) {
    const QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    const QStringList faults = arguments.size() == 3 ? pack(arguments[1], arguments[2])
                                                     : QStringList(u"zvd_pack SOURCE TARGET"_s);
    QTextStream errors(stderr);
    for (const QString &fault : faults)
        errors << fault << '\n';
    return faults.isEmpty() ? EXIT_SUCCESS : EXIT_FAILURE;
}
