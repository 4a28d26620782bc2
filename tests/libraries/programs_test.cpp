#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

namespace {

constexpr int nextOnLine = 10, thirdOnLine = 12;

} // namespace

TEST(Programs, ResultsTravelAlongALine) {
    Firmware firmware;
    // F5 = (F1 + F2) - F3 when that is more than F4
    firmware.add(u"ADFFF"_s, {u"F1"_s, u"F2"_s, u"[[ DATO ]]"_s});
    firmware.add(u"SBFFF"_s, {u"[[ DATO ]]"_s, u"F3"_s, u"[[ DATO ]]"_s}, nextOnLine);
    firmware.add(u"GTFFB"_s, {u"[[ DATO ]]"_s, u"F4"_s, u"[[ BIT ]]"_s}, thirdOnLine);
    firmware.add(u"MVBFF"_s, {u"[[ BIT ]]"_s, u"[[ DATO ]]"_s, u"F5"_s}, 14);
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 50);
    running.set(u"F2"_s, 20);
    running.set(u"F3"_s, 10);
    running.set(u"F4"_s, 60);
    running.scan();
    EXPECT_EQ(running[u"F5"_s], 0);
    running.set(u"F4"_s, 59);
    running.scan();
    EXPECT_EQ(running[u"F5"_s], 60);
}

TEST(Programs, AnEnablerSwitchesItsWholeLine) {
    Firmware firmware;
    firmware.add(u"ADBFKF"_s, {u"B1"_s, u"F1"_s, u"1"_s, u"F1"_s});
    firmware.add(u"ADBFKF"_s, {u"[[ BIT ]]"_s, u"F2"_s, u"1"_s, u"F2"_s}, nextOnLine);
    firmware.add(u"ADFKF"_s, {u"F3"_s, u"1"_s, u"F3"_s});
    RunningFirmware running(firmware);
    running.scan();
    running.set(u"B1"_s, 1);
    running.scan();
    EXPECT_EQ(running[u"F1"_s], 1);
    EXPECT_EQ(running[u"F2"_s], 1);
    EXPECT_EQ(running[u"F3"_s], 2);
}

TEST(Programs, WordsAndBytesMixOnALine) {
    Firmware firmware;
    firmware.add(u"MUFFW"_s, {u"F1"_s, u"F2"_s, u"[[ DATO ]]"_s});
    firmware.add(u"ADWWW"_s, {u"[[ DATO ]]"_s, u"W1"_s, u"[[ DATO ]]"_s}, nextOnLine);
    firmware.add(u"DIWFW"_s, {u"[[ DATO ]]"_s, u"F3"_s, u"W2"_s}, thirdOnLine);
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 200);
    running.set(u"F2"_s, 100);
    running.set(u"F3"_s, 10);
    running.set(u"W1"_s, 5000);
    running.scan();
    EXPECT_EQ(running[u"W2"_s], 2500);
}

TEST(Programs, ConditionsNestAndHaveAlternatives) {
    Firmware firmware;
    firmware.add(u"JPBA"_s, {u"B1"_s});
    firmware.add(u"JPCA"_s, {u"B2"_s});
    firmware.add(u"MKKF"_s, {u"1"_s, u"F1"_s});
    firmware.add(u"LEAA"_s, {});
    firmware.add(u"MKKF"_s, {u"2"_s, u"F1"_s});
    firmware.add(u"LPAA"_s, {});
    firmware.add(u"LEAA"_s, {});
    firmware.add(u"MKKF"_s, {u"3"_s, u"F1"_s});
    firmware.add(u"LPAA"_s, {});
    RunningFirmware running(firmware);
    running.scan();
    EXPECT_EQ(running[u"F1"_s], 3);
    running.set(u"B1"_s, 1);
    running.scan();
    EXPECT_EQ(running[u"F1"_s], 1);
    running.set(u"B2"_s, 1);
    running.scan();
    EXPECT_EQ(running[u"F1"_s], 2);
}

TEST(Programs, AConditionCanUseItsBooleanUp) {
    Firmware firmware;
    firmware.add(u"JPBJ"_s, {u"B1"_s});
    firmware.add(u"ADFKF"_s, {u"F1"_s, u"1"_s, u"F1"_s});
    firmware.add(u"LPAA"_s, {});
    firmware.add(u"JPCJ"_s, {u"B2"_s});
    firmware.add(u"ADFKF"_s, {u"F2"_s, u"1"_s, u"F2"_s});
    firmware.add(u"LPAA"_s, {});
    RunningFirmware running(firmware);
    running.set(u"B1"_s, 1);
    running.scan();
    running.scan();
    EXPECT_EQ(running[u"F1"_s], 1);
    EXPECT_EQ(running[u"F2"_s], 1);
}

/// Every way to link conditions, against what the links say from left to right. The program counts
/// through all inputs, and shifts the results into two words.
TEST(Programs, ConditionsAreLinked) {
    constexpr int inputs = 5;
    const QString always = u"[VERDADERO]"_s, result = u"B6"_s;
    Firmware firmware;
    for (int conditions = 2; conditions <= inputs; ++conditions)
        for (int choice = 0; choice < 1 << (conditions - 1); ++choice) {
            const auto isOr = [&](int condition) { return choice >> (condition - 1) & 1; };
            const auto isNegated = [](int condition) { return condition % 3 == 1; };
            const auto bit = [](int condition) { return u'B' + QString::number(condition + 1); };

            firmware.clear();
            firmware.add(u"WHKF"_s, {QString::number(1 << inputs), u"F1"_s});
            firmware.add(u"RSBB"_s, {always, result});
            std::string links;
            for (int i = 1; i < conditions; ++i) {
                links += isOr(i) ? 'O' : 'A';
                const QString operation = isOr(i) ? u"LO"_s : u"LA"_s;
                const QChar kind = isNegated(i) ? u'C' : u'B';
                if (i == 1)
                    firmware.add(operation + u'B' + kind + u'A', {bit(0), bit(1)});
                else
                    firmware.add(operation + u'A' + kind + u'A', {QString(), bit(i)}, 6 + 2 * i);
            }
            firmware.add(u"STBB"_s, {always, result});
            firmware.add(u"LPAA"_s, {});
            firmware.add(u"SLBW"_s, {result, u"W1"_s});
            firmware.add(u"SLBW"_s, {u"[SOBREFLUJO]"_s, u"W2"_s});
            firmware.add(u"RSBB"_s, {always, result});
            firmware.add(u"ADFKF"_s, {u"FLAGS"_s, u"1"_s, u"FLAGS"_s});
            firmware.add(u"WHAA"_s, {});

            std::uint32_t expected = 0;
            for (int input = 0; input < 1 << inputs; ++input) {
                bool holds = input & 1;
                for (int i = 1; i < conditions; ++i) {
                    const bool condition = (input >> i & 1) != isNegated(i);
                    holds = isOr(i) ? holds || condition : holds && condition;
                }
                expected = expected << 1 | holds;
            }
            RunningFirmware running(firmware);
            running.scan();
            EXPECT_EQ(std::uint32_t(running[u"W2"_s]) << 16 | std::uint32_t(running[u"W1"_s]),
                      expected)
                << links;
        }
}

TEST(Programs, LoopsCountDownAndCanBeLeft) {
    Firmware firmware;
    firmware.add(u"WHFF"_s, {u"F1"_s, u"F2"_s});
    firmware.add(u"ADFKF"_s, {u"F3"_s, u"1"_s, u"F3"_s});
    firmware.add(u"WHKF"_s, {u"10"_s, u"F4"_s});
    firmware.add(u"ADFKF"_s, {u"F5"_s, u"1"_s, u"F5"_s});
    firmware.add(u"EQFKB"_s, {u"F4"_s, u"8"_s, u"B1"_s});
    firmware.add(u"WHBA"_s, {u"B1"_s});
    firmware.add(u"WHAA"_s, {});
    firmware.add(u"WHAA"_s, {});
    RunningFirmware running(firmware);
    running.scan();
    EXPECT_EQ(running[u"F3"_s], 0) << "a loop of no turns";
    running.set(u"F1"_s, 4);
    running.scan();
    EXPECT_EQ(running[u"F3"_s], 4);
    EXPECT_EQ(running[u"F5"_s], 4 * 3);
}

TEST(Programs, CountersRunWhatFollowsAtZero) {
    Firmware firmware;
    firmware.add(u"JPFA"_s, {u"F1"_s});
    firmware.add(u"ADFKF"_s, {u"F3"_s, u"1"_s, u"F3"_s});
    firmware.add(u"LPAA"_s, {});
    firmware.add(u"JZFA"_s, {u"F2"_s});
    firmware.add(u"ADFKF"_s, {u"F4"_s, u"1"_s, u"F4"_s});
    firmware.add(u"LPAA"_s, {});
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 2);
    running.set(u"F2"_s, 2);
    for (int scan = 0; scan < 4; ++scan)
        running.scan();
    EXPECT_EQ(running[u"F1"_s], 254);
    EXPECT_EQ(running[u"F3"_s], 1);
    EXPECT_EQ(running[u"F2"_s], 0);
    EXPECT_EQ(running[u"F4"_s], 3);
}

TEST(Programs, ASelectorTakesOneOfItsItems) {
    for (const bool clamps : {false, true}) {
        Firmware firmware;
        firmware.add(clamps ? u"SCFJ"_s : u"SCFA"_s, {u"F1"_s});
        firmware.add(u"MKKF"_s, {u"10"_s, u"F2"_s});
        firmware.add(u"MKKF"_s, {u"20"_s, u"[_[ ITEM 00 ]_]"_s});
        firmware.add(u"MKKF"_s, {u"30"_s, u"[_[ ITEM 00 ]_]"_s});
        firmware.add(u"LPAA"_s, {});
        RunningFirmware running(firmware);
        for (const int selector : {0, 1, 2, 3, 255}) {
            running.set(u"F1"_s, selector);
            running.set(u"F2"_s, 0);
            running.scan();
            EXPECT_EQ(running[u"F2"_s], selector < 3 ? 10 * (selector + 1) : clamps ? 10 : 0);
        }
    }
}

TEST(Programs, ConstantsHoldWhatFitsTheirOperand) {
    const struct {
        QString constant;
        int byte, word; ///< -1: it does not fit
    } cases[] = {{u"0"_s, 0, 0},          {u"255"_s, 255, 255}, {u"-1"_s, 255, 65535},
                 {u"-200"_s, 56, 65336},  {u"256"_s, -1, 256},  {u"-257"_s, -1, 65279},
                 {u"65535"_s, -1, 65535}, {u"65536"_s, -1, -1}};
    for (const auto &[constant, byte, word] : cases) {
        for (const auto &[copy, place, expected] :
             {std::tuple(u"MKKF"_s, u"F1"_s, byte), std::tuple(u"MKDW"_s, u"W1"_s, word)}) {
            Firmware firmware;
            firmware.sistema.Interfaz(0, row::constants, u"VALOR"_s);
            firmware.sistema.Interfaz(0, row::constants + 1, constant);
            firmware.add(copy, {u"(VALOR)"_s, place});
            if (expected < 0) {
                EXPECT_TRUE(firmware.compile().startsWith(u"ERROR: LA CONSTANTE "_s + constant))
                    << copy << ' ' << constant;
                continue;
            }
            RunningFirmware running(firmware);
            running.scan();
            EXPECT_EQ(running[place], expected) << copy << ' ' << constant;
        }
    }

    // What an expression cuts off on purpose is not missed.
    for (const QString &expression :
         {u"{{:[VALOR_DOS]:} * !200 & !255}"_s, u"{LOW ({:[VALOR_DOS]:} * !200)}"_s}) {
        Firmware firmware;
        firmware.add(u"MKKF"_s, {expression, u"F1"_s});
        RunningFirmware running(firmware);
        running.scan();
        EXPECT_EQ(running[u"F1"_s], 400 - 256) << expression;
    }

    Firmware selection;
    selection.add(u"SCFA"_s, {u"F1"_s});
    selection.add(u"MKKF"_s, {u"10"_s, u"F2"_s});
    selection.add(u"MKKF"_s, {u"300"_s, u"[_[ ITEM 00 ]_]"_s});
    selection.add(u"LPAA"_s, {});
    EXPECT_EQ(trim(selection.compile()),
              u"ERROR:  LA CONSTANTE 300 NO CABE EN UN BYTE: EL MAXIMO ES 255");
}

TEST(Programs, RoutinesAreCalled) {
    Firmware firmware;
    firmware.add(u"LLBM"_s, {u"B1"_s, u"RUTINA"_s});
    firmware.add(u"ADFKF"_s, {u"F1"_s, u"1"_s, u"F1"_s}, 8, segment::routines);
    RunningFirmware running(firmware);
    running.scan();
    EXPECT_EQ(running[u"F1"_s], 0);
    running.set(u"B1"_s, 1);
    running.scan();
    EXPECT_EQ(running[u"F1"_s], 1);
}

/// State 0 goes to state 1 when it is told to.
TEST(Programs, SequencesRunTheirStates) {
    for (const QChar form : u"IRSC"_s) {
        SCOPED_TRACE(form.toLatin1());
        const bool isWord = form == u'R' || form == u'S', hasFlags = form == u'I' || form == u'R';
        Firmware firmware;
        firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
        firmware.add(u"SEMA"_s, {u"[PROCESO]"_s, u"SEL ESTADO"_s});
        firmware.add(isWord ? u"EQVDB"_s : u"EQGKB"_s, {u"[ESTADO_PROCESO]"_s, u"E1"_s, u"B2"_s});
        constexpr int first = segment::firstState(0);
        firmware.add(u"CEBMM"_s, {u"B1"_s, u"[PROCESO]"_s, u"E1"_s}, 8, first);
        firmware.add(u"ADFKF"_s, {u"F1"_s, u"1"_s, u"F1"_s}, 8, first);
        firmware.add(u"ADFKF"_s, {u"F2"_s, u"1"_s, u"F2"_s}, 8, first + 1);
        if (hasFlags)
            firmware.add(u"MBBB"_s, {u"[INICIO_PROCESO]"_s, u"B3"_s}, 8, first + 1);

        RunningFirmware running(firmware);
        running.scan();
        EXPECT_EQ(running[u"B2"_s], 0);
        running.set(u"B1"_s, 1);
        running.scan();
        EXPECT_EQ(running[u"F1"_s], 2) << "a state is left at its end";
        EXPECT_EQ(running[u"F2"_s], 0);
        EXPECT_EQ(running[u"B2"_s], 1);
        running.scan();
        EXPECT_EQ(running[u"B3"_s], hasFlags);
        running.scan();
        EXPECT_EQ(running[u"B3"_s], 0);
        EXPECT_EQ(running[u"F1"_s], 2);
        EXPECT_EQ(running[u"F2"_s], 2);
    }
}

/// State 0 calls state 1, which goes back to where it was called from.
TEST(Programs, StatesAreCalled) {
    for (const QChar form : u"IRSC"_s) {
        SCOPED_TRACE(form.toLatin1());
        Firmware firmware;
        firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
        firmware.add(u"SEMA"_s, {u"[PROCESO]"_s, u"SEL ESTADO"_s});
        constexpr int first = segment::firstState(0);
        firmware.add(u"CEMM"_s, {u"[PROCESO]"_s, u"E2"_s}, 8, first);
        firmware.add(u"ADFKF"_s, {u"F1"_s, u"1"_s, u"F1"_s}, 8, first + 1);
        firmware.add(u"CEMM"_s, {u"[PROCESO]"_s, u"[<ESTD_ANTERIOR_1>]"_s}, 8, first + 1);
        firmware.add(u"ADFKF"_s, {u"F2"_s, u"1"_s, u"F2"_s}, 8, first + 2);
        const int call = firmware.add(u"CEMM"_s, {u"[PROCESO]"_s, u"E1"_s}, 8, first + 2);
        firmware.programa.Main(Programa61::Instruction, call, u"CCMMNNNN_"_s);
        RunningFirmware running(firmware);
        for (int scan = 0; scan < 5; ++scan)
            running.scan();
        EXPECT_EQ(running[u"F1"_s], 2);
        EXPECT_EQ(running[u"F2"_s], 2);
    }
}

TEST(Programs, ASelectorCallsStatesToo) {
    for (const QChar form : u"IRSC"_s) {
        SCOPED_TRACE(form.toLatin1());
        Firmware firmware;
        firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
        firmware.add(u"SEMA"_s, {u"[PROCESO]"_s, u"SEL ESTADO"_s});
        constexpr int first = segment::firstState(0);
        firmware.add(u"CEMM"_s, {u"[PROCESO]"_s, u"E2"_s}, 8, first);
        firmware.add(u"CEMM"_s, {u"[PROCESO]"_s, u"[<ESTD_ANTERIOR_1>]"_s}, 8, first + 1);
        firmware.draw(drawingOf(u"ADFKF F2, 1, F2; SCFA F1; CEMM [PROCESO], E1; CEMM ITEM, E0; "
                                "LPAA -, EC"_s),
                      first + 2);
        const int end = firmware.programa.Cantidadmain();
        for (const int item : {end - 2, end - 1})
            firmware.programa.Main(Programa61::Instruction, item, u"CCMMNNNN_"_s);
        RunningFirmware running(firmware);
        for (int scan = 0; scan < 4; ++scan)
            running.scan();
        EXPECT_EQ(running[u"F2"_s], 2);
    }
}

/// A switch orders the call for as long as it is on, and a button may be pushed twice.
TEST(Programs, AStateThatIsCalledAgainStillReturns) {
    for (const QChar form : u"IRSC"_s)
        for (const char *call :
             {"CCBMM B1, [PROCESO], E1",
              "JPBA B1; SCFA F1; CCMM [PROCESO], E1; CCMM ITEM, E0; LPAA -, EC; LPAA -, EI"}) {
            SCOPED_TRACE(testing::Message() << form.toLatin1() << ' ' << call);
            Firmware firmware;
            firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
            firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO; "_s + QLatin1StringView(call)));
            constexpr int first = segment::firstState(0);
            firmware.draw(drawingOf(u"CEMM [PROCESO], E2"_s), first);
            firmware.draw(drawingOf(u"CECMM B1, [PROCESO], [<ESTD_ANTERIOR_1>]"_s), first + 1);
            firmware.draw(drawingOf(u"ADFKF F2, 1, F2"_s), first + 2);
            RunningFirmware running(firmware);
            for (const int isOn : {0, 0, 1, 1, 1, 0, 0}) {
                running.set(u"B1"_s, isOn);
                running.scan();
            }
            EXPECT_EQ(running[u"F2"_s], 3) << "the turns without the switch, but for two changes";
        }
}

TEST(Programs, OneStateRunsByItself) {
    for (const QChar form : u"IR"_s) {
        Firmware firmware;
        firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
        firmware.add(u"PEMM"_s, {u"[PROCESO]"_s, u"E2"_s});
        firmware.add(u"ADFKF"_s, {u"F2"_s, u"1"_s, u"F2"_s}, 8, segment::firstState(0) + 2);
        RunningFirmware running(firmware);
        running.scan();
        EXPECT_EQ(running[u"F2"_s], 1);
    }
}

TEST(Programs, RangesTakeTwoBlocks) {
    Firmware firmware;
    firmware.add(u"GTFKP"_s, {u"F1"_s, u"10"_s});
    firmware.add(u"LTPKB"_s, {QString(), u"20"_s, u"B1"_s}, nextOnLine);
    firmware.add(u"GTWWP"_s, {u"W1"_s, u"W2"_s});
    firmware.add(u"LTPDC"_s, {QString(), u"1000"_s, u"B2"_s}, nextOnLine);
    RunningFirmware running(firmware);
    running.set(u"W2"_s, 300);
    struct Value {
        int byte, word;
        bool inside;
    };
    for (const Value &value :
         {Value{9, 299, false}, {10, 300, true}, {20, 1000, true}, {21, 1001, false}}) {
        running.set(u"F1"_s, value.byte);
        running.set(u"W1"_s, value.word);
        running.scan();
        EXPECT_EQ(running[u"B1"_s], value.inside) << value.byte;
        EXPECT_EQ(running[u"B2"_s], !value.inside) << value.word;
    }
}

TEST(Programs, EdgesAreSeenOnce) {
    Firmware firmware;
    firmware.add(u"FLBBB"_s, {u"B1"_s, u"B2"_s, u"B3"_s});
    firmware.add(u"FLCBB"_s, {u"B1"_s, u"B4"_s, u"B5"_s});
    firmware.add(u"FCBBB"_s, {u"B1"_s, u"B6"_s, u"B7"_s});
    firmware.add(u"QTBB"_s, {u"B7"_s, u"B8"_s});
    RunningFirmware running(firmware);
    running.scan();
    std::string rising, falling, any;
    for (const int input : {0, 1, 1, 0, 0}) {
        running.set(u"B1"_s, input);
        running.set(u"B8"_s, 0);
        running.scan();
        rising += running[u"B3"_s] ? '1' : '0';
        falling += running[u"B5"_s] ? '1' : '0';
        any += running[u"B8"_s] ? '1' : '0';
        EXPECT_EQ(running[u"B7"_s], 0) << "used up";
    }
    EXPECT_EQ(rising, "01000");
    EXPECT_EQ(falling, "00010");
    EXPECT_EQ(any, "01010");
}
