#include "model/configuration/name_marks.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Longvariables, CarryTheirLength) {
    EXPECT_EQ(Longvariables::presenta(u"2: TEMP"_s), u"TEMP");
    for (const QString &bare : {u"TEMP"_s, u"12: X"_s, u"2:"_s, u"2"_s, u""_s})
        EXPECT_EQ(Longvariables::presenta(bare), bare);
    EXPECT_EQ(Longvariables::asigna(u"1: TEMP"_s, u"4 Bytes"_s), u"4: TEMP");
    EXPECT_EQ(Longvariables::asigna(u"TEMP"_s, u"2 Bytes"_s), u"2: TEMP");
    EXPECT_EQ(Longvariables::modifica(u"4: OLD"_s, u"NEW"_s), u"4: NEW");
    EXPECT_EQ(Longvariables::modifica(u"OLD"_s, u"NEW"_s), u"1: NEW");
    EXPECT_EQ(Longvariables::modifica(u"4: OLD"_s, u""_s), u"");
}

TEST(Longvariables, OldProgramsStoredThemWithoutLength) {
    Sistema61 sistema, expected;
    sistema.Interfaz(31, row::ramVariables + 3, u"TEMP"_s);
    sistema.Interfaz(32, row::ramVariables, u"4"_s);
    expected = sistema;
    expected.Interfaz(31, row::ramVariables + 3, u"1: TEMP"_s);
    Longvariables::actualiza(sistema);
    EXPECT_EQ(sistema, expected);
}

TEST(Propfunciones, CarryTheRegistersOfTheirArguments) {
    const struct {
        QString stored, bare, listed;
    } cases[] = {{u"AXN:FILTRO"_s, u"FILTRO"_s, u"FILTRO:AXN"_s},
                 {u"NNN:FILTRO"_s, u"FILTRO"_s, u"FILTRO"_s},
                 {u"FILTRO"_s, u"FILTRO"_s, u"FILTRO"_s},
                 {u"ABC"_s, u"ABC"_s, u"ABC"_s}};
    for (const auto &c : cases) {
        EXPECT_EQ(Propfunciones::presenta(c.stored), c.bare);
        EXPECT_EQ(Propfunciones::presfunc(c.stored), c.listed);
        EXPECT_EQ(Propfunciones::presasig(c.listed), c.bare);
    }
    EXPECT_EQ(Propfunciones::asigna(u"AXN:FILTRO"_s, 3, u'Z'), u"AXZ:FILTRO");
    EXPECT_EQ(Propfunciones::modifica(u"AXN:FILTRO"_s, u"MEDIA"_s), u"AXN:MEDIA");
    EXPECT_EQ(Propfunciones::modifica(u"FILTRO"_s, u"MEDIA"_s), u"NNN:MEDIA");
    EXPECT_EQ(Propfunciones::modifica(u"AXN:FILTRO"_s, u""_s), u"");
}

TEST(Names, LoseTheSuffixOfTheirSequence) {
    EXPECT_EQ(Quitasecuencia(u"PARADA_SEC_3"_s), u"PARADA");
    for (const QString &whole : {u"_SEC_3"_s, u"PARADA_SEC_9"_s, u"PULSO_1_SEC"_s, u""_s})
        EXPECT_EQ(Quitasecuencia(whole), whole);
}

TEST(Names, LoseTheirBrackets) {
    EXPECT_EQ(Quitamarca(u"[ MOTOR ]"_s, u'['), u"MOTOR");
    for (const QString &whole : {u"MOTOR]"_s, u"[]"_s, u" MOTOR "_s})
        EXPECT_EQ(Quitamarca(whole, u'['), whole);
}

} // namespace
