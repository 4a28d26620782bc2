#pragma once

/// Where the captions stand that follow from the chip and the program (see Sistema61::Variables()).
namespace caption {

inline constexpr int groups = 3; ///< categories
inline constexpr int routineSlots = 9;
inline constexpr int pins = 13;
inline constexpr int converter = 14;

/// The caption of a cell of the configuration table, in the category of its row.
constexpr int placeOf(int cell) {
    return cell + 2;
}

} // namespace caption
