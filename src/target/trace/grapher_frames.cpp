#include "target/trace/grapher_frames.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "target/programmer/bytes.h"

#include <algorithm>

namespace {

constexpr QStringView variableTypes = u"BbEe";
constexpr QChar entryEnd = u',', noType = u'_';

} // namespace

ValueFormat GrapherVariable::format() const {
    return {.length = type.toUpper() == u'E' ? 2 : 1, .isSigned = type == u'b' || type == u'e'};
}

void GrapherVariable::stepType() {
    type = variableTypes[(variableTypes.indexOf(type) + 1) % variableTypes.size()];
}

void GrapherVariable::retitle(const QString &typed) {
    title = trim(cellText(typed).remove(entryEnd));
    if (type.isNull())
        type = variableTypes.front();
}

QList<GrapherVariable> readGrapherVariables(const Sistema61 &sistema) {
    QStringList entries = trim(sistema[cell::grapherVariables]).split(entryEnd);
    entries.removeLast(); // no comma closes it
    entries.resize(GrapherVariable::most);
    QList<GrapherVariable> rows;
    for (const QString &entry : std::as_const(entries))
        rows.append({entry.mid(1), entry.isEmpty() ? QChar() : entry.front()});
    return rows;
}

void storeGrapherVariables(Sistema61 &sistema, const QList<GrapherVariable> &rows) {
    QString text;
    for (const auto &[title, type] : listedVariables(rows))
        text += (type.isNull() ? noType : type) + title + entryEnd;
    sistema.set(cell::grapherVariables, text);
}

QList<GrapherVariable> listedVariables(const QList<GrapherVariable> &rows) {
    return {rows.begin(), std::ranges::find(rows, QString(), &GrapherVariable::title)};
}

int bytesOfVariables(std::span<const GrapherVariable> rows) {
    int bytes = 0;
    for (const GrapherVariable &row : rows)
        bytes += row.format().length;
    return bytes;
}

QByteArray commandFrame(CommandMark mark, std::span<const CommandField> fields) {
    QByteArray data;
    for (const auto &[text, isWord] : fields)
        if (!trim(text).isEmpty())
            data += isWord ? wordBytes(wholeNumber(text)) : bytesOf({wholeNumber(text)});
    return data.isEmpty() ? data : bytesOf({int(mark)}) + data;
}

QByteArray keyFrame(QChar key) {
    constexpr int first = 0x20, last = 0x7F;
    return key.unicode() >= first && key.unicode() <= last ? bytesOf({key.unicode()})
                                                           : QByteArray();
}
