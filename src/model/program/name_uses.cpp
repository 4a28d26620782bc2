#include "model/program/name_uses.h"

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"
#include "platform/text.h"

#include <algorithm>
#include <utility>

namespace {

struct Rows {
    int first, count;
    int firstCell = 0, cells = listLength, step = 1;
};

constexpr Rows from(Cell first, int cells = 1) {
    return {first.row, 1, first.cell, cells};
}

// Beside the names stand letters of ports and pins, "B" and "A3", which a name may equal. So a bare
// name is only searched where names stand; one in brackets is like nothing else.
constexpr int tableValues = 1;
constexpr int flagGroup = 9; // the name of a byte, then those that its bits are given
constexpr Rows settingsWithNames[] = {
    {row::romTables, 16, tableValues},
    {row::moreRomTables, 8, tableValues},
    {row::constants + 1, 1},
    {row::constants + 3, 1},
    {row::moreConstants + 1, 1},
    {row::moreConstants + 3, 1},
    {row::flags, 4, 0, 4 * flagGroup, flagGroup},
    {row::moreFlags, 4, 0, 4 * flagGroup, flagGroup},
    {row::interruptVectors, 1},
    {row::system, 2, cell::firstTraced.cell, 1},
    {row::converter, 2},
    from(cell::scalingFlag),
    from(cell::keyStates, cell::keyCodeFalling.cell + 1),
    from(cell::firstKeyFlag),
    from(cell::keyRoutine),
    from(cell::displayChangeBit, 2),
    from(cell::displayOffFlag, 2),
    from(cell::displayMaskBit),
    from(cell::displayVariable),
    from(cell::displayRoutine),
    from(cell::displayCursor),
    from(cell::displayStartFlag, 2),
    from(cell::serialRateRegister),
    from(cell::serialPolledStation, 2),
    {row::serialReceive, 2},
    from(cell::spiControlFlag, 2),
    from(cell::spiShiftRegister),
    {row::special, 2, cell::frameInputStart.cell, 3},
    {row::special, 2, cell::softwareI2cWrite.cell, listLength - cell::softwareI2cWrite.cell},
    from(cell::i2cReceiveBuffer, 6),
    from(cell::serial2ReceiveBuffer, 3),
    from(cell::serial2ModeFlag),
};
constexpr Rows allSettings[] = {{0, Sistema61::Entradas, 0, Sistema61::Items}};

/// Changes the text of a setting from a place on.
void changeFrom(Sistema61 &sistema, Cell place, qsizetype start, const ValueChange &change) {
    const QString text = sistema[place];
    if (start >= text.size())
        return;
    const QString name = text.sliced(start), changed = change(name);
    if (changed != name)
        sistema.set(place, text.first(start) + changed);
}

/// Before the name stands its type in the entries of the data sheets, and its kind in the sampler.
void changeBehindMarks(Sistema61 &sistema, const ValueChange &change) {
    constexpr int sheetEntries = 8 * listLength, typeLength = 2;
    for (int entry = 0; entry < sheetEntries; ++entry)
        changeFrom(sistema, inRows(cell::dataSheet, entry), typeLength, change);
    if (sistema[cell::sampler].contains(u"SUBRUTINA"))
        changeFrom(sistema, cell::sampler, sistema[cell::sampler].indexOf(u'>') + 1, change);
}

/// Gives every setting that can hold such a name to `change`.
void changeSettings(Sistema61 &sistema, const QString &name, const ValueChange &change) {
    const auto changeIn = [&](const Rows &rows) {
        for (int row = rows.first; row < rows.first + rows.count; ++row)
            for (int cell = rows.firstCell; cell < rows.firstCell + rows.cells; cell += rows.step)
                changeFrom(sistema, {cell, row}, 0, change);
    };
    const bool isUnmistakable = name.startsWith(u'(') || name.startsWith(u'[');
    if (isUnmistakable)
        std::ranges::for_each(allSettings, changeIn);
    else
        std::ranges::for_each(settingsWithNames, changeIn);
    changeBehindMarks(sistema, change);
}

} // namespace

bool usesName(const QString &value, const QString &name) {
    return withOtherName(value, name, {}) != value;
}

QString withOtherName(QString value, const QString &oldName, const QString &newName) {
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

QStringList usedNames(const QStringList &operands, QStringList names, const QString &form) {
    names.removeIf([&](const QString &name) {
        return std::ranges::none_of(operands, [used = form.arg(name)](const QString &operand) {
            return usesName(operand, used);
        });
    });
    return names;
}

QStringList operandsInBlocks(const Programa61 &programa) {
    QSet<QString> operands;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            operands += programa.Main(Programa61::OperandValue + operand, row);
    QStringList sorted = operands.values();
    sorted.sort();
    return sorted;
}

void changeOperands(Programa61 &programa, const ValueChange &change) {
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int column = Programa61::OperandValue;
             column < Programa61::OperandValue + Programa61::operandCount;
             ++column) // a linked condition has an empty one before its others
            if (const QString value = programa.Main(column, row); !value.isEmpty())
                programa.Main(column, row, change(value));
    auto known = std::exchange(programa.ownersUsed, {});
    for (auto [name, owners] : known.asKeyValueRange()) {
        std::ranges::transform(owners, owners.begin(), change);
        programa.ownersUsed.insert(change(name), owners);
    }
    for (QString &name : programa.typedOver)
        name = change(name);
}

void changeNamesInSettings(Sistema61 &sistema, const ValueChange &change) {
    changeSettings(sistema, {}, change);
}

bool isUsedInBlocks(const Programa61 &programa, const QString &name) {
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (usesName(programa.Main(Programa61::OperandValue + operand, row), name))
                return true;
    return false;
}

bool isUsedInSettings(const Sistema61 &sistema, const QString &name) {
    bool found = false;
    Sistema61 searched = sistema;
    changeSettings(searched, name, [&](const QString &text) {
        found |= usesName(text, name);
        return text;
    });
    return found;
}

void Reemplazaetiqueta(Programa61 &programa, const QString &oldName, const QString &newName) {
    changeOperands(programa,
                   [&](const QString &value) { return withOtherName(value, oldName, newName); });
}

void Reemplazaconfigura(Sistema61 &sistema, const QString &oldName, const QString &newName) {
    changeSettings(sistema, oldName,
                   [&](const QString &text) { return withOtherName(text, oldName, newName); });
}
