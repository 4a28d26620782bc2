#include "model/program/placement.h"

#include "model/configuration/sistema61.h"
#include "model/program/alambrado61.h"
#include "model/program/componentes62.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

namespace {

QChar kindOf(const QString &typeCode) {
    return typeCode.size() > 1 ? typeCode[1] : QChar();
}

/// A range (P) or a linked condition (A, B) works on the result of the block before it.
bool needsPredecessor(const QString &firstType, const QString &secondType) {
    return kindOf(firstType) == u'P' || (kindOf(firstType) == u'A' && kindOf(secondType) == u'B');
}

/// A further condition joins other conditions only: a selector or a counter is none.
bool canGoOnFrom(const Programa61 &programa, const Componentes62 &componentes, int device,
                 int row) {
    const auto kind = [&](int operand) {
        return kindOf(componentes.Device(Componentes62::OperandType + operand, device));
    };
    if (kind(0) != u'A' || kind(1) != u'B')
        return true;
    const QString before = programa.Main(Programa61::Instruction, row);
    return before.startsWith(u"LA") || before.startsWith(u"LO") || before == u"JPBANNNN_"
           || before == u"JPCANNNN_";
}

/// What the device puts out with its last operand leaves no room for the block in a row behind it.
/// A structure begins behind its line, on which only further conditions can follow.
bool endsItsLine(const Programa61 &programa, const Componentes62 &componentes, int device,
                 int follower) {
    for (int operand = Programa61::operandCount - 1; operand >= 0; --operand)
        if (const QString type = componentes.Device(Componentes62::OperandType + operand, device);
            !type.isEmpty())
            return type.endsWith(u'Q')
                   || (type.endsWith(u"AS")
                       && !needsPredecessor(programa.Main(Programa61::OperandType, follower),
                                            programa.Main(Programa61::OperandType + 1, follower)));
    return false;
}

/// The next block works on this one's result.
bool isNeededByNext(const Programa61 &programa, int row) {
    constexpr int thirdPlace = level::first + 2 * level::step;
    const auto type = [&](int operand, int of) {
        return programa.Main(Programa61::OperandType + operand, of);
    };
    return needsPredecessor(type(0, row + 1), type(1, row + 1))
           || (kindOf(type(0, row)) == u'P' && levelOf(programa, row + 1) == thirdPlace);
}

bool isDevice(const Componentes62 &componentes, int device) {
    const QString instruction = componentes.Device(Componentes62::Instruction, device);
    return !instruction.isEmpty() && instruction != u"EMPTY";
}

/// The sequence that a block is likely to speak of: in a state that of the state, unless the block
/// runs a sequence, which a state cannot do with its own.
QString likelySequence(const Programa61 &programa, const Sistema61 &sistema, bool runs) {
    const int own = segment::sequenceOf(programa.Tarea);
    int sequence = std::max(own, 0);
    if (runs && own >= 0)
        sequence = own > 0 ? 0 : 1;
    const QString &name = sistema[sequenceNameCell(sequence)];
    return name.isEmpty() && runs ? u"[VACIO]"_s : u'[' + name + u']';
}

/// A default value of the catalogue with the names that this program has for it.
QString namedValue(const Programa61 &programa, const Sistema61 &sistema, const QString &value,
                   bool runsSequence) {
    if (value == u"[[ TMPB ]]")
        return u'[' + sistema[cell::temporaryBitPrefix] + u"A]"_s;
    if (value == u"[[ TMPF ]]")
        return u'[' + sistema[cell::temporaryRegisterPrefix] + u"0]"_s;
    if (value == u"[BASICO]")
        return likelySequence(programa, sistema, runsSequence);
    return value;
}

/// Column of the value of a block's first input. 0: it has none.
int firstInput(const Programa61 &programa, int row) {
    for (int i = 0; i < Programa61::operandCount; ++i)
        if (const QString type = programa.Main(Programa61::OperandType + i, row);
            !type.isEmpty() && u"EIH"_s.contains(type.back()))
            return Programa61::OperandValue + i;
    return 0;
}

/// The block in the next row begins a line with the last result, and that is this one's own. One
/// that only goes on from the last result leaves the next block to do so.
bool feedsNextLine(const Programa61 &programa, int row) {
    if (!isInSegment(programa, row + 1, programa.Tarea)
        || levelOf(programa, row + 1) > level::first)
        return false;
    const QString taken = programa.Main(firstInput(programa, row + 1), row + 1);
    const QStringView kinds = taken == lastBitName ? u"BC" : taken == lastDataName ? u"FGVW" : u"";
    if (programa.Main(firstInput(programa, row), row) == taken)
        return false;
    for (int i = 0; i < Programa61::operandCount; ++i)
        if (const QString type = programa.Main(Programa61::OperandType + i, row);
            type.endsWith(u'S') && kinds.contains(kindOf(type)))
            return true;
    return false;
}

/// The blocks behind a row that take its result.
QList<int> rowsHangingOn(const Programa61 &programa, int row) {
    QList<int> rows;
    const int last = lastOfLine(programa, row, programa.Tarea);
    for (int behind = row + 1; behind <= last; ++behind)
        if (Alambrado61::hangsOn(programa, programa.Tarea, behind) == row)
            rows.append(behind);
    if (feedsNextLine(programa, row))
        rows.append(row + 1);
    return rows;
}

/// The first input of a block would take whatever result comes before now, which may always be 1.
/// True: it has no other wire on its line, and got a temporary name.
bool dropLostInput(Programa61 &programa, const Sistema61 &sistema, int row) {
    if (Alambrado61::hangsOn(programa, programa.Tarea, row) > 0)
        return false;
    const int column = firstInput(programa, row);
    const QString value = programa.Main(column, row);
    if (value != lastBitName && value != lastDataName)
        return false;
    const QString unchosen = value == lastBitName ? u"[[ TMPB ]]"_s : u"[[ TMPF ]]"_s;
    programa.Main(column, row, namedValue(programa, sistema, unchosen, false));
    return true;
}

/// All blocks of a line have its comment, and with it whether they are switched off.
QString commentOfLine(const Programa61 &programa, int newRow, bool startsLine) {
    if (!startsLine)
        return programa.Main(Programa61::RowComment, newRow - 1);
    const bool goesOn = lastOfLine(programa, newRow, programa.Tarea) > newRow;
    return goesOn ? programa.Main(Programa61::RowComment, newRow + 1) : QString();
}

/// Makes a row the block of a device. Its block comment stays.
void writeBlock(Programa61 &programa, const Sistema61 &sistema, const Componentes62 &componentes,
                int device, int row, int level) {
    const auto field = [&](int number) { return componentes.Device(number, device); };
    const bool startsLine = level == level::first;

    programa.Main(Programa61::PropertyClass, row,
                  left(field(Componentes62::PropertyClass), Componentes62::classLength));
    programa.Main(Programa61::Instruction, row, field(Componentes62::Instruction));
    programa.Main(Programa61::Position, row,
                  field(Componentes62::Size) + zeroPadded(componentes.catalogueNumber(device), 3)
                      + zeroPadded(level, 2));
    for (int column = Programa61::Glyphs; column < Programa61::OperandValue; ++column)
        programa.Main(column, row, field(column));
    const bool runsSequence = field(Componentes62::Instruction).startsWith(u"SEMA");
    for (int i = 0; i < Programa61::operandCount; ++i) {
        const int column = Programa61::OperandValue + i;
        QString value = namedValue(programa, sistema, field(column), runsSequence);
        if (i == 0 && !startsLine && value == u"[VERDADERO]")
            value = lastBitName;
        programa.Main(column, row, value);
    }
    programa.Main(Programa61::RowComment, row, commentOfLine(programa, row, startsLine));
    Marcaversiones(programa, sistema, row);
}

/// Writes the block of a device into `row`, or into a row that is opened there.
Placement place(Programa61 &programa, const Sistema61 &sistema, const Componentes62 &componentes,
                int device, int row, int level, bool opens) {
    const int segment = programa.Tarea;
    const int follower = opens ? row : row + 1;
    if (follower <= programa.Mapa(Programa61::LastRow, segment)
        && levelOf(programa, follower) > level::first
        && endsItsLine(programa, componentes, device, follower))
        return {.row = row, .refused = true};
    if (!isDevice(componentes, device) || !canOpenRows(programa, row, 1, segment))
        return {.row = row};
    if (opens) {
        programa.insertRow(row);
        addRows(programa, segment, 1);
    }
    const Programa61 before = programa;
    writeBlock(programa, sistema, componentes, device, row, level);
    if (opens)
        handSharedOperandOn(programa, row - 1, row + 1, row);
    else
        keepSharedOperand(programa, before, row);
    return {.row = row, .changed = true};
}

/// Takes a block out; those behind it on the line move into the places before them.
Placement erase(Programa61 &programa, const Sistema61 &sistema, int row) {
    const int segment = programa.Tarea;
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    const int last = programa.Mapa(Programa61::LastRow, segment);
    if (row < first || row > last)
        return {.row = row};
    if (row < last && isNeededByNext(programa, row))
        return {.row = row, .refused = true};

    const QList<int> hanging = rowsHangingOn(programa, row);
    int gap = levelOf(programa, row);
    handSharedOperandOn(programa, row - 1, row, row + 1);
    programa.removeRow(row);
    addRows(programa, segment, -1);
    for (int moved = row; moved < last && levelOf(programa, moved) > level::first; ++moved) {
        const int own = levelOf(programa, moved);
        setLevel(programa, moved, gap);
        gap = own;
    }
    Placement placement{.row = std::max(first, std::min(row, last - 1)), .changed = true};
    for (const int behind : hanging)
        placement.unlinked |= dropLostInput(programa, sistema, behind - 1);
    return placement;
}

Placement marked(Programa61 &programa, const Placement &placement) {
    if (placement.changed)
        Actualizable(programa.marks, u"MEC");
    return placement;
}

bool canStartLine(const Componentes62 &componentes, int device) {
    return !needsPredecessor(componentes.Device(Componentes62::OperandType, device),
                             componentes.Device(Componentes62::OperandType + 1, device));
}

} // namespace

Placement Pega(Programa61 &programa, const Sistema61 &sistema, const Componentes62 &componentes,
               int device, int row, int level) {
    if (level < level::first || level > level::last)
        return {.row = row};
    if (device == Componentes62::Eraser)
        return marked(programa, erase(programa, sistema, row));
    if (level == level::first && !canStartLine(componentes, device))
        return {.row = 0};
    if (!canOpenRows(programa, row, 1, programa.Tarea))
        return {.row = row};

    const bool appends = row > programa.Mapa(Programa61::LastRow, programa.Tarea);
    const int present = levelOf(programa, row);
    const bool replaces = !appends && present == level;
    const bool behind = !appends && present < level;
    if (!canGoOnFrom(programa, componentes, device, behind ? row : row - 1))
        return {.row = row, .refused = true};
    Placement placement =
        place(programa, sistema, componentes, device, behind ? row + 1 : row, level, !replaces);
    if (!placement.changed)
        placement.row = row;
    return marked(programa, placement);
}

Placement insertLine(Programa61 &programa, const Sistema61 &sistema,
                     const Componentes62 &componentes, int device, int row) {
    if (!canStartLine(componentes, device))
        return {.row = 0};
    return marked(programa, place(programa, sistema, componentes, device, lineStart(programa, row),
                                  level::first, true));
}

bool Pegardispositivo(Programa61 &programa, const Sistema61 &sistema,
                      const Componentes62 &componentes) {
    constexpr int placeholder = 161, row = 1;
    programa.Tarea = segment::initialization;
    const bool placed =
        place(programa, sistema, componentes, placeholder, row, level::first, true).changed;
    if (placed)
        programa.Main(Programa61::OperandValue + 1, row, noOperation.toString());
    programa.Tarea = segment::fastTask(0);
    programa.marks.Compilable = true;
    return placed;
}
