#include "build/codegen/interrupt_endings.h"

#include "platform/numbers.h"

namespace {

/// How the user set up the timer interrupt, from a fixed-width record of the option store.
struct FastTask {
    bool fromNow = false; ///< the next time counts from now, not from the last one
    int period = 0;

    static FastTask parse(QStringView record) {
        return {mid(record, 4, 1) == u"1", wholeNumber(mid(record, 9, 6))};
    }
};

FastTask fastTask(const Sistema61 &sistema, int vector) {
    constexpr int optionBeforeFirst = 247;
    return FastTask::parse(sistema.Params(optionBeforeFirst + vector));
}

} // namespace

void writeInterruptEnding(const Sistema61 &sistema, int vector, CodeWriter &writer) {
    // Vectors 1 to 3 are overflow and two channels of timer 1, 5 to 7 those of timer 2.
    constexpr int perTimer = 4, timers = 2;
    const int source = vector % perTimer;
    if (vector < 0 || vector >= timers * perTimer || source == 0)
        return;
    const QString timer = u'T' + decimal(vector / perTimer + 1);
    if (source == 1) {
        writer.instructions(u"BCLR 7,%1SC_"_s, {timer});
        return;
    }

    const FastTask task = fastTask(sistema, vector);
    const QString channel = decimal(source - 2);
    const QString compare = timer + u"CH"_s + channel;
    const QString start = task.fromNow ? timer + u"CNTH_"_s : compare + u"H_"_s;
    const QString status = timer + u"SC"_s + channel + u'_';
    // AIX adds a signed byte.
    constexpr int highestByte = 127;
    const QString addPeriod = task.period <= highestByte
                                  ? u"AIX #!%4; "_s
                                  : u"TXA; ADD #!%5; TAX; PSHH; PULA; ADC #!%6; PSHA; PULH; "_s;
    const QStringList operands = {start,
                                  compare,
                                  status,
                                  decimal(task.period),
                                  decimal(task.period % 256),
                                  decimal(task.period / 256)};

    const bool isMp = right(sistema[cell::chip], 4).startsWith(u"MP"); // "MC68HC908MP16"
    if (isMp && vector > perTimer) // its second timer lies beyond the direct page
        writer.instructions(u"LDA %1; PSHA; PULH; LDX %1 + 1; "_s + addPeriod
                                + u"LDA %3; AND #!127; STA %3; PSHH; PULA; STA %2H_; STX %2L_"_s,
                            operands);
    else
        writer.instructions(u"LDHX %1; "_s + addPeriod + u"STHX %2H_; BCLR 7,%3"_s
                                + (isMp ? u"; STHX %2H_"_s : QString()),
                            operands);
}
