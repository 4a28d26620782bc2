#include "build/resources/trace_map.h"
#include "support/grid.h"
#include "support/settings.h"

namespace {

Sistema61 withVariables(const QStringList &variables, const QString &first, const QString &last) {
    Sistema61 sistema = configured({{cell::firstTraced, first}, {cell::lastTraced, last}});
    for (int i = 0; i < variables.size(); ++i)
        sistema.Interfaz(i % 32, row::ramVariables + i / 32, variables[i]);
    return sistema;
}

TEST(TraceMap, TheUsersVariablesFollowThoseOfTheTemplate) {
    Sistema61 sistema =
        withVariables({u"CONT"_s, u"2: TOTAL"_s, u"1: MODO"_s}, u"CONT"_s, u"TOTAL"_s);
    TraceMap trace{u"||0109=[ENT_A]//ENTRA_"_s, 1};
    completeTraceMap(sistema, trace);
    EXPECT_EQ(trace.text, u"||0109=[ENT_A]//ENTRA_||0209=CONT//DAT00_||0309=TOTAL//DAT01_"
                          u"||0509=MODO//DAT02_||");
    EXPECT_EQ(trace.count, 5);
    EXPECT_EQ(sistema[cell::tracedBytes], u"3");
}

TEST(TraceMap, NamesThatCannotBeTracedGo) {
    const struct {
        QString first, last, expectedFirst, expectedLast, bytes;
    } cases[] = {
        {u"CONT"_s, u"MODO"_s, u"CONT"_s, u"MODO"_s, u"4"_s},
        {u" CONT "_s, u"TOTAL"_s, u"CONT"_s, u"TOTAL"_s, u"3"_s},
        {u"MODO"_s, u"CONT"_s, u"MODO"_s, u"MODO"_s, u"1"_s},
        {u"OTRA"_s, u"MODO"_s, u""_s, u"MODO"_s, u"4"_s},
        {u"TOTAL"_s, u"OTRA"_s, u"TOTAL"_s, u""_s, u"2"_s},
        {u"TOTAL"_s, u"TOTAL"_s, u"TOTAL"_s, u"TOTAL"_s, u"2"_s},
        {u""_s, u""_s, u""_s, u""_s, u"1"_s},
        {u"CONT"_s, u"PESO"_s, u"CONT"_s, u"PESO_BAJO"_s, u"6"_s},
        {u"PESO"_s, u"CONT"_s, u"PESO"_s, u"PESO_BAJO"_s, u"2"_s},
        {u"PESO"_s, u""_s, u"PESO"_s, u"PESO_BAJO"_s, u"2"_s},
    };
    const QStringList variables{u"CONT"_s, u"2: TOTAL"_s, u"MODO"_s, u"PESO"_s, u"PESO_BAJO"_s};
    for (const auto &c : cases) {
        Sistema61 sistema = withVariables(variables, c.first, c.last);
        TraceMap trace;
        completeTraceMap(sistema, trace);
        const Settings expected{{cell::firstTraced, c.expectedFirst},
                                {cell::lastTraced, c.expectedLast},
                                {cell::tracedBytes, c.bytes}};
        expectSettings(sistema, expected);

        GridPage page = emptyPage(u"C1"_s);
        page.set(1, 1, c.first);
        page.set(1, 2, c.last);
        sistema.set(cell::tracedBytes, {});
        Evaluatrazado(sistema, trace, page);
        EXPECT_EQ(column(page, 1, 1, 1), c.expectedFirst);
        EXPECT_EQ(column(page, 2, 1, 1), c.expectedLast);
        expectSettings(sistema, expected);
    }
}

TEST(TraceMap, AStateOfTwoBytesIsSentWholeAtTheEndToo) {
    Sistema61 sistema = withVariables({u"CONT"_s}, u"[MARCHA]"_s, u"[MARCHA]"_s);
    TraceMap trace{u"||0113=[MARCHA]//ESTD0_"_s, 2};
    completeTraceMap(sistema, trace);
    EXPECT_EQ(sistema[cell::tracedBytes], u"2");
}

TEST(TraceMap, FramesMayHaveMoreThanAHundredBytes) {
    QStringList variables;
    for (int i = 0; i < 64; ++i)
        variables += u"4: V"_s + QString::number(i);
    Sistema61 sistema = withVariables(variables, u"V1"_s, u"V63"_s);
    TraceMap trace;
    completeTraceMap(sistema, trace);
    EXPECT_EQ(trace.count, 256);
    EXPECT_TRUE(trace.text.endsWith(u"||5309=V63//DAT3F_||"));
    EXPECT_EQ(sistema[cell::tracedBytes], u"252");
    EXPECT_EQ(tracedVariables(trace).last().slot, 253);
}

TEST(TraceMap, WithoutVariablesItSaysSo) {
    Sistema61 sistema = withVariables({}, u"A"_s, u"B"_s);
    TraceMap trace;
    completeTraceMap(sistema, trace);
    EXPECT_EQ(trace.text, u"X");
    EXPECT_EQ(trace.count, 0);
    expectSettings(
        sistema,
        {{cell::firstTraced, u""_s}, {cell::lastTraced, u""_s}, {cell::tracedBytes, u"0"_s}});
}

} // namespace
