#include "build/templates/conditioning.h"

#include "build/templates/conditioning_steps.h"

bool conditionConfiguration(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    sistema.set(cell::vectorsUsed, {}); // until the vectors are looked through
    settleChip(context);
    settleEnvironment(context);
    if (!settleClocks(context))
        return false;
    settleFlash(sistema);
    settleVectors(context);
    settleCommunication(context);
    settleSequences(sistema);
    settleTasks(context);
    settleDisplayAndKeypad(sistema);
    return true;
}
