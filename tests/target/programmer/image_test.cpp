#include "target/programmer/bytes.h"
#include "target/programmer/test_target.h"

TEST(BurnImage, ReadsRecordsIntoPages) {
    const auto [image, damagedLine] = readRecords(u"S00600004844521B\r\n"
                                                  "S106807F010203F4\r\n"
                                                  "S20500FFFE807D\n"
                                                  "S104807F01FB\r\n" // the same value again
                                                  "S9030000FC\r\n"_s);
    EXPECT_EQ(damagedLine, 0);
    EXPECT_EQ(image.pages(0, Image::lastAddress), (QList{0x8000, 0x8080, 0xFF80}));
    EXPECT_EQ(image.bytes(0x807E, 0x8082), bytesOf({0xFF, 1, 2, 3, 0xFF}));
}

TEST(BurnImage, NamesTheDamagedLine) {
    for (const QString &second : {u"S104808001FB"_s /* sum */, u"S105808001F9"_s /* count */,
                                  u"S10480800ZFA"_s, u"S104807F02FA"_s /* another value */,
                                  u"S20501000001F8"_s /* beyond 16 bits */, u"texto"_s, u"S1"_s})
        EXPECT_EQ(readRecords(u"S104807F01FB\n%1\nS9030000FC"_s.arg(second)).damagedLine, 2)
            << second;
    EXPECT_EQ(readRecords(u"S104807F01FB"_s).damagedLine, 1) << "cut off";
    EXPECT_EQ(readRecords({}).damagedLine, 1);
}

TEST(BurnImage, HasAFingerprintOfPlaceAndContent) {
    EXPECT_EQ(crc16("123456789"), 0x29B1);
    const auto fingerprint = [](int address, const QByteArray &bytes) {
        return imageOf({{0x8000, "a"}, {address, bytes}}).fingerprint(0xFB00);
    };
    EXPECT_NE(fingerprint(0x8080, "b"), fingerprint(0x8080, "c"));
    EXPECT_NE(fingerprint(0x8080, "b"), fingerprint(0x8100, "b"));
    EXPECT_EQ(fingerprint(0xFB80, "b"), fingerprint(0xFFFE, "c")) << "the chip has these";
}
