#include "build/templates/chunk_reader.h"

#include "build/templates/expression_operands.h"
#include "build/templates/substitutions.h"
#include "build/templates/template_server.h"
#include "build/templates/traced_bytes.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// What no sensible template comes near: a loop or a range of a wrong one would run for ever.
constexpr int mostLines = 1'000'000;
constexpr qsizetype longestChunk = 16'000'000;

} // namespace

const ChunkReader::Directive ChunkReader::directives[] = {
    {u";FOR(", &ChunkReader::beginLoop},
    {u";EXIT FOR", &ChunkReader::endLoopEarly},
    {u";NEXT", &ChunkReader::closePass},
    {u";SET", &ChunkReader::setCell},
    {TemplateServer::message, &ChunkReader::showMessage},
    {u"=[", &ChunkReader::drop},
    {u";INCLUDE CODE_MAP=", &ChunkReader::handOver},
    {u";INCLUDE TAB_STATES", &ChunkReader::handOver},
    {u";INCLUDE TAB_SHEETS", &ChunkReader::handOver},
    {u";INCLUDE CODE_STATES", &ChunkReader::handOver},
    {u";INCLUDE CODE_ROUTINES", &ChunkReader::handOver},
    {u";INCLUDE BLOCK_", &ChunkReader::handOverBlock},
};

ChunkReader::ChunkReader(BuildContext &context, TemplateText &text,
                         const StoredProcedures &procedures)
    : m_context(context), m_text(text), m_procedures(procedures) {}

QString ChunkReader::read() {
    m_text.beginChunk();
    while (const std::optional<QString> line = m_text.next())
        if (take(*line) == Next::Answer || m_text.atSeparator())
            return m_chunk;
    return TemplateServer::endMarker.toString();
}

QString ChunkReader::readMacro(const QString &text) {
    m_text.beginChunk();
    const TemplateText::Place rest = m_text.place();
    if (!m_text.insert(text))
        stop();
    else
        while (m_text.place().source != rest.source && take(*m_text.next()) == Next::Line) {
        }
    m_text.returnTo(rest);
    return m_chunk;
}

ChunkReader::Next ChunkReader::take(const QString &rawLine) {
    if (++m_linesRead > mostLines || m_chunk.size() > longestChunk)
        return stop();
    m_rawLine = rawLine;
    QString line = rawLine.startsWith(u'\'') ? u';' + rawLine : rawLine;
    replaceLoopFields(line);
    if (m_conditions.obey(m_context, line) || !m_conditions.hold())
        return Next::Line;

    for (const Directive &directive : directives)
        if (line.startsWith(directive.beginning))
            return (this->*directive.obey)(line);
    if (const std::optional<QString> text = includedText(m_context, m_procedures, line))
        return m_text.insert(*text) ? Next::Line : stop();
    recordTracedByte(m_context, line);
    m_chunk += generatedLines(m_context, line);
    return Next::Line;
}

ChunkReader::Next ChunkReader::stop() {
    m_chunk = TemplateServer::message.toString() + u"LA PLANTILLA DEL SISTEMA NO TIENE FIN"_s;
    return Next::Answer;
}

/// ";FOR(7,0,-1)": value, end and step. The lines up to ";NEXT" are read once at least.
ChunkReader::Next ChunkReader::beginLoop(const QString &line) {
    const QStringList fields = line.sliced(line.indexOf(u'(') + 1).split(u',');
    m_loop = {wholeNumber(fields.value(0)), wholeNumber(fields.value(1)),
              wholeNumber(fields.value(2)), m_text.place()};
    return Next::Line;
}

ChunkReader::Next ChunkReader::endLoopEarly(const QString &) {
    m_loop.value = m_loop.end;
    return Next::Line;
}

ChunkReader::Next ChunkReader::closePass(const QString &) {
    m_loop.value += m_loop.step;
    const bool goesOn = m_loop.step > 0 ? m_loop.value <= m_loop.end
                                        : m_loop.step < 0 && m_loop.value >= m_loop.end;
    if (!goesOn || !m_text.returnTo(m_loop.body))
        m_loop = {};
    return Next::Line;
}

/// ";SET <CCRR> = (expression)"
ChunkReader::Next ChunkReader::setCell(const QString &line) {
    constexpr qsizetype target = 7, expression = 16;
    const QString value =
        Evaluacion(m_context, mid(line, expression, line.size() - expression)).text();
    m_context.sistema.set(cellAt(line, target), trim(value));
    return Next::Line;
}

ChunkReader::Next ChunkReader::showMessage(const QString &line) {
    m_chunk = line;
    return Next::Answer;
}

ChunkReader::Next ChunkReader::drop(const QString &) {
    return Next::Line;
}

ChunkReader::Next ChunkReader::handOver(const QString &line) {
    m_chunk += line;
    return Next::Answer;
}

/// The line behind this directive belongs to it, unless it is a directive or a comment itself.
ChunkReader::Next ChunkReader::handOverBlock(const QString &) {
    m_chunk += m_rawLine;
    if (const std::optional<QStringView> following = m_text.peek();
        following && !following->startsWith(u';'))
        m_chunk += lineEnd + *m_text.next();
    return Next::Answer;
}

/// "DAT\01HH\_" where the loop has come to 10 is "DAT0B_": an offset of two characters, then a
/// letter for each digit, "H" for hexadecimal ones. Other backslashes, as in a path, stay.
void ChunkReader::replaceLoopFields(QString &line) const {
    constexpr QChar mark = u'\\';
    constexpr qsizetype offsetLength = 2, digitsAt = 1 + offsetLength;
    for (qsizetype start = line.indexOf(mark); start >= 0;) {
        const qsizetype end = line.indexOf(mark, start + 1);
        if (end < 0)
            return;
        const QString offset = line.sliced(start + 1, std::min(end - start - 1, offsetLength));
        if (offset.size() < offsetLength || !isNumber(offset)) {
            start = end;
            continue;
        }
        const int value = int(m_loop.value + wholeNumber(offset));
        const QString digits = line[start + digitsAt] == u'H' ? hexadecimal(value) : decimal(value);
        const QString field = right(u"0000000000"_s + digits, end - start - digitsAt);
        line.replace(start, end + 1 - start, field);
        start = line.indexOf(mark, start + field.size());
    }
}
