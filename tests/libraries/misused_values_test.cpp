#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/tables.h"
#include "libraries/firmware.h"
#include "names/memory.h"

#include <gtest/gtest.h>

namespace {

using Finder = QList<BuildRemark> (*)(const ProgramSurvey &);

void nameValues(Sistema61 &sistema) {
    const Symbol constants[] = {
        {u"DIECIOCHO"_s, u"18"_s}, {u"CIFRAS_18"_s, u"$18"_s}, {u"VEINTICUATRO"_s, u"24"_s}};
    for (int entry = 0; const Symbol &constant : constants)
        setSymbol(sistema, SymbolArea::Constants, entry++, constant);
    const int degrees = user_table::rowOf(2);
    sistema.Interfaz(user_table::name, degrees, u"GRADOS"_s);
    sistema.Interfaz(user_table::width, degrees, u"16 Bits"_s);
    for (int value = 0; value < user_table::valueCount; ++value)
        sistema.Interfaz(user_table::firstValue + value, degrees, decimal(5 * value - 20));
    for (int table = 0; const int values : {10, 11}) {
        const int row = user_table::rowOf(table++);
        sistema.Interfaz(user_table::name, row, u"TABLA_"_s + decimal(values));
        sistema.Interfaz(user_table::width, row, u"8 Bits"_s);
        for (int value = 0; value < values; ++value)
            sistema.Interfaz(user_table::firstValue + value, row, u"7"_s);
    }
}

/// Draws each text on a chip that measures W1 and F1, and perhaps W5, which goes down to -20, and
/// holds the finder against `row`; 0: it has nothing to tell.
struct ToldBlock {
    QString drawn;
    int row;
};
void expectRemarks(Finder find, const QList<ToldBlock> &cases, int channels = 2) {
    for (const auto &[drawn, row] : cases) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        EXPECT_TRUE(storeFlashEntry(firmware.sistema, u"MINIMO"_s, externalAddressData(0)));
        EXPECT_TRUE(storeFlashEntry(firmware.sistema, u"MAXIMO"_s, externalAddressData(1)));
        EXPECT_TRUE(storeFlashEntry(firmware.sistema, u"TODO"_s, externalAddressData(0)));
        EXPECT_TRUE(storeFlashEntry(firmware.sistema, u"GUARDADO"_s, flashVectorData(4, {})));
        EXPECT_TRUE(storeFlashEntry(firmware.sistema, u"CLAVE"_s, flashVectorData(0, u"23"_s)));
        EXPECT_TRUE(
            storeFlashEntry(firmware.sistema, u"SALUDO"_s, flashVectorData(0, u"HOLA\\00"_s)));
        nameValues(firmware.sistema);
        firmware.draw(drawingOf(drawn));
        firmware.compile();
        firmware.sistema.Interfaz(group::converter, row::fastGroup, u"1"_s);
        for (int number = 0; number < channels; ++number) {
            ConverterChannel channel = plainConverterChannel(u"255"_s);
            channel.variable = QStringList{u"W1"_s, u"F1"_s, u"W5"_s}[number];
            channel.integrations = u"1"_s;
            if (number == 2) {
                channel.format = u"3"_s;
                channel.presentedLow = u"-20"_s;
            }
            setConverterChannel(firmware.sistema, number, channel);
        }
        const auto remark = find(firmware.bench.workbench.build);
        EXPECT_EQ(remark.value(0).row, row);
    }
}

} // namespace

/// 50 typed is $50, which is 80.
TEST(MisusedValues, TypedDigitsAreNoQuantity) {
    const QString type = u"DDBW TRUE, W2; "_s, more = u"DGBW TRUE, F2; GTFKB F2, 9, B2; "_s;
    expectRemarks(findTypedDigits,
                  {{type + u"LTWWB W1, W2, B1"_s, 2},
                   {type + u"NDBFTFB B1, LB[W2], 1,CLOCK_, F3, B2"_s, 2},
                   {type + u"MVWW W2, W3; LTWWB W1, W3, B1"_s, 3},
                   {type + u"EQWDB W2, 4660, B1"_s, 0}, // a code
                   {type + u"EQWDB W2, $9876, B1"_s, 0},
                   {type + u"EQWWB W2, W3, B1"_s, 0}, // another code
                   {type + u"MVWW W2, W3; SBWWW W3, W4, W3; MVWW W3, W5; LTWWB W1, W5, B1"_s, 0},
                   {type + u"DIWKW W2, 16, W3; SBWWW W2, W3, W4; LTWWB W1, W4, B1"_s, 0},
                   {type + u"ADBWDW B1, W3, 1, W3; EQWWB W3, W2, B2"_s, 3},
                   {u"DHKW 2, W2; LTWWB W1, W2, B1"_s, 2},
                   {u"DGBW TRUE, F2; LTFFB LB[W1], F2, B1"_s, 2},
                   {u"DHKW 1, W2; LTWWB W1, W2, B1"_s, 0},
                   {u"DGBW TRUE, F2; GTFKB F2, 9, B2; MKBKF B2, 9, F2; LTFFB F2, F1, B1"_s, 0},
                   {more + u"LTFFB F2, F1, B1"_s, 3},
                   {more + u"JPBA B2; MKKF 0, F2; LPAA; LTFFB F2, F1, B1"_s, 0},
                   {more + u"EQFFB F2, F1, B1; MKBKF B1, 0, F2"_s, 3}, // cleared by another order
                   {u"DGBW TRUE, F2; GTFKB F2, 9 + MKBKF BIT, 9, F2; LTFFB F2, F1, B1"_s, 0},
                   {u"DHKW 2, W2; EQWDB W2, 14, B1"_s, 0}, // the key E
                   {u"DGBW TRUE, F2; MVFF F2, F3; JPBFA B1, F3; STBB TRUE, B2; LPAA"_s, 3},
                   {u"DGBW TRUE, F2; MVFF F2, F3; JZBFA B1, F3; STBB TRUE, B2; LPAA"_s, 3},
                   {u"DGBW TRUE, F2; MVFF F2, F3; SZBFKF B1, F3, 1, F3"_s, 3},
                   {u"DGBW TRUE, F2; WHFF F2, F3; TGBB TRUE, B2; WHAA"_s, 2},
                   {u"DGBW TRUE, F2; ADBFKF B1, F4, 1, F4; MUFFW F2, F4, W3"_s, 3},
                   {u"DGBW TRUE, F2; MUFFW F2, F4, W3"_s, 0},
                   {type + u"MVWW W2, W3; VSWO W3, [VISUAL_0]; SBWDW W3, 1, W3"_s, 4}, // first
                   {type + u"SBWWW W1, W3, W4; LTWWB W4, W2, B1"_s, 0}, // W3: from elsewhere
                   {type + u"MVBWW B1, W1, W3; SBWWW W1, W3, W4; LTWWB W4, W2, B1"_s, 4},
                   {type + u"DIWKW W1, 16, W3; LTWWB W3, W2, B1"_s, 3},
                   {type + u"ADBWWW B1, W3, W1, W3; DIWKW W3, 16, W4; LTWWB W4, W2, B1"_s, 4},
                   {type + u"ADBWWW B1, W3, W2, W3"_s, 2}, // a total
                   {type + u"DIWKW W2, 16, W3; MUFKW LB[W3], 6, W3; SBWWW W2, W3, W3"_s, 0},
                   {type + u"DDBW B1, W3; SBWWW W2, W3, W4"_s, 3},
                   {u"DGBW TRUE, F2; MTFMF F2, TABLA_11, F3"_s, 2},
                   {u"DGBW TRUE, F2; MTFMF F2, TABLA_10, F3"_s, 0}});
}

/// One variable serves for digits here and for a count there.
TEST(MisusedValues, SharedVariablesAreNoDigits) {
    const QString read = u"RDMKKW TODO, 3, [RTC_DSXX], F2; "_s, count = u"ADBFKF B1, F6, 1, F6; "_s;
    expectRemarks(
        findTypedDigits,
        {{read + count + u"ALFKF F4, 63, F5; EQFKB F5, 24, B1; ADFKF F6, 2, F5; GTFKB F5, 14, B2"_s,
          0},
         {u"DDBW B1, W2; MVBWW B2, W1, W2; VSWO W2, [VISUAL_0]"_s, 0},
         {read + count + u"MVFF F4, F5; VSFR F5, [VISUAL_0]; MVFF F6, F5; VSFO F5, [VISUAL_0]"_s,
          0},
         {read
              + u"MVBFF B1, F4, F5; ADBFKG B2, F5, 1, F5; MVFF F5, F6; EQFFB F4, F6, B3; "
                "MVBFF B4, F3, F5; ADBFKF B2, F5, 1, F5; MVFF F5, F3"_s,
          0}});
}

/// Who compares a count with digits makes some of it first.
TEST(MisusedValues, AQuantityBecomesDigits) {
    const QString read = u"RDMKKW TODO, 3, [RTC_DSXX], F2; ADBFKF B1, F5, 1, F5; "_s;
    expectRemarks(findTypedDigits,
                  {{read + u"EQFFB F4, F5, B2"_s, 3},
                   {read
                        + u"MVFW F5, W2; DIWKW W2, 10, W2; MUFKF LB[W2], 6, F6; "
                          "ADFFF F5, F6, F6; EQFFB F4, F6, B2"_s,
                    0},
                   {read
                        + u"ALFKF F5, 15, F6; EQFKB F6, 10, B2; ADBFKF B2, F5, 6, F5; "
                          "EQFFB F4, F5, B3"_s,
                    0}});
}

TEST(MisusedValues, TypedDigitsAreStillSomeWhereTheyWereKeptOrCorrected) {
    const QString type = u"DDBW TRUE, W2; "_s, compare = u"; LTWWB W1, W3, B1"_s;
    expectRemarks(
        findTypedDigits,
        {{type + u"WRFKM W2, 2, GUARDADO; MXWW GUARDADO, W3"_s + compare, 4},
         {type + u"WRWKKM W2, 2, [EEPROM_24XX], MAXIMO; RDMKKW MAXIMO, 2, [EEPROM_24XX], W3"_s
              + compare,
          4},
         {type + u"SBWDW W2, 2, W3"_s + compare, 3},
         {type + u"SBWDW W2, 6, W3"_s + compare, 0},
         {type + u"SBWWW W1, W2, W3"_s, 2},
         {type + u"BNWWB W1, W2, B1"_s, 2},
         {type + u"MVWW W2, W3; SBBWDW B1, W3, 1, W3"_s, 3}, // pieces that are left
         {type + u"SBWDW W2, 1, W3; MVWW W3, W4"_s, 0},      // the first program has number 0
         {type + u"MVWW W2, W3; DIWKW W3, 16, W4; MVWW W1, W3"_s + compare, 0}});
}

/// At 18:00 a clock chip gives $18.
TEST(MisusedValues, AClockGivesDigits) {
    const QString read = u"RDMKKW TODO, 3, [RTC_DSXX], F2; "_s; // seconds, minutes and hours
    expectRemarks(findTypedDigits, {{read + u"EQFKB F4, 14, B1"_s, 2},
                                    {read + u"EQFKB F4, 24, B1"_s, 0}, // $18
                                    {read + u"EQFKB F4, (DIECIOCHO), B1"_s, 2},
                                    {read + u"EQFKB F4, (CIFRAS_18), B1"_s, 0},
                                    {read + u"EQFKB F4, (VEINTICUATRO), B1"_s, 0},
                                    {read + u"ADFKF F3, 30, F5"_s, 2},  // in half an hour
                                    {read + u"EQFKB F4, 255, B1"_s, 0}, // there is no clock
                                    {read + u"GTFKB F4, 10, B1"_s, 2},
                                    {read + u"LTFKB F4, 10, B1"_s, 0},
                                    {read + u"EQFKB F5, 14, B1"_s, 0},
                                    {read + u"ALFKF F4, 63, F5; EQFKB F5, 14, B1"_s, 3},
                                    {read + u"ADBFKF B1, F5, 1, F5; EQFFB F4, F5, B2"_s, 3},
                                    {read + u"MUFKW F4, 60, W2"_s, 2},
                                    {read + u"VSFO F3, [VISUAL_0]"_s, 2},
                                    {read + u"VSFR F3, [VISUAL_0]"_s, 0},
                                    {read + u"MVBFF B1, F3, F5; SBFFF F3, F5, F6"_s, 3}});
}

/// 18 would be 12 o'clock.
TEST(MisusedValues, AClockWantsDigits) {
    const QString count = u"ADBFKF B1, F5, 1, F5; MVFF F5, F6; "_s,
                  sixesOfTens = u"MVFW F5, W3; DIWKW W3, 10, W3; MUFKW LB[W3], 6, W3; "_s,
                  set = u"WRWKKM F6, 1, [RTC_DSXX], MINIMO"_s,
                  compare = u"; RDMKKW MINIMO, 1, [RTC_DSXX], F4; EQFKB F4, 14, B1"_s;
    expectRemarks(findTypedDigits,
                  {{count + set, 3},
                   {u"MVFF F1, F6; "_s + set, 2}, // a potentiometer
                   {count + u"WRWKKM F6, 1, [EEPROM_24XX], MINIMO"_s, 0},
                   {count + sixesOfTens + u"ADFFF F6, LB[W3], F6; "_s + set, 0},
                   {count + sixesOfTens + u"ADFFF F5, LB[W3], F6; "_s + set + compare, 9},
                   {u"ADBFKG B1, F6, 1, F6; "_s + set, 0},
                   {u"DGBW B1, F6; "_s + set, 0}});
}

TEST(MisusedValues, ATableMayHoldNegatives) {
    const QString look = u"MTFMW F2, GRADOS, W3; "_s;
    const QString copyByBus = u"WRWKKM W3, 2, [EEPROM_24XX], MAXIMO; "
                              "RDMKKW MAXIMO, 2, [EEPROM_24XX], W4; "_s;
    expectRemarks(findIgnoredSign,
                  {{look + u"GTWDB W3, 20, B1"_s, 2},
                   {look + u"MVWW W3, W4; LTWWB W4, W1, B1"_s, 3},
                   {look + u"MVBWW TRUE, W3, W4; LTWWB W4, W1, B1"_s, 3},
                   {look + u"WRFKM W3, 2, GUARDADO; MXWW GUARDADO, W4; LTWWB W4, W1, B1"_s, 4},
                   {look + copyByBus + u"LTWWB W4, W1, B1"_s, 4},
                   {look + u"WRFKM W1, 2, GUARDADO; MXWW GUARDADO, W4; LTWWB W4, W1, B1"_s, 0},
                   {look + u"DIWKW W3, 10, W4"_s, 2},
                   {look + u"BNWDB W3, 20, B1"_s, 0},
                   {look + u"BNWDB W3, 0, B2; GTWDB W3, 20, B1"_s, 0},
                   {look + u"MTFMW F3, GRADOS, W4; SBWWW W4, W3, W5; DIWKW W5, 4, W5"_s, 0},
                   {look + u"ADWDW W3, 20, W4; GTWDB W4, 20, B1"_s, 0},
                   {look + u"EQWDB W3, 20, B1; ADWDW W1, 3, W3; GTWDB W3, 20, B1"_s, 0},
                   {u"MTFMF F2, TABLA_10, F3; GTFKB F3, 20, B1"_s, 0}});
}

TEST(MisusedValues, AMeasureMayBeNegative) {
    const QString copy = u"MVWW W5, W2; "_s, cut = u"BNWDB W2, 0, B1; MKBDW B1, 0, W2; "_s,
                  keep = u"WRFKM W2, 2, GUARDADO; MVWW W1, W2; MXWW GUARDADO, W3; "_s;
    expectRemarks(findIgnoredSign,
                  {{copy + u"GTWDB W2, 50, B2"_s, 2},
                   {copy + cut + u"GTWDB W2, 50, B2"_s, 0},
                   {copy + cut + u"MVWW W2, T2CH0H"_s, 0},
                   {u"SBWWW W5, W5, W2; DIWKW W2, 2, W3"_s, 2},
                   {u"SBWWW W5, W5, W2; "_s + cut + u"DIWKW W2, 2, W3"_s, 0},
                   {copy + u"DIWKW W2, 10, W2"_s, 2},
                   {copy + u"MVWW W1, W2; DIWKW W2, 10, W3"_s, 0}, // now this, now that
                   {copy + keep + u"GTWWB W1, W3, B1"_s, 0},
                   {copy + u"ADWDW W2, 20, W2; DIWKW W2, 4, W3"_s, 0},
                   {u"FQWDW W5, 2560, W2; GTWDB W2, 5, B1"_s, 2},
                   {u"FMWDW W5, 512, W2; GTWDB W2, 60, B1"_s, 2},
                   {u"FMWDW W5, 5120, T2CH0H"_s, 1},
                   {u"ADWDW W5, 5, T2CH0H"_s, 1},
                   {u"ADWDW W5, 20, T2CH0H"_s, 0},
                   {u"MUFKW LB[W5], 24, W2"_s, 1}},
                  3);
}

TEST(MisusedValues, AMeasureIsCorrectedOnlyOnce) {
    expectRemarks(findCorrectedMeasure, {{u"ADWDW W1, 3, W1"_s, 1}, {u"ADWDW W1, 3, W2"_s, 0}});
    expectRemarks(findCorrectedMeasure, {{u"ADWDW W1, 3, W1"_s, 0}}, 1); // each turn has a new one
}

TEST(MisusedValues, TwoVariablesHaveTwoPlacesInAMemory) {
    const QString first = u"WRWKKM W2, 2, [EEPROM_24XX], MINIMO; "_s;
    expectRemarks(findSharedPlace, {{first + u"WRWKKM W3, 2, [EEPROM_24XX], MAXIMO"_s, 2},
                                    {first + u"WRWKKM W3, 2, [RTC_DSXX], MAXIMO"_s, 0},
                                    {first + u"WRWKKM W3, 1, [EEPROM_24XX], MAXIMO"_s, 2},
                                    {u"WRWKKM W2, 6, [EEPROM_24XX], MINIMO; "
                                     "WRWKKM W3, 2, [EEPROM_24XX], MAXIMO"_s,
                                     0},
                                    {first + u"WRWKKM W2, 6, [EEPROM_24XX], TODO"_s, 0}});
}

TEST(MisusedValues, AMemoryIsToldThePlace) {
    expectRemarks(findUnsentPlace, {{u"WRWKÑM W2, 2, [EEPROM_24XX], MAXIMO"_s, 1},
                                    {u"WRWKÑM W2, 2, [EEPROM_24XX], MINIMO"_s, 0},
                                    {u"WRWKKM W2, 2, [EEPROM_24XX], MAXIMO"_s, 0}});
}

TEST(MisusedValues, ATextEndsWithAZero) {
    expectRemarks(findUnendedText, {{u"ESWWB L1, CLAVE, B1"_s, 1},
                                    {u"ECWWB CLAVE, L1, B1"_s, 1},
                                    {u"ESWWB L1, SALUDO, B1"_s, 0},
                                    {u"ESWWB L1, GUARDADO, B1"_s, 0},
                                    {u"ESWWB L1, CLAVE, B1; WRFKM L1, 4, CLAVE"_s, 0}});
}

TEST(MisusedValues, TheIndexIsLoadedWhereItIsUsed) {
    expectRemarks(findUnloadedIndex, {{u"MKKF 1, F2; MXFF {{:T:},X}, F3"_s, 2},
                                      {u"MVFF X, F3"_s, 1},
                                      {u"MVWW W1, [[D]]; MXFF {{:T:},X}, F3"_s, 0},
                                      {u"MVBFF B1, F2, X; MXBFF B1, {{:T:},X}, F3"_s, 0}});
}

TEST(MisusedValues, TheLastResultIsTheOneThatIsSeen) {
    expectRemarks(
        findReplacedResult,
        {{u"MBBB B1, BIT; ADFKF F2, 1, F3; MBBB BIT, B2"_s, 3},
         {u"MBBB B1, BIT; MVFF F2, F3; MBBB BIT, B2"_s, 0},
         {u"GTFKB F2, 5, BIT + ADBFKF BIT, F3, 1, F3; STBB BIT, B2"_s, 0},
         {u"GTFKB F2, 5, BIT + STBB BIT, B1; ADFKF F2, 1, F3; MBBB BIT, B2"_s, 4},
         {u"RTBFKB B1, F2, 5, B3; GTFKB F4, 5, B1; MBBB BIT, B2"_s, 0},
         {u"ADFFF F2, F3, DATO; ADFFF F4, F5, F6; GTFKB DATO, 100, B1"_s, 3},
         {u"ADFFF F2, F3, F4; GTFKB F4, 10, B1; MVFF DATO, F5"_s, 0},
         {u"ADFKF F2, 1, DATO; GTFKB F4, 2, B1; MVFF DATO, F5"_s, 3},
         {u"EQFKB F2, 5, BIT + ADFKF F3, 1, F3; MBBB BIT, B2"_s, 3},
         {u"ADFKF F2, 1, DATO; GTFKB F4, 2, B1; MVFF F5, F6; MVFF DATO, F5"_s, 4},
         {u"GTFKB F2, 5, B1; ADFKF F3, 1, F3; STBB B3, B4; MBBB BIT, B2"_s, 4},
         {u"ADFKF F2, 1, DATO; GTFKB DATO, 2, B1; MVFF DATO, F5"_s, 0},
         {u"ADWDW W2, 1, DATO; GTFKB DATO, 2, B1; MVWW DATO, W3"_s, 3},
         {u"ADWDW W2, 1, DATO; GTFKB DATO, 2, B1; MVFF DATO, F5"_s, 0},
         {u"ADWDW W2, 1, DATO; GTWDB DATO, 2, B1; MVWW DATO, W3"_s, 0},
         {u"ADWDW W2, 1, DATO; BNWWB W3, DATO, B1; MVWW DATO, W4"_s, 3},
         {u"ADFKF F2, 1, F3; MVFF DATO, F5"_s, 0},
         {u"GTFKB F2, 5, BIT; ADFKF F3, 1, F3; JPBA B1; MBBB BIT, B2; LPAA"_s, 4},
         {u"GTFKB F2, 5, BIT; JPBA B1; STBB B3, B4; LPAA; ADFKF F3, 1, F3; MBBB BIT, B2"_s, 6},
         {u"GTFKB F2, 5, BIT; JPBA B1; GTFKB F3, 5, BIT; LEAA; MBBB BIT, B2; LPAA"_s, 0}});
}

TEST(MisusedValues, AModuleGetsWhatItWorksWith) {
    expectRemarks(findMisfitArgument, {{u"MEFXF F2, MODULO, F3"_s, 0},
                                       {u"MEWXF W2, MODULO, F3"_s, 1},
                                       {u"MEFXF F2, M_DDN, W3"_s, 1},
                                       {u"MEWXW W2, M_DDN, W3"_s, 0}});
    expectRemarks(findMissingArgument, {{u"MEFXF F2, MODULO, F3"_s, 1},
                                        {u"MEBFXF B2, F2, MODULO, F3"_s, 1},
                                        {u"MEXW M_DDN, W3"_s, 1},
                                        {u"MEFX F2, MODULO"_s, 1},
                                        {u"MEFXFW F2, MODULO, F3, W3"_s, 0},
                                        {u"MEWXW W2, M_DDN, W3"_s, 0},
                                        {u"MEWX W2, M_DDN"_s, 0},
                                        {u"MVFF F1, X; MEFX F2, MODULO"_s, 0}});
}
