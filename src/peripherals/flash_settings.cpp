#include "peripherals/flash_settings.h"

#include "build/resources/flash_plan.h"
#include "peripherals/wiring.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

FlashSettings readFlashSettings(const Sistema61 &sistema) {
    const int served = Tareabarrido::buscar(sistema, group::flash);
    const QString mark = served == noGroup ? QString() : sistema[{group::flash, groupRow(served)}];
    return {.group = served,
            .mode = wholeNumber(mark),
            .erasedFlag = sistema[cell::flashErasedBit],
            .writtenFlag = sistema[cell::flashWrittenBit],
            .eraseCycles = wholeNumber(sistema[cell::flashEraseCycles]),
            .writeCycles = wholeNumber(sistema[cell::flashWriteCycles]),
            .reserves = !sistema[cell::initialDataLength].isEmpty(),
            .reservedLength = sistema[cell::initialDataLength]};
}

void writeFlashSettings(Sistema61 &sistema, const FlashSettings &flash) {
    const QString mark = flash.mode > 0 ? upper(flashModeNames.value(flash.mode)) : QString();
    markOnlyGroup(sistema, group::flash, flash.group, mark);
    if (mark.isEmpty())
        return;
    sistema.set(cell::flashErasedBit, flash.erasedFlag);
    sistema.set(cell::flashWrittenBit, flash.writtenFlag);
    sistema.set(cell::flashEraseCycles, decimal(flash.eraseCycles));
    sistema.set(cell::flashWriteCycles, decimal(flash.writeCycles));
    sistema.set(cell::initialDataLength,
                flash.reserves ? decimal(wholeNumber(flash.reservedLength)) : QString());
}
