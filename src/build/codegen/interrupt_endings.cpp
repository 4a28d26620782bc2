#include "build/codegen/interrupt_endings.h"

#include "model/configuration/tareaveloz.h"
#include "platform/numbers.h"

void writeInterruptEnding(const Sistema61 &sistema, int task, CodeWriter &writer) {
    // The tasks 1 to 3 follow overflow and channels of timer 1, 5 to 7 those of timer 2.
    constexpr int perTimer = 4, timers = 2;
    const int source = task % perTimer;
    if (task < 0 || task >= timers * perTimer || source == 0)
        return;
    const QString timer = u'T' + decimal(task / perTimer + 1);
    if (source == 1) {
        writer.instructions(u"BCLR 7,%1SC_"_s, {timer});
        return;
    }

    const Tareaveloz setup = fastTaskIn(sistema, task - 1).value_or(Tareaveloz());
    const QString channel = decimal(source - 2);
    const QString compare = timer + u"CH"_s + channel;
    const QString start = setup.fromCounter ? timer + u"CNTH_"_s : compare + u"H_"_s;
    const QString status = timer + u"SC"_s + channel + u'_';
    // AIX adds a signed byte.
    constexpr int highestByte = 127;
    const QString addPeriod = setup.modulo <= highestByte
                                  ? u"AIX #!%4; "_s
                                  : u"TXA; ADD #!%5; TAX; PSHH; PULA; ADC #!%6; PSHA; PULH; "_s;
    const QStringList operands = {start,
                                  compare,
                                  status,
                                  decimal(setup.modulo),
                                  decimal(setup.modulo % 256),
                                  decimal(setup.modulo / 256)};

    const bool isMp = right(sistema[cell::chip], 4).startsWith(u"MP"); // "MC68HC908MP16"
    if (isMp && task > perTimer) // its second timer lies beyond the direct page
        writer.instructions(u"LDA %1; PSHA; PULH; LDX %1 + 1; "_s + addPeriod
                                + u"LDA %3; AND #!127; STA %3; PSHH; PULA; STA %2H_; STX %2L_"_s,
                            operands);
    else
        writer.instructions(u"LDHX %1; "_s + addPeriod + u"STHX %2H_; BCLR 7,%3"_s
                                + (isMp ? u"; STHX %2H_"_s : QString()),
                            operands);
}
