#include "model/program/renaming.h"

#include "model/configuration/grid_page.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

#include <algorithm>

namespace {

struct Rows {
    int first, count;
    int cells = 36; ///< options follow
};

constexpr Rows tables{row::romTables, 16}, laterTables{row::romTables + 8, 8};
constexpr Rows moreTables{row::moreRomTables, 8};
constexpr Rows special{row::special, 2};
constexpr Rows tracedVariables{row::system, 2, 1}; // what follows them are letters of ports
constexpr Rows constantValues[] = {{row::constants + 1, 1},
                                   {row::constants + 3, 1},
                                   {row::moreConstants + 1, 1},
                                   {row::moreConstants + 3, 1}};

constexpr struct {
    Named named;
    QStringView prompt;
    Rows settings[10]; ///< that can hold such a name
} kinds[] = {
    {Named::Routine,
     u"Digite el Nuevo Nombre de la Rutina",
     {laterTables, special, {row::interruptVectors, 1}}},
    {Named::State, u"Digite el Nuevo Nombre del Estado", {laterTables}},
    {Named::Constant, u"Digite el Nuevo Nombre de la Constante", {tables, special, moreTables}},
    {Named::Bit,
     u"Digite el Nuevo Nombre del Bit Interno",
     {{row::synchronousPort, 1}, {row::display, 2}, special, {row::secondSerialPort, 1}}},
    {Named::Vector, u"Digite el Nuevo Nombre del Vector", {special, {row::i2cPort, 2}}},
    {Named::Variable,
     u"Digite el Nuevo Nombre de la Variable",
     {tables,
      {row::flags, 4},
      {row::serialPort, 1},
      {row::serialReceive, 3},
      {row::keypad, 1},
      {row::synchronousPort, 1},
      {row::display + 1, 3},
      moreTables,
      {row::moreFlags, 4},
      tracedVariables}},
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

QString textAt(const Sistema61 &sistema, const NamePlace &name) {
    const auto [cell, row] = name.place;
    return name.isState ? sistema.Interface(cell, row) : sistema.Interfaz(cell, row);
}

void setText(Sistema61 &sistema, const NamePlace &name, const QString &text) {
    const auto [cell, row] = name.place;
    if (name.isState)
        sistema.Interface(cell, row, text);
    else
        sistema.Interfaz(cell, row, text);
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

void carryPin(Programa61 &programa, const NamePlace &pin, const QString &oldName,
              const QString &newName) {
    if (pin.place.row == row::outputs)
        return Reemplazaetiqueta(programa, oldName, newName);
    for (const ScanGroup group : {ScanGroup::Fast, ScanGroup::Normal, ScanGroup::Slow}) {
        const QString suffix = u'_' + QString(QChar(char16_t(group)));
        Reemplazaetiqueta(programa, oldName + suffix, newName + suffix);
    }
}

} // namespace

bool Cambiavariable(Programa61 &programa, Sistema61 &sistema, const GridPage &page,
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
    setText(sistema, place,
            named == Named::Variable ? Longvariables::modifica(text, newName) : newName);

    if (named == Named::Constant) {
        oldName = u'(' + oldName + u')';
        newName = u'(' + newName + u')';
    }
    if (named == Named::Pin) {
        carryPin(programa, place, oldName, newName);
    } else {
        Reemplazaetiqueta(programa, oldName, newName);
        Reemplazaconfigura(sistema, named, oldName, newName);
    }
    Actualizable(programa.marks, u"M__");
    return true;
}

void Reemplazaetiqueta(Programa61 &programa, const QString &oldName, const QString &newName) {
    changeOperands(programa,
                   [&](const QString &value) { return renamed(value, oldName, newName); });
}

void Reemplazaconfigura(Sistema61 &sistema, Named named, const QString &oldName,
                        const QString &newName) {
    const auto replaceIn = [&](Rows rows) {
        for (int row = rows.first; row < rows.first + rows.count; ++row)
            for (int cell = 0; cell < rows.cells; ++cell)
                sistema.Interfaz(cell, row, renamed(sistema.Interfaz(cell, row), oldName, newName));
    };
    std::ranges::for_each(kindOf(named).settings, replaceIn);
    std::ranges::for_each(constantValues, replaceIn);
}

void Reemplazainterface(Sistema61 &sistema, const QString &oldName, const QString &newName) {
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        for (int state = 0; state < segment::statesPerSequence; ++state)
            if (!oldName.isEmpty() && sistema.Interface(state, sequence) == oldName)
                sistema.Interface(state, sequence, newName);
}

void Cambiasufijotareas(Programa61 &programa, ScanGroup from, ScanGroup to) {
    const QString suffix = u'_' + QString(QChar(char16_t(from)));
    changeOperands(programa, [&](const QString &value) {
        return value.endsWith(suffix) ? value.chopped(1) + QChar(char16_t(to)) : value;
    });
    Actualizable(programa.marks, u"M_C");
}
