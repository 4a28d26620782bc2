#include "build/remarks/finders.h"
#include "libraries/firmware.h"

namespace {

/// A service that is on, and a place among its settings.
struct ServicePlace {
    Cell mark, place;
};
constexpr ServicePlace measure{{group::converter, row::fastGroup}, {0, row::converter}},
    keyCode{{group::keypad, row::fastGroup}, cell::keyCode},
    keyBits{{group::keypad, row::fastGroup}, cell::keyStates},
    received{{group::serialPort, row::fastGroup}, {2, row::serialReceive}},
    nrzCount{cell::frameInputPin, cell::frameCounter};

void give(Sistema61 &sistema, const ServicePlace &service, const QString &variable) {
    sistema.set(service.mark, u"1"_s);
    sistema.set(service.place, variable);
}

} // namespace

/// A measure in the byte of the flags starts the pump.
TEST(OverwrittenPlaces, AreToldUnlessBlocksGoOnWithWhatCame) {
    const QString delay = u"NDBKTFB IB1, 5, 1,CLOCK_, F1, IB2"_s, count = u"ADBFKF B1, F1, 1, F1"_s;
    const struct {
        ServicePlace service;
        QString variable, block;
        bool isTold;
    } cases[] = {
        {measure, u"FLAGS"_s, u"STBB IB1, B2"_s, true},
        {measure, u"FLAGS"_s, u"STBB B1, IB2"_s, false}, // a limit that is a bit of the measure
        {measure, u"F1"_s, delay, true},
        {measure, u"F2"_s, delay, false},
        {measure, u"X1"_s, u"NDBKTFB IB1, 5, 1,CLOCK_, {{:X1:}+!3}, IB2"_s, false},
        {measure, u"F1"_s, count, true},
        {measure, u"F1"_s, u"RTBFKB B1, F1, 5, B2"_s, true},
        {measure, u"F1"_s, u"ADFKF F1, 3, F1"_s, false}, // corrects it
        {measure, u"F1"_s, u"MKBKF B1, 0, F1"_s, false},
        {keyCode, u"FLAGS"_s, u"EQFKB F2, 7, B2"_s, true},
        {keyCode, u"F1"_s, delay, true},
        {keyBits, u"FLAGS"_s, u"STBB IB1, B2"_s, true},
        {keyBits, u"FLAGS"_s, u"ANBBB B1, B2, IB2"_s, false},
        {received, u"FLAGS"_s, u"STBB IB1, B2"_s, false}, // an order of both
        {received, u"FLAGS"_s, u"RSBB IB1, B2"_s, false},
        {received, u"FLAGS"_s, u"FLBBB IB1, B5, IB2"_s, true},
        {received, u"F1"_s, count, false},
        {received, u"F1"_s, delay, true},
        {nrzCount, u"F1"_s, u"MKKF 0, F1"_s, false},
        {nrzCount, u"F1"_s, delay, true},
    };
    for (const auto &[service, variable, block, isTold] : cases) {
        SCOPED_TRACE((variable + u": "_s + block).toStdString());
        Firmware firmware;
        firmware.draw(drawingOf(block));
        firmware.compile();
        Sistema61 &sistema = firmware.sistema;
        const auto remarks = [&] {
            return findOverwrittenPlace(firmware.bench.workbench.build).size();
        };
        give(sistema, service, variable);
        EXPECT_EQ(remarks(), isTold);
        sistema.set(service.mark, {});
        EXPECT_EQ(remarks(), 0);
    }
}

/// The third piece starts the pump.
TEST(OverwrittenPlaces, AreToldWhereTheByteOfTheFlagsCounts) {
    const QString count = u"ADBFKF IB1, FLAGS, 1, FLAGS; "_s;
    const std::pair<QString, bool> cases[] = {
        {count + u"STBB IB2, B2"_s, true},
        {u"RTBFKB IB1, FLAGS, 5, IB3; FLBBB IB2, B2, IB4"_s, true},
        {count + u"MBBB B2, IB2"_s, false},
        {count + u"RSBB IB2, B2"_s, false},
        {u"MKBKF IB1, 0, FLAGS; STBB IB2, B2"_s, false},
    };
    for (const auto &[drawn, isTold] : cases) {
        SCOPED_TRACE(drawn.toStdString());
        Firmware firmware;
        firmware.draw(drawingOf(drawn));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(findOverwrittenPlace(firmware.bench.workbench.build).size(), isTold);
    }
}

TEST(OverwrittenPlaces, TwoServicesNeedTwoVariables) {
    for (const auto &[other, isTold] : {std::pair(keyCode, true),
                                        {received, true},
                                        {{keyCode.mark, cell::displayCursor}, false}}) {
        Firmware firmware;
        firmware.compile();
        give(firmware.sistema, measure, u"F1"_s);
        give(firmware.sistema, other, u"F1"_s);
        EXPECT_EQ(findOverwrittenPlace(firmware.bench.workbench.build).size(), isTold);
    }
}
