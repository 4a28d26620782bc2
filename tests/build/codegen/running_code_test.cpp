#include "build/codegen/extended_addresses.h"
#include "build/codegen/instructions.h"
#include "build/codegen/local_labels.h"
#include "build/codegen/operand_code.h"
#include "platform/numbers.h"
#include "support/printers.h"
#include "support/simulator.h"
#include "support/test_workbench.h"

#include <algorithm>

// What generated instructions do is proved by running them.

namespace {

constexpr int results = 0x200; ///< where the programs leave them, one byte behind the other

/// A whole program around the code; V_ and W_ lie in the direct page or beyond it.
QString program(const QString &code, bool direct = true, const QString &tables = {}) {
    return u"\t\tORG\t$0040\r\nFLAG0_:\tDS.B\t1\r\nACUM0_:\tDS.B\t2\r\nREGA_:\tDS.B\t2\r\n"
           "\t\tORG\t%1\r\nV_:\tDS.B\t2\r\nW_:\tDS.B\t2\r\n"
           "\t\tORG\t$8000\r\nINICIO_:\tRSP\r\n%2\r\nFIN_:\tBRA\tFIN_\r\n%3"
           "\t\tORG\t$FFFE\r\n\t\tDC.W\tINICIO_\r\n"_s.arg(direct ? u"$0080"_s : u"$0180"_s, code,
                                                           tables);
}

QList<int> resultsOf(const QString &text, int count) {
    Simulator simulator = Simulator::withProgram(text);
    simulator.runTo(u"FIN_"_s);
    QList<int> bytes;
    for (int i = 0; i < count; ++i)
        bytes += simulator.byte(results + i);
    return bytes;
}

/// The instructions leave the same beyond the direct page as they do within it.
TEST(RunningCode, ReachesVariablesAnywhere) {
    const QString changes[] = {
        u"INC V@"_s,
        u"DEC V@"_s,
        u"COM V@"_s,
        u"NEG V@"_s,
        u"CLR V@"_s,
        u"ASL V@"_s,
        u"ASR V@"_s,
        u"LSR V@"_s,
        u"ROL V@"_s,
        u"ROR V@"_s,
        u"BSET 3,V@"_s,
        u"BCLR 7,V@"_s,
        u"BSET 0,V@; BCLR 1,V@"_s,
        u"MOV V@,W@"_s,
        u"MOV #!17,V@"_s,
        u"MOV W_,V@"_s,
        u"LDHX #W@; MOV V@,X+; MOV X+,V@"_s,
        u"LDHX V@; AIX #1; STHX W@"_s,
        u"TST V@; BMI * + 4; BSET 0,V@; BSET 1,W@"_s,
        u"BRSET 7,V@,* + 5; BSET 0,V@; BRCLR 0,V@,* + 5; BSET 1,W@"_s,
        u"BRCLR 2,V@,* + 3; ROL W@; BRCLR 7,V@,* + 3; ROL W@"_s,
        u"LDHX #$8203; CPHX V@; BHI * + 4; BSET 0,W@; CPHX W@; BLO * + 4; BSET 1,W@"_s,
        u"LDX #!5; ASL W@; DECX; BNE * - 3"_s,
        u"CLRH; CLRX; DBNZ V@,* + 5; INC W@; LDA W@; CBEQ W@,* + 5; INC V@"_s,
    };
    QString code;
    int count = 0;
    for (const QString &change : changes) {
        code +=
            instructions(u"MOV #$82,V@; MOV #$04,{V@ + 1}; MOV #$35,W@; MOV #$F7,{W@ + 1}; SEC; "_s
                         + change)
            + u"\r\n"_s;
        for (const QString &byte : {u"V@"_s, u"{V@ + 1}"_s, u"W@"_s, u"{W@ + 1}"_s})
            code +=
                instructions(u"LDA %1; STA !%2"_s, {byte, decimal(results + count++)}) + u"\r\n"_s;
    }
    code.replace(u"V@"_s, u"V_@"_s).replace(u"W@"_s, u"W_@"_s);
    const QList<int> direct = resultsOf(program(QString(code).remove(u'@')), count);
    const QList<int> extended = resultsOf(
        program(Reemplazaextendidos(code.replace(u'@', extendedMark.toString())), false), count);
    for (int i = 0; i < count; ++i)
        EXPECT_EQ(extended[i], direct[i]) << changes[i / 4] << " byte " << i % 4;
}

struct Comparison {
    int a, b;
};
constexpr Comparison comparisons[] = {{5, 5}, {3, 7}, {7, 3}, {0x80, 1}, {1, 0x80}};

/// The condition after CMP; the small letter is the opposite.
bool holds(char condition, Comparison values) {
    const int a = values.a, b = values.b, signedA = qint8(a), signedB = qint8(b);
    switch (condition) {
    case 'C':
        return a < b;
    case 'Z':
        return a == b;
    case 'N':
        return (a - b) & 0x80;
    case 'V':
        return signedA < signedB;
    case 'U':
        return signedA <= signedB;
    case 'L':
        return a <= b;
    default:
        return !holds(char(condition - 'a' + 'A'), values);
    }
}

TEST(RunningCode, HandsConditionsToModules) {
    const struct {
        Transfer transfer;
        QString result; ///< leaves it in A
        int yes;
        QString impossible; ///< conditions that cannot get there
    } places[] = {
        {Transfer::BitToA, {}, 0xFF, u"Zz"_s},
        {Transfer::BitToX, u"TXA"_s, 0xFF, u"Zz"_s},
        {Transfer::BitToCarry, u"CLRA; ROLA"_s, 1, u"cLl"_s},
        {Transfer::BitToAccumulator, u"LDA FLAG0_; AND #1"_s, 1, {}},
    };
    struct Expected {
        QString what;
        int byte;
    };
    QList<Expected> expected;
    QString code;
    for (const auto &[transfer, result, yes, impossible] : places)
        for (const char condition : "CZNVULcznvul"_ba) {
            const OperandCode load =
                Codigooperandos(transfer, placeholder(QLatin1Char(condition)), u'B');
            EXPECT_EQ(load.refusal.isEmpty(), !impossible.contains(QLatin1Char(condition)));
            if (!load.refusal.isEmpty())
                continue;
            for (const Comparison &values : comparisons) {
                code += joinLines(
                            {instructions(u"LDA #!%1; CMP #!%2"_s,
                                          {decimal(values.a), decimal(values.b)}),
                             load.code, instructions(result),
                             instructions(u"STA !%1"_s, {decimal(results + int(expected.size()))})})
                        + u"\r\n"_s;
                expected +=
                    {u"%1 after %2 - %3"_s.arg(QLatin1Char(condition)).arg(values.a).arg(values.b),
                     holds(condition, values) ? yes : 0};
            }
        }
    const QList<int> bytes = resultsOf(program(code), int(expected.size()));
    for (qsizetype i = 0; i < expected.size(); ++i)
        EXPECT_EQ(bytes[i], expected[i].byte) << expected[i].what;
}

/// A module's boolean result gets into its bit, and the next block finds it where it is told to.
TEST(RunningCode, TakesBooleanResultsFromModules) {
    const struct {
        Transfer transfer;
        QString yes, no;
    } places[] = {
        {Transfer::CarryToBit, u"SEC"_s, u"CLC"_s},
        {Transfer::ZeroToBit, u"LDA #0"_s, u"LDA #1"_s},
        {Transfer::AccumulatorToBit, u"BSET 0,FLAG0_"_s, u"BCLR 0,FLAG0_"_s},
        {Transfer::AToBit, u"LDA #0"_s, u"LDA #1"_s},
        {Transfer::XToBit, u"LDX #0"_s, u"LDX #1"_s},
    };
    const QString rest = u"L%1_:\tCLRA\r\nM%1_:\tSTA\t!%1\r\n"
                         "\t\tLDA\tV_\r\n\t\tAND\t#8\r\n\t\tSTA\t!%2\r\n"_s;
    for (const bool direct : {true, false}) {
        const QString bit = direct ? u"3,V_"_s : u"3,V_"_s + extendedMark.toString();
        QString code;
        QList<int> expected;
        for (const auto &[transfer, yes, no] : places)
            for (const QChar kind : u"BC"_s)
                for (const bool truth : {true, false}) {
                    const OperandCode store = Codigooperandos(transfer, bit, kind);
                    const QChar place = store.result[0];
                    const QString unless = place == u'B'   ? u"BRCLR 0,FLAG0_,L%1_"_s
                                           : place == u'b' ? u"BRSET 0,FLAG0_,L%1_"_s
                                                           : branchUnless(place) + u" L%1_"_s;
                    const int at = results + int(expected.size());
                    code += joinLines({instructions(u"LDA #$A5; STA V_; "_s + (truth ? yes : no)),
                                       store.code,
                                       instructions((unless + u"; LDA #1; BRA M%1_"_s).arg(at)),
                                       rest.arg(at).arg(at + 1)});
                    const bool negated = kind == u'C';
                    expected += truth != negated;
                    expected += truth != negated ? 8 : 0;
                }
        EXPECT_EQ(resultsOf(program(Reemplazaextendidos(code), direct), int(expected.size())),
                  expected)
            << direct;
    }
}

} // namespace
