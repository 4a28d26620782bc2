#include "build/remarks/build_remarks.h"

#include "build/remarks/finders.h"

namespace {

std::optional<BuildRemark> findSharedMemories(const BuildContext &context) {
    const QStringList shared = sharedMemories(context);
    if (shared.isEmpty())
        return {};
    return BuildRemark{
        u"Los Temporizadores o Flancos que Usan %1 Trabajarán Mal, Porque lo Cambian más de una "
        "Vez en Cada Vuelta. Déle a Cada Uno su Propia Variable o Bit, y Llame una Sola Vez la "
        "Rutina o el Proceso que los Tenga"_s.arg(shared.join(u", "_s))};
}

} // namespace

QList<BuildRemark> remarksOn(const BuildContext &context) {
    constexpr std::optional<BuildRemark> (*finders[])(const BuildContext &) = {
        findUntrueClock,    findSharedMemories,   findMisreadEdge,  findUnsignedComparison,
        findLostOutput,     findForeignStateFlag, findIdleSequence, findMissedStateEnd,
        findSpentDelay,     findUnchosenOperand,  findMixedSizes,   findUnchosenField,
        findButtonOnOutput, findCutDevice};
    QList<BuildRemark> remarks;
    for (const auto find : finders)
        if (const std::optional<BuildRemark> remark = find(context))
            remarks += *remark;
    return remarks;
}
