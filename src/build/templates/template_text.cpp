#include "build/templates/template_text.h"

#include "platform/text.h"

#include <algorithm>

TemplateText::TemplateText(const QString &text) {
    push(text, 0);
}

void TemplateText::beginChunk() {
    m_insertions = 0;
    m_nesting = 0;
}

bool TemplateText::insert(QString text) {
    if (!text.isEmpty() && !text.endsWith(lineEnd))
        text += lineEnd;
    if (++m_insertions > mostInsertions || m_nesting > mostInsertions
        || m_unread + text.size() > mostUnread)
        return false;
    push(text, m_nesting);
    return true;
}

std::optional<QString> TemplateText::next() {
    const std::optional<QStringView> line = peek();
    if (!line)
        return std::nullopt;
    const QString result = line->toString();
    Source &source = m_sources.last();
    const qsizetype end = source.position + result.size();
    const bool closedByBoth = QStringView(source.text).sliced(end).startsWith(lineEnd);
    const qsizetype start = source.position;
    source.position = end + (closedByBoth ? 2 : 1);
    m_unread -= source.position - start;
    m_nesting = source.nesting + 1;
    return result;
}

std::optional<QStringView> TemplateText::peek() {
    dropFinished();
    const Source &source = m_sources.last();
    const qsizetype end = source.text.indexOf(u'\r', source.position);
    if (end < 0)
        return std::nullopt;
    return QStringView(source.text).sliced(source.position, end - source.position);
}

bool TemplateText::atSeparator() {
    constexpr qsizetype start = 2, length = 40;
    dropFinished();
    const Source &source = m_sources.last();
    if (source.unread() < start + length)
        return false;
    const QStringView run = QStringView(source.text).sliced(source.position + start, length);
    return std::all_of(run.begin(), run.end(), [](QChar c) { return c == u'*'; });
}

TemplateText::Place TemplateText::place() {
    dropFinished();
    return {m_sources.last().number, m_sources.last().position};
}

bool TemplateText::returnTo(Place place) {
    const bool isThere = std::any_of(m_sources.cbegin(), m_sources.cend(),
                                     [&](const Source &s) { return s.number == place.source; });
    if (!isThere)
        return false;
    while (m_sources.last().number != place.source)
        pop();
    Source &source = m_sources.last();
    m_unread += source.position - place.position;
    source.position = place.position;
    return true;
}

void TemplateText::push(const QString &text, int nesting) {
    m_sources.append({text, 0, ++m_sourceCount, nesting});
    m_unread += text.size();
}

void TemplateText::pop() {
    m_unread -= m_sources.last().unread();
    m_sources.removeLast();
}

void TemplateText::dropFinished() {
    while (m_sources.size() > 1 && m_sources.last().unread() == 0)
        pop();
}
