#include "model/configuration/sistema61.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Sistema61, AnswersNothingOutsideItsTables) {
    Sistema61 sistema;
    const Sistema61 empty;
    for (const Cell outside : {Cell{40, 0}, Cell{0, 124}, Cell{-1, 5}, Cell{5, -1}}) {
        sistema.set(outside, u"x"_s);
        EXPECT_EQ(sistema[outside], u"");
    }
    sistema.Interface(0, 9, u"x"_s);
    sistema.Ambiente(0, 128, u"x"_s);
    sistema.Params(396, u"x"_s);
    sistema.Params(-1, u"x"_s);
    EXPECT_EQ(sistema.Params(396), u"");
    EXPECT_EQ(sistema, empty);
}

TEST(Sistema61, KeepsTheOptionsInItsLastCells) {
    Sistema61 sistema;
    sistema.Params(0, u"first"_s);
    sistema.Params(4, u"next row"_s);
    sistema.Params(395, u"last"_s);
    EXPECT_EQ(sistema.Interfaz(36, 1), u"first");
    EXPECT_EQ(sistema.Interfaz(36, 2), u"next row");
    EXPECT_EQ(sistema.Interfaz(39, 99), u"last");
}

TEST(Sistema61, TheDisplayOptionIsNeverZero) {
    Sistema61 sistema;
    for (const QString &text : {u""_s, u"0"_s, u"abc"_s}) {
        sistema.Params(232, text);
        EXPECT_EQ(sistema.Params(232), u"1");
    }
    sistema.Params(232, u"5"_s);
    EXPECT_EQ(sistema.Params(232), u"5");
}

TEST(Sistema61, WholeTablesTravelAsCopies) {
    Sistema61 sistema;
    sistema.set(cell::chipLibrary, u"ZVP32SYS"_s);
    sistema.Ambiente(15, 99, u"record"_s);
    const TextTable configuration = sistema.Arrinterfaz();
    const TextTable environment = sistema.Arrambiente();
    sistema.set(cell::chipLibrary, u"other"_s);

    Sistema61 other;
    other.Arrinterfaz(configuration);
    other.Arrambiente(environment);
    EXPECT_EQ(other[cell::chipLibrary], u"ZVP32SYS");
    EXPECT_EQ(other.Ambiente(15, 99), u"record");
    EXPECT_EQ(other.Ambiente(0, 0), u"2.04.06");
}

} // namespace
