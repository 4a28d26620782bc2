#include "source_lines.h"

#include "platform/codepage.h"
#include "platform/whole_file.h"

#include <algorithm>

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

} // namespace

PlacedLines readSource(const QString &path, Faults &faults) {
    const std::optional<QByteArray> bytes = readFile(path);
    if (!bytes) {
        faults.add(path, u"cannot be read"_s);
        return {};
    }
    PlacedLines lines;
    for (QByteArray line : bytes->split('\n')) {
        if (line.endsWith('\r'))
            line.chop(1);
        lines.append({QString::fromUtf8(line), u"%1:%2"_s.arg(path).arg(lines.size() + 1)});
        if (const QString fault = faultOf(line, lines.last().text); !fault.isEmpty())
            faults.add(lines.last().place, fault);
    }
    return lines;
}
