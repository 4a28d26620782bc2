#include "build/codegen/operand_tokens.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

QString replaced(QString line, GeneratorState &state) {
    replaceOperandTokens(line, state);
    return line;
}

TEST(OperandTokens, StandForAnOperandOrAPartOfIt) {
    const struct {
        QString operand, line, result;
    } cases[] = {
        {u"3,PORTA_"_s, u"<.1.> <.1]> <.1,> <.1+> <.1->"_s, u"3,PORTA_ 8 3 4 2"_s},
        {u"1000"_s, u"#!<.1:> #!<.1;> <.1+>"_s, u"#!3 #!232 1001"_s},
        {u"-1"_s, u"<.1.>"_s, u"-1"_s},
        {u"2:0010:0020:0030"_s, u"<.1^> <.1/> <.1&> <.1}>"_s, u"0010 0020 0030 0010:0020:0030"_s},
        {u"DAT00_"_s, u"<.1.> <.1]> <.1,>"_s, u"DAT00_ {1 << (DAT00_ & 7)} {DAT00_ & 7}"_s},
        {u"DAT00_"_s, u"#!<.1:>"_s, u"#{(DAT00_ / !256) & !255}"_s},
        {u"DAT00_"_s, u"LDX\t<.1+>"_s, u"LDX\t{DAT00_ + 1}"_s},
        {u"{DAT00_ + !1}"_s, u"BSET\t<.1,>"_s, u"BSET\t{(DAT00_ + !1) & 7}"_s},
        {u"{{:VAR:} + !1}"_s, u"<.1,>"_s, u"{((:VAR:) + !1) & 7}"_s},
        // What stands behind a replaced token is still read; what is no token stays.
        {u"A > B"_s, u"a > b, <.1.> > <.1.>"_s, u"a > b, A > B > A > B"_s},
        {u""_s, u"<.1.>"_s, u""_s},
    };
    for (const auto &[operand, line, result] : cases) {
        GeneratorState state;
        state.Argumento[1] = operand;
        EXPECT_EQ(replaced(line, state), result) << operand;
    }
}

TEST(OperandTokens, TakeTheMarkOffAValueThatARowHandsOn) {
    GeneratorState state;
    state.Argumento[1] = u"{STD067_ - ROMET0_ | $40}"_s;
    const QString low = u"{((STD067_ - ROMET0_) % !256) & !255}"_s;
    const QString marked = u"{((STD067_ - ROMET0_ | $40) % !256) & !255}"_s;
    EXPECT_EQ(replaced(u"<.1;>"_s, state), marked);
    EXPECT_EQ(replaced(u"<.1%>"_s, state), low);
    EXPECT_EQ(replaced(u"<.1;>"_s, state), marked);

    state.Operandopendiente = u"DAT00_"_s;
    EXPECT_EQ(replaced(u"<.1%> <.1;>"_s, state), low + u' ' + low);
    state.Argumento[1] = u"{STD067_ | $4000}"_s;
    EXPECT_EQ(replaced(u"<.1!> <.1|>"_s, state), u"{STD067_} {STD067_}"_s);
}

} // namespace
