#include "ahc08/output.h"
#include "ahc08/text.h"

#include <gtest/gtest.h>

// What a source may say, and what it is told when it says something else.

namespace {

/// The code of all lines in hexadecimal, or what is wrong with them.
std::string assembled(const std::string &source) {
    const ahc08::Program program = ahc08::assemble(source);
    if (!program.problems.empty())
        return ahc08::problemReport(program);
    std::string text;
    for (const ahc08::Placed &line : program.placed)
        for (const std::uint8_t byte : line.code)
            text += ahc08::hexadecimal(byte, 2);
    return text;
}

struct Case {
    std::string source, result;
};

TEST(Ahc08Source, WorksOutExpressions) {
    const Case cases[] = {
        {"5", "0005"},
        {"!5", "0005"},
        {"!-5", "FFFB"},
        {"$1F", "001F"},
        {"%101", "0005"},
        {"2 + 3 * 4", "000E"},
        {"{2 + 3} * 4", "0014"},
        {"{({2 + 3) * 4}}", "0014"}, // as generated: brackets closed by the other kind
        {"1 << 4 + 1", "0020"},
        {"$F0 | $0F & $3C", "00FC"},
        {"6 ^ 3 & 1", "0007"},
        {"100 - 10 - 1", "0059"},
        {"-7 / 2", "FFFC"},
        {"-7 % 2", "0001"},
        {"7 %%10", "0001"},
        {"LOW($1234)", "0034"},
        {"HIGH DATO_", "0012"},
        {"DATO_ % !256", "0034"},
        {"* - 1", "7FFF"},
        {"$ + 1", "8001"},
        {"* * 2 / 2", "8000"},
        {"AÑO_ + 1", "07EB"},
        {"TARDE_ + 1", "0101"},
    };
    for (const Case &expression : cases)
        EXPECT_EQ(assembled(ahc08::inCodePage(
                      "DATO_:\tEQU\t$1234\nAÑO_:\tEQU\t2026\n\tORG $8000\n\tDC.W\t"
                      + expression.source + "\nTARDE_:\tEQU\t$100")),
                  expression.result)
            << expression.source;
}

TEST(Ahc08Source, ChoosesTheFormByWhatIsKnownAbove) {
    const Case cases[] = {
        {"LDA CERCA_", "B640"},
        {"lda CERCA_", "B640"},
        {"LDA LEJOS_", "C60140"},
        {"LDA DESPUES_", "C60041"},
        {"LDA DESPUES_,X", "D60041"},
        {"LDA CERCA_ + !3,X", "E643"},
        {"LDA {CERCA_ + 1},X", "E641"},
        {"LDA -32768", "C68000"},
        {"LDA #-1", "A6FF"},
        {"STA DESPUES_,SP", "9ED70041"},
        {"CLR DESPUES_", "3F41"}, // has the short form only
        {"JMP CERCA_", "BC40"},
        {"BSET {LEJOS_ & 7},CERCA_", "1040"},
        {"DC.B 1,{LEJOS_ & !255},\"a;,b\" ; text", "0140613B2C62"},
        {"DC.W \"ABC\",$1234", "004142431234"},
        {"' LDA", ""},
        {"\t\t", ""},
    };
    for (const Case &line : cases)
        EXPECT_EQ(assembled("CERCA_:\tEQU\t$40\nLEJOS_:\tEQU\t$140\nNADA_:\tEQU\tSIN_VALOR\n"
                            + line.source + "\nDESPUES_:\tEQU\t$41\n"),
                  line.result)
            << line.source;
}

TEST(Ahc08Source, StretchesBranchesThatDoNotReach) {
    const auto branchOver = [](const std::string &branch, int bytes) {
        const ahc08::Program program =
            ahc08::assemble(branch + " FIN_\n DS.B " + std::to_string(bytes) + "\nFIN_: NOP");
        return program.placed[0].code.size();
    };
    EXPECT_EQ(branchOver("BEQ", 127), 2u);
    EXPECT_EQ(branchOver("BEQ", 128), 5u);
    EXPECT_EQ(branchOver("BRA", 128), 3u);
    EXPECT_EQ(branchOver("BSR", 128), 3u);
    EXPECT_EQ(branchOver("BRSET 1,$40,", 128), 6u);
    EXPECT_EQ(branchOver("DBNZ $40,", 128), 8u);
    EXPECT_EQ(assembled("A: NOP\n DS.B 125\n BEQ A").size(), 2u * 3);
    EXPECT_EQ(assembled("A: NOP\n DS.B 126\n BEQ A").size(), 2u * 6);

    // Each branch that grows puts the targets of those before it out of reach.
    constexpr std::size_t chain = 5000;
    std::string source;
    for (std::size_t i = 0; i < chain; ++i)
        source += "L" + std::to_string(i) + ": BEQ L" + std::to_string(i + 64) + "\n";
    for (std::size_t i = chain; i < chain + 64; ++i)
        source += "L" + std::to_string(i) + ": DS.B 3\n";
    const ahc08::Program program = ahc08::assemble(source);
    EXPECT_TRUE(program.problems.empty());
    for (std::size_t i = 0; i < chain; ++i) {
        const ahc08::Code &code = program.placed[i].code;
        ASSERT_EQ(code.size(), 5u) << i;
        EXPECT_EQ(code[3] << 8 | code[4], program.placed[i + 64].address) << i;
    }
}

TEST(Ahc08Source, TellsAllThatIsWrong) {
    const Case cases[] = {
        {"LDQ 5", "Instrucción desconocida: LDQ"},
        {"?", "Instrucción desconocida: ?"},
        {"STA #5", "Operandos imposibles para STA"},
        {"LDHX 1,X", "Operandos imposibles para LDHX"},
        {"RTS 1", "Operandos imposibles para RTS"},
        {"BSET 1", "Operandos imposibles para BSET"},
        {"LDA NADIE_", "Nombre sin definir: NADIE_"},
        {"LDA NADA_", "Nombre sin definir: NADA_"},
        {"NADA_: NOP", "Nombre repetido, ya está en la línea 1: NADA_"},
        {"1A: NOP", "Un nombre no empieza por un número: 1A"},
        {"LDA #256", "No cabe en un byte: 256"},
        {"LDA #-129", "No cabe en un byte: -129"},
        {"LDA $10000", "No cabe en 16 bits: 65536"},
        {"CLR $100", "Solo alcanza direcciones por debajo de $100: $100"},
        {"COM -1,X", "El desplazamiento debe estar entre 0 y 255: -1"},
        {"BSET 8,$40", "El número de bit debe estar entre 0 y 7: 8"},
        {"AIX #128", "El valor debe estar entre -128 y 127: 128"},
        {"AIS #-129", "El valor debe estar entre -128 y 127: -129"},
        {"BRA * + 130", "El destino queda fuera de alcance; bytes de más: 1"},
        {"BRA * - 127", "El destino queda fuera de alcance; bytes de más: 1"},
        {"DS.B DESPUES_", "Debe estar definido más arriba: DESPUES_"},
        {"ORG $10000", "Debe estar entre 0 y $FFFF: $10000"},
        {"DC.B", "Faltan los datos"},
        {"DC.B \"abc", "Texto mal escrito: \"abc"},
        {"LDA 5 6", "Sobra en el operando: 6"},
        {"LDA (5", "Falta cerrar un paréntesis"},
        {"LDA 5 / 0", "División por cero"},
        {"LDA 12AB", "Número mal escrito: 12AB"},
        {"LDA 5 +", "Falta un operando"},
        {"LDA 99999999999999999999", "Valor demasiado grande"},
        {"EQU 5", "EQU necesita un nombre y un valor"},
        {"ORG $8000", "Cae sobre lo que ya puso la línea 4"},
    };
    for (const auto &[line, problem] : cases) {
        // The error is in line 5, the last one but for an overlap, which shows when code follows.
        const bool overlaps = problem.starts_with("Cae");
        const std::string source = "NADA_:\tEQU\tSIN_VALOR\n\n\tORG\t$8000\n\tNOP\n\t" + line
                                   + (overlaps ? "\n\tNOP" : "") + "\nDESPUES_:\n";
        EXPECT_EQ(assembled(source), ahc08::inCodePage("Línea " + std::to_string(overlaps ? 6 : 5)
                                                       + ": " + problem + "\r\n    ")
                                         + (overlaps ? "NOP" : line) + "\r\n");
    }
    EXPECT_EQ(assembled("\tLDQ\n\tNOP\n\tLDZ\n"),
              ahc08::inCodePage("Línea 1: Instrucción desconocida: LDQ\r\n"
                                "    LDQ\r\n"
                                "Línea 3: Instrucción desconocida: LDZ\r\n"
                                "    LDZ\r\n"));
}

TEST(Ahc08Source, RefusesCountedTargetsBehindAStretchedBranch) {
    const std::string source = "\tBNE\t* + 5\n\tBEQ\tFIN_\n\tNOP\n\tDS.B\t200\nFIN_:\n";
    EXPECT_EQ(
        assembled(source),
        ahc08::inCodePage(
            "Línea 1: Entre * y su destino hay una instrucción que creció; use una etiqueta\r\n"
            "    BNE\t* + 5\r\n"));
}

TEST(Ahc08Source, EndsAtTheEndOfMemory) {
    EXPECT_EQ(assembled("\tORG\t$FF00\n\tORG\t* + $FE\n\tDC.W\t*\n"), "FFFE");
    EXPECT_EQ(assembled("\tORG\t$FFFE\n\tDC.W\t5\nFIN_:\n"), "0005");
    const ahc08::Program program = ahc08::assemble("\tORG\t$FFFF\n\tDC.W\t5\n\tNOP\n\tDS.B\t9\n");
    ASSERT_EQ(program.problems.size(), 1u);
    EXPECT_EQ(program.problems[0].text, "La memoria termina en $FFFF");
}

} // namespace
