#include "build/remarks/finders.h"
#include "libraries/firmware.h"
#include "model/configuration/symbol_areas.h"

/// A counter has another size than one of its blocks, which also changes what lies behind it, or
/// leaves half of it as it is. F6 lies before the word W1.
TEST(MixedSizes, AreToldUnlessTheBytesAreMeant) {
    const QString counts = u"; ADFKF F5, 1, F5; ADFKF F6, 1, F6; ADWDW W1, 1, W1"_s;
    const struct {
        QString block;
        bool isTold;
    } cases[] = {
        {u"MKDW 0, F6"_s, true},
        {u"MKDW 0, F5"_s, false}, // hours and minutes
        {u"MKKF 0, F6"_s, false},
        {u"MKDW 0, W1"_s, false},
        {u"MKKF 0, W1"_s, true},
        {u"MKKF 0, W1; MKKF 0, LB[W1]"_s, false},
        {u"MKBKF [REBOSE], 0, W1"_s, true},
        {u"MVFF F1, W1"_s, true},
        {u"MVFW F1, W1; MVFF F2, W1"_s, false}, // a word of two bytes
        {u"MVFF F1, W1; MVFF F2, {{:W1:}+!1}"_s, false},
        {u"MVFF W1, F1"_s, true},
        {u"MVFF W1, F1; MVFF LB[W1], F2"_s, false},
        {u"MVFF {{:W1:}+!0}, F1"_s, false}, // 256 times the mean of as many measures
        {u"MVWF W1, F1"_s, false},
        {u"LTFKB W1, 180, B1; MVWF W1, F1"_s, true},
        {u"LTFKB W1, 180, B1; RDMKKW X1, 2, 160, W1"_s, true},
        {u"MVFF W1, F1; MVWF W1, F2"_s, false},
        {u"MVFF W1, F1; MVFF {{:W1:}+!1}, F2"_s, false},
        {u"ABFKB W1, 128, B1"_s, false}, // its sign
        {u"ABFKB W1, 1, B1"_s, true},    // odd or even
        {u"MQWKW W1, 1, W2"_s, true},
        {u"MQWKW W1, 2, W2"_s, false},
        {u"GTWWB F5, F3, B1"_s, false},     // a time of day
        {u"WRWKKM W1, 1, 160, X1"_s, true}, // into a memory
        {u"WRWKKM W1, 2, 160, X1"_s, false},
        {u"WRWKKM F5, 3, 160, X1"_s, true}, // the high byte of W1, behind F5 and F6
        {u"WRWKKM F5, 4, 160, X1"_s, false},
        {u"DSFKW W1, 1, W3"_s, true}, // into a queue
        {u"DSFKW W1, 1, W3; DSFKW LB[W1], 1, W3"_s, false},
        {u"DSWKF W3, 1, W1"_s, true},
        {u"DSWKF W3, 1, F6"_s, false},
        {u"AHWF W3, W1"_s, true},
        {u"AHWF W3, W1; AHWF W4, LB[W1]"_s, false},
        {u"HAFF F1, W1"_s, true},
        {u"VSWO F5, [VISUAL_0]"_s, true},
        {u"VSFO F5, [VISUAL_0]"_s, false},
    };
    for (const auto &[block, isTold] : cases) {
        Firmware firmware;
        firmware.draw(drawingOf(block + counts));
        firmware.compile();
        EXPECT_EQ(!findMixedSizes(firmware.bench.workbench.build).isEmpty(), isTold) << block;
    }
}

TEST(MixedSizes, WhatDecodesIsNoStackThoughTheirCodesBeginAlike) {
    for (const auto &[block, told] : {std::pair(u"DCFKW F1, 3, F6"_s, u"La Cola F6"_s),
                                      {u"DCFW F1, F6"_s, u"F6 Tiene un Byte"_s}}) {
        Firmware firmware;
        firmware.draw(drawingOf(block + u"; ADWDW W1, 1, W1"_s));
        firmware.compile();
        const QList<BuildRemark> remarks = findMixedSizes(firmware.bench.workbench.build);
        EXPECT_TRUE(remarks.value(0).text.startsWith(told)) << block;
    }
}

/// A service that works with one byte has the high one of a word, which stays 0.
TEST(MixedSizes, OfAWordAServiceHasTheHighByte) {
    const QString on = u"1"_s;
    const struct {
        Cell mark, place;
        QString isOn;
        bool isTold = true;
    } cases[] = {
        {{group::keypad, row::fastGroup}, cell::keyCode, on},
        {{group::display, row::fastGroup}, cell::displayOffset, on},
        {{group::serialPort, row::fastGroup}, cell::serialRateRegister, on},
        {{group::serialPort, row::fastGroup}, {2, row::serialReceive}, on, false}, // both bytes
        {{group::communication, row::fastGroup}, cell::spiAddressRegister, u"S"_s},
        {{group::communication, row::fastGroup}, cell::spiAddressRegister, u"I"_s, false},
        {cell::frameInputPin, cell::frameCounter, u"A0"_s},
        {cell::frameOutputPin, cell::frameOutputLength, u"A0"_s},
        {cell::frameInputPin, cell::frameInputStart, u"A0"_s, false},
    };
    for (const auto &[mark, place, isOn, isTold] : cases) {
        SCOPED_TRACE(place.cell);
        Firmware firmware;
        firmware.draw(drawingOf(u"ADWDW W1, 1, W1"_s));
        firmware.compile();
        firmware.sistema.set(mark, isOn);
        firmware.sistema.set(place, u"W1"_s);
        EXPECT_EQ(findMixedSizes(firmware.bench.workbench.build).size(), isTold);
    }
}

/// One that was declared as a word by name and low byte, and two measures with such names.
struct WithPairs : Firmware {
    WithPairs() {
        for (const auto &[entry, name] : {std::pair(2, u"TOTAL"_s),
                                          {3, u"TOTAL_BAJO"_s},
                                          {5, u"NIVEL"_s},
                                          {6, u"NIVEL_BAJO"_s}})
            setSymbol(sistema, SymbolArea::Variables, entry, {u"1: "_s + name});
    }
    qsizetype remarksOn(const QString &blocks) {
        draw(drawingOf(blocks + u"; ADWDW TOTAL, 1, TOTAL; LTFFB NIVEL, NIVEL_BAJO, B1"_s));
        compile();
        return findMixedSizes(bench.workbench.build).size();
    }
};

TEST(MixedSizes, AGroupIsStoredWithItsLastByte) {
    for (const auto &[block, remarks] : {std::pair(u"WRWKKM F1, 2, 160, X1"_s, 1),
                                         {u"WRWKKM F1, 3, 160, X1"_s, 0},
                                         {u"WRWKKM F4, 2, 160, X1"_s, 0}})
        EXPECT_EQ(WithPairs().remarksOn(block), remarks) << block;
}

TEST(MixedSizes, OfAWordADataSheetShowsBothBytes) {
    for (const auto &[items, remarks] : {std::pair(u"DFW1 HFW2"_s, 2),
                                         {u"DWW1 DFF1"_s, 0},
                                         {u"DFLB[W1]"_s, 0},
                                         {u"DFTOTAL"_s, 1},
                                         {u"HFTOTAL HFTOTAL_BAJO"_s, 0},
                                         {u"DFNIVEL"_s, 0}})
        for (const bool isInUse : {true, false}) {
            WithPairs firmware;
            firmware.sistema.set({group::display, row::slowGroup},
                                 isInUse ? u"2"_s : u"1"_s); // with formats
            int entry = 0;
            for (const QString &text : u"02PLANT00_ "_s.append(items).split(u' '))
                firmware.sistema.set(inRows(cell::dataSheet, entry++), text);
            EXPECT_EQ(firmware.remarksOn(u"ADWDW W1, 1, W2"_s), isInUse ? remarks : 0) << items;
        }
}
