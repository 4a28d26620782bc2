#include "build/templates/conditioning.h"

#include "build/resources/converter.h"
#include "build/templates/conditioning_steps.h"

void conditionConfiguration(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    sistema.set(cell::vectorsUsed, {}); // until the vectors are looked through
    settleChip(context);
    settleEnvironment(context);
    settleClocks(context);
    limitConverterValues(sistema);
    settleFlash(sistema);
    settleVectors(context);
    settleCommunication(context);
    settleSequences(sistema);
    settleTasks(context);
    settleDisplayAndKeypad(sistema);
}
