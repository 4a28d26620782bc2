#include "build/resources/converter.h"
#include "support/grid.h"
#include "support/settings.h"
#include "support/test_workbench.h"

namespace {

constexpr int highRow = row::converter, lowRow = row::converter + 1;
constexpr Cell firstChannel = cell::converterChannels;

/// Cells of the first channel: what stands in them, high or low.
void setChannel(Sistema61 &sistema, const QStringList &high, const QStringList &low) {
    for (int i = 0; i < 4; ++i) {
        sistema.Interfaz(i, highRow, high.value(i));
        sistema.Interfaz(i, lowRow, low.value(i));
    }
}

QString channel(const Sistema61 &sistema, int number = 0) {
    QStringList texts;
    for (int i = 4 * number; i < 4 * number + 4; ++i)
        texts += sistema.Interfaz(i, highRow) + u'/' + sistema.Interfaz(i, lowRow);
    return texts.join(u' ');
}

Sistema61 withConverter(const QString &bits, const QString &largest) {
    return configured({{cell::converterBits, bits}, {cell::largestReading, largest}});
}

TEST(ConverterLimits, ALoadedProgramIsCompletedAndCorrected) {
    const struct {
        QString name;
        QStringList high, low;
        QString expected;
    } cases[] = {
        {u"values in range stay"_s,
         {u"V"_s, u"5"_s, u"900"_s, u"200"_s},
         {u"F"_s, u"0 X"_s, u"10"_s, u"5"_s},
         u"V/F 5/0 X 900/10 200/5"_s},
        {u"too many integrations"_s,
         {u"V"_s, u"40"_s, u"900"_s, u"200"_s},
         {u""_s, u""_s, u"10"_s, u"5"_s},
         u"V/ 31/0 NO_SIGNADO DE 8 BITS 900/10 200/5"_s},
        {u"out of range, unsigned"_s,
         {u"V"_s, u"0"_s, u"2000"_s, u"300"_s},
         {u""_s, u"0"_s, u"-3"_s, u"-200"_s},
         u"V/ 1/0 1023/0 255/0"_s},
        {u"out of range, signed"_s,
         {u"V"_s, u"1"_s, u"2000"_s, u"300"_s},
         {u""_s, u"1"_s, u"-3"_s, u"-200"_s},
         u"V/ 1/1 1023/0 127/-127"_s},
        {u"points exchanged, unsigned"_s,
         {u"V"_s, u"1"_s, u"5"_s, u"5"_s},
         {u""_s, u"2"_s, u"5"_s, u"6"_s},
         u"V/ 1/2 1023/0 65535/0"_s},
        {u"a signed scale may fall"_s,
         {u"V"_s, u"1"_s, u"9"_s, u"5"_s},
         {u""_s, u"3"_s, u"5"_s, u"6"_s},
         u"V/ 1/3 9/5 5/6"_s},
        {u"no such format"_s,
         {u"V"_s, u"99"_s, u"2000"_s, u"300"_s},
         {u""_s, u"7"_s, u"-3"_s, u"-200"_s},
         u"V/ 99/7 2000/-3 300/-200"_s},
        {u"not in use"_s,
         {u""_s, u"7"_s, u"5"_s, u"5"_s},
         {u"F"_s, u"1"_s, u"5"_s, u"6"_s},
         u"/ 1/0 NO_SIGNADO DE 8 BITS 1023/0 255/0"_s},
    };
    for (const auto &c : cases) {
        Sistema61 sistema = withConverter(u"10"_s, u"1023"_s);
        setChannel(sistema, c.high, c.low);
        GridPage page = emptyPage(u"E5"_s);
        for (int i = 0; i < 4; ++i) {
            page.set(i + 1, 1, c.high[i]);
            page.set(i + 1, 2, c.low[i]);
        }
        completeConverterValues(sistema);
        completeConverterPage(sistema, page);
        EXPECT_EQ(channel(sistema), c.expected) << c.name;
        EXPECT_EQ(channel(sistema, 7), u"/ 1/0 NO_SIGNADO DE 8 BITS 1023/0 255/0") << c.name;
        QStringList shown;
        for (int i = 1; i <= 4; ++i)
            shown += page.text(i, 1) + u'/' + page.text(i, 2);
        EXPECT_EQ(shown.join(u' '), c.expected) << c.name;
    }
}

TEST(ConverterLimits, AnUnknownConverterLosesNoPoints) {
    Sistema61 sistema = withConverter(u"10"_s, u""_s);
    setChannel(sistema, {u"V"_s, u"1"_s, u"900"_s, u"200"_s}, {u""_s, u"0"_s, u"10"_s, u"5"_s});
    completeConverterValues(sistema);
    EXPECT_EQ(channel(sistema), u"V/ 1/0 900/10 200/5");
}

TEST(ConverterLimits, IntegrationsDependOnTheResolution) {
    const struct {
        QString bits, expectedBits, most;
    } cases[] = {{u""_s, u"8"_s, u"127"_s},   {u"6"_s, u"8"_s, u"127"_s},
                 {u"9"_s, u"9"_s, u"63"_s},   {u"12"_s, u"12"_s, u"7"_s},
                 {u"16"_s, u"16"_s, u"1"_s},  {u"-2147483648"_s, u"8"_s, u"127"_s},
                 {u"999"_s, u"999"_s, u"1"_s}};
    for (const auto &c : cases) {
        Sistema61 sistema = withConverter(c.bits, u"255"_s);
        setChannel(sistema, {u"V"_s, u"1000"_s}, {});
        completeConverterValues(sistema);
        EXPECT_EQ(sistema.Interfaz(1, highRow), c.most) << c.bits;
        EXPECT_EQ(sistema[cell::converterBits], c.expectedBits);
    }
}

TEST(ConverterLimits, CorrectWhatIsTyped) {
    const struct {
        int row, column;
        QString typed, other, format, expected;
    } cases[] = {
        {6, 1, u"0"_s, u""_s, u"0"_s, u"1"_s},
        {6, 1, u"99"_s, u""_s, u"0"_s, u"31"_s},
        {6, 2, u"0 NO_SIGNADO"_s, u""_s, u"0"_s, u"0 NO_SIGNADO"_s}, // the format
        {7, 1, u"2000"_s, u"5"_s, u"0"_s, u"1023"_s},
        {7, 1, u"5"_s, u"5"_s, u"0"_s, u"1023"_s},
        {7, 2, u"-1"_s, u"5"_s, u"0"_s, u"0"_s},
        {7, 2, u"6"_s, u"5"_s, u"0"_s, u"0"_s},
        {7, 2, u"4"_s, u"5"_s, u"0"_s, u"4"_s},
        {8, 1, u"300"_s, u"5"_s, u"0"_s, u"255"_s},
        {8, 1, u"4"_s, u"5"_s, u"0"_s, u"255"_s},
        {8, 2, u"6"_s, u"5"_s, u"0"_s, u"0"_s},
        {8, 1, u"4"_s, u"5"_s, u"1"_s, u"4"_s},
        {8, 2, u"-200"_s, u"5"_s, u"1"_s, u"-127"_s},
        {8, 2, u"-200"_s, u"5"_s, u"9"_s, u"-200"_s},
        {5, 1, u"-200"_s, u""_s, u"0"_s, u"-200"_s}, // the variable
    };
    for (const auto &c : cases) {
        Sistema61 sistema = withConverter(u"10"_s, u"1023"_s);
        sistema.Interfaz(5, lowRow, c.format);
        GridPage page = emptyPage(u"E5"_s);
        page.set(c.row, 3 - c.column, c.other);
        page.Fila = c.row;
        page.Columna = c.column;
        page.typed = c.typed;
        limitTypedConverterValue(sistema, page);
        EXPECT_EQ(*page.typed, c.expected) << c.row << ' ' << c.column << ' ' << c.typed;
    }
}

/// Both channels are selected; their points differ.
class ConverterTables : public testing::Test {
protected:
    void SetUp() override {
        setChannel(sistema, {u"TEMP"_s, u"1"_s, u"1023"_s, u"255"_s},
                   {u""_s, u"0"_s, u"0"_s, u"0"_s});
        context.prepared.aliases.add(u"TEMP"_s, u"DAT05_"_s);
        context.prepared.aliases.add(u"CAMPO"_s, u"FLS01_"_s);
        sistema.set(firstChannel, u"3"_s);
        sistema.set(cell::largestReading, u"1023"_s);
        sistema.Interfaz(group::converter, row::slowGroup, u"0"_s);
    }

    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    Sistema61 &sistema = context.sistema;
    const QString variable = u"{DAT05_ / !256}{DAT05_ % !256}"_s;
    const QString field = u"{FLS01_ / !256}{FLS01_ % !256}"_s;
    const QString scale0 = u"{(ADCPARM_ + !0) / !256}{(ADCPARM_ + !0) % !256}"_s;
    const QString scale8 = u"{(ADCPARM_ + !8) / !256}{(ADCPARM_ + !8) % !256}"_s;
};

TEST_F(ConverterTables, HaveAnEntryAndAScaleForEachChannel) {
    const int channel = 1, cell = 4 * channel;
    const QStringList second{u"TEMP"_s, u"4"_s, u"258"_s, u"-127"_s};
    for (int i = 0; i < second.size(); ++i)
        sistema.Interfaz(cell + i, highRow, second[i]);
    sistema.Interfaz(firstChannel.cell, firstChannel.row + 1, u"31"_s);
    Armaparametrosadc(context);
    expectSettings(sistema, {{cell::converterEntries, u"12:\\03\\01"_s + variable + scale0
                                                          + u"\\1F\\04"_s + variable + scale8},
                             {cell::converterScales, u"16:\\03\\FF\\00\\00\\00\\FF\\00\\00"_s
                                                     u"\\01\\02\\00\\00\\FF\\81\\00\\00"_s},
                             {cell::converterNeeds, u"5"_s},
                             {cell::converterEntryCount, u"2"_s},
                             {cell::converterEntryLength, u"6"_s}});
}

TEST_F(ConverterTables, AFlashFieldTakesThePlaceOfTheScale) {
    sistema.Interfaz(0, lowRow, u"CAMPO"_s);
    Armaparametrosadc(context);
    expectSettings(sistema, {{cell::converterEntries, u"6:\\03\\01"_s + variable + field},
                             {cell::converterScales, u""_s},
                             {cell::converterNeeds, u"3"_s}});

    sistema.set(cell::scalingFlag, u"BANDERA"_s);
    Armaparametrosadc(context);
    expectSettings(sistema, {{cell::converterEntries, u"8:\\03\\01"_s + variable + field + scale0},
                             {cell::converterScales, u"8:\\03\\FF\\00\\00\\00\\FF\\00\\00"_s},
                             {cell::converterEntryCount, u"1"_s},
                             {cell::converterEntryLength, u"8"_s}});
}

TEST_F(ConverterTables, WithoutScalingThereIsNoScaleOrOneThatChangesNothing) {
    sistema.Interfaz(3, highRow, u"1023"_s);
    Armaparametrosadc(context);
    expectSettings(sistema, {{cell::converterScales, u""_s}, {cell::converterNeeds, u"0"_s}});

    sistema.Interfaz(0, lowRow, u"CAMPO"_s);
    Armaparametrosadc(context);
    expectSettings(sistema, {{cell::converterScales, u"8:\\03\\FF\\00\\00\\03\\FF\\00\\00"_s},
                             {cell::converterNeeds, u"2"_s}});
}

TEST_F(ConverterTables, NothingIsReadWithoutATaskGroup) {
    sistema.Interfaz(group::converter, row::slowGroup, {});
    sistema.set(cell::converterEntryLength, u"before"_s);
    sistema.set(firstChannel, {});
    Armaparametrosadc(context);
    expectSettings(sistema, {{cell::converterEntries, u"0:"_s},
                             {cell::converterEntryCount, u"0"_s},
                             {cell::converterEntryLength, u"before"_s}});
}

} // namespace
