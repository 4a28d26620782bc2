#pragma once

/// A place in the configuration table.
struct Cell {
    int cell = 0, row = 0;
    bool operator==(const Cell &) const = default;
};

inline constexpr int listLength = 32; ///< entries of a list that fills a row
inline constexpr int portCount = 6;   ///< A to F

/// Lists that go on in the next row: so many entries in each.
constexpr Cell inRows(Cell first, int index, int perRow = listLength) {
    return {first.cell + index % perRow, first.row + index / perRow};
}
/// Lists that stand two by two: one entry in a cell, the next one in the cell below it.
constexpr Cell inPairs(Cell first, int index) {
    return {first.cell + index / 2, first.row + index % 2};
}

// The sources of the chip libraries use these names, too, and the tool that packs them reads them
// from here: libraries/README.md.

/// Rows of the configuration table, by what they hold. A list has up to 32 entries in the cells 0
/// to 31 and uses the cells 32 to 35 for values of the whole row. "Values" and "lengths" stand in
/// the cell below their name.
namespace row {

inline constexpr int notepad = 0;      ///< of the chip's template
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

/// What the cells of the three scan groups hold, each group in a row of its own:
/// Cell{group::frequency, row::slowGroup}.
namespace group {

inline constexpr int frequency = 0;  ///< hertz
inline constexpr int procedures = 1; ///< a letter for each slot: "TEAAVQ"
inline constexpr int tracing = 2;
inline constexpr int timing = 3;
inline constexpr int inputPorts = 4;
inline constexpr int converter = 5;
inline constexpr int outputPorts = 6;
inline constexpr int serialPort = 7;
inline constexpr int communication = 8; ///< letters S, I, C
inline constexpr int display = 9;
inline constexpr int keypad = 10;
inline constexpr int flash = 11;
inline constexpr int routines = 13; ///< names of 10 routines
inline constexpr int sequences =
    24; ///< names of 8 sequences; in the other groups assembler routines
inline constexpr int taskCount = 32;
inline constexpr int slotCount = 33;
inline constexpr int divider = 34;
inline constexpr int ports = 35; ///< one bit for each port that the group reads or writes

} // namespace group

/// What the cells of the two timers hold, each timer in a row of its own.
namespace timer {

inline constexpr int prescaler = 0;
inline constexpr int frequency = 1;       ///< hertz
inline constexpr int counterNames = 2;    ///< of its two bytes, then of those of its limit
inline constexpr int timeBase = 6;        ///< hertz; first timer only
inline constexpr int registerNames0 = 11; ///< of the two bytes of the channel
inline constexpr int togglesAtOverflow0 = 16;
inline constexpr int buffered0 = 17;
inline constexpr int captureEdge0 = 18;
inline constexpr int use0 = 20; ///< 1 capture, 2 compare
inline constexpr int registerNames1 = 22;
inline constexpr int togglesAtOverflow1 = 27;
inline constexpr int buffered1 = 28;
inline constexpr int captureEdge1 = 29;
inline constexpr int use1 = 31;
inline constexpr int mode0 = 32;
inline constexpr int mode1 = 33;

} // namespace timer

/// The interrupts that a routine can serve; the reset has cell 0.
namespace vectors {

inline constexpr int first = 1;
inline constexpr int last = 24;

} // namespace vectors

/// What the cells of the user's tables in ROM hold, each table in a row of its own.
namespace user_table {

inline constexpr int name = 0;
inline constexpr int firstValue = 1;
inline constexpr int bytes = 33; ///< the values as the chip template takes them
inline constexpr int width = 34; ///< "8 Bits" or "16 Bits"

} // namespace user_table

/// What the chip's template works out for itself. The ports A to E have five cells each, with a bit
/// for every pin.
namespace notepad {

inline constexpr Cell risingPins{0, row::notepad};  ///< they have a name for their rising edge
inline constexpr Cell fallingPins{5, row::notepad}; ///< they have a name for their falling edge
inline constexpr Cell outputPins{10, row::notepad};
inline constexpr Cell pullUpPins{15, row::notepad};
inline constexpr Cell twoWayPins{20, row::notepad}; ///< they are inputs and outputs
/// The scan group in work: "R" fast, "N" normal, "L" slow.
inline constexpr Cell groupLetter{25, row::notepad};
/// A bit for each port that it reads, and from bit 6 on for each that it writes; bit 12 is the
/// supply voltage.
inline constexpr Cell groupPorts{26, row::notepad};
inline constexpr Cell groupFilters{27, row::notepad}; ///< a bit for each port that it filters
inline constexpr Cell pacingTimer{28, row::notepad};  ///< of the fast group; 0: none
inline constexpr Cell result{29, row::notepad};       ///< whatever is being worked out
inline constexpr Cell period{30, row::notepad};       ///< of the timer channel in work
inline constexpr Cell pulseClock{31, row::notepad};   ///< that the square pulses follow
inline constexpr Cell normalRest{32, row::notepad};   ///< turns in which the normal group rests
inline constexpr Cell slowRest{33, row::notepad};     ///< the same of the slow group
/// Who gets the ticks of the clocks later than the group that runs the time base: a bit for each
/// scan group, and from bit 3 on for each interrupt.
inline constexpr Cell lateClockReaders{34, row::notepad};
inline constexpr Cell lateTurnExit{36, row::notepad};   ///< label for a turn that is made up for
inline constexpr Cell channelCounter{37, row::notepad}; ///< label, of the timer channel in work
inline constexpr Cell channelControl{38, row::notepad}; ///< the same
inline constexpr Cell channelValue{39, row::notepad};   ///< the same
/// 1: the program listens to the serial port, as the bootloader does; 2: it also traces there.
inline constexpr Cell serialListening{35, row::hardware + 1};
inline constexpr Cell listeningDivider{35, row::special + 1};

} // namespace notepad

/// The cells of the table, one name each, whoever reads or writes them.
namespace cell {

inline constexpr Cell i2cGroup{35, row::notepad}; ///< scan group 1 to 3 that serves the I2C port
inline constexpr Cell usedInputPorts{36, row::inputLevels};  ///< a letter, five more below
inline constexpr Cell usedOutputPorts{37, row::inputLevels}; ///< the same
inline constexpr Cell lastConstant{31, row::constants + 2};
inline constexpr Cell serialCommands{0, row::serialPort};
inline constexpr Cell serialCounter{1, row::serialPort};
inline constexpr Cell serialControlPin{2, row::serialPort};
inline constexpr Cell serialRate{3, row::serialPort}; ///< baud
inline constexpr Cell serialDataBits{4, row::serialPort};
inline constexpr Cell serialParityFlag{5, row::serialPort};
inline constexpr Cell serialParity{6, row::serialPort};
inline constexpr Cell serialNinthReceived{7, row::serialPort};
inline constexpr Cell serialNinthSent{8, row::serialPort};
inline constexpr Cell serialDuplex{9, row::serialPort};
inline constexpr Cell serialRateRegister{10, row::serialPort};
inline constexpr Cell serialSharedBuffer{11, row::serialPort};
inline constexpr Cell serialReceiveLength{12, row::serialPort};
inline constexpr Cell serialTransmitLength{13, row::serialPort};
inline constexpr Cell serialCheck{14, row::serialPort};
inline constexpr Cell serialMode{15, row::serialPort};
inline constexpr Cell serialXon{16, row::serialPort};
inline constexpr Cell serialXoff{17, row::serialPort};
inline constexpr Cell serialModeCharacter{18, row::serialPort};
inline constexpr Cell serialRestoreCycles{19, row::serialPort};
inline constexpr Cell serialReceiveCounter{20, row::serialPort};
inline constexpr Cell serialReceiveFlag{21, row::serialPort};
inline constexpr Cell serialReceiveBuffer{22, row::serialPort};
inline constexpr Cell serialTransmitCount{23, row::serialPort};
inline constexpr Cell serialTransmitFlag{24, row::serialPort};
inline constexpr Cell serialTransmitBuffer{25, row::serialPort};
inline constexpr Cell serialPolledStation{29, row::serialPort};
inline constexpr Cell serialIdentityRegister{30, row::serialPort};
inline constexpr Cell serialIdentity{31, row::serialPort};
inline constexpr Cell serialModule{32, row::serialPort}; ///< type of the chip's module; 0: none
inline constexpr Cell serialDivider{33, row::serialPort};
inline constexpr Cell serialGroups{34, row::serialPort}; ///< what the scan groups ask of the port
inline constexpr Cell serialPinSharable{37, row::serialPort};
inline constexpr Cell serialPinShared{38, row::serialPort};  ///< sends and receives on one pin
inline constexpr Cell serialSmallest{0, row::serialReceive}; ///< character of a free frame
inline constexpr Cell serialLargest{1, row::serialReceive};
inline constexpr Cell serialFinalCharacter{0, row::serialTransmit};
inline constexpr Cell displayTextsUsed{32, row::modules};
inline constexpr Cell routinesUsed{33, row::modules};  ///< a bit for each, read by the template
inline constexpr Cell functionsUsed{34, row::modules}; ///< a bit for each, read by the template
inline constexpr Cell selectionsUsed{35, row::modules};
inline constexpr Cell clockReaders{36, row::modules}; ///< who has to be given the clocks' ticks
inline constexpr Cell sharesTicks{37, row::modules};  ///< 1: those of the pulses, too
inline constexpr Cell converterEntries{32, row::converter};
inline constexpr Cell converterNeeds{33, row::converter}; ///< a bit for each, read by the template
inline constexpr Cell largestReading{34, row::converter}; ///< that the converter can give
inline constexpr Cell scalingFlag{36, row::converter};
inline constexpr Cell converterScales{32, row::converter + 1};
inline constexpr Cell converterEntryCount{33, row::converter + 1};
inline constexpr Cell converterEntryLength{34, row::converter + 1}; ///< bytes
inline constexpr Cell scanFrequency{0, row::fastGroup};             ///< hertz
inline constexpr Cell sampler{1, row::fastGroup}; ///< a `Sampler`: "3 NAME=>argument"
inline constexpr Cell samplerArgument{32, row::fastGroup};
inline constexpr Cell breakTime{36, row::fastGroup}; ///< milliseconds, before the PC calls the chip
inline constexpr Cell normalTasksNamed{36, row::normalGroup}; ///< how many
inline constexpr Cell slowTasksNamed{36, row::slowGroup};     ///< how many
inline constexpr Cell keyStates{0, row::keypad}; ///< names of four registers; so are the next two
inline constexpr Cell keyPresses{4, row::keypad};
inline constexpr Cell keyReleases{8, row::keypad};
inline constexpr Cell keyCode{12, row::keypad};
inline constexpr Cell keyCodeRising{13, row::keypad};
inline constexpr Cell keyCodeFalling{14, row::keypad};
inline constexpr Cell keyCodes{15, row::keypad}; ///< "00,01,...,15"
inline constexpr Cell keyClearCode{16, row::keypad};
inline constexpr Cell firstKeyFlag{17, row::keypad};
inline constexpr Cell keyTexts{18, row::keypad};
inline constexpr Cell keyDelay{19, row::keypad};
inline constexpr Cell keyFrequency{20, row::keypad};
inline constexpr Cell keyRoutine{21, row::keypad};
inline constexpr Cell keySerialPins{22, row::keypad}; ///< data and clock
inline constexpr Cell keySerialSelect{23, row::keypad};
inline constexpr Cell keySerialReturn{24, row::keypad};
inline constexpr Cell keyScanPort{25, row::keypad};
inline constexpr Cell keyScanBits{26, row::keypad};
inline constexpr Cell keyScanLogic{27, row::keypad};
inline constexpr Cell keyReturnPort{28, row::keypad};
inline constexpr Cell keyReturnPullUps{29, row::keypad};
inline constexpr Cell keyReturnBits{30, row::keypad};
inline constexpr Cell keyReturnLogic{31, row::keypad};
inline constexpr Cell keyScanTable{32, row::keypad};
inline constexpr Cell keyReturnMask{33, row::keypad};
inline constexpr Cell keyScanLines{34, row::keypad};
inline constexpr Cell keyScanMask{35, row::keypad};
inline constexpr Cell firstTraced{0, row::system};
inline constexpr Cell overflowBit{1, row::system};
inline constexpr Cell filteredFastPorts{2, row::system};
inline constexpr Cell filteredSlowPorts{3, row::system};
inline constexpr Cell stateRegisterPrefix{4, row::system};
inline constexpr Cell outputDelay{5, row::system}; ///< scan cycles
inline constexpr Cell temporaryBitPrefix{6, row::system};
inline constexpr Cell temporaryRegisterPrefix{7, row::system};
inline constexpr Cell localCounterPrefix{8, row::system};
inline constexpr Cell stateStartPrefix{9, row::system};
inline constexpr Cell pulseRegister{10, row::system};
inline constexpr Cell firstClock{11, row::system}; ///< names of seven clocks
inline constexpr Cell squarePulses{
    18, row::system};                         ///< eight names, two in each cell and the one below
inline constexpr Cell ticks{22, row::system}; ///< eight names, two in each cell and the one below
inline constexpr Cell portSuffixes{
    26, row::system}; ///< six letters, two in each cell and the one below
inline constexpr Cell inputPrefix{29, row::system};
inline constexpr Cell risingPrefix{30, row::system};
inline constexpr Cell directionPrefix{31, row::system};
inline constexpr Cell pasteBootloader{32, row::system};
/// Ports that the fast group filters, a bit for each; from bit 6 on, those of the normal group.
inline constexpr Cell fastAndNormalFilters{33, row::system};
inline constexpr Cell constantCondition{34, row::system}; ///< the bit that stands for one
inline constexpr Cell firstTracedLabel{35, row::system};
inline constexpr Cell lastTraced{0, row::system + 1};
inline constexpr Cell stackLength{1, row::system + 1};
inline constexpr Cell filteredNormalPorts{2, row::system + 1};
inline constexpr Cell clockPrefix{3, row::system + 1};
inline constexpr Cell stateForms{4, row::system + 1}; ///< a letter for each sequence
inline constexpr Cell sharedPorts{5, row::system + 1};
inline constexpr Cell temporaryRegisterSuffixes{7, row::system + 1};
inline constexpr Cell stateEndPrefix{9, row::system + 1};
inline constexpr Cell tickRegister{10, row::system + 1};
inline constexpr Cell clockRegister{11, row::system + 1};
inline constexpr Cell secondClockPeriod{12, row::system + 1}; ///< five more follow
inline constexpr Cell outputPrefix{29, row::system + 1};
inline constexpr Cell fallingPrefix{30, row::system + 1};
inline constexpr Cell pullUpPrefix{31, row::system + 1};
/// Ports that the slow group filters; from bit 6 on, `sharedPorts`.
inline constexpr Cell slowFiltersAndShared{33, row::system + 1};
inline constexpr Cell bootloaderLinkRate{34, row::system + 1}; ///< baud, as the firmware is built
inline constexpr Cell keypadCycles{35, row::system + 1};       ///< scan cycles in 0.8 seconds
inline constexpr Cell pllControl{34, row::timers};             ///< prescaler and range
inline constexpr Cell pllRange{35, row::timers};
inline constexpr Cell timeBaseDivider{6, row::timers + 1}; ///< 0 to 7
inline constexpr Cell pllMultiplier{34, row::timers + 1};
inline constexpr Cell pllDivider{35, row::timers + 1};
inline constexpr Cell lastFlashVector{31, row::flashVectors + 2}; ///< of the first two lists
inline constexpr Cell spiMaster{1, row::synchronousPort};
inline constexpr Cell spiWiredOr{4, row::synchronousPort};
inline constexpr Cell spiRate{13, row::synchronousPort}; ///< divider of the bus
inline constexpr Cell spiReceiveLength{17, row::synchronousPort};
inline constexpr Cell spiTransmitLength{18, row::synchronousPort};
inline constexpr Cell spiControlFlag{19, row::synchronousPort};
inline constexpr Cell spiAddressRegister{20, row::synchronousPort};
inline constexpr Cell spiAddress{21, row::synchronousPort};
inline constexpr Cell spiRestoreCycles{24, row::synchronousPort};
inline constexpr Cell spiShiftRegister{26, row::synchronousPort}; ///< of the emulator
inline constexpr Cell spiBitCounter{27, row::synchronousPort};
inline constexpr Cell spiClockPin{28, row::synchronousPort};
inline constexpr Cell spiInputPin{29, row::synchronousPort};
inline constexpr Cell spiOutputPin{30, row::synchronousPort};
inline constexpr Cell fastCommunication{32, row::synchronousPort}; ///< ports granted: "C,I,"
inline constexpr Cell normalCommunication{33, row::synchronousPort};
inline constexpr Cell slowCommunication{34, row::synchronousPort};
inline constexpr Cell allCommunication{35, row::synchronousPort};
inline constexpr Cell chip{0, row::hardware};
inline constexpr Cell chipLibrary{1, row::hardware};
inline constexpr Cell converterBits{2, row::hardware};
inline constexpr Cell ramOffset{3, row::hardware};
inline constexpr Cell ramStart{4, row::hardware}; ///< hexadecimal
inline constexpr Cell ramEnd{5, row::hardware};
inline constexpr Cell oscillator{6, row::hardware}; ///< hertz
inline constexpr Cell busDivider{7, row::hardware};
inline constexpr Cell configRegister1{8, row::hardware};
inline constexpr Cell lowVoltageBit{9, row::hardware};
inline constexpr Cell lowVoltageFlag{10, row::hardware};
inline constexpr Cell portAddress{11, row::hardware};      ///< of the first port, five more follow
inline constexpr Cell directionAddress{17, row::hardware}; ///< of the first port, five more follow
inline constexpr Cell converterChannels{
    23, row::hardware}; ///< eight of them, two in each cell and the one below
inline constexpr Cell monitorTestBit{27, row::hardware};
inline constexpr Cell flashErasedBit{28, row::hardware};
inline constexpr Cell flashEraseCycles{29, row::hardware};
inline constexpr Cell programmingPin{30, row::hardware};
inline constexpr Cell securityCode{31, row::hardware}; ///< hexadecimal
inline constexpr Cell encryptedCode{32, row::hardware};
inline constexpr Cell frequencyTrim{34, row::hardware};
inline constexpr Cell flashModes{35, row::hardware};       ///< those that the chip allows
inline constexpr Cell userProfile{36, row::hardware};      ///< "0 Principiante" to "2 Experto"
inline constexpr Cell adjustmentsShown{37, row::hardware}; ///< "VISIBLES" or "OCULTOS"
inline constexpr Cell flashPageLength{0, row::hardware + 1};
inline constexpr Cell flashLock{1, row::hardware + 1};
inline constexpr Cell startDelay{2, row::hardware + 1}; ///< milliseconds
inline constexpr Cell initialDataLength{3, row::hardware + 1};
inline constexpr Cell romStart{4, row::hardware + 1}; ///< hexadecimal
inline constexpr Cell romEnd{5, row::hardware + 1};
inline constexpr Cell crystal{6, row::hardware + 1};      ///< hertz
inline constexpr Cell busFrequency{7, row::hardware + 1}; ///< hertz
inline constexpr Cell configRegister2{8, row::hardware + 1};
inline constexpr Cell integrityBytes{9, row::hardware + 1};
inline constexpr Cell coldStartFlag{10, row::hardware + 1};
inline constexpr Cell portBits{11, row::hardware + 1};      ///< of the first port, five more follow
inline constexpr Cell pullUpAddress{17, row::hardware + 1}; ///< of the first port, five more follow
/// 0: none; 1 to 4: by one pin and a programmer board; 5: by the serial port.
inline constexpr Cell onlineProgramming{27, row::hardware + 1};
inline constexpr Cell flashWrittenBit{28, row::hardware + 1};
inline constexpr Cell flashWriteCycles{29, row::hardware + 1};
inline constexpr Cell tracePin{30, row::hardware + 1};
inline constexpr Cell serialNumber{31, row::hardware + 1};
inline constexpr Cell encryptedVector{32, row::hardware + 1};
inline constexpr Cell favorites{33, row::hardware + 1};
inline constexpr Cell chipOptions{34, row::hardware + 1};
inline constexpr Cell displayLengths{0, row::display}; ///< of 14 types, in pairs
inline constexpr Cell displayLength{6, row::display};
inline constexpr Cell displayChangeBit{7, row::display};
inline constexpr Cell displayOffset{8, row::display};
inline constexpr Cell displaySelectBit{9, row::display};  ///< a pin has its port in the cell below
inline constexpr Cell displayFarMemory{10, row::display}; ///< "X"
inline constexpr Cell displayModeBit{11, row::display};
inline constexpr Cell displayClockBit{12, row::display};
inline constexpr Cell displaySerialBit{13, row::display};
inline constexpr Cell displayEnableBit{14, row::display};
inline constexpr Cell displayCounter{15, row::display};
inline constexpr Cell displayVectors{16, row::display};
inline constexpr Cell displayDataPort{17, row::display};
inline constexpr Cell displayDataBits{18, row::display};
inline constexpr Cell displayScanBits{19, row::display};
inline constexpr Cell displayDataLogic{20, row::display}; ///< "0": negated
inline constexpr Cell displayWildcard{21, row::display};
inline constexpr Cell displayPointBit{22, row::display};
inline constexpr Cell displayOffFlag{23, row::display};
inline constexpr Cell displayWildcardLock{24, row::display};
inline constexpr Cell displayPoints{25, row::display}; ///< eight names, in pairs
inline constexpr Cell displayMaskBit{29, row::display};
inline constexpr Cell segmentTable{30, row::display};
inline constexpr Cell formatPointer{31, row::display};
inline constexpr Cell displayHalfPort{32, row::display}; ///< that the data use: "0F", "F0"
inline constexpr Cell displayVectorLabels{33, row::display};
inline constexpr Cell displayVectorList{34, row::display};
inline constexpr Cell displayLines{36, row::display}; ///< "1" to "4"
inline constexpr Cell displayVariable{3, row::display + 1};
inline constexpr Cell displayRoutine{6, row::display + 1};
inline constexpr Cell displayFillCharacter{7, row::display + 1};
inline constexpr Cell displayRotation{8, row::display + 1};
inline constexpr Cell displaySelectPort{9, row::display + 1};
inline constexpr Cell displayBusWidth{10, row::display + 1};
inline constexpr Cell displayEnablePort{14, row::display + 1};
inline constexpr Cell displayCursor{15, row::display + 1};
inline constexpr Cell displayRefresh{16, row::display + 1};
inline constexpr Cell displayScanPort{17, row::display + 1};
inline constexpr Cell displayDataMask{18, row::display + 1};
inline constexpr Cell displayScanPatterns{19, row::display + 1};
inline constexpr Cell displayScanLogic{20, row::display + 1}; ///< or that of the clock
inline constexpr Cell displayWildcardValue{21, row::display + 1};
inline constexpr Cell displayBlank{22, row::display + 1};
inline constexpr Cell displayStartFlag{23, row::display + 1};
inline constexpr Cell displayRoutineChange{24, row::display + 1};
inline constexpr Cell displayMaskCharacter{29, row::display + 1};
inline constexpr Cell segmentBase{30, row::display + 1};
inline constexpr Cell formatPointerPrefix{31, row::display + 1};
inline constexpr Cell displayScanMask{32, row::display + 1};
inline constexpr Cell displayVectorMarks{33, row::display + 1};
inline constexpr Cell frameInputPin{0, row::special};
inline constexpr Cell frameInputStart{1, row::special};
inline constexpr Cell frameInputLength{2, row::special};
inline constexpr Cell frameCounter{3, row::special};
inline constexpr Cell softwareI2cData{4, row::special};
inline constexpr Cell softwareI2cWrite{5, row::special};
inline constexpr Cell softwareI2cControl{6, row::special};
inline constexpr Cell softwareI2cFarPointer{7, row::special};
inline constexpr Cell routineTitles{32, row::special};
inline constexpr Cell tracedBytes{33, row::special};
inline constexpr Cell fastTraceMark{34, row::special};
inline constexpr Cell frameOutputPin{0, row::special + 1};
inline constexpr Cell frameOutputStart{1, row::special + 1};
inline constexpr Cell frameOutputLength{2, row::special + 1};
inline constexpr Cell frameSum{3, row::special + 1};
inline constexpr Cell softwareI2cClock{4, row::special + 1};
inline constexpr Cell softwareI2cRead{5, row::special + 1};
inline constexpr Cell softwareI2cPointer{6, row::special + 1};
inline constexpr Cell softwareI2cMode{7, row::special + 1};
inline constexpr Cell clockOptions{32, row::special + 1};
inline constexpr Cell traceFrequency{33, row::special + 1};
inline constexpr Cell firstDisplayFormat{0, row::displayFormats};
inline constexpr Cell numericFields{32, row::displayFormats};  ///< most in one format
inline constexpr Cell fieldsFromLeft{33, row::displayFormats}; ///< "1": a format has some
inline constexpr Cell keyTranslation{35, row::displayFormats};
inline constexpr Cell displayType{32, row::displayFormats + 1}; ///< 0: none
inline constexpr Cell characterTable{32, row::displayWork};
inline constexpr Cell resetVector{0, row::interruptVectors};
inline constexpr Cell softwareInterrupt{1, row::interruptVectors};
inline constexpr Cell externalInterrupt{2, row::interruptVectors};
inline constexpr Cell pllInterrupt{3, row::interruptVectors};
inline constexpr Cell timer1Channel0Interrupt{4, row::interruptVectors};
inline constexpr Cell timer1Channel1Interrupt{5, row::interruptVectors};
inline constexpr Cell timer1OverflowInterrupt{6, row::interruptVectors};
inline constexpr Cell timer2Channel0Interrupt{7, row::interruptVectors};
inline constexpr Cell timer2Channel1Interrupt{8, row::interruptVectors};
inline constexpr Cell timer2OverflowInterrupt{9, row::interruptVectors};
inline constexpr Cell serialReceiveInterrupt{13, row::interruptVectors};
inline constexpr Cell serialTransmitInterrupt{14, row::interruptVectors};
inline constexpr Cell keyboardInterrupt{15, row::interruptVectors};
inline constexpr Cell converterInterrupt{16, row::interruptVectors};
inline constexpr Cell timeBaseInterrupt{17, row::interruptVectors};
inline constexpr Cell vectorsUsed{32, row::interruptVectors};
inline constexpr Cell firstDataSheet{33, row::interruptVectors};
inline constexpr Cell programFirmwareType{35, row::interruptVectors};
inline constexpr Cell stateSegments{32, row::states};       ///< of 8 sequences, four in each row
inline constexpr Cell stateCalls{36, row::states};          ///< see stateCallsOf()
inline constexpr Cell stateTableForms{32, row::states + 2}; ///< of 8 sequences, four in each row
inline constexpr Cell firstDefinition{0, row::definitions + 1}; ///< its value
inline constexpr Cell chipDefinition{35, row::definitions + 1}; ///< what the chip makes of it
inline constexpr Cell i2cMode{0, row::i2cPort};
inline constexpr Cell i2cFrequency{1, row::i2cPort}; ///< hertz
inline constexpr Cell i2cReceiveBuffer{26, row::i2cPort};
inline constexpr Cell i2cTransmitBuffer{27, row::i2cPort};
inline constexpr Cell i2cReceiveFlag{28, row::i2cPort};
inline constexpr Cell i2cReceiveLength{32, row::i2cPort};
inline constexpr Cell i2cTransmitLength{33, row::i2cPort};
inline constexpr Cell i2cDivider{34, row::i2cPort};         ///< three binary digits
inline constexpr Cell communicationPorts{35, row::i2cPort}; ///< those that the chip offers
inline constexpr Cell serial2Mode{0, row::secondSerialPort};
inline constexpr Cell serial2Rate{2, row::secondSerialPort}; ///< baud
inline constexpr Cell serial2DataBits{3, row::secondSerialPort};
inline constexpr Cell serial2Parity{4, row::secondSerialPort};
inline constexpr Cell serial2ControlPin{9, row::secondSerialPort};
inline constexpr Cell serial2ReceiveBuffer{17, row::secondSerialPort};
inline constexpr Cell serial2TransmitBuffer{18, row::secondSerialPort};
inline constexpr Cell serial2ReceiveFlag{19, row::secondSerialPort};
inline constexpr Cell serial2ReceiveCounter{20, row::secondSerialPort};
inline constexpr Cell serial2TransmitCount{21, row::secondSerialPort};
inline constexpr Cell serial2TransmitCounter{22, row::secondSerialPort};
inline constexpr Cell serial2RestoreCycles{23, row::secondSerialPort};
inline constexpr Cell serial2Characters{24, row::secondSerialPort}; ///< as `serialMode`
inline constexpr Cell serial2ModeFlag{25, row::secondSerialPort};
inline constexpr Cell serial2ModeCharacter{26, row::secondSerialPort};
inline constexpr Cell serial2Check{27, row::secondSerialPort}; ///< "0": a sum
inline constexpr Cell serial2Xon{28, row::secondSerialPort};
inline constexpr Cell serial2Xoff{29, row::secondSerialPort};
inline constexpr Cell serial2Smallest{30, row::secondSerialPort};
inline constexpr Cell serial2Largest{31, row::secondSerialPort};
inline constexpr Cell serial2ReceiveLength{32, row::secondSerialPort};
inline constexpr Cell serial2TransmitLength{33, row::secondSerialPort};
inline constexpr Cell serial2Divider{34, row::secondSerialPort};
inline constexpr Cell serial2Group{35, row::secondSerialPort};
inline constexpr Cell serialPortsExchanged{36, row::secondSerialPort};
inline constexpr Cell serial2PinSharable{37, row::secondSerialPort};
inline constexpr Cell serial2PinShared{38, row::secondSerialPort};
inline constexpr Cell flashBufferLength{32, row::ramVectors + 3};
inline constexpr Cell projectStart{0, row::project}; ///< date
inline constexpr Cell projectVersion{1, row::project};
inline constexpr Cell flashInterval{6, row::project};
inline constexpr Cell programInterval{8, row::project};
inline constexpr Cell shortRamInterval{9, row::project};
inline constexpr Cell projectSerialPort{14, row::project};
inline constexpr Cell userCrystal{15, row::project};
inline constexpr Cell projectPortList{16, row::project};
inline constexpr Cell projectIrqVoltage{17, row::project};
inline constexpr Cell projectLinkTime{18, row::project};
inline constexpr Cell versionTag{33, row::project};
inline constexpr Cell lastChange{0, row::project + 1}; ///< date
inline constexpr Cell versionDate{1, row::project + 1};
inline constexpr Cell ramInterval{6, row::project + 1};
inline constexpr Cell dataRamInterval{7, row::project + 1};
inline constexpr Cell extendedRamInterval{9, row::project + 1};
inline constexpr Cell projectProgrammer{14, row::project + 1};
inline constexpr Cell monitorCrystal{15, row::project + 1};
inline constexpr Cell projectDedicatedPort{16, row::project + 1};
inline constexpr Cell projectBootloaderOnly{17, row::project + 1};
inline constexpr Cell projectPowerOffTime{18, row::project + 1};
inline constexpr Cell versionTagDate{33, row::project + 1};
inline constexpr Cell askBeforeBurning{0, row::environment};
inline constexpr Cell restartButton{1, row::environment};
inline constexpr Cell markVersions{2, row::environment};
inline constexpr Cell fastTracing{3, row::environment};
inline constexpr Cell modemSignals{4, row::environment};
inline constexpr Cell menuMode{5, row::environment};
inline constexpr Cell oscillatorTrim{7, row::environment};
inline constexpr Cell linkTime{8, row::environment}; ///< milliseconds
inline constexpr Cell showLink{9, row::environment};
inline constexpr Cell burnProgramOnly{10, row::environment};
inline constexpr Cell saveBeforeBurning{11, row::environment};
inline constexpr Cell monitorFrequency{12, row::environment}; ///< hertz
inline constexpr Cell powerOffTime{13, row::environment};     ///< milliseconds
inline constexpr Cell showMonitorLink{14, row::environment};
inline constexpr Cell irqVoltageOff{15, row::environment};
inline constexpr Cell monitorToPorts{16, row::environment};
inline constexpr Cell burnBootloaderOnly{17, row::environment};
inline constexpr Cell bootloaderRate{18, row::environment}; ///< baud
inline constexpr Cell usbDelay{19, row::environment};       ///< milliseconds
inline constexpr Cell terminalFormat{21, row::environment};
inline constexpr Cell terminalSettings{22, row::environment};
inline constexpr Cell dedicatedPort{23, row::environment};
inline constexpr Cell portNumber{24, row::environment};
inline constexpr Cell programmerType{25, row::environment};
inline constexpr Cell firmwareType{26, row::environment};
inline constexpr Cell portList{27, row::environment};
inline constexpr Cell particularOptions{28, row::environment};
inline constexpr Cell unifiedMemory{29, row::environment};
inline constexpr Cell assemblerDelay{30, row::environment};
inline constexpr Cell forcedDelay{31, row::environment};
inline constexpr Cell bootloaderMode{32, row::environment};
inline constexpr Cell grapherVariables{36, row::environment};
inline constexpr Cell wirelessProgramming{37, row::environment};
inline constexpr Cell dataSheet{0, row::dataSheets}; ///< first entry of the first one
inline constexpr Cell firstFastTask{0, row::fastTasks};
inline constexpr Cell secondFastTask{1, row::fastTasks};
inline constexpr Cell firstLateFastTask{16, row::fastTasks};
inline constexpr Cell fastTasksUsed{33, row::fastTasks};     ///< slots in use, both halves
inline constexpr Cell fastTaskSlots{34, row::fastTasks};     ///< slots in use
inline constexpr Cell lateFastTaskSlots{35, row::fastTasks}; ///< slots in use

} // namespace cell

/// Where the names of the routines 0 to 29 stand, ten in each scan group.
constexpr Cell routineName(int routine) {
    return inRows({group::routines, row::fastGroup}, routine, 10);
}
/// The same of the functional modules 0 to 63.
constexpr Cell moduleName(int module) {
    constexpr int inFirstRow = 32;
    return module < inFirstRow ? Cell{module, row::modules}
                               : Cell{module - inFirstRow, row::moreModules};
}

/// The same of the sequences 0 to 7.
constexpr Cell sequenceNameCell(int sequence) {
    return {group::sequences + sequence, row::fastGroup};
}

/// Two things that the chip's template reads of a sequence (0 to 7): the first segment of its
/// states, and the form of the table in which they stand.
constexpr Cell stateSegmentOf(int sequence) {
    return inRows(cell::stateSegments, sequence, 4);
}
constexpr Cell stateTableFormOf(int sequence) {
    return inRows(cell::stateTableForms, sequence, 4);
}

/// "1": the states of a sequence (0 to 7) are called. It then keeps the state before the present
/// one.
constexpr Cell stateCallsOf(int sequence) {
    return inRows(cell::stateCalls, sequence, 2);
}
