#include "build/resources/keypad.h"
#include "support/settings.h"

namespace {

TEST(Keypad, EachCodeKnowsItsPlace) {
    const QString none = u"\\FF"_s;
    const struct {
        QString codes, expected;
    } cases[] = {
        {u"05,03"_s, none.repeated(3) + u"\\01"_s + none + u"\\00"_s + none.repeated(10)},
        {u"00,99,15,"_s, u"\\00"_s + none.repeated(14) + u"\\02"_s},
        {u"01,  ,00"_s, u"\\02\\00"_s + none.repeated(14)},
        {u"  ,01"_s, none + u"\\01"_s + none.repeated(14)},
        {u"13,0,1,2"_s, u"\\01\\02\\03"_s + none.repeated(10) + u"\\00"_s + none.repeated(2)},
        {u"13,00,01,15,13,15"_s, // what is left of the plain array
         u"\\01\\02"_s + none.repeated(11) + u"\\00"_s + none + u"\\03"_s},
        {u""_s, u""_s},
    };
    for (const auto &c : cases) {
        Sistema61 sistema = configured({{cell::keyCodes, c.codes}});
        writeKeypadTables(sistema);
        EXPECT_EQ(sistema[cell::keyTranslation], c.expected);
    }
}

TEST(Keypad, LinesAreScannedOneByOne) {
    const struct {
        QString pins, lines, logic, table, mask, count;
    } cases[] = {
        {u""_s, u"0,1,2,3"_s, u"1"_s, u"\\F0\\01\\02\\04\\08\\00"_s, u"0F"_s, u"4"_s},
        {u""_s, u"0,1,2,3"_s, u"0"_s, u"\\0F\\FE\\FD\\FB\\F7\\FF"_s, u"0F"_s, u"4"_s},
        {u"2"_s, u""_s, u""_s, u"\\F0\\01\\02\\04\\08\\00"_s, u"0F"_s, u"4"_s},
        {u"2"_s, u"4,6"_s, u""_s, u"\\AF\\10\\40\\00"_s, u"50"_s, u"2"_s},
        {u""_s, u""_s, u"0"_s, u""_s, u""_s, u""_s},
    };
    for (const auto &c : cases) {
        Sistema61 sistema = configured({{cell::keySerialPins, c.pins},
                                        {cell::keyScanBits, c.lines},
                                        {cell::keyScanLogic, c.logic}});
        writeKeypadTables(sistema);
        expectSettings(sistema, {{cell::keyScanTable, c.table},
                                 {cell::keyScanMask, c.mask},
                                 {cell::keyScanLines, c.count}});
    }
}

TEST(Keypad, OtherPinsAreMaskedOut) {
    for (const auto &[bits, mask] :
         {std::pair{u"4,5,6,7"_s, u"0F"_s}, {u"0"_s, u"FE"_s}, {u""_s, u"F0"_s}}) {
        Sistema61 sistema = configured({{cell::keyReturnBits, bits}});
        writeKeypadTables(sistema);
        EXPECT_EQ(sistema[cell::keyReturnMask], mask);
    }
}

/// One program opens the gate with the key that stops the saw in the other. The codes that the keys
/// have in an array are not in the registers.
TEST(Keypad, ANameMayTellOfAnotherKey) {
    const Settings keypad{{{group::keypad, row::normalGroup}, u"1"_s},
                          {cell::keyStates, u"TECLAS"_s},
                          {cell::keyCode, u"CODIGO"_s},
                          {{0, row::ramVariables}, u"1: TECLAS"_s},
                          {{1, row::ramVariables}, u"1: CODIGO"_s},
                          {{0, row::flags}, u"TECLAS"_s}};
    const Cell firstKey{1, row::flags}, secondKey{2, row::flags};
    const Settings own = keypad + Settings{{firstKey, u"ABRE"_s}};
    const struct {
        Settings other;
        QStringList told;
    } cases[] = {{own, {}},
                 {keypad + Settings{{secondKey, u"ABRE"_s}}, {u"ABRE"_s}},
                 {keypad + Settings{{secondKey, u"PARA"_s}}, {}},
                 {own + Settings{{cell::keyStates, {}}, {cell::keyPresses, u"TECLAS"_s}},
                  {u"ABRE"_s, u"TECLAS"_s}},
                 {own + Settings{{cell::keyCodes, u"01,00"_s}}, {u"CODIGO"_s}}};
    for (const auto &[other, told] : cases) {
        EXPECT_EQ(keyNamesOfOtherMeaning(configured(own), configured(other)), told);
        EXPECT_EQ(keyNamesOfOtherMeaning(configured(other), configured(own)), told);
    }
}

} // namespace
