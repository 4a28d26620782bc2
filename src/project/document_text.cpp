#include "project/document_text.h"

#include "files/text_file.h"
#include "platform/aplicacion.h"
#include "platform/codepage.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "platform/whole_file.h"
#include "project/documentation.h"

#include <algorithm>

namespace {

const QString startMarker = u"[RTF_ZVD_FILE]"_s + lineEnd;
const QString endMarker = u"[FIN RTF_ZVD_FILE]"_s;
const QString bodyEnd = lineEnd + document::end.toString() + u"\t\t"_s + lineEnd;

/// A file that was cut off, by a full disk or while it was copied, lacks the brace that closes it.
bool isWhole(QByteArrayView rtf) {
    while (rtf.endsWith('\0') || rtf.endsWith('\r') || rtf.endsWith('\n'))
        rtf.chop(1);
    return rtf.endsWith('}') && !rtf.endsWith("\\}");
}

StoredProgram separated(const RichText &file) {
    const qsizetype start = file.find(startMarker);
    if (start < 0)
        return {file.text(), {}};
    const qsizetype body = start + startMarker.size();
    const qsizetype end = file.text().indexOf(bodyEnd, body);
    if (end <= body)
        return {file.text().sliced(body) + bodyEnd, defaultDocumentation()};

    // The marker is the last one: the user may write about it in the documentation.
    const qsizetype behind = end + bodyEnd.size();
    const qsizetype last = file.text().lastIndexOf(lineEnd + endMarker);
    RichText documentation =
        last < behind ? file.mid(behind)
                      : file.mid(behind, std::max<qsizetype>(last - behind - lineEnd.size(), 0));
    if (documentation.isEmpty())
        documentation = defaultDocumentation();
    documentation.info = file.info;
    return {file.text().sliced(body, behind - body), documentation};
}

} // namespace

bool Guardartf(const QString &path, const StoredProgram &program, Prompts &prompts) {
    QStringView body = program.body;
    while (body.endsWith(lineEnd))
        body.chop(lineEnd.size());

    RichText whole(startMarker + body.toString() + lineEnd);
    whole.insert(whole.length(), program.documentation);
    whole.insert(whole.length(), RichText(lineEnd + lineEnd + endMarker + u"\t\t"_s + lineEnd));
    whole.info = program.documentation.info;
    if (writeDocument(path, whole.toRtf()))
        return true;
    showWriteError(prompts);
    return false;
}

std::optional<StoredProgram> Recuperartf(const QString &path, Prompts &prompts) {
    const std::optional<QByteArray> bytes = readFile(path);
    const std::optional<RichText> file = bytes ? RichText::fromRtf(*bytes) : std::nullopt;
    if (!bytes || (file && !isWhole(*bytes))) {
        showReadError(path, prompts);
        return {};
    }
    return file ? separated(*file) : StoredProgram{withLineEnds(fromCodePage(*bytes)), {}};
}

namespace document {

namespace {

/// Whether the line that begins here holds the title, a number and at most two TABs, and no more.
bool isHeaderLine(QStringView body, qsizetype start, QStringView title) {
    if (start > 0 && !RichText::endsLine(body[start - 1]))
        return false;
    int tabs = 0;
    for (const QChar c : body.sliced(start + title.size())) {
        if (RichText::endsLine(c))
            break;
        tabs += c == u'\t';
        if (tabs > 2 || !(c == u'\t' || c == u' ' || c.isDigit()))
            return false;
    }
    return true;
}

/// Older documents do not keep a line for every title: there the first place counts.
qsizetype findHeader(QStringView body, QStringView title, qsizetype from) {
    const qsizetype first = body.indexOf(title, from);
    for (qsizetype found = first; found >= 0; found = body.indexOf(title, found + title.size()))
        if (isHeaderLine(body, found, title))
            return found;
    return first;
}

} // namespace

QString asSectionText(QString text) {
    for (const QStringView title : titles)
        for (qsizetype found = text.indexOf(title); found >= 0;
             found = text.indexOf(title, found + title.size()))
            if (isHeaderLine(text, found, title))
                text.insert(found, u' ');
    return text;
}

Sections::Sections(QStringView body) {
    constexpr qsizetype countWidth = 5;
    Section *open = nullptr;
    qsizetype textStart = 0, from = 0;
    const auto close = [&](qsizetype at) {
        if (open)
            open->text = body.sliced(textStart, std::max(at - textStart, qsizetype(0)));
    };
    for (size_t i = 0; i < titles.size(); ++i) {
        const qsizetype header = findHeader(body, titles[i], from);
        if (header < 0)
            continue;
        close(header);
        open = &m_sections[i];
        const qsizetype behindTitle = header + titles[i].size();
        const qsizetype lineFeed = body.indexOf(u'\n', behindTitle);
        textStart = lineFeed < 0 ? body.size() : lineFeed + 1;
        open->present = true;
        open->count = rounded(tableNumber(mid(body, behindTitle + 2, countWidth)));
        from = header + 1;
    }
    close(body.size());
}

bool Sections::isCurrent() const {
    const QStringView cells = (*this)[environment].text;
    const qsizetype end = cells.indexOf(u'\t');
    return end >= 0 && trim(cells.first(end)) == Aplicacion::version;
}

const Section &Sections::operator[](QStringView title) const {
    return m_sections[size_t(std::find(titles.begin(), titles.end(), title) - titles.begin())];
}

} // namespace document
