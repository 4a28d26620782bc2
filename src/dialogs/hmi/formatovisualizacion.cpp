#include "dialogs/hmi/formatovisualizacion.h"

#include "build/resources/display.h"
#include "platform/text.h"

#include <algorithm>

namespace {

constexpr QStringView onSevenSegments = u" 0123456789ABCDEFGHIJLNOPQRSTUVYZ-";
const QString codedDigit = u"@"_s;

bool isPunctuation(const QString &text) {
    return !text.isEmpty() && fieldPunctuation.contains(text);
}

/// A character of a message only joins a field to become one.
bool countsAsDigit(const CharacterCells::Cell &cell) {
    return !cell.text.isEmpty()
           && (cell.inField ? isDigitMark(cell.text[0]) : !isPunctuation(cell.text));
}

QString nextPunctuation(const QString &text) {
    const qsizetype next = isPunctuation(text) ? fieldPunctuation.indexOf(text) + 1 : 0;
    return fieldPunctuation[next % fieldPunctuation.size()];
}

} // namespace

Formatovisualizacion::Formatovisualizacion(int count, int perLine, bool sevenSegments)
    : m_display{.cells = QList<Cell>(count), .perLine = perLine, .sevenSegments = sevenSegments} {}

// --- The text

bool Formatovisualizacion::Armadigitos(const QString &format) {
    QStringView rest = format;
    const auto take = [&rest](QStringView mark) {
        const bool found = rest.startsWith(mark);
        rest = rest.mid(found ? mark.size() : 0);
        return found;
    };
    bool inField = false;
    for (int at = 0; at <= last(); ++at) {
        if (take(u")(")) {
            m_display.cells[std::max(0, at - 1)].endsGroup = true;
        } else if (take(u"(")) {
            inField = true;
        } else if (take(u")")) {
            inField = false;
        }
        const QString text = left(rest, 1);
        rest = rest.mid(1);
        m_display.cells[at] = {text, inField};
    }
    Ordenavisualizadores();
    take(u")");
    return trim(rest).isEmpty();
}

QString Formatovisualizacion::text() const {
    QString format;
    Cell before;
    for (const Cell &cell : m_display.cells) {
        if (before.inField && (!cell.inField || before.endsGroup))
            format += u')';
        if (cell.inField && (!before.inField || before.endsGroup))
            format += u'(';
        format += cell.text.leftJustified(1);
        before = cell;
    }
    return before.inField ? format + u')' : format;
}

CharacterCells Formatovisualizacion::cells() const {
    CharacterCells shown = m_display;
    for (Cell &cell : shown.cells)
        if (cell.inField && cell.text == codedDigit)
            cell.text = shown.sevenSegments ? u"b"_s : u"a"_s;
    return shown;
}

// --- Keys

void Formatovisualizacion::Ubicatexto(int cell) {
    m_display.current = std::clamp(cell, 0, last());
}

void Formatovisualizacion::step(int cells) {
    Ubicatexto(m_display.current + cells);
}

void Formatovisualizacion::takeKey(const CellKey &key) {
    if (current().text == u".") // all that a freed format holds
        current().text.clear();
    const int at = m_display.current;
    const auto is = [&key](Qt::Key which, bool withControl = false) {
        return key.key == which && key.withControl == withControl;
    };
    if ((is(Qt::Key_Backspace) || is(Qt::Key_Left, true)) && at > 0) {
        remove(at - 1);
        step(-1);
    } else if (is(Qt::Key_Space) || (is(Qt::Key_Right, true) && at < last())) {
        insert({});
    } else if (is(Qt::Key_Left) || is(Qt::Key_Right)) {
        step(key.key == Qt::Key_Left ? -1 : 1);
    } else if (is(Qt::Key_Delete)) {
        remove(at);
    } else if (key.text.size() == 1 && key.text[0] > u' ') {
        type(key.text);
    }
    Ordenavisualizadores();
}

void Formatovisualizacion::insert(const QString &text) {
    m_display.cells.insert(m_display.current, {text});
    m_display.cells.removeLast();
    step(1);
}

void Formatovisualizacion::remove(int cell) {
    m_display.cells.removeAt(cell);
    m_display.cells.append(Cell());
}

void Formatovisualizacion::type(const QString &character) {
    constexpr QStringView marksOfFields = u"()"; // the text of the format has them around a value
    if (current().inField || marksOfFields.contains(character))
        return;
    if (!m_display.sevenSegments)
        insert(character);
    else if (onSevenSegments.contains(upper(character)))
        insert(upper(character));
}

// --- Fields

Formatovisualizacion::Kind Formatovisualizacion::kind() const {
    const Cell cell = m_display.cells.value(m_display.current);
    return !cell.inField              ? Message
           : cell.text == codedDigit  ? Coded
           : cell.text == u"#"        ? JustifiedDigit
           : isPunctuation(cell.text) ? Punctuation
                                      : ValueDigit;
}

void Formatovisualizacion::setKind(Kind kind) {
    if (kind == Message) {
        if (current().inField)
            current() = {};
    } else if (!joinField()) {
        return;
    } else if (kind == Punctuation) {
        current().text = nextPunctuation(current().text);
    } else {
        current().text = kind == Coded ? codedDigit : kind == JustifiedDigit ? u"#"_s : u"0"_s;
        step(1);
    }
    Ordenavisualizadores();
}

/// False: the current cell would crowd the group behind it.
bool Formatovisualizacion::joinField() {
    const int at = m_display.current;
    if (!current().inField && Cantidadnum() > mostPlacesInField) {
        if (m_display.cells.value(at + 1).inField)
            return false;
        m_display.cells[at - 1].endsGroup = true;
    }
    current().inField = true;
    return true;
}

/// Behind a field, where the cursor stands when its last digit has been placed, it ends that one.
void Formatovisualizacion::endGroup() {
    const int at = m_display.current;
    m_display.cells[current().inField ? at : std::max(0, at - 1)].endsGroup = true;
    Ordenavisualizadores();
}

/// The digits of the group that the current cell would be in.
int Formatovisualizacion::Cantidadnum() const {
    const QList<Cell> &cells = m_display.cells;
    int first = m_display.current, end = first + 1;
    while (first > 0 && cells[first - 1].inField && !cells[first - 1].endsGroup)
        --first;
    while (end <= last() && cells[end].inField && !cells[end - 1].endsGroup)
        ++end;
    return int(std::count_if(cells.begin() + first, cells.begin() + end, countsAsDigit));
}

/// Ends each group with its fourth digit at the latest.
void Formatovisualizacion::Ordenavisualizadores() {
    int digits = 0;
    for (int at = 0; at <= last(); ++at) {
        Cell &cell = m_display.cells[at];
        digits += countsAsDigit(cell);
        cell.endsGroup =
            cell.inField && (cell.endsGroup || (digits == mostPlacesInField && at < last()));
        if (!cell.inField || cell.endsGroup)
            digits = 0;
    }
}
