#include "model/configuration/areas.h"

#include "model/configuration/cells.h"
#include "platform/text.h"

#include <algorithm>

namespace {

struct Rows {
    int first, count;
};

struct AreaEntry {
    QStringView keys; ///< with a blank between them
    Rows block;
    int step = 1;
    Rows list[3] = {}; ///< where it is not just the block
    int cells = 32, firstCell = 0;
};

constexpr Rows firstTables{row::romTables, 8};
constexpr Rows secondTables{row::romTables + 8, 8};
constexpr Rows thirdTables{row::moreRomTables, 8};
constexpr int tableCells = 33; ///< a name and 32 values

constexpr AreaEntry areas[] = {
    {u"B1", {row::hardware, 2}},
    {u"B2", {row::interruptVectors, 1}},
    {u"C1", {row::system, 2}},
    {u"C2", {row::fastGroup, 3}},
    {u"C3", {row::states, 4}},
    {u"C4 TKR", {row::fastTasks, 1}},
    {u"C5", {row::modules, 1}, 1, {{row::modules, 1}, {row::moreModules, 1}}},
    {u"C6 AJT", {row::adjustments, 2}, 1, {{row::adjustments, 1}}},
    {u"D1 DIR", {row::ramVariables, 4}},
    {u"D2 D5 CTE", {row::constants, 4}, 2, {{row::constants, 4}, {row::moreConstants, 4}}},
    {u"D3 BOL FLG", {row::flags, 4}, 1, {{row::flags, 4}, {row::moreFlags, 4}}, 36},
    {u"D4 VEC", {row::ramVectors, 4}, 2},
    {u"E1", {row::timers, 2}},
    {u"E2", {row::display, 2}},
    {u"E3", {row::keypad, 1}},
    {u"E4", {row::serialPort, 4}},
    {u"E5", {row::converter, 2}},
    {u"E6 ESD", {row::inputLevels, 6}, 1, {}, 36},
    {u"E7", {row::synchronousPort, 1}},
    {u"E8", {row::special, 2}},
    {u"E9", {row::inverter, 1}},
    {u"E10", {row::usbPort, 1}},
    {u"E11", {row::i2cPort, 1}},
    {u"E12", {row::secondSerialPort, 1}},
    {u"F1 F5", firstTables, 1, {secondTables, thirdTables, firstTables}, tableCells},
    {u"F2", secondTables, 1, {}, tableCells},
    {u"F3 FMT", {row::displayFormats, 2}},
    {u"F4 F6 FLS", {row::flashVectors, 4}, 2, {{row::flashVectors, 4}, {row::moreFlashVectors, 4}}},
    {u"F7", {row::dataSheets, 8}},
    {u"G1", {row::editableComponents, 2}},
    {u"G2", {row::terminalFrames, 2}},
    {u"G3 DEF", {row::definitions, 4}, 2},
    {u"G4", {row::project, 2}},
    {u"RUT", {row::fastGroup, 3}, 1, {}, 10, group::routines},
    {u"SEC", {row::fastGroup, 1}, 1, {}, 8, group::sequences},
    {u"TAB", {row::romTables, 16}, 1, {secondTables, thirdTables, firstTables}, tableCells},
    {u"TKN", {row::normalTasks, 1}},
    {u"TKL", {row::slowTasks, 1}},
    {u"X1", {row::environment, 1}},
};

struct KindEntry {
    Rows rows;
    QStringView code;
    int group;
};

constexpr KindEntry kinds[] = {
    {{row::romTables, 16}, u"TAB", 6},       {{row::inputLevels, 4}, u"ESD", 1},
    {{row::ramVariables, 4}, u"DIR", 5},     {{row::flags, 4}, u"BOL", 7},
    {{row::constants, 4}, u"CTE", 4},        {{row::system, 2}, u"RCS", 13},
    {{row::flashVectors, 4}, u"FLS", 6},     {{row::displayFormats, 2}, u"FMT", 16},
    {{row::definitions, 4}, u"DEF", 4},      {{row::ramVectors, 4}, u"VEC", 6},
    {{row::moreFlashVectors, 4}, u"FLS", 6}, {{row::moreRomTables, 8}, u"TAB", 6},
    {{row::moreConstants, 4}, u"CTE", 4},    {{row::moreFlags, 4}, u"BOL", 7},
};

} // namespace

Area Areapagina(QStringView key) {
    const auto *entry = std::ranges::find_if(
        areas, [key](const AreaEntry &area) { return area.keys.split(u' ').contains(key); });
    if (entry == std::end(areas))
        return {};

    Area area{entry->block.first, entry->block.count, entry->cells, entry->firstCell, entry->step};
    const auto addRows = [&area](Rows rows) {
        for (int row = rows.first; row < rows.first + rows.count; ++row)
            area.list.append(row);
    };
    std::ranges::for_each(entry->list, addRows);
    if (area.list.isEmpty())
        addRows(entry->block);
    return area;
}

std::optional<NameKind> Tipoindice(int row) {
    for (const KindEntry &kind : kinds)
        if (row >= kind.rows.first && row < kind.rows.first + kind.rows.count)
            return NameKind{kind.code.toString(), kind.group};
    return {};
}
