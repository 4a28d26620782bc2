#include "build/remarks/build_remarks.h"

#include "build/remarks/finders.h"

#include <algorithm>

QList<BuildRemark> remarksOn(const BuildContext &context) {
    constexpr QList<BuildRemark> (*finders[])(const ProgramSurvey &) = {
        findUntrueClock,     findSharedMemory,     findMisreadEdge,      findIgnoredSign,
        findLostOutput,      findForeignStateFlag, findIdleSequence,     findUnsavedState,
        findMissedStateEnd,  findSpentDelay,       findUnchosenOperand,  findMixedSizes,
        findUnchosenField,   findButtonOnOutput,   findCutDevice,        findWornFlash,
        findStarvedTransfer, findHalfRegister,     findMisreadTable,     findSharedFlag,
        findTypedDigits,     findCorrectedMeasure, findSharedPlace,      findMisfitArgument,
        findMissingArgument, findUnsentPlace,      findReplacedResult,   findEndlessDelay,
        findResumedTimer,    findEdgeAtStart,      findWordOnSystemByte, findHeldState,
        findOrderedInput,    findDrivenInput,      findEmptyRoutine,     findRepeatedKey,
        findUnendedText,     findIdleRoutine,      findEmptyStart,       findOverwrittenPlace,
        findUncountedState,  findUntakenResult,    findContestedOutput,  findInterruptedRoutine,
        findMissedStart,     findLostTransfer,     findClearedPulse,     findUnloadedIndex,
        findShortBranch};
    const ProgramSurvey survey(context);
    QList<BuildRemark> remarks;
    for (const auto find : finders)
        for (const BuildRemark &remark : find(survey)) {
            const auto isSame = [&remark](const BuildRemark &other) {
                return other.row == remark.row && other.text == remark.text;
            };
            if (std::ranges::none_of(remarks, isSame)) // by another of the block's operands
                remarks += remark;
        }
    return remarks;
}
