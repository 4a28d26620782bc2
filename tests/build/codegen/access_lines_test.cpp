#include "build/codegen/access_lines.h"
#include "build/codegen/brief_code.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(AccessLines, FitThePlacesOfTheirOperands) {
    const struct {
        QString first, second, line, code, result;
    } cases[] = {
        {u"[[R]]"_s, {}, u"ACL(1,A)"_s, u"CLRA"_s, u"MAM"_s},
        {u"[[D]]"_s, {}, u"ASA(1,M)"_s, u"TAX; CLRH"_s, u"MDX"_s},
        {u"[[E]]"_s, {}, u"ALD(1,M)"_s, u"LDHX ACUM0_"_s, {}},
        {u"[[A]]"_s, {}, u"ALA(1,A)LDA?"_s, {}, {}},
        {u"[[I]]"_s, {}, u"ASX(1,M)?"_s, u"?"_s, {}},
        {u"DAT00_"_s, {}, u"ALA(1,M)\t\tLDA\t<.1.>"_s, u"LDA <.1.>"_s, {}},
        {u"DAT00_"_s, {}, u"ALA(1,M)"_s, {}, {}},

        {u"100"_s, u"[[R]]"_s, u"AMV(1,2,K,A)"_s, u"LDA #!100"_s, u"MAM"_s},
        {u"LIMITE"_s, u"[[R]]"_s, u"AMV(1,2,K,A)"_s, u"LDA #{LIMITE & !255}"_s, u"MAM"_s},
        {u"3"_s, u"[[A]]"_s, u"AMV(1,2,k,R)"_s, u"MOV #!8,ACUM0_"_s, u"MRM"_s},
        {u"3"_s, u"[[A]]"_s, u"AMV(1,2,k,X)"_s, u"LDX #!8"_s, u"MXM"_s},
        {u"DAT00_"_s, u"[[X]]"_s, u"AMV(9,2,M,A)"_s, u"LDA {DAT00_ + 1}"_s, u"MAM"_s},
        {u"[[D]]"_s, u"[[X]]"_s, u"AMV(1,2,M,M)"_s, u"PSHH; PULX"_s, u"MXX"_s},
        {u"[[D]]"_s, u"[[X]]"_s, u"AMV(9,2,M,M)"_s, {}, u"MXX"_s},
        {u"[[R]]"_s, u"[[X]]"_s, u"AMV(1,2,M,M)"_s, u"LDX ACUM0_"_s, u"MXX"_s},
        {u"DAT00_"_s, u"DAT01_"_s, u"AMV(1,2,M,M)MOV"_s, u"MOV"_s, {}},
        {u"BUF00_,X"_s, u"DAT01_"_s, u"AMV(1,2,M,M)MOV"_s, u"LDA BUF00_,X; STA DAT01_"_s, {}},
        {u"BUF00_,X"_s, u"DAT01_"_s, u"AMV(9,2,M,M)"_s, u"LDA {BUF00_ + 1},X; STA DAT01_"_s, {}},
        {u"BUF00_,X"_s, u"[[A]]"_s, u"AMV(1,2,M,M)"_s, u"LDA BUF00_,X"_s, u"MAM"_s},

        {u"[[A]]"_s, {}, u"ALA"_s, {}, {}},
        {u"[[A]]"_s, {}, u"A"_s, {}, {}},
    };
    for (const auto &[first, second, line, code, result] : cases) {
        GeneratorState state;
        state.Argumento[1] = first;
        state.Argumento[2] = second;
        QString continuation = u"rest"_s;
        EXPECT_EQ(brief(Expandeacceso(line, state, continuation)), code) << first << line;
        EXPECT_EQ(continuation,
                  result.isEmpty() ? u"rest"_s : u"rest\t;CRLF__;DEVICE_OUT="_s + result)
            << first << line;
    }
}

TEST(AccessLines, MoveAnOperandThatIsInNoVariable) {
    GeneratorState state;
    QString continuation;
    state.Argumento[1] = u"[[R]]"_s;
    state.Argumento[2] = u"DAT00_"_s;
    Expandeacceso(u"ASA(1,X)"_s, state, continuation);
    Expandeacceso(u"ASA(2,X)"_s, state, continuation);
    EXPECT_EQ(state.Argumento[1], u"[[X]]");
    EXPECT_EQ(state.Argumento[2], u"DAT00_");
}

} // namespace
