#pragma once

#include "chip/test_chip.h"
#include "platform/text.h"
#include "support/printers.h"

#include <gtest/gtest.h>

inline constexpr double megahertzBus = 4e6; ///< the crystal that makes a cycle a microsecond

/// A chip with a bus of 1 MHz that runs these lines, with "|" between them, and then idles at FIN_.
/// Every interrupt leads to `handler`, and from there back.
inline TestChip chipRunning(QString lines, QString handler = {}) {
    TestChip chip = TestChip::withProgram(
        u"\tORG $8000\nINICIO_:\n\t%1\nFIN_: STA $FFFF\n\tBRA FIN_\nINT_:\n\t%2\n\tRTI\n"
        "\tORG $FFDC\n%3\tDC.W INICIO_\n"_s.arg(lines.replace(u"|"_s, u"\n\t"_s),
                                                handler.replace(u"|"_s, u"\n\t"_s),
                                                u"\tDC.W INT_\n"_s.repeated(17)));
    chip.setCrystal(megahertzBus);
    return chip;
}

/// Lines that copy these ones to RAM and call them there.
inline QString inRam(const QString &lines) {
    return u"CLRH|CLRX|LDA RUTINA_,X|STA $100,X|INCX|BNE * - 7|JSR $100|JMP FIN_\nRUTINA_:|%1|RTS"_s
        .arg(lines);
}
