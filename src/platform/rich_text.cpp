#include "platform/rich_text.h"

#include <algorithm>

namespace {

constexpr QChar carriageReturn = u'\r';
constexpr QChar lineFeed = u'\n';
constexpr int largestHalfPoints = 2 * 1638;
constexpr int largestIndent = 22 * 1440;

bool hasOnlyCrLf(QStringView text) {
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (!RichText::endsLine(text[i]))
            continue;
        if (text[i] != carriageReturn || i + 1 == text.size() || text[i + 1] != lineFeed)
            return false;
        ++i;
    }
    return true;
}

QString withCrLf(const QString &text) {
    if (hasOnlyCrLf(text))
        return text;
    QString result;
    result.reserve(text.size());
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (!RichText::endsLine(text[i])) {
            result.append(text[i]);
            continue;
        }
        result.append(carriageReturn).append(lineFeed);
        if (text[i] == carriageReturn && i + 1 < text.size() && text[i + 1] == lineFeed)
            ++i;
    }
    return result;
}

RichText::Style withinLimits(RichText::Style style) {
    style.font = style.font.remove(u';').left(RichText::Style::longestFont);
    style.halfPoints = std::clamp(style.halfPoints, 0, largestHalfPoints);
    for (std::optional<quint32> *color : {&style.color, &style.background})
        if (*color)
            **color &= 0xFFFFFF;
    return style;
}

RichText::Paragraph withinLimits(RichText::Paragraph paragraph) {
    for (int *indent : {&paragraph.leftIndent, &paragraph.rightIndent, &paragraph.firstIndent})
        *indent = std::clamp(*indent, -largestIndent, largestIndent);
    return paragraph;
}

template<typename T>
void insertAll(QList<T> &list, qsizetype index, const QList<T> &values) {
    if (values.isEmpty())
        return;
    list.insert(index, values.size(), T());
    std::copy(values.begin(), values.end(), list.begin() + index);
}

} // namespace

RichText::RichText(const QString &plain) : m_text(withCrLf(plain)) {
    if (!m_text.isEmpty())
        m_runs.append(Run{m_text.size(), {}});
    for (qsizetype end = m_text.indexOf(lineFeed); end >= 0;
         end = m_text.indexOf(lineFeed, end + 1))
        m_starts.append(end + 1);
    m_paragraphs.resize(m_starts.size() + 1);
}

qsizetype RichText::find(QStringView needle, qsizetype from, Qt::CaseSensitivity cases) const {
    return QStringView(m_text).indexOf(needle, std::max<qsizetype>(from, 0), cases);
}

RichText RichText::mid(qsizetype position, qsizetype length) const {
    const auto [start, end] = range(position, length < 0 ? m_text.size() : length);
    RichText part;
    part.m_text = m_text.mid(start, end - start);
    if (start < end) {
        const qsizetype run = runAt(start);
        part.m_runs = m_runs.mid(run, runAt(end - 1) - run + 1);
        part.m_runs.last().end = end;
    }
    const qsizetype first = paragraphAt(start);
    const qsizetype last = paragraphAt(end);
    part.m_paragraphs = m_paragraphs.mid(first, last - first + 1);
    part.m_starts = m_starts.mid(first, last - first);
    part.shift(0, 0, -start);
    return part;
}

void RichText::insert(qsizetype position, const QString &plain) {
    position = bounded(position);
    RichText part(plain);
    if (!part.isEmpty() && position > 0)
        part.m_runs.first().style = m_runs[runAt(position - 1)].style;
    const Paragraph paragraph = m_paragraphs[paragraphAt(position)];
    part.m_paragraphs.fill(position == 0 && !isEmpty() ? Paragraph() : paragraph);
    part.m_paragraphs.last() = paragraph;
    splice(position, std::move(part));
}

void RichText::insert(qsizetype position, const RichText &other) {
    position = bounded(position);
    RichText part = other;
    const qsizetype paragraph = paragraphAt(position);
    if (position > 0 && m_text[position - 1] != lineFeed)
        part.m_paragraphs.first() = m_paragraphs[paragraph];
    if (position < m_text.size() && m_text[position] != carriageReturn)
        part.m_paragraphs.last() = m_paragraphs[paragraph];
    splice(position, std::move(part));
}

void RichText::remove(qsizetype position, qsizetype length) {
    const auto [start, end] = range(position, length);
    if (start == end)
        return;

    const qsizetype first = paragraphAt(start);
    const qsizetype last = paragraphAt(end);
    if (first != last) {
        // The text that is left keeps the look of its paragraph. When none is left, an empty
        // paragraph whose line end alone was taken keeps its own.
        const bool firstIsGone = start == 0 || m_text[start - 1] == lineFeed;
        const bool lastIsGone = end == m_text.size() || m_text[end] == carriageReturn;
        const bool firstWasEmpty = m_text[start] == carriageReturn;
        if (firstIsGone && !(lastIsGone && firstWasEmpty))
            m_paragraphs[first] = m_paragraphs[last];
        m_paragraphs.remove(first + 1, last - first);
        m_starts.remove(first, last - first);
    }
    const qsizetype run = splitRun(start);
    m_runs.remove(run, splitRun(end) - run);
    shift(run, first, start - end);
    joinRuns(run);
    m_text.remove(start, end - start);
}

void RichText::setStyle(qsizetype position, qsizetype length, const Style &style) {
    const auto [start, end] = range(position, length);
    if (start == end)
        return;
    const qsizetype first = splitRun(start);
    const qsizetype last = splitRun(end) - 1;
    m_runs[last].style = withinLimits(style);
    m_runs.remove(first, last - first);
    joinRuns(first + 1);
    joinRuns(first);
}

void RichText::setParagraph(qsizetype index, const Paragraph &paragraph) {
    if (index >= 0 && index < m_paragraphs.size())
        m_paragraphs[index] = withinLimits(paragraph);
}

qsizetype RichText::bounded(qsizetype position) const {
    position = std::clamp<qsizetype>(position, 0, m_text.size());
    const bool cutsLineEnd = position < m_text.size() && m_text[position] == lineFeed;
    return cutsLineEnd ? position + 1 : position;
}

std::pair<qsizetype, qsizetype> RichText::range(qsizetype position, qsizetype length) const {
    const qsizetype start = bounded(position);
    if (length <= 0)
        return {start, start};
    const bool reachesEnd = position > 0 && length > m_text.size() - position;
    return {start, std::max(start, reachesEnd ? m_text.size() : bounded(position + length))};
}

/// The run that holds the character at a position; one past the last at the end of the text.
qsizetype RichText::runAt(qsizetype position) const {
    const auto endsBehind = [](qsizetype p, const Run &run) { return p < run.end; };
    return std::upper_bound(m_runs.begin(), m_runs.end(), position, endsBehind) - m_runs.begin();
}

qsizetype RichText::paragraphAt(qsizetype position) const {
    return std::upper_bound(m_starts.begin(), m_starts.end(), position) - m_starts.begin();
}

/// Makes a run start at a position and answers which one.
qsizetype RichText::splitRun(qsizetype position) {
    const qsizetype run = runAt(position);
    const qsizetype start = run == 0 ? 0 : m_runs[run - 1].end;
    if (start == position)
        return run;
    m_runs.insert(run, Run{position, m_runs[run].style});
    return run + 1;
}

/// Makes one run of a run and the one before it when they look the same.
void RichText::joinRuns(qsizetype index) {
    if (index > 0 && index < m_runs.size() && m_runs[index - 1].style == m_runs[index].style)
        m_runs.removeAt(index - 1);
}

/// Moves the runs and the starts of paragraphs from the given ones on.
void RichText::shift(qsizetype run, qsizetype start, qsizetype distance) {
    std::for_each(m_runs.begin() + run, m_runs.end(), [&](Run &r) { r.end += distance; });
    std::for_each(m_starts.begin() + start, m_starts.end(), [&](qsizetype &s) { s += distance; });
}

/// Puts a part in as it is; its paragraphs take the place of the one it goes into.
void RichText::splice(qsizetype position, RichText part) {
    const qsizetype run = splitRun(position);
    const qsizetype paragraph = paragraphAt(position);
    shift(run, paragraph, part.length());
    part.shift(0, 0, position);

    insertAll(m_runs, run, part.m_runs);
    joinRuns(run + part.m_runs.size());
    joinRuns(run);
    m_paragraphs[paragraph] = part.m_paragraphs.takeLast();
    insertAll(m_paragraphs, paragraph, part.m_paragraphs);
    insertAll(m_starts, paragraph, part.m_starts);
    m_text.insert(position, part.m_text);
}
