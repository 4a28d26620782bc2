#include "build/remarks/build_remarks.h"

#include "build/remarks/finders.h"

QList<BuildRemark> remarksOn(const BuildContext &context) {
    constexpr std::optional<BuildRemark> (*finders[])(const ProgramSurvey &) = {
        findUntrueClock,     findSharedMemory,     findMisreadEdge,     findUnsignedComparison,
        findLostOutput,      findForeignStateFlag, findIdleSequence,    findUnsavedState,
        findMissedStateEnd,  findSpentDelay,       findUnchosenOperand, findMixedSizes,
        findUnchosenField,   findButtonOnOutput,   findCutDevice,       findWornFlash,
        findStarvedTransfer, findHalfRegister,     findMisreadTable,    findSharedFlag,
        findTypedDigits,     findCorrectedMeasure, findSharedPlace,     findMisfitArgument,
        findUnsentPlace,     findReplacedResult,   findEndlessDelay,    findResumedTimer,
        findEdgeAtStart};
    const ProgramSurvey survey(context);
    QList<BuildRemark> remarks;
    for (const auto find : finders)
        if (const std::optional<BuildRemark> remark = find(survey))
            remarks += *remark;
    return remarks;
}
