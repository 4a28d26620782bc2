#pragma once

/// Where the parts of a program lie: the segments have fixed numbers, the same in every program.
namespace segment {

inline constexpr int count = 452;

inline constexpr int initialization = 0;
inline constexpr int normalTasks = 2; ///< 32 of them
inline constexpr int slowTasks = 34;  ///< 32 of them
inline constexpr int routines = 130;  ///< 30 of them
inline constexpr int preconfiguration = 193;
inline constexpr int postconfiguration = 194;
inline constexpr int coldStart = 195;

inline constexpr int scanTasksPerGroup = 32;
inline constexpr int routineCount = 30;
inline constexpr int sequenceCount = 8;
inline constexpr int statesPerSequence = 32;
inline constexpr int moduleCount = 64;
inline constexpr int fastTaskCount = 32; ///< 16 before the scan tasks, 16 after them

/// First state of sequence 0 to 7; the others follow it.
constexpr int firstState(int sequence) {
    constexpr int a = 66, c = 196;
    return sequence < 2 ? a + sequence * statesPerSequence : c + (sequence - 2) * statesPerSequence;
}

constexpr bool isRoutine(int segment) {
    return segment >= routines && segment < routines + routineCount;
}

/// Sequence that a segment is a state of, -1 when it is none.
constexpr int sequenceOf(int segment) {
    for (int sequence = 0; sequence < sequenceCount; ++sequence)
        if (segment >= firstState(sequence) && segment < firstState(sequence) + statesPerSequence)
            return sequence;
    return -1;
}

/// Functional module 0 to 63.
constexpr int module(int index) {
    constexpr int first = 161, second = 388, inFirst = 32;
    return index < inFirst ? first + index : second + index - inFirst;
}

/// The functional module that a segment is, -1 when it is none.
constexpr int moduleOf(int segment) {
    for (int index = 0; index < moduleCount; ++index)
        if (module(index) == segment)
            return index;
    return -1;
}

/// Fast task 0 to 31.
constexpr int fastTask(int slot) {
    constexpr int before = 1, moreBefore = 420, after = 160, moreAfter = 436, perGroup = 16;
    if (slot < perGroup)
        return slot == 0 ? before : moreBefore + slot - 1;
    return slot == perGroup ? after : moreAfter + slot - perGroup - 1;
}

/// The scan group whose task a segment is: 0 is the fast one, and -1 stands for any other sheet.
constexpr int groupOfTask(int segment) {
    if (segment >= normalTasks && segment < slowTasks + scanTasksPerGroup)
        return segment < slowTasks ? 1 : 2;
    for (int slot = 0; slot < fastTaskCount; ++slot)
        if (fastTask(slot) == segment)
            return 0;
    return -1;
}

} // namespace segment
