#include "files/section.h"

QString sectionOf(QStringView text, QStringView title, TitleLine titleLine, QStringView endMarker) {
    const qsizetype start = text.indexOf(title);
    if (start < 0)
        return {};
    QStringView section = text.sliced(start);
    if (const qsizetype end = section.indexOf(endMarker); end >= 0)
        section.truncate(end);
    if (titleLine == TitleLine::Dropped)
        section = section.sliced(section.indexOf(u'\n') + 1);
    return section.toString();
}
