#pragma once

#include <array>
#include <cstddef>

/// The records of a component are numbered by family. In the order in which its file holds the
/// counters.
enum class RecordFamily {
    Literals,
    PinNames,
    Settings,
    SystemNames,
    Constants,
    Variables,
    Arrays,
    Flags,
    Routines,
    States,
    Tasks,
    Itself,
    Sequences,
    Resources, ///< and the pins that bear names
    Prefixes,
    Expressions,
    Formats
};

struct RecordRange {
    int first, last;
};

inline constexpr RecordRange Basesnumeracion[] = {
    {1, 149},   {301, 399}, {150, 249},   {400, 499},   {500, 599},   {600, 699},
    {700, 799}, {800, 899}, {910, 999},   {1001, 1299}, {1301, 1499}, {2000, 2000},
    {901, 909}, {250, 299}, {1501, 1599}, {1670, 1999}, {1601, 1669}};

constexpr RecordRange rangeOf(RecordFamily family) {
    return Basesnumeracion[int(family)];
}

/// The component's own record, and the task that is pasted at the cursor.
inline constexpr int ownRecord = rangeOf(RecordFamily::Itself).first;

/// The next free number of each family.
using RecordCounters = std::array<int, std::size(Basesnumeracion)>;

constexpr RecordCounters firstCounters() {
    RecordCounters counters{};
    for (std::size_t family = 0; family < counters.size(); ++family)
        counters[family] = Basesnumeracion[family].first;
    return counters;
}
