#include "build/codegen/optional_pieces.h"
#include "platform/text.h"
#include "support/printers.h"

#include <gtest/gtest.h>

TEST(OptionalPieces, StayWhenTheProgramNeedsThem) {
    const QString pieces = u";WHEN USED UNO_ OTRO_\r\nUNO_:\tJSR\tDOS_\r\n;END USED\r\n"
                           ";WHEN USED DOS_\r\nDOS_:\tBRA\tDOS_\r\n;END USED\r\n"
                           ";WHEN USED 2,RELOJ_\r\nBIT_:\tBSET\t2,RELOJ_\r\n;END USED\r\n"_s;
    const struct {
        QString instruction, labels;
    } cases[] = {
        {u"NOP\t; UNO_"_s, {}},
        {u"LDA\tNINGUNO_"_s, {}},
        {u"JSR\tdos_"_s, u"DOS_"_s},
        {u"LDA\t{OTRO_ + 1}"_s, u"UNO_DOS_"_s},
        {u"BRSET\t2,RELOJ_,*"_s, u"BIT_"_s},
        {u"BRSET\t3,RELOJ_,*"_s, {}},
        {u"MOV\tRELOJ_,$40"_s, u"BIT_"_s},
        {u"MOV\t#4,RELOJ_"_s, {}},
    };
    for (const auto &[instruction, labels] : cases) {
        QString kept;
        for (const QString &line :
             withoutUnusedPieces(pieces + u"\t\t"_s + instruction).split(lineEnd)) {
            EXPECT_FALSE(line.startsWith(u';'));
            kept += AssemblyLine::parse(line).label.toString().remove(u':');
        }
        EXPECT_EQ(kept, labels) << instruction;
    }
}
