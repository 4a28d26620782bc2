#include "libraries/chip_program.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

/// A flag that an input lights, and a variable that counts.
struct NamedProgram : ChipProgram {
    NamedProgram() {
        variable(u"CONT"_s);
        set({{{0, row::flags}, variable(u"AVISOS"_s)},
             {{4, row::flags}, u"ABIERTA"_s},
             {{0, row::inputLevels}, u"MARCHA"_s},
             {{group::inputPorts, row::fastGroup}, u"A"_s},
             {{16, row::outputs}, u"LUZ"_s},
             {{group::outputPorts, row::fastGroup}, u"C"_s}});
        add(segment::fastTask(0), {copyBit(u"MARCHA_R"_s, u"ABIERTA"_s), increment(u"CONT"_s),
                                   copyBit(u"ABIERTA"_s, u"LUZ"_s)});
    }
};

TEST(AmbiguousNames, AreRefusedWhereABlockUsesThem) {
    const struct {
        Cell place;
        QString name, refusal;
        int row;
    } cases[] = {
        {{1, row::inputLevels}, u"ABIERTA"_s, u"ABIERTA ESTA REPETIDO (PIN / BANDERA)"_s, 1},
        {{1, row::outputs}, u"ABIERTA"_s, u"ABIERTA ESTA REPETIDO (PIN / BANDERA)"_s, 1},
        {{17, row::outputs}, u"LUZ"_s, u"LUZ ESTA REPETIDO (PIN / PIN)"_s, 3},
        {{5, row::flags}, u"MARCHA_R"_s, u"MARCHA_R ESTA REPETIDO (PIN / BANDERA)"_s, 1},
        {routineName(0), u"CONT"_s, u"CONT ESTA REPETIDO (VARIABLE / RUTINA)"_s, 2},
        {{0, row::ramVectors}, u"CONT"_s, u"CONT ESTA REPETIDO (VARIABLE / VECTOR)"_s, 2},
    };
    for (const auto &[place, name, refusal, row] : cases) {
        NamedProgram program;
        ASSERT_EQ(program.build(), u"Compilacion Exitosa");
        program.set({{place, name}});
        EXPECT_EQ(program.build(), u"ERROR: EL NOMBRE "_s + refusal + u". CAMBIE UNO DE LOS DOS"_s);
        EXPECT_EQ(program.compiler.result().failedRow, row) << name;
    }
}

TEST(AmbiguousNames, AreRefusedWhereASettingUsesThem) {
    ChipProgram program;
    program.variable(u"TOPE"_s);
    program.set({{{0, row::ramVectors}, u"TOPE"_s}, {{0, row::ramVectors + 1}, u"4"_s}});
    EXPECT_EQ(program.build(), u"Compilacion Exitosa");
    program.set({{{1, row::romTables}, u"TOPE"_s}});
    EXPECT_EQ(program.build(), u"ERROR: EL NOMBRE TOPE ESTA REPETIDO (VARIABLE / VECTOR). "
                               "CAMBIE UNO DE LOS DOS");
}

TEST(AmbiguousNames, DoNoHarmWhereNothingUsesThem) {
    const struct {
        Cell place;
        QString name;
    } cases[] = {
        {{16, row::inputLevels}, u"LUZ"_s}, // blocks have it as LUZ_R
        {{2, row::ramVariables}, u"2: CONT"_s},
        {{0, row::constants}, u"CONT"_s},
        {{0, row::definitions}, u"LUZ"_s},
        {cell::serialReceiveFlag, u"LUZ"_s}, // the port is off
        {{5, row::flags}, u"MARCHA_N"_s},    // no such group reads the input
    };
    for (const auto &[place, name] : cases) {
        NamedProgram program;
        program.set({{place, name}});
        EXPECT_EQ(program.build(), u"Compilacion Exitosa") << name;
    }
    NamedProgram program;
    program.set({{{0, row::ramVectors}, u"SOBRA"_s}, {{2, row::ramVariables}, u"1: SOBRA"_s}});
    EXPECT_EQ(program.build(), u"Compilacion Exitosa");
}

TEST(AmbiguousNames, OneThatReadsAsANumberIsNone) {
    NamedProgram program;
    program.variable(u"24H"_s);
    EXPECT_EQ(program.build(), u"Compilacion Exitosa");
    program.programa.Main(Programa61::OperandValue, 2, u"24H"_s);
    EXPECT_EQ(program.build(), u"ERROR: EL NOMBRE 24H (VARIABLE) NO PUEDE EMPEZAR POR UN NUMERO");
}

TEST(AmbiguousNames, ARoutineInAssemblyIsNotHidden) {
    ChipProgram program;
    program.programa.Rutinas = u"MIDE:\t\t\r\n\t\tRTS\r\n"_s;
    program.add(segment::fastTask(0), {call(u"MIDE"_s)});
    EXPECT_EQ(program.build(), u"Compilacion Exitosa");
    program.variable(u"MIDE"_s);
    EXPECT_TRUE(program.build().startsWith(u"ERROR: LA RUTINA MIDE DE RUTINAS_ASM"));
}

} // namespace
