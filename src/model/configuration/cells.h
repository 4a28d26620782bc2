#pragma once

/// A place in the configuration table.
struct Cell {
    int cell = 0, row = 0;
    bool operator==(const Cell &) const = default;
};

/// Rows of the configuration table, by what they hold. A list has up to 32 entries in the cells 0
/// to 31 and uses the cells 32 to 35 for values of the whole row. "Values" and "lengths" stand in
/// the cell below their name.
namespace row {

inline constexpr int romTables = 1;    ///< 16 rows, one table each
inline constexpr int inputLevels = 17; ///< one cell per port pin, in this row and the five below
inline constexpr int inputRises = 18;
inline constexpr int inputFalls = 19;
inline constexpr int outputs = 20;
inline constexpr int pinCodes = 21; ///< value, input or output
inline constexpr int pinNatures = 22;
inline constexpr int ramVariables = 23; ///< 4 rows
inline constexpr int flags = 27;        ///< 4 rows of four groups: a byte and its 8 bits
inline constexpr int constants = 31;    ///< names in 31 and 33, values below
inline constexpr int serialPort = 35;
inline constexpr int modules = 36; ///< functional modules 0 to 31
inline constexpr int serialReceive = 37;
inline constexpr int serialTransmit = 38;
inline constexpr int converter = 39; ///< 2 rows, four cells per channel
inline constexpr int fastGroup = 41;
inline constexpr int normalGroup = 42;
inline constexpr int slowGroup = 43;
inline constexpr int keypad = 44;
inline constexpr int system = 45;       ///< 2 rows: traced variables, prefixes, clocks, pulses
inline constexpr int timers = 47;       ///< 2 rows
inline constexpr int flashVectors = 49; ///< names in 49 and 51, lengths below
inline constexpr int synchronousPort = 53;
inline constexpr int inverter = 54;
inline constexpr int hardware = 55;           ///< 2 rows
inline constexpr int editableComponents = 57; ///< 2 rows
inline constexpr int display = 59;            ///< 2 rows
inline constexpr int special = 61;            ///< 2 rows: link to the PC, I2C in software
inline constexpr int normalTasks = 63;
inline constexpr int slowTasks = 64;
inline constexpr int displayFormats = 65; ///< 2 rows
inline constexpr int displayWork = 67;
inline constexpr int usbPort = 69;
inline constexpr int interruptVectors = 70;
inline constexpr int terminalFrames = 71;
inline constexpr int terminalComments = 72;
inline constexpr int states = 73;      ///< 4 rows, two sequences each, while a program is stored
inline constexpr int definitions = 77; ///< names in 77 and 79, definitions below
inline constexpr int i2cPort = 81;
inline constexpr int secondSerialPort = 82;
inline constexpr int ramVectors = 83;       ///< names in 83 and 85, lengths below
inline constexpr int moreFlashVectors = 87; ///< names in 87 and 89, lengths below
inline constexpr int moreRomTables = 91;    ///< 8 rows
inline constexpr int moreConstants = 99;    ///< names in 99 and 101, values below
inline constexpr int moreFlags = 103;       ///< 4 rows, as `flags`
inline constexpr int project = 107;         ///< 2 rows
inline constexpr int moreModules = 109;     ///< functional modules 32 to 63
inline constexpr int environment = 110;     ///< options of this computer, not of the program
inline constexpr int dataSheets = 111;      ///< 8 rows
inline constexpr int fastTasks = 120;
inline constexpr int adjustments = 121; ///< 2 rows

} // namespace row

/// Cells that code reads or writes, one name each, whoever uses them.
namespace cell {

inline constexpr Cell chip{0, row::hardware};
inline constexpr Cell chipLibrary{1, row::hardware};
inline constexpr Cell oscillatorTrim{7, row::environment};

} // namespace cell
