#include "build/remarks/finders.h"
#include "libraries/firmware.h"
#include "libraries/hmi/hmi_program.h"
#include "model/program/segments.h"

/// Sixteen lights may be one word. A count is none.
TEST(WordsOnSystemBytes, AreToldUnlessTheNextOneIsMeantToo) {
    const QString copy = u"MVWW W, [SALEA]"_s, lights = u"0,20=LUZ 8,20=OTRA "_s;
    const struct {
        QString cells, blocks;
        bool isTold;
    } cases[] = {
        {lights + u"6,42=AB"_s, copy, false},
        {lights + u"6,42=AB"_s, copy + u"; TGBB TRUE, OTRA"_s, true},
        {lights + u"6,42=AB"_s, copy + u"; MVFF F, [SALEB]"_s, true},
        {lights + u"6,42=AB 4,42=B"_s, copy, true}, // whose inputs stand in between
        {u"0,20=LUZ 6,42=A"_s, copy, true},
        {u"0,20=LUZ 6,42=A"_s, u"MVWF W, [SALEA]"_s, false},
        {u"24,20=LUZ 32,20=OTRA"_s, u"MVWW W, [SALED]"_s, true},
        {u"0,20=LUZ 6,42=A 4,61=A2 4,62=A3 5,61=B1 5,62=B2 7,62=2"_s,
         u"LLBM TRUE, I2CDEVICE; WRWKKM [SALEA], 1, [EEPROM_24XX], 6"_s, false},
        {u"0,20=LUZ 6,42=A"_s, u"GTWDB [SALEA], 3, B1"_s, true},
        {u"0,20=LUZ 6,42=A"_s, u"GTFKB [SALEA], 3, B1"_s, false},
        {u"7,42=7"_s, u"EQWDB [CONT_RX], 4, B1"_s, true},
        {u"7,42=7"_s, u"MVFW [CONT_RX], W"_s, false},
        {u"7,42=7"_s, u"MVWW W, [CONT_TX]"_s, true},
        {{}, u"DIWKW W, 60, W; MVWW [REG_1_INTERNO], W"_s, true},
        {{}, u"MVWW W, [REG_1_INTERNO]; MVWW [REG_1_INTERNO], W"_s, false},
    };
    for (const auto &[cells, blocks, isTold] : cases) {
        SCOPED_TRACE((cells + blocks).toStdString());
        HmiProgram program(cells);
        program.draw(blocks);
        ASSERT_EQ(program.build(), u"Compilacion Exitosa");
        EXPECT_EQ(!findWordOnSystemByte(program.bench.workbench.build).isEmpty(), isTold);
    }
}

/// In the other forms the register of the present state tells where its code is.
TEST(WordsOnSystemBytes, TheNumberOfAStateIsAByte) {
    for (const auto &[form, block, isTold] :
         {std::tuple(u"I"_s, u"MVWW [ESTADO_PROCESO], W1"_s, true),
          {u"I"_s, u"MVFW [ESTADO_PROCESO], W1"_s, false},
          {u"I"_s, u"EQWDB [ESTADO_PROCESO], E1, B1"_s, false}, // which the build mends
          {u"S"_s, u"MVWW [ESTADO_PROCESO], W1"_s, false}}) {
        Firmware firmware;
        firmware.sistema.set(cell::stateForms, form);
        firmware.draw(drawingOf(block));
        firmware.compile();
        EXPECT_EQ(!findWordOnSystemByte(firmware.bench.workbench.build).isEmpty(), isTold) << block;
    }
}

TEST(WordsOnSystemBytes, AModuleMayGetAWordInARegister) {
    for (const auto &[block, isTold] :
         {std::pair(u"MVWW [REG_A_INTERNO], W2"_s, false), {u"MVWW [REG_C_INTERNO], W2"_s, true}}) {
        Firmware firmware;
        firmware.sistema.set(moduleName(0), u"1NN:FUNCION"_s);
        firmware.draw(drawingOf(u"MEWX W1, FUNCION"_s));
        firmware.draw(drawingOf(block), segment::module(0));
        EXPECT_EQ(firmware.compile(), QString());
        EXPECT_EQ(!findWordOnSystemByte(firmware.bench.workbench.build).isEmpty(), isTold) << block;
    }
}
