#include "build/templates/alias_peripherals.h"

#include "build/resources/clocks.h"
#include "build/resources/scan_groups.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <span>

namespace {

/// The real operand of what is named in a cell. `ending` stands behind the name.
struct PeripheralName {
    int cell;
    QStringView real, ending = {};
};

constexpr PeripheralName serialNames[] = {
    {5, u"0,SCS1_"},            // receive parity flag
    {7, u"7,SCC3_"},            // ninth receive bit
    {8, u"6,SCC3_"},            // ninth transmit bit
    {1, u"CNDATRX_", u"_RXD"},  // internal counters
    {1, u"CNDATTX_", u"_TXD"},  //
    {20, u"RXCNT_"},            // receive counter
    {22, u"RXBUF_"},            // receive buffer
    {23, u"TXCNT_"},            // transmit counter
    {25, u"TXBUF_"},            // transmit buffer
    {26, u"CNCOMRX_", u"_RXD"}, // data counts
    {26, u"CNCOMTX_", u"_TXD"}, //
    {27, u"FNCOMRX_", u"_RXD"}, // function codes
    {27, u"FNCOMTX_", u"_TXD"}, //
    {28, u"DRCOMRX_", u"_RXD"}, // internal addresses
    {28, u"DRCOMTX_", u"_TXD"}, //
};

constexpr PeripheralName synchronousNames[] = {
    {2, u"1,SPCR_"},   // enable flag
    {3, u"5,SPCR_"},   // master or slave
    {5, u"2,SPCR_"},   // wired-or flag
    {6, u"4,SPCR_"},   // clock polarity
    {7, u"3,SPCR_"},   // clock phase
    {8, u"7,SPSCR_"},  // receiver full
    {9, u"5,SPSCR_"},  // overflow
    {10, u"4,SPSCR_"}, // fault
    {11, u"3,SPSCR_"}, // transmitter empty
    {12, u"2,SPSCR_"}, // overflow enable
    {0, u"SPDR_"},     // data register
    {15, u"SPRXF_"},   // receive buffer
    {16, u"SPTXF_"},   // transmit buffer
    {22, u"SPCNT_"},   // communication counter
    {23, u"SPWDG_"},   // reset counter
};

constexpr PeripheralName i2cNames[] = {
    {3, u"MMADR_"},    // address register
    {4, u"MMDRR_"},    // receive data register
    {5, u"MMDTR_"},    // transmit data register
    {6, u"MMCRDR_"},   // CRC data register
    {7, u"MMFDR_"},    // frequency divider register
    {8, u"MMCR1_"},    // first control register
    {9, u"5,MMCR1_"},  // busy-clear flag
    {10, u"1,MMCR1_"}, // current-CRC flag
    {11, u"MMCR2_"},   // second control register
    {12, u"5,MMCR2_"}, // bus-busy flag
    {13, u"0,MMCR2_"}, // CRC-check flag
    {14, u"MMSR_"},    // status register
    {15, u"7,MMSR_"},  // receive interrupt flag
    {16, u"6,MMSR_"},  // transmit interrupt flag
    {17, u"5,MMSR_"},  // address-match flag
    {18, u"4,MMSR_"},  // slave read/write flag
    {19, u"3,MMSR_"},  // acknowledge flag
    {20, u"2,MMSR_"},  // CRC-done flag
    {21, u"1,MMSR_"},  // transmit-buffer-empty flag
    {22, u"0,MMSR_"},  // receive-buffer-full flag
};

constexpr PeripheralName secondSerialNames[] = {
    {6, u"7,S1S1_"},   // transmit-buffer-empty flag
    {7, u"6,S1S1_"},   // transmission-complete flag
    {8, u"5,S1S1_"},   // byte-received flag
    {9, u""},          // transmit control port bit
    {10, u"S1DR_"},    // data register
    {11, u"S1BR_"},    // baud register
    {12, u"S1S1_"},    // first status register
    {13, u"S1S2_"},    // second status register
    {14, u"S1C1_"},    // first control register
    {15, u"S1C2_"},    // second control register
    {16, u"S1C3_"},    // third control register
    {17, u""},         // receive buffer
    {18, u""},         // transmit buffer
    {19, u""},         // frame-received flag
    {20, u"SCRXCNT_"}, // receive counter
    {21, u"SCTXNUM_"}, // transmit data count register
    {22, u"SCTXCNT_"}, // transmit counter
};

/// The same for both timers: `bit`, "T1" or "T2", `ending`.
struct TimerName {
    int cell;
    QStringView bit, ending;
};

constexpr TimerName timerNames[] = {
    {2, u"", u"CNTH_"},   // counter register, high byte
    {3, u"", u"CNTL_"},   // counter register, low byte
    {4, u"", u"MODH_"},   // modulo register, high byte
    {5, u"", u"MODL_"},   // modulo register, low byte
    {7, u"7,", u"SC_"},   // overflow bit
    {8, u"5,", u"SC_"},   // stop bit
    {9, u"4,", u"SC_"},   // reset bit
    {11, u"", u"CH0H_"},  // channel 0 register, high byte
    {12, u"", u"CH0L_"},  // channel 0 register, low byte
    {13, u"7,", u"SC0_"}, // channel 0 event flag
    {14, u"0,", u"SC0_"}, // channel 0 maximum-cycle flag
    {15, u"1,", u"SC0_"}, // channel 0 toggle flag
    {22, u"", u"CH1H_"},  // channel 1 register, high byte
    {23, u"", u"CH1L_"},  // channel 1 register, low byte
    {24, u"7,", u"SC1_"}, // channel 1 event flag
    {25, u"0,", u"SC1_"}, // channel 1 maximum-cycle flag
    {26, u"1,", u"SC1_"}, // channel 1 toggle flag
};

void addNames(const Sistema61 &sistema, AliasTable &aliases, int row,
              std::span<const PeripheralName> names) {
    for (const auto &[cell, real, ending] : names)
        if (const QString &name = sistema.Interfaz(cell, row); !name.isEmpty())
            aliases.addBracketed(QString(name).append(ending), real.toString());
}

} // namespace

void addKeyboardNames(const Sistema61 &sistema, AliasTable &aliases) {
    if (sistema[cell::keyboardInterrupt] == u"__NOT_USED__")
        return;
    aliases.add(u"[CTRL_KEYB]"_s, u"INTKBSCR_"_s);
    aliases.add(u"[REG_KEYB]"_s, u"INTKBIER_"_s);
}

void addSerialNames(const Sistema61 &sistema, AliasTable &aliases) {
    if (!ofAllGroups(sistema, group::serialPort).isEmpty())
        addNames(sistema, aliases, row::serialPort, serialNames);
}

void addSynchronousNames(const Sistema61 &sistema, AliasTable &aliases) {
    if (sistema[cell::allCommunication].contains(u'S'))
        addNames(sistema, aliases, row::synchronousPort, synchronousNames);
}

void addI2cNames(const Sistema61 &sistema, AliasTable &aliases) {
    if (ofAllGroups(sistema, group::communication).contains(u'I'))
        addNames(sistema, aliases, row::i2cPort, i2cNames);
}

void addSecondSerialNames(const Sistema61 &sistema, AliasTable &aliases) {
    if (ofAllGroups(sistema, group::communication).contains(u'C'))
        addNames(sistema, aliases, row::secondSerialPort, secondSerialNames);
}

void addClockNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr int clocks = 7;
    const auto name = [&](int clock) {
        return sistema.Interfaz(cell::firstClock.cell + clock - 1, cell::firstClock.row);
    };
    for (int clock = 1; clock <= clocks; ++clock)
        if (!name(clock).isEmpty())
            aliases.addBracketed(name(clock), decimal(clock) + u",CLOCK_"_s);

    for (int clock = 2; clock <= clocks; ++clock)
        if (const QString counter = counterOfClock(sistema, clock); !counter.isEmpty())
            aliases.addBracketed(counter, u"CNCK1%1_"_s.arg(clock));
}

void addPulseNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr int pulses = 8;
    for (int bit = 0; bit < pulses; ++bit) {
        if (const QString &pulse = sistema[inPairs(cell::squarePulses, bit)]; !pulse.isEmpty())
            aliases.addBracketed(pulse, decimal(bit) + u",WAVES_"_s);
        if (const QString &tick = sistema[inPairs(cell::ticks, bit)]; !tick.isEmpty())
            aliases.addBracketed(tick, decimal(bit) + u",PTICKS_"_s);
    }
}

void addTimerNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr int timers = 2;
    for (const auto &[cell, bit, ending] : timerNames)
        for (int timer = 0; timer < timers; ++timer)
            if (const QString &name = sistema.Interfaz(cell, row::timers + timer); !name.isEmpty())
                aliases.addBracketed(name, u"%1T%2%3"_s.arg(bit).arg(timer + 1).arg(ending));

    constexpr int eventFlags[] = {13, 24}; // of the channels 0 and 1
    for (int timer = 0; timer < timers; ++timer) {
        for (int channel = 0; channel < int(std::size(eventFlags)); ++channel) {
            const QString &name = sistema.Interfaz(eventFlags[channel], row::timers + timer);
            if (name.isEmpty())
                continue;
            const QString control = u"T%1SC%2_"_s.arg(timer + 1).arg(channel);
            aliases.addBracketed(name + u"_ENAB"_s, u"6,"_s + control);
            aliases.addBracketed(name + u"_CTRL"_s, control);
        }
    }
}

void addSoftwareI2cNames(const Sistema61 &sistema, AliasTable &aliases) {
    for (const Cell flag : {cell::softwareI2cWrite, cell::softwareI2cRead})
        if (const QString &name = sistema[flag]; !name.isEmpty())
            aliases.addBracketed(name, Aliastoreal(aliases, name).text);
}

void addLibraryNames(const Sistema61 &sistema, AliasTable &aliases, const QString &lines) {
    static const QRegularExpression definition(uR"(;DEFINE...(\d\d)(\d\d)(.)\t([^:\r\n]*):)"_s);
    for (auto found = definition.globalMatch(lines); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        const Cell place{wholeNumber(match.capturedView(1)), wholeNumber(match.capturedView(2))};
        const QString &name = sistema[place];
        if (name.isEmpty())
            continue;
        if (match.capturedView(3) == u']')
            aliases.addBracketed(name, match.captured(4));
        else
            aliases.add(name, match.captured(4));
    }
}
