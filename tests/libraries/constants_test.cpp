#include "libraries/hmi/hmi_program.h"

// The values that the page of the constants offers, in programs that run.

namespace {

/// Constants "TOPE=45" of a program whose block copies one of them to F.
struct ConstantsProgram : HmiProgram {
    ConstantsProgram(const QString &constants, const QString &used) : HmiProgram({}) {
        set({{{0, row::flashVectors}, u"FIJO"_s}, {{0, row::flashVectors + 1}, u"5:AB"_s}});
        int place = 0;
        for (const QString &constant : constants.split(u", "_s)) {
            sistema.Interfaz(place, row::constants, constant.section(u'=', 0, 0));
            sistema.Interfaz(place++, row::constants + 1, constant.section(u'=', 1));
        }
        draw(u"MKKF (%1), F"_s.arg(used), segment::initialization);
    }
};

} // namespace

TEST(Constants, OfATableExist) {
    for (const QString &value : {u"(BASE)"_s, u"(Y)"_s}) {
        ConstantsProgram program(u"X=1, Y=OP(X) + (BASE)"_s, u"X"_s);
        program.set({{{0, row::romTables}, u"CURVA"_s},
                     {{1, row::romTables}, u"5"_s},
                     {{2, row::romTables}, value}});
        EXPECT_THAT(program.build().toStdString(),
                    testing::HasSubstr("LA TABLA CURVA USA UNA CONSTANTE QUE NO EXISTE: "));
    }
}

TEST(Constants, AreWorkedOutOrRefused) {
    const QString missing = u"ERROR: CONSTANTE NO EXISTENTE. AGREGUELA POR FAVOR"_s,
                  notWhole =
                      u"ERROR: LA CONSTANTE %1 DEBE SER UN NUMERO ENTERO, SIN PUNTO NI COMA"_s,
                  tooLarge = u"ERROR: EL CALCULO DE %1 NO CABE EN UN ENTERO: EL MAXIMO ES 65535"_s;
    const struct {
        QString constants;
        int value;
        QString refusal = {};
    } cases[] = {
        {u"X=LV[LEJOS]"_s, 4},
        {u"X=LV[FIJO]"_s, 5},
        {u"L=LV[LEJOS], MARGEN=5, X=OP(L) * (L) + (MARGEN)"_s, 21},
        {u"MARGEN=5, X=OP(BASE) + (MARGEN)"_s, 0, missing + u": BASE"_s},
        {u"X=LV[COLA]"_s, 0, missing + u": COLA"_s},
        {u"A=, X=OP(A) + (A)"_s, 0, missing + u": A"_s},
        {u"OTRA=1"_s, 0, missing + u": X"_s},
        {u"X=0.5"_s, 0, notWhole.arg(u"0.5"_s)},
        {u"A=100, K=0.5, X=OP(A) * (K)"_s, 0, notWhole.arg(u"0.5"_s)},
        {u"A=20, B=3600, X=OP(A) * (B)"_s, 0, tooLarge.arg(u"(X)"_s)},
        {u"A=20, B=3600, C=OP(A) * (B), X=OP(C) / (B)"_s, 0, tooLarge.arg(u"(X)"_s)},
        {u"A=20, B=3600, X=OP(A) * (B) / (B)"_s, 20},
        {u"A=70000, X=SP(A)"_s, 1},
        {u"X=1.000"_s, 0, notWhole.arg(u"1.000"_s)},
        {u"X=2,5"_s, 0, notWhole.arg(u"2,5"_s)},
        {u"X=1,000"_s, 0, notWhole.arg(u"1,000"_s)},
        {u"X=0x1F"_s, 0, u"ERROR: EL VALOR DE (X) NO ES UN NUMERO: 0x1F"_s},
        {u"X=$1O"_s, 0, u"ERROR: EL VALOR DE (X) NO ES UN NUMERO: $1O"_s},
        {u"X=&H1O"_s, 0, u"ERROR: EL VALOR DE (X) NO ES UN NUMERO: &H1O"_s},
        {u"X=%12"_s, 0, u"ERROR: EL VALOR DE (X) NO ES UN NUMERO: %12"_s},
        {u"A=$1O, X=OP(A) + (A)"_s, 0, missing + u": A"_s},
        {u"X=$1F"_s, 31},
        {u"X=$1F + 1"_s, 32},
        {u"X=$1F....[1 SEG.] / 3"_s, 31},
    };
    for (const auto &[constants, value, refusal] : cases) {
        SCOPED_TRACE(constants.toStdString());
        ConstantsProgram program(constants, u"X"_s);
        if (!refusal.isEmpty()) {
            EXPECT_EQ(program.build(), refusal);
            continue;
        }
        TestChip chip = program.chip();
        ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
        EXPECT_EQ(chip.byte(program.label(u"F"_s)), value);
    }
}

TEST(Constants, OfASelectorsItemsAreNamed) {
    HmiProgram program({});
    program.set({{{0, row::constants}, u"X"_s}, {{0, row::constants + 1}, u"OP(BASE) + (1)"_s}});
    program.draw(u"SCFA F, SC; MKKF 1, F; MKKF (X), ITEM; LPAA -, EC"_s);
    EXPECT_THAT(program.build().toStdString(), testing::HasSubstr("AGREGUELA POR FAVOR: BASE"));
}

/// Blocks whose code depends on the number must know it, or leave it to the assembler.
TEST(Constants, HaveOneValueInAllBlocks) {
    for (const QString &value : {u"3"_s, u"%11"_s, u"(3)"_s, u"5 - 2"_s, u"OP(TRES)"_s}) {
        ConstantsProgram program(u"TRES=3, X="_s + value, u"X"_s);
        program.draw(u"MLKF (X), F; MRKF {{:(X):} - !3}, F; VLKW (X), W; "
                     "WHKF (X), G; ADFKF COPIA, 1, COPIA; WHAA -, Q"_s);
        TestChip chip = program.chip();
        ASSERT_TRUE(chip.runTo(u"CICLON_"_s));
        chip.write(program.label(u"W"_s), {0, 1});
        ASSERT_TRUE(chip.runTo(u"CICLON_"_s));
        EXPECT_EQ(chip.byte(program.label(u"F"_s)), 3 << 3) << value;
        EXPECT_EQ(chip.word(program.label(u"W"_s)), 1 << 3) << value;
        EXPECT_EQ(chip.byte(program.label(u"COPIA"_s)), 3) << value;
    }
}
