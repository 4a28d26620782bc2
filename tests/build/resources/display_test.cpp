#include "build/resources/display.h"
#include "support/settings.h"

namespace {

/// Sets the cell of a format and answers what becomes of it.
QString converted(const QString &format, const QString &length, const QString &blank = u"32"_s) {
    Sistema61 sistema = configured({{{3, row::display}, length},
                                    {cell::displayBlank, blank},
                                    {{5, row::displayFormats + 1}, format}});
    Armaplantillas(sistema);
    return sistema.Interfaz(5, row::displayWork + 1);
}

TEST(DisplayFormats, BecomeCharactersAndDigits) {
    const struct {
        QString format, length, expected;
    } cases[] = {
        {u"T=(##.#)"_s, u"8"_s, u"\\54\\3D\\E0\\D0\\2E\\C0\\20\\20"_s},
        {u"(@@@)"_s, u"4"_s, u"\\88\\98\\A8\\20"_s},
        {u"(0)A (&&)"_s, u"6"_s, u"\\80\\41\\20\\C9\\D9\\20"_s},
        {u"(##:##)"_s, u"6"_s, u"\\F0\\E0\\3A\\D0\\C0\\20"_s},
        {u"(#::#)V"_s, u"6"_s, u"\\D0\\3A\\3A\\C0\\56\\20"_s}, // what follows a field is not lost
        {u"(0:00)"_s, u"4"_s, u"\\A0\\3A\\90\\80"_s},
        {u"(##.)(.)(0 0)"_s, u"7"_s, u"\\D0\\C0\\2E\\2E\\91\\20\\81"_s},
        {u"(#####)"_s, u"6"_s, u"\\F0\\E0\\D0\\C0\\23\\20"_s},
        {u"()A(B"_s, u"4"_s, u"\\41\\42\\20\\20"_s},
        {u"\tA"_s, u"2"_s, u"\\20\\41"_s},
        {u"ABCDEF"_s, u"4"_s, u"\\41\\42\\43\\44"_s},
        {u"é"_s, u"1"_s, u"\\E9"_s},
        {u""_s, u"4"_s, u""_s},
    };
    for (const auto &c : cases)
        EXPECT_EQ(converted(c.format, c.length), c.expected) << c.format;
    EXPECT_EQ(converted(u"A B"_s, u"4"_s, u"5 {ASCII}"_s), u"\\41\\05\\42\\05");
    EXPECT_EQ(converted(u"A"_s, u"2000000000"_s).size(), 3 * 255);
}

TEST(DisplayFormats, TheirFieldsAreCounted) {
    Sistema61 sistema = configured({{{0, row::displayFormats}, u"(#)(#)(#)"_s},
                                    {{31, row::displayFormats + 1}, u"(#)(#)(#)(#)"_s},
                                    {cell::displayVectors, u"1,3"_s}});
    Armaplantillas(sistema);
    expectSettings(sistema, {{cell::numericFields, u"4"_s},
                             {cell::fieldsFromLeft, u"0"_s},
                             {cell::displayVectorLabels, u"\\\\PVIS0_\\\\\\\\PVIS1_\\\\"_s
                                                         u"\\\\PVIS2_\\\\\\\\PVIS3_\\\\"_s},
                             {cell::displayVectorList, u"FFFFF_PVIS1_PVIS3_"_s},
                             {cell::displayVectorMarks, u"\\00\\FF\\00\\FF"_s}});

    sistema.set({31, row::displayFormats + 1}, u"(&)"_s);
    sistema.set(cell::displayVectors, u"1,"_s);
    Armaplantillas(sistema);
    expectSettings(sistema, {{cell::numericFields, u"3"_s},
                             {cell::fieldsFromLeft, u"1"_s},
                             {cell::displayVectorList, u"FFFFF_PVIS1_PVIS0_"_s},
                             {cell::displayVectorMarks, u"\\FF\\FF\\00"_s}});

    sistema.set(cell::displayVectors, {});
    Armaplantillas(sistema);
    expectSettings(sistema,
                   {{cell::displayVectorList, u"FFFFF_"_s}, {cell::displayVectorMarks, u""_s}});
}

/// "\80\81" ... for these places of the display
QString places(int first, int count) {
    QString text;
    for (int i = first; i < first + count; ++i)
        text += u'\\' + QString::number(0x80 + i, 16).toUpper();
    return text;
}

TEST(Display, TypeFollowsFromTheCellThatHoldsItsLength) {
    const QString start = u"\\08\\09\\0C\\0E"_s, home = u"\\0B"_s, next = u"\\0A"_s,
                  end = u"\\0D"_s;
    const struct {
        Cell length;
        QString text, refresh, enablePort, type, table;
    } cases[] = {
        {{0, row::display + 1},
         u"16"_s,
         u""_s,
         u""_s,
         u"2"_s,
         home + places(0, 8) + next + places(8, 8) + end},
        {{0, row::display + 1},
         u"16"_s,
         u"1"_s,
         u""_s,
         u"2"_s,
         start + home + places(0, 8) + next + places(8, 8) + end},
        {{1, row::display + 1},
         u"20"_s,
         u""_s,
         u""_s,
         u"4"_s,
         home + places(0, 5) + places(10, 5) + next + places(5, 5) + places(15, 5) + end},
        {{1, row::display + 1},
         u"160"_s,
         u""_s,
         u"A"_s,
         u"4"_s,
         home + places(0, 40) + places(80, 40) + next + places(40, 40) + places(120, 8) + end},
        {{1, row::display + 1}, u"20"_s, u"1"_s, u"u"_s, u"4"_s, places(0, 20) + end},
        {{4, row::display}, u"6"_s, u"1"_s, u""_s, u"9"_s, places(0, 6) + end},
        {{0, row::display}, u"-4"_s, u"1"_s, u""_s, u"0"_s, places(0, 8) + end},
    };
    for (const auto &c : cases) {
        Sistema61 sistema = configured({{c.length, c.text},
                                        {cell::displayRefresh, c.refresh},
                                        {cell::displayEnablePort, c.enablePort}});
        Armaplantillas(sistema);
        expectSettings(sistema, {{cell::displayType, c.type}, {cell::characterTable, c.table}});
    }
}

/// The second line would begin in the first one.
TEST(DisplayFormats, OfAnotherProgramKeepTheirLines) {
    constexpr DisplayType twoLines{2};
    const struct {
        QString theirLength, ownLength, text, expected;
    } cases[] = {{u"16"_s, u"20"_s, u"NIVEL   (##) LTS"_s, u"NIVEL     (##) LTS"_s},
                 {u"20"_s, u"16"_s, u"NIVEL     (##) LTS"_s, u"NIVEL   (##) LTS"_s},
                 {u"16"_s, u"20"_s, u"A (####)(##) LTS"_s, u"A (####)(##)   LTS"_s},
                 {u"20"_s, u"16"_s, u"TEMPERATURA"_s, u"TEMPERATURA"_s},     // has no room
                 {u"16"_s, u"20"_s, u"TOTAL: (####)"_s, u"TOTAL: (####)"_s}, // a value in both
                 {u"16"_s, {}, u"NIVEL   (##) LTS"_s, u"NIVEL   (##) LTS"_s},
                 {u"16"_s, u"20"_s, u"LISTO"_s, u"LISTO"_s}};
    for (const auto &[theirLength, ownLength, text, expected] : cases) {
        const Sistema61 theirs =
            configured({{ChosenDisplay::lengthCell(twoLines), theirLength}, {formatCell(3), text}});
        const Sistema61 own = configured({{ChosenDisplay::lengthCell(twoLines), ownLength}});
        EXPECT_EQ(withLinesOfHere(own, theirs)[formatCell(3)], expected);
    }
}

TEST(Display, PortBitsBecomeMasks) {
    const struct {
        QString data, scan, dataMask, half, patterns, scanMask;
    } cases[] = {
        {u"4,5,6,7"_s, u"0,2"_s, u"F0"_s, u"F0"_s, u"\\01\\04\\00"_s, u"5"_s},
        {u"0,1,2,3"_s, u"7"_s, u"0F"_s, u"0F"_s, u"\\80\\00"_s, u"128"_s},
        {u""_s, u""_s, u"00"_s, u"F0"_s, u""_s, u"0"_s},
    };
    for (const auto &c : cases) {
        Sistema61 sistema =
            configured({{cell::displayDataBits, c.data}, {cell::displayScanBits, c.scan}});
        Armaplantillas(sistema);
        expectSettings(sistema, {{cell::displayDataMask, c.dataMask},
                                 {cell::displayHalfPort, c.half},
                                 {cell::displayScanPatterns, c.patterns},
                                 {cell::displayScanMask, c.scanMask}});
    }
}

} // namespace
