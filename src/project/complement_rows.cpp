#include "project/complement_rows.h"

#include "build/resources/converter_channel.h"
#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "build/resources/tables.h"
#include "build/templates/alias_names.h"
#include "model/configuration/areas.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "model/configuration/tareaveloz.h"
#include "model/program/name_uses.h"
#include "project/program_document.h"

#include <algorithm>

namespace {

/// Rows in which the cells below each other belong together: a name and its value, or a pin.
constexpr struct {
    int first, rows, together;
} joinedRows[] = {{row::inputLevels, 6, 6},      {row::constants, 4, 2},
                  {row::moreConstants, 4, 2},    {row::flashVectors, 4, 2},
                  {row::moreFlashVectors, 4, 2}, {row::ramVectors, 4, 2},
                  {row::definitions, 4, 2}};

int rowsTogether(int row) {
    for (const auto &[first, rows, together] : joinedRows)
        if (row >= first && row < first + rows)
            return together;
    return 1;
}

QString nameIn(const Sistema61 &sistema, Cell place) {
    const bool hasLength = place.row >= row::ramVariables && place.row < row::flags;
    return hasLength ? Longvariables::presenta(sistema[place])
                     : Propfunciones::presenta(sistema[place]);
}

bool isDefinition(Cell name) {
    return name.row == row::definitions || name.row == row::definitions + 2;
}

/// Where this program has the name that stands in a cell of the other one.
std::optional<NamePlace> findTaken(const Sistema61 &sistema, const Sistema61 &other, Cell place) {
    if (isDefinition(place)) {
        const std::optional<Cell> own = findDefinition(sistema, other[place]);
        return own ? std::optional(NamePlace{*own}) : std::nullopt;
    }
    const QString name = nameIn(other, place);
    return findName(other, name) == NamePlace{place} ? findName(sistema, name) : std::nullopt;
}

bool isTaken(const Sistema61 &sistema, const Sistema61 &other, Cell place) {
    return findTaken(sistema, other, place).has_value();
}

bool isPin(Cell name) {
    return name.row >= row::inputLevels && name.row <= row::outputs;
}

bool isTable(int row) {
    for (int table = 0; table < user_table::count; ++table)
        if (user_table::rowOf(table) == row)
            return true;
    return false;
}

/// The value of a constant or a definition, or the length of an array, stands below its name; the
/// values of a table stand behind it.
bool hasCompanion(Cell name) {
    return isTable(name.row) || std::ranges::any_of(joinedRows, [&](const auto &joined) {
               return joined.rows == 4 && name.row >= joined.first
                      && name.row < joined.first + joined.rows;
           });
}

bool mayHaveClock(Cell name) {
    return !isTable(name.row) && !isDefinition(name);
}

QString companionOf(const Sistema61 &sistema, Cell name) {
    if (isTable(name.row)) {
        QString values;
        for (int cell = user_table::firstValue; cell < user_table::bytes; ++cell)
            values += sistema.Interfaz(cell, name.row) + u',';
        return values;
    }
    return sistema.Interfaz(name.cell, name.row + 1);
}

/// A program, with the names that its constants and tables are worked out from.
struct Side {
    explicit Side(const Sistema61 &program) : sistema(program) { addValueNames(program, m_names); }
    QString asNumbers(const QString &companion) const {
        return valuesAsNumbers(m_names, companion);
    }

    const Sistema61 &sistema;

private:
    AliasTable m_names;
};

/// A constant may be worked out from others, which are not the same in both programs, or count by a
/// clock: "25....[5 SEG.] / 4". That may have the same name in both and not the same time, or the
/// other way round.
bool hasOtherCompanion(const Side &here, Cell own, const Side &there, Cell theirs) {
    Sistema61 asBrought = here.sistema; // may get formats
    const QString present = companionOf(here.sistema, own),
                  imported = withOwnFormat(asBrought, there.sistema, {},
                                           companionOf(there.sistema, theirs));
    if (!mayHaveClock(own))
        return here.asNumbers(present) != there.asNumbers(imported);
    const double seconds = CountedClock::in(present, here.sistema).seconds,
                 others = CountedClock::in(imported, there.sistema).seconds;
    const QString clock = u"...."_s, end = seconds > 0 && others > 0 ? clock : u" / "_s;
    const auto amountIn = [&](const Side &side, const QString &companion) {
        return side.asNumbers(companion.contains(clock) ? companion.section(end, 0, 0) : companion);
    };
    return amountIn(here, present) != amountIn(there, imported) || !areAlike(seconds, others);
}

/// Tasks, routines and the registers of peripherals have no kind of their own.
QString kindOf(Cell name) {
    const std::optional<NameKind> kind = Tipoindice(name.row);
    return kind ? kind->code : QString();
}

bool isOtherThing(const Side &here, const NamePlace &own, const Side &there, Cell theirs) {
    if (own.isState || kindOf(own.place) != kindOf(theirs))
        return true;
    return isPin(theirs)
               ? own.place != theirs
               : hasCompanion(theirs) && hasOtherCompanion(here, own.place, there, theirs);
}

/// 0: the row of something else.
int timerOfRow(int row) {
    return row == row::timers || row == row::timers + 1 ? row - row::timers + 1 : 0;
}

/// The channels of a timer count on its frequency.
bool isTimerOfOtherFrequency(const Sistema61 &sistema, const Sistema61 &other, int row) {
    const Cell frequency{timer::frequency, row};
    return timerOfRow(row) != 0 && !sistema[frequency].isEmpty()
           && sistema[frequency] != other[frequency];
}

bool standsStill(const Sistema61 &sistema, int timer) {
    return timerOfSampler(sistema) != timer
           && sistema[timerCell(timer::frequency, timer)].isEmpty();
}

/// The settings of a timer's channel mean nothing without each other. Blocks write and read counts
/// in it, and each takes as long as the divider says; those of a fast task are worked out by each
/// build.
bool isChannelLeftOut(const Sistema61 &sistema, const Sistema61 &other, Cell place) {
    const int timer = timerOfRow(place.row);
    const bool isFirst = place.cell >= timer::togglesAtOverflow0 && place.cell <= timer::use0;
    const bool isSecond = place.cell >= timer::togglesAtOverflow1 && place.cell <= timer::use1;
    if (timer == 0 || !(isFirst || isSecond))
        return false;
    const Cell use{isFirst ? timer::use0 : timer::use1, place.row};
    return number(sistema[use]) != 0
           || (!standsStill(sistema, timer)
               && dividerOfTimer(sistema, timer) != dividerOfTimer(other, timer)
               && !fastTaskIn(other, slotOfChannel(timer, isFirst ? 0 : 1)));
}

/// A timer that stands still may have kept its divider, which would go with the other's frequency.
void clearIdleDivider(Sistema61 &sistema, int row) {
    if (const int timer = timerOfRow(row); timer != 0 && standsStill(sistema, timer))
        sistema.set(timerCell(timer::prescaler, timer), {});
}

/// Empty, these say how the user's machine works: it starts cold, sees short pulses, and has
/// nothing on the pins for programming and tracing.
constexpr Cell choices[] = {cell::integrityBytes,
                            cell::flashLock,
                            cell::startDelay,
                            cell::onlineProgramming,
                            cell::programmingPin,
                            cell::tracePin,
                            cell::monitorTestBit,
                            cell::filteredFastPorts,
                            cell::filteredNormalPorts,
                            cell::filteredSlowPorts,
                            cell::sharedPorts,
                            {group::tracing, row::fastGroup},
                            {group::tracing, row::normalGroup},
                            {group::tracing, row::slowGroup}};

/// The ports that are made by software share a page, and each needs its settings as they are.
bool isOfPortInUse(const Sistema61 &sistema, Cell place) {
    const auto isSet = [&](Cell pin) { return !sistema[pin].isEmpty(); };
    if (place.row != row::special && place.row != row::special + 1)
        return false;
    if (place.cell <= cell::frameCounter.cell)
        return isSet(cell::frameInputPin) || isSet(cell::frameOutputPin);
    return place.cell <= cell::softwareI2cFarPointer.cell
           && (isSet(cell::softwareI2cData) || isSet(cell::softwareI2cClock));
}

bool isLeftToUser(const Sistema61 &sistema, Cell place) {
    return std::ranges::find(choices, place) != std::end(choices) || isOfPortInUse(sistema, place);
}

constexpr SymbolArea lists[] = {SymbolArea::Variables, SymbolArea::Vectors, SymbolArea::Flash,
                                SymbolArea::Constants, SymbolArea::Definitions};

/// A name that was left out may have parted those around it.
void closeGapsOfNames(Sistema61 &sistema) {
    for (const SymbolArea list : lists)
        removeGaps(sistema, list);
}

// What the program lacks goes behind its own. The build names what finds no room.

void addMissingNames(Sistema61 &sistema, const Sistema61 &other, int firstRow, int count) {
    for (const SymbolArea list : lists)
        for (int entry = 0; entry < Capacidadsimbolos(list); ++entry) {
            const Cell place = symbolCell(list, entry);
            const QString name = nameIn(other, place);
            if (place.row >= firstRow && place.row < firstRow + count && !name.isEmpty()
                && !findSymbol(sistema, list, name) && !isTaken(sistema, other, place))
                std::ignore = Buscareemplazo(sistema, list, symbolAt(other, list, entry));
        }
}

void addMissingTables(Sistema61 &sistema, const Sistema61 &other, int firstRow, int count) {
    for (int position = 0; position < user_table::count; ++position) {
        const Cell name{user_table::name, user_table::rowInOrder(position)};
        const std::optional<int> free = user_table::freeRow(sistema);
        if (free && name.row >= firstRow && name.row < firstRow + count && !other[name].isEmpty()
            && !user_table::rowNamed(sistema, other[name]) && !isTaken(sistema, other, name))
            for (int cell = 0; cell < settingCells; ++cell)
                sistema.Interfaz(cell, *free, other.Interfaz(cell, name.row));
    }
}

/// An interrupt without a routine says so.
bool isUnused(const QString &text) {
    return text.isEmpty() || text == u"__NO_SERVICE__";
}

/// A channel comes whole, or not at all: its cells mean nothing without each other, and have
/// defaults where there is no name.
void complementConverter(Sistema61 &sistema, const Sistema61 &other) {
    for (int number = 0; number < converterChannelCount; ++number)
        if (const Cell name{number * ConverterChannel::length, row::converter};
            sistema[name].isEmpty() && !other[name].isEmpty() && !isTaken(sistema, other, name))
            setConverterChannel(sistema, number, converterChannel(other, number));
}

/// The flags of a byte stay with it: other blocks may send it, or it may be a register. One whose
/// bit is taken gets the next free one.
void complementFlags(Sistema61 &sistema, const Sistema61 &other, int firstRow, int count) {
    constexpr int flagGroup = 9, groupsInRow = settingCells / flagGroup; // the byte, then its bits
    const Sistema61 own = sistema;
    const auto byteAt = [&](int group) {
        return Cell{group % groupsInRow * flagGroup, firstRow + group / groupsInRow};
    };
    const auto groupOf = [&](const QString &byte) {
        for (int group = 0; group < count * groupsInRow; ++group)
            if (sistema[byteAt(group)] == byte)
                return group;
        return -1;
    };
    for (int theirs = 0; theirs < count * groupsInRow; ++theirs) {
        const Cell from = byteAt(theirs);
        int group = other[from].isEmpty() ? -1 : groupOf(other[from]);
        if (!other[from].isEmpty() && group < 0)
            group = groupOf({});
        if (group < 0)
            continue;
        const Cell to = byteAt(group);
        sistema.set(to, other[from]);
        QStringList displaced;
        for (int bit = 1; bit < flagGroup; ++bit) {
            const Cell place{to.cell + bit, to.row}, name{from.cell + bit, from.row};
            if (other[name].isEmpty() || isTaken(own, other, name))
                continue;
            if (sistema[place].isEmpty())
                sistema.set(place, other[name]);
            else
                displaced += other[name];
        }
        if (!holdsOnlyFlags(own, other[from]) || !holdsOnlyFlags(other, other[from]))
            continue;
        for (int bit = 1; bit < flagGroup && !displaced.isEmpty(); ++bit)
            if (const Cell place{to.cell + bit, to.row}; sistema[place].isEmpty())
                sistema.set(place, displaced.takeFirst());
    }
}

} // namespace

bool holdsOnlyFlags(Sistema61 sistema, const QString &byte) {
    removeFlags(sistema);
    return !byte.startsWith(u'[') && !isUsedInSettings(sistema, byte);
}

void complementRows(Sistema61 &sistema, const Sistema61 &other, int firstRow, int count) {
    if (firstRow == row::flags || firstRow == row::moreFlags)
        return complementFlags(sistema, other, firstRow, count);
    if (firstRow == row::ramVariables) {
        // Blocks may go on from a variable into those behind it: these stay together.
        removeGaps(sistema, SymbolArea::Variables);
        return addMissingNames(sistema, other, firstRow, count);
    }
    if (isTable(firstRow))
        return addMissingTables(sistema, other, firstRow, count);
    if (firstRow == row::converter)
        return complementConverter(sistema, other);
    for (int row = firstRow; row < firstRow + count; ++row)
        clearIdleDivider(sistema, row);
    const Sistema61 own = sistema;
    int together = 1;
    bool leftOut = false;
    for (int top = firstRow; top < firstRow + count; top += together) {
        together = rowsTogether(top);
        if (isTimerOfOtherFrequency(own, other, top))
            continue;
        for (int cell = 0; cell < settingCells; ++cell) {
            if (isChannelLeftOut(own, other, {cell, top}) || isLeftToUser(own, {cell, top}))
                continue;
            bool isFree = true, taken = false;
            for (int row = top; row < top + together; ++row) {
                isFree = isFree && isUnused(own.Interfaz(cell, row));
                taken = taken || isTaken(own, other, {cell, row});
            }
            for (int row = top; row < top + together && isFree && !taken; ++row)
                sistema.Interfaz(cell, row, other.Interfaz(cell, row));
            leftOut = leftOut || (isFree && taken);
        }
    }
    if (leftOut)
        closeGapsOfNames(sistema);
    addMissingNames(sistema, other, firstRow, count);
}

QStringList namesOfOtherThings(const Sistema61 &sistema, const Sistema61 &other, int firstRow,
                               int count) {
    const Side here(sistema), there(other);
    QStringList names;
    for (int row = firstRow; row < firstRow + count; ++row)
        for (int cell = 0; cell < settingCells; ++cell) {
            const Cell theirs{cell, row};
            const std::optional<NamePlace> taken = findTaken(sistema, other, theirs);
            if (taken && isOtherThing(here, *taken, there, theirs))
                names += nameIn(other, theirs);
        }
    return names;
}

QStringList namesOfOtherValue(const Sistema61 &sistema, const Sistema61 &other) {
    QStringList names;
    for (int row = 0; row < Sistema61::Entradas; ++row)
        if (hasCompanion({0, row}))
            names += namesOfOtherThings(sistema, other, row, 1);
    return names;
}
