#pragma once

#include <QStringView>

/// Keys of the configuration pages that code names. They are those of the project tree.
namespace pageKey {

inline constexpr QStringView hardware = u"B1", interrupts = u"B2";
inline constexpr QStringView system = u"C1", groups = u"C2", states = u"C3", tasks = u"C4";
inline constexpr QStringView modules = u"C5", adjustments = u"C6";
inline constexpr QStringView variables = u"D1", constants = u"D2", flags = u"D3";
inline constexpr QStringView ramFields = u"D4", moreConstants = u"D5";
inline constexpr QStringView timers = u"E1", display = u"E2", keypad = u"E3";
inline constexpr QStringView converter = u"E5", pins = u"E6", special = u"E8";
inline constexpr QStringView tablesA = u"F2", tablesB = u"F1", tablesC = u"F5";
inline constexpr QStringView formats = u"F3", flashFields = u"F4", moreFlashFields = u"F6";
inline constexpr QStringView dataSheets = u"F7";
inline constexpr QStringView components = u"G1", frames = u"G2", definitions = u"G3";
inline constexpr QStringView information = u"G4", environment = u"X1";

inline bool hasConstants(QStringView key) {
    return key == constants || key == moreConstants;
}
inline bool hasTables(QStringView key) {
    return key == tablesA || key == tablesB || key == tablesC;
}
inline bool hasFlashFields(QStringView key) {
    return key == flashFields || key == moreFlashFields;
}

} // namespace pageKey
