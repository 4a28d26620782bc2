#include "model/configuration/blank_lines.h"

QString Recortalineas(const QString &text) {
    constexpr QStringView lineEnd = u"\r\n";
    QStringView rest = text;
    while (rest.startsWith(lineEnd))
        rest = rest.sliced(lineEnd.size());
    while (rest.endsWith(lineEnd))
        rest.chop(lineEnd.size());
    return rest.toString();
}
