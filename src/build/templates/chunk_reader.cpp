#include "build/templates/chunk_reader.h"

#include "build/templates/expression_operands.h"
#include "build/templates/substitutions.h"
#include "build/templates/template_server.h"
#include "build/templates/traced_bytes.h"
#include "build/templates/users_assembly.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// What no sensible template comes near: a range of a wrong one would fill the memory.
constexpr qsizetype longestChunk = 16'000'000;
/// What reading a line costs, and looking up a text for it, beside the characters they have.
constexpr qint64 lineWork = 300, inclusionWork = 10'000;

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

ChunkReader::Next ChunkReader::take(const QString &rawLine) {
    if (!m_context.prepared.templateWork.add(lineWork + rawLine.size())
        || m_chunk.size() > longestChunk)
        return stop();
    m_rawLine = rawLine;
    QString line = rawLine.startsWith(u'\'') ? u';' + rawLine : rawLine;
    if (!m_assembly || m_loop.isOpen())
        replaceLoopFields(line);
    if (m_assembly && !isForTemplate(line))
        return Next::Line;
    if (m_conditions.obey(m_context, line, author())) {
        noteOpenedCondition();
        return Next::Line;
    }
    if (!m_conditions.hold())
        return Next::Line;

    for (const Directive &directive : directives)
        if (line.startsWith(directive.beginning))
            return (this->*directive.obey)(line);
    if (const std::optional<Inclusion> text = includedText(m_context, m_procedures, line))
        return include(*text);
    recordTracedByte(m_context, line);
    m_chunk += generatedLines(m_context, line);
    return Next::Line;
}

ChunkReader::Next ChunkReader::stop() {
    m_chunk = TemplateServer::message.toString() + u"LA PLANTILLA DEL SISTEMA NO TIENE FIN"_s;
    return Next::Answer;
}

ChunkReader::Next ChunkReader::include(const Inclusion &inclusion) {
    if (!m_context.prepared.templateWork.add(inclusionWork + inclusion.text.size()))
        return stop();
    if (inclusion.kind == Inclusion::Kind::Template || m_assembly)
        return m_text.insert(inclusion.text) ? Next::Line : stop();
    const QString lines = readAssembly(m_context, m_procedures, inclusion);
    if (lines.startsWith(TemplateServer::message))
        return showMessage(lines);
    m_chunk += lines;
    return Next::Line;
}

// --- The user's assembly

QString ChunkReader::readAssembly(BuildContext &context, const StoredProcedures &procedures,
                                  const Inclusion &assembly) {
    TemplateText lines;
    ChunkReader reader(context, lines, procedures);
    reader.m_assembly = assembly.kind;
    return reader.readAll(assembly.text);
}

QString ChunkReader::readAll(const QString &assembly) {
    if (!m_text.insert(assembly))
        stop();
    m_firstSource = m_text.place().source;
    QStringView behindEnd;
    for (;;) {
        const TemplateText::Place place = m_text.place();
        const std::optional<QString> line = m_text.next();
        if (!line)
            break;
        const bool isOwn = place.source == m_firstSource,
                   isInRoutines = m_assembly == Inclusion::Kind::Routines && isOwn;
        if (m_assembly == Inclusion::Kind::CalledDevice && isOwn && line->isEmpty()
            && m_conditions.hold() && hasCode(m_chunk)) {
            behindEnd = QStringView(assembly).sliced(place.position);
            break;
        }
        m_line = {*line, isInRoutines ? int(place.position) + 1 : 0};
        Prepared &prepared = m_context.prepared;
        const bool wasSound = prepared.Errorconfigura.isEmpty();
        const Next next = take(*line);
        if (wasSound && !prepared.Errorconfigura.isEmpty() && prepared.faultyRoutine == 0)
            prepared.faultyRoutine = m_line.place; // what its expressions lack
        if (next == Next::Answer)
            return m_chunk;
    }
    if (hasCode(behindEnd))
        m_context.prepared.cutDevices += assembly;
    refuseOpenParts(behindEnd);
    return m_chunk;
}

bool ChunkReader::isForTemplate(QString &line) {
    const Remark remark = line.startsWith(u";'")
                              ? Remark::Plain
                              : remarkOf(line, {m_conditions.open() > 0, m_loop.isOpen()});
    const bool isLikeDirective = remark == Remark::LikeDirective;
    if (remark == Remark::Directive) {
        line = withoutIndent(line).toString();
        return true;
    }
    if (isLikeDirective && (line.contains(u";IF") || line.contains(u";FOR")))
        m_likeOpening = m_line;
    if (remark == Remark::Unclear || remark == Remark::Unopened)
        refuse(u"NO SE ENTIENDE LA LINEA  %1"_s,
               remark == Remark::Unclear || m_likeOpening.text.isEmpty() ? m_line : m_likeOpening);
    else if (m_conditions.hold())
        writeAssembly(isLikeDirective && line.startsWith(u';') ? u"; "_s + line.sliced(1) : line);
    return false;
}

void ChunkReader::writeAssembly(const QString &line) {
    QString text = line;
    recordTracedByte(m_context, text);
    if (const std::optional<QString> lines = assemblyLines(m_context, text))
        m_chunk += *lines;
    else
        refuse(u"NO SE ENTIENDE LO QUE ESTA ENTRE CORCHETES. "
               "UN NOMBRE DEL PROGRAMA SE ESCRIBE [<:NOMBRE>]   %1"_s,
               m_line);
}

void ChunkReader::noteOpenedCondition() {
    if (m_conditions.open() > m_conditionLines.size())
        m_conditionLines.append(m_line);
    else
        m_conditionLines.resize(m_conditions.open());
}

void ChunkReader::refuseOpenParts(QStringView behindEnd) {
    const auto refuseOpen = [&](const QString &closing, const PlacedLine &opening) {
        const QString fault = behindEnd.contains(closing)
                                  ? u"UNA LINEA VACIA TERMINA EL DISPOSITIVO ANTES DE LA LINEA "_s
                                  : u"FALTA LA LINEA "_s;
        refuse(fault + closing + u" DE  %1"_s, opening);
    };
    if (!m_conditionLines.isEmpty())
        refuseOpen(u";ENDIF"_s, m_conditionLines.last());
    if (m_loop.isOpen())
        refuseOpen(u";NEXT"_s, m_loopLine);
}

void ChunkReader::refuse(const QString &complaint, const PlacedLine &line) {
    m_context.prepared.fail(complaint.arg(line.text.trimmed()), line.place);
}

// --- What the directives do

/// ";FOR(7,0,-1)": value, end and step. The lines up to ";NEXT" are read once at least.
ChunkReader::Next ChunkReader::beginLoop(const QString &line) {
    const QStringList fields = line.sliced(line.indexOf(u'(') + 1).split(u',');
    m_loop = {wholeNumber(fields.value(0)), wholeNumber(fields.value(1)),
              wholeNumber(fields.value(2)), m_text.place()};
    m_loopLine = m_line;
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
        Evaluacion(m_context, mid(line, expression, line.size() - expression), author()).text();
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
/// letter for each digit, "H" for hexadecimal ones and "D" for others. Other backslashes, as in a
/// path, stay.
void ChunkReader::replaceLoopFields(QString &line) const {
    constexpr QChar mark = u'\\';
    constexpr qsizetype offsetLength = 2, digitsAt = 1 + offsetLength;
    for (qsizetype start = line.indexOf(mark); start >= 0;) {
        const qsizetype end = line.indexOf(mark, start + 1);
        if (end < 0)
            return;
        const QStringView offset = QStringView(line).sliced(start + 1).left(offsetLength);
        const QStringView places = QStringView(line).first(end).mid(start + digitsAt);
        if (!isNumber(offset) || places.isEmpty() || places.count(places.front()) != places.size()
            || !u"DH"_s.contains(places.front())) {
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
