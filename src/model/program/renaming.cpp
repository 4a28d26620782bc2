#include "model/program/renaming.h"

#include "model/configuration/grid_page.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/programa61.h"
#include "model/program/undo_ring.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

#include <algorithm>

namespace {

struct Rows {
    int first, count;
    int cells = 36; ///< options follow
    int firstCell = 0;
};

constexpr Rows only(Cell place, int cells = 1) {
    return {place.row, 1, cells, place.cell};
}

// Beside the names stand letters of ports and pins, "B" and "A3", which a name may equal. So only
// the cells that hold names are searched; a constant in its parentheses is like nothing else.
constexpr int tableValues = 1;
constexpr Rows tables{row::romTables, 16, listLength, tableValues};
constexpr Rows moreTables{row::moreRomTables, 8, listLength, tableValues};
constexpr Rows nrzLink{row::special, 2, 3, cell::frameInputStart.cell};
constexpr Rows i2cAndSlots{row::special, 2, listLength - cell::softwareI2cWrite.cell,
                           cell::softwareI2cWrite.cell};
constexpr Rows tracedVariables{row::system, 2, 1};
constexpr Rows keyRegisters = only(cell::keyStates, cell::keyCodeFalling.cell + 1);
constexpr Cell i2cCounters{29, row::i2cPort};
constexpr Rows constantValues[] = {{row::constants + 1, 1},
                                   {row::constants + 3, 1},
                                   {row::moreConstants + 1, 1},
                                   {row::moreConstants + 3, 1}};

constexpr struct {
    Named named;
    QStringView prompt;
    Rows settings[20]; ///< that can hold such a name
} kinds[] = {
    {Named::Routine,
     u"Digite el Nuevo Nombre de la Rutina",
     {tables,
      moreTables,
      i2cAndSlots,
      {row::interruptVectors, 1, listLength},
      only(cell::displayRoutine),
      only(cell::keyRoutine)}},
    {Named::State, u"Digite el Nuevo Nombre del Estado", {tables, moreTables}},
    {Named::Constant,
     u"Digite el Nuevo Nombre de la Constante",
     {tables,
      moreTables,
      {row::serialPort, 1},
      {row::serialReceive, 2},
      {row::synchronousPort, 1},
      {row::special, 2},
      only(cell::displayRotation),
      only(cell::keyClearCode)}},
    {Named::Bit,
     u"Digite el Nuevo Nombre del Bit Interno",
     {only(cell::spiControlFlag), only(cell::displayChangeBit), only(cell::displayOffFlag, 2),
      only(cell::displayStartFlag, 2), only(cell::displayMaskBit), i2cAndSlots,
      only(cell::serial2ReceiveFlag), only(cell::serial2ModeFlag), only(cell::firstKeyFlag),
      only(cell::i2cReceiveFlag)}},
    {Named::Vector,
     u"Digite el Nuevo Nombre del Vector",
     {tables,
      moreTables,
      nrzLink,
      i2cAndSlots,
      {row::converter + 1, 1, listLength},
      only(cell::i2cReceiveBuffer, 2),
      only(cell::serial2ReceiveBuffer, 2)}},
    {Named::Variable,
     u"Digite el Nuevo Nombre de la Variable",
     {tables,
      moreTables,
      {row::flags, 4},
      {row::moreFlags, 4},
      only(cell::serialRateRegister),
      only(cell::serialPolledStation),
      only(cell::serialIdentityRegister),
      {row::serialReceive, 2, listLength},
      {row::converter, 1, listLength},
      keyRegisters,
      only(cell::spiAddressRegister),
      only(cell::spiShiftRegister),
      nrzLink,
      i2cAndSlots,
      only(cell::displayVariable),
      only(cell::displayCursor),
      only(cell::displayOffset),
      tracedVariables,
      only(i2cCounters, 3)}},
    {Named::Pin, u"Digite el Nuevo Nombre del Puerto de E/S", {}},
};

const auto &kindOf(Named named) {
    return *std::ranges::find(kinds, named, [](const auto &kind) { return kind.named; });
}

/// Lists of names on a page of the configuration grid, and their rows in the configuration table.
constexpr struct NameLists {
    QStringView page;
    Named named;
    int lists;
    int firstColumn, columnStep;
    int firstRow, rowStep;
    int firstCell = 0, cells = 32;
    int headings = 1; ///< rows of the grid before cell 0
} nameLists[] = {
    {u"C2", Named::Routine, 3, 1, 1, row::fastGroup, 1, group::routines, 10},
    {u"C3", Named::State, Sistema61::sequenceCount, 1, 1, 0, 1},
    {u"D1", Named::Variable, 4, 1, 1, row::ramVariables, 1},
    {u"D2", Named::Constant, 2, 0, 3, row::constants, 2},
    {u"D3", Named::Bit, 4, 1, 1, row::flags, 1, 0, 36, 0},
    {u"D3", Named::Bit, 4, 5, 1, row::moreFlags, 1, 0, 36, 0},
    {u"D4", Named::Vector, 2, 0, 2, row::ramVectors, 2},
    {u"E6", Named::Pin, 4, 1, 1, row::inputLevels, 1, 0, 36},
};

struct Selected {
    Named named;
    NamePlace name;
};

std::optional<Selected> selectedName(const GridPage &page) {
    constexpr int flagGroup = 9; // a byte, then its bits
    for (const NameLists &names : nameLists) {
        const int column = page.Columna - names.firstColumn, cell = page.Fila - names.headings;
        if (names.page != page.key || column < 0 || column % names.columnStep != 0
            || column / names.columnStep >= names.lists || cell < names.firstCell
            || cell >= names.firstCell + names.cells)
            continue;
        if (names.named == Named::Bit && cell % flagGroup == 0)
            return {};
        const int row = names.firstRow + column / names.columnStep * names.rowStep;
        return Selected{names.named, {{cell, row}, names.named == Named::State}};
    }
    return {};
}

/// A value with the new name, when the old one is all of it or what its syntax wraps.
QString renamed(QString value, const QString &oldName, const QString &newName) {
    if (oldName.isEmpty())
        return value;
    if (value == oldName)
        return newName;
    for (const QString &partOf : {u"LV["_s, u"MK["_s, u"LB["_s})
        if (value == partOf + oldName + u']')
            return partOf + newName + u']';
    if (const QString clock = u"...."_s + oldName + u" / "_s; value.contains(clock)) // of a time
        return value.replace(clock, u"...."_s + newName + u" / "_s);
    const bool calculates = value.indexOf(u'(') == 2; // constants with each other: "OP(A) + (B)"
    if (calculates && oldName.startsWith(u'('))
        return value.replace(oldName, newName);
    return value.replace(u"{:"_s + oldName + u":}"_s, u"{:"_s + newName + u":}"_s);
}

/// Gives every operand of the program to `change`. A linked condition has an empty one before
/// its others.
template<typename Change>
void changeOperands(Programa61 &programa, const Change &change) {
    constexpr int operands = 6;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int column = Programa61::OperandValue; column < Programa61::OperandValue + operands;
             ++column) {
            if (const QString value = programa.Main(column, row); !value.isEmpty())
                programa.Main(column, row, change(value));
        }
}

QString suffixOf(ScanGroup group) {
    return u'_' + QString(QChar(char16_t(group)));
}

/// What may follow a name in the operands: an input has the letter of the group that reads it.
QStringList operandSuffixes(const Sistema61 &sistema, Named named, const QString &name) {
    const std::optional<NamePlace> found = findName(sistema, name);
    if (named != Named::Pin || !found || found->place.row == row::outputs)
        return {QString()};
    return {suffixOf(ScanGroup::Fast), suffixOf(ScanGroup::Normal), suffixOf(ScanGroup::Slow)};
}

/// The entries of the data sheets have their type in front of the name, the sampler its kind.
void replaceBehindMarks(Sistema61 &sistema, Named named, const QString &oldName,
                        const QString &newName) {
    constexpr int sheetEntries = 8 * listLength, typeLength = 2;
    const auto replaceFrom = [&](Cell place, qsizetype start) {
        if (const QString text = sistema[place]; !oldName.isEmpty() && text.mid(start) == oldName)
            sistema.set(place, text.left(start) + newName);
    };
    if (named == Named::Variable || named == Named::Vector)
        for (int entry = 0; entry < sheetEntries; ++entry)
            replaceFrom(inRows(cell::dataSheet, entry), typeLength);
    if (named == Named::Routine && sistema[cell::sampler].contains(u"SUBRUTINA"))
        replaceFrom(cell::sampler, sistema[cell::sampler].indexOf(u'>') + 1);
}

} // namespace

bool Cambiavariable(Programa61 &programa, Sistema61 &sistema, const GridPage &page, UndoRing &undo,
                    Prompts &prompts) {
    const std::optional<Selected> selected = selectedName(page);
    if (!selected)
        return false;
    const auto &[named, place] = *selected;
    const QString text = textAt(sistema, place);
    QString oldName = named == Named::Variable ? Longvariables::presenta(text) : text;
    if (oldName.isEmpty())
        return false;

    const auto answer =
        prompts.input({.prompt = kindOf(named).prompt.toString(), .proposal = oldName});
    QString newName = upper(trim(answer.value_or(QString())));
    if (newName == oldName)
        return false;
    if (Repetidos(sistema, newName, prompts) || newName.isEmpty() || isNumber(newName))
        return false;
    setTextAt(sistema, place,
              named == Named::Variable ? Longvariables::modifica(text, newName) : newName);

    if (named == Named::Constant) {
        oldName = u'(' + oldName + u')';
        newName = u'(' + newName + u')';
    }
    carryName(programa, sistema, undo, named, oldName, newName);
    Actualizable(programa.marks, u"M__");
    return true;
}

void carryName(Programa61 &programa, Sistema61 &sistema, UndoRing &undo, Named named,
               const QString &oldName, const QString &newName) {
    for (const QString &suffix : operandSuffixes(sistema, named, newName)) {
        Reemplazaetiqueta(programa, oldName + suffix, newName + suffix);
        undo.rename(oldName + suffix, newName + suffix);
    }
    if (named != Named::Pin)
        Reemplazaconfigura(sistema, named, oldName, newName);
}

void Reemplazaetiqueta(Programa61 &programa, const QString &oldName, const QString &newName) {
    changeOperands(programa,
                   [&](const QString &value) { return renamed(value, oldName, newName); });
}

void Reemplazaconfigura(Sistema61 &sistema, Named named, const QString &oldName,
                        const QString &newName) {
    const auto replaceIn = [&](Rows rows) {
        for (int row = rows.first; row < rows.first + rows.count; ++row)
            for (int cell = rows.firstCell; cell < rows.firstCell + rows.cells; ++cell)
                sistema.Interfaz(cell, row, renamed(sistema.Interfaz(cell, row), oldName, newName));
    };
    std::ranges::for_each(kindOf(named).settings, replaceIn);
    std::ranges::for_each(constantValues, replaceIn);
    replaceBehindMarks(sistema, named, oldName, newName);
}

void Reemplazainterface(Sistema61 &sistema, const QString &oldName, const QString &newName) {
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        for (int state = 0; state < segment::statesPerSequence; ++state)
            if (!oldName.isEmpty() && sistema.Interface(state, sequence) == oldName)
                sistema.Interface(state, sequence, newName);
}

void Cambiasufijotareas(Programa61 &programa, const Sistema61 &sistema, ScanGroup from,
                        ScanGroup to) {
    const QString suffix = suffixOf(from);
    changeOperands(programa, [&](const QString &value) {
        // "MOTOR_L" may be the whole name of an output, and "MOTOR_R" that of another.
        const bool isInput = value.endsWith(suffix) && !findName(sistema, value);
        return isInput ? value.chopped(suffix.size()) + suffixOf(to) : value;
    });
    Actualizable(programa.marks, u"M_C");
}
