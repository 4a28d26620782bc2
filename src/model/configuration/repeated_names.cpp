#include "model/configuration/repeated_names.h"

#include "model/configuration/flag_cells.h"
#include "model/configuration/name_marks.h"

#include <QHash>

#include <algorithm>

namespace {

struct Run {
    int first, count;
};

/// Cells with names, alike in each of these rows. Settings stand between them, and the words that
/// only begin a name: beside "[ESTADO_BASICO]" a variable may well be called ESTADO.
struct NameRows {
    Run rows;
    int step;     ///< 2: values or lengths stand between the names
    Run cells[5]; ///< up to the first empty one
};

constexpr Run list{0, 32};
constexpr Run pins{0, 36};
constexpr Run flagBits[] = {{1, 8}, {10, 8}, {19, 8}, {28, 8}};

constexpr NameRows beforeStates[] = {
    {{row::inputLevels, 4}, 1, {pins}},
    {{row::ramVariables, 4}, 1, {list}},
    {{row::flags, 4}, 1, {flagBits[0], flagBits[1], flagBits[2], flagBits[3]}},
    {{row::constants, 2}, 2, {list}},
    {{row::serialPort, 1}, 1, {{2, 1}, {20, 9}}},
    {{row::modules, 1}, 1, {list}},
    {{row::flashVectors, 2}, 2, {list}},
    {{row::fastGroup, 3}, 1, {{group::routines, 10}, {group::sequences, 8}}},
    {{row::system, 1}, 1, {{1, 1}, {10, 16}}},
    {{row::system + 1, 1}, 1, {{10, 2}, {18, 8}}},
    {{row::timers, 2}, 1, {{2, 4}, {7, 3}, {11, 5}, {22, 5}}},
    {{row::display, 1}, 1, {{15, 1}, {25, 4}, {31, 1}}},
    {{row::display + 1, 1}, 1, {{25, 4}}},
    {{row::states, 2}, 2, {list}},
    {{row::normalTasks, 2}, 1, {list}},
    {{row::i2cPort, 1}, 1, {{3, 23}}},
    {{row::ramVectors, 2}, 2, {list}},
    {{row::moreFlags, 4}, 1, {flagBits[0], flagBits[1], flagBits[2], flagBits[3]}},
    {{row::romTables, 16}, 1, {{0, 1}}},
    {{row::moreRomTables, 8}, 1, {{0, 1}}},
};
constexpr NameRows states{{0, Sistema61::sequenceCount}, 1, {list}};
constexpr NameRows behindStates{{row::moreModules, 1}, 1, {list}};

/// The places of all names that must differ, in the order in which a name is looked for.
const QList<NamePlace> &namePlaces() {
    static const QList<NamePlace> places = [] {
        QList<NamePlace> all;
        const auto add = [&all](const NameRows &names, bool areStates) {
            for (int i = 0; i < names.rows.count; ++i)
                for (const Run &cells : names.cells)
                    for (int cell = cells.first; cell < cells.first + cells.count; ++cell)
                        all.append({{cell, names.rows.first + i * names.step}, areStates});
        };
        for (const NameRows &names : beforeStates)
            add(names, false);
        add(states, true);
        add(behindStates, false);
        return all;
    }();
    return places;
}

QString nameAt(const Sistema61 &sistema, const NamePlace &name) {
    const auto [cell, row] = name.place;
    if (name.isState)
        return trim(sistema.Interface(cell, row));
    const QString &text = sistema.Interfaz(cell, row);
    if (row >= row::ramVariables && row < row::flags)
        return trim(Longvariables::presenta(text));
    if (row == row::modules || row == row::moreModules)
        return trim(Propfunciones::presenta(text));
    return trim(text);
}

/// A name as it is compared and stored.
QString normalized(const QString &name) {
    return upper(trim(name));
}

} // namespace

bool canBeName(const QString &name, Prompts &prompts) {
    if (!name.isEmpty() && name.front().isDigit())
        prompts.message({.text = u"El Nombre no Puede Empezar por un Número"_s});
    else if (name.startsWith(u'['))
        prompts.message({.text = u"El Nombre no Puede Empezar por [, como los del Sistema"_s});
    else
        return !name.isEmpty();
    return false;
}

void tellRepeated(const QString &name, Prompts &prompts) {
    prompts.message({.text = u"Variable  \"%1\"  Repetida, Cambie el Nombre"_s.arg(name),
                     .icon = Prompts::Icon::Critical,
                     .caption = Aplicacion::Aplicacion});
}

bool Repetidos(const Sistema61 &sistema, const QString &name, Prompts &prompts) {
    const bool taken = findName(sistema, name).has_value();
    if (taken)
        tellRepeated(normalized(name), prompts);
    return taken;
}

QString textAt(const Sistema61 &sistema, const NamePlace &name) {
    const auto [cell, row] = name.place;
    return name.isState ? sistema.Interface(cell, row) : sistema.Interfaz(cell, row);
}

void setTextAt(Sistema61 &sistema, const NamePlace &name, const QString &text) {
    const auto [cell, row] = name.place;
    if (name.isState)
        sistema.Interface(cell, row, text);
    else
        sistema.Interfaz(cell, row, text);
}

std::optional<NamePlace> findName(const Sistema61 &sistema, const QString &name) {
    const QString wanted = normalized(name);
    if (wanted.isEmpty())
        return {};
    for (const NamePlace &place : namePlaces())
        if (nameAt(sistema, place) == wanted)
            return place;
    return {};
}

bool isTakenFor(const Sistema61 &sistema, Cell place, const QString &name) {
    if (!namePlaces().contains(NamePlace{place}))
        return false;
    const std::optional<NamePlace> taken = findName(sistema, name);
    return taken && *taken != NamePlace{place};
}

std::optional<Cell> findDefinition(const Sistema61 &sistema, const QString &name) {
    const QString wanted = normalized(name);
    if (wanted.isEmpty())
        return {};
    for (const int row : {row::definitions, row::definitions + 2})
        for (int cell = list.first; cell < list.first + list.count; ++cell)
            if (trim(sistema.Interfaz(cell, row)) == wanted)
                return Cell{cell, row};
    return {};
}

void reportRepeatedNames(const Sistema61 &sistema, Prompts &prompts) {
    QHash<QString, int> uses;
    for (const NamePlace &place : namePlaces())
        ++uses[nameAt(sistema, place)];
    for (const NamePlace &place : namePlaces()) {
        const QString stored = nameAt(sistema, place);
        const QString name = normalized(stored);
        const int others = uses.value(name) - (stored == name ? 1 : 0);
        if (!name.isEmpty() && others > 0)
            tellRepeated(name, prompts);
    }
}

void removeFlags(Sistema61 &sistema) {
    for (int byte = 0; byte < flagByteCount; ++byte) {
        sistema.set(flagByteCell(byte), {});
        for (int bit = 0; bit < flagsInByte; ++bit)
            sistema.set(flagCell(byte, bit), {});
    }
}
