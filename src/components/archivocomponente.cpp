#include "components/archivocomponente.h"

#include "model/program/editable_devices.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"
#include "project/block_meaning.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

const QString headerWord = u"OBJETO"_s, commentTitle = u"[COMMENT]"_s;
const QString keptVariables = u"Un Reinicio Conserva las Variables"_s; ///< of its own record

// In the order of the file. A marker is a whole line.
enum FilePart {
    Help,
    HelpEnd,
    Counters,
    Records,
    RecordsEnd,
    Devices,
    DevicesEnd,
    Blocks,
    BlocksEnd
};
const QStringList markers{u"[DOCUMENTATION]"_s,     u"[DOCUMENTATION_END]"_s,
                          u"[CONFIGURATION]"_s,     u"[CONFIG_VARS]"_s,
                          u"[CONFIGURATION_END]"_s, u"[ASM_DEVICES]"_s,
                          u"[ASM_DEVICES_END]"_s,   u"[CODE_BLOCKS]"_s,
                          u"[CODE_BLOCKS_END]"_s,   componentEnd};

constexpr int digits = Registroconfiguracion::numberDigits;

// --- Reading

/// Four characters can also be "-1" or "9E99".
int fourDigitsAt(const QString &line, int position) {
    constexpr int largest = 9999;
    return std::clamp(wholeNumber(mid(line, position, digits)), 0, largest);
}

QString textOfLines(const QStringList &lines) {
    return Recortalineas(lines.join(lineEnd));
}

void readDocumentation(Archivocomponente &component, const QStringList &lines) {
    QStringList help;
    QMap<int, QStringList> comments;
    QStringList *section = &help;
    for (const QString &line : lines) {
        if (line.startsWith(commentTitle))
            section = &comments[wholeNumber(line.section(u'=', 1))];
        else
            section->append(line);
    }
    component.Ayudaobjetos = textOfLines(help);
    if (component.Ayudaobjetos.trimmed().isEmpty())
        component.Ayudaobjetos = u"Este Componente No Posee Indicaciones"_s;
    for (const auto &[number, comment] : comments.asKeyValueRange())
        component.Comentariosobjeto[number] = textOfLines(comment);
}

RecordCounters readCounters(const QString &line) {
    RecordCounters counters = firstCounters();
    for (int i = 0; i < int(counters.size()) && !line.isEmpty(); ++i)
        counters[size_t(i)] = fourDigitsAt(line, digits * i + 1);
    return counters;
}

QMap<int, Registroconfiguracion> readRecords(const QStringList &lines) {
    QMap<int, Registroconfiguracion> records;
    for (const QString &line : lines) {
        const auto record = Registroconfiguracion::parse(line);
        if (!record)
            break;
        records[record->number] = *record;
    }
    return records;
}

QList<ComponentBlock> readBlocks(const QStringList &lines) {
    static const QRegularExpression title(uR"(^\[([^\]]+)\]=(.+)$)"_s);
    QList<ComponentBlock> blocks;
    for (qsizetype at = 0; at < lines.size(); ++at) {
        if (lines[at].startsWith(u'[')) {
            const auto match = title.match(lines[at]);
            const QString map = lines.value(++at);
            if (!match.hasMatch() || map.isEmpty())
                break;
            blocks += {match.captured(1), wholeNumber(match.captured(2)), map};
        } else if (!blocks.isEmpty() && blocks.last().rows.size() < blocks.last().rowCount()) {
            blocks.last().rows += lines[at];
        }
    }
    return blocks;
}

// --- Writing

/// A blank keeps what the user wrote from being read as a marker.
QStringList freeLines(const QString &text) {
    const QString trimmed = Recortalineas(text);
    QStringList lines = trimmed.isEmpty() ? QStringList() : linesOfText(trimmed);
    for (QString &line : lines)
        if (markers.contains(line) || line.startsWith(commentTitle)
            || line.startsWith(moduleTitleMark))
            line.prepend(u' ');
    return lines;
}

} // namespace

QStringList linesOfText(const QString &text) {
    QStringList lines = text.split(u'\n');
    for (QString &line : lines)
        if (line.endsWith(u'\r'))
            line.chop(1);
    return lines;
}

int ComponentBlock::rowCount() const {
    constexpr int countAt = 11;
    return fourDigitsAt(map, countAt);
}

TextTable ComponentBlock::table() const {
    TextTable table(Programa61::Campos, rowCount());
    for (int row = 0; row < rows.size(); ++row) {
        const QStringList cells = rows[row].split(u'\t');
        for (int column = 0; column + 1 < cells.size(); ++column)
            table.set(column, row, cells[column]);
    }
    return table;
}

QList<QStringList> ComponentBlock::meaning() const {
    return meaningOf(table(), 0, rowCount());
}

Archivocomponente Archivocomponente::begun(const QDateTime &now, const QString &what) {
    return {.Cabeceraobjeto = headerWord + u' ' + now.toString(u"yyyyMMddhhmm"),
            .Ayudaobjetos = u"Sin Comentarios"_s,
            .Configobjetos = {
                {ownRecord, {.number = ownRecord, .kind = recordKind::code, .value = what}}}};
}

std::optional<Archivocomponente> Archivocomponente::parse(const QString &text) {
    const QStringList lines = linesOfText(text);
    const qsizetype end = lines.indexOf(componentEnd);
    if (!text.startsWith(headerWord) || end < 0)
        return {};

    QMap<qsizetype, QStringList> parts;
    qsizetype part = -1;
    for (const QString &line : lines.first(end)) {
        if (const qsizetype marker = markers.indexOf(line); marker >= 0)
            part = marker;
        else
            parts[part] += line;
    }
    Archivocomponente component{.Cabeceraobjeto = lines.first(),
                                .Numeracionobjeto = readCounters(parts[Counters].value(0)),
                                .Configobjetos = readRecords(parts[Records]),
                                .Dispositivosobjeto = textOfLines(parts[Devices]),
                                .Objeto = readBlocks(parts[Blocks])};
    renewDeliveredDevices(component.Dispositivosobjeto);
    readDocumentation(component, parts[Help]);
    return component;
}

QString Archivocomponente::text() const {
    QStringList lines{Cabeceraobjeto, markers[Help]};
    lines += freeLines(Ayudaobjetos);
    for (const auto &[number, comment] : Comentariosobjeto.asKeyValueRange())
        lines << commentTitle + u'=' + zeroPadded(number, digits) << freeLines(comment);

    QString counters;
    for (const int counter : Numeracionobjeto)
        counters += zeroPadded(counter, digits);
    lines << markers[HelpEnd] << markers[Counters] << counters << markers[Records];
    for (const Registroconfiguracion &record : Configobjetos)
        lines += record.text();

    lines << markers[RecordsEnd] << markers[Devices] << freeLines(Dispositivosobjeto)
          << markers[DevicesEnd] << markers[Blocks];
    for (const ComponentBlock &block : Objeto)
        lines << u"[%1]=%2"_s.arg(block.kind, zeroPadded(block.number, digits)) << block.map
              << block.rows;
    lines << markers[BlocksEnd] << componentEnd;
    return lines.join(lineEnd) + lineEnd;
}

bool Archivocomponente::hasRecords() const {
    return Configobjetos.size() > Configobjetos.count(ownRecord);
}

const ComponentBlock *Archivocomponente::block(int number) const {
    const auto found = std::ranges::find(Objeto, number, &ComponentBlock::number);
    return found == Objeto.end() ? nullptr : &*found;
}

bool Archivocomponente::keepsVariables() const {
    return Configobjetos.value(ownRecord).comment == keptVariables;
}

void Archivocomponente::keepsVariables(bool keeps) {
    if (Configobjetos.contains(ownRecord))
        Configobjetos[ownRecord].comment = keeps ? keptVariables : QString();
}

QString Archivocomponente::extension() const {
    return block(ownRecord) ? u".Zvo"_s : u".Zvn"_s;
}
