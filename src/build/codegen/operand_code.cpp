#include "build/codegen/operand_code.h"

#include "build/codegen/instructions.h"
#include "build/codegen/operand_moves.h"
#include "build/resources/alias_table.h"

#include <utility>

namespace {

using enum Transfer;

/// In the code %1 is the operand and %3 the branch that is taken while a condition does not hold.
/// What begins with "!" cannot be negated.
const struct {
    Transfer transfer;
    const char *places; ///< the letters of placeholders; "m" is an operand in memory, "e" one that
                        ///< lies beyond the direct page
    const char *code;
    const char *result = "", *negatedResult = nullptr;
} rows[] = {
    {BitToCarry, "C", ""},
    {BitToCarry, "ZzNnHhIiQqVvUu", "CLC; %3 * + 3; SEC"},
    // Both ways lead on: the instruction copies the bit it tests.
    {BitToCarry, "B", "BRCLR 0,FLAG0_,* + 3"},
    {BitToCarry, "me", "!BRCLR %1,* + 3"},

    {BitToAccumulator, "B", ""},
    {BitToAccumulator, "CcZzNnHhIiQqVvUuLl", "BCLR 0,FLAG0_; %3 * + 4; BSET 0,FLAG0_"},
    {BitToAccumulator, "me", "BCLR 0,FLAG0_; +BRCLR %1,* + 5; ~BRSET %1,* + 5; BSET 0,FLAG0_"},

    // A clear changes some of the flags, and a test beyond the direct page changes A.
    {BitToA, "CcHhIiQq", "CLRA; %3 * + 3; DECA"},
    {BitToA, "NnVvUuLl", "%3 * + 6; LDA #$FF; BRA * + 3; CLRA"},
    {BitToA, "B", "CLRA; BRCLR 0,FLAG0_,* + 4; DECA"},
    {BitToA, "b", "CLRA; BRSET 0,FLAG0_,* + 4; DECA"},
    {BitToA, "m", "CLRA; +BRCLR %1,* + 4; ~BRSET %1,* + 4; DECA"},
    {BitToA, "e", "+BRCLR %1,* + 7; ~BRSET %1,* + 7; LDA #$FF; BRA * + 3; CLRA"},

    {BitToX, "CcHhIiQq", "CLRX; %3 * + 3; DECX"},
    {BitToX, "NnVvUuLl", "%3 * + 6; LDX #$FF; BRA * + 3; CLRX"},
    {BitToX, "B", "CLRX; BRCLR 0,FLAG0_,* + 4; DECX"},
    {BitToX, "b", "CLRX; BRSET 0,FLAG0_,* + 4; DECX"},
    {BitToX, "me", "CLRX; +BRCLR %1,* + 4; ~BRSET %1,* + 4; DECX"},

    // "*" is any placeholder: the result stays where it is. A bit may be a pin, so it is written
    // once and never passes through the other value. One beyond the direct page costs the zero
    // flag, so the result is kept in the bit accumulator as well.
    {CarryToBit, "*", "", "CMM", "cMM"},
    {CarryToBit, "me", "+BCC * + 6; ~BCS * + 6; BSET %1; BRA * + 4; BCLR %1", "CMM", "cMM"},
    {ZeroToBit, "*", "", "ZMM", "zMM"},
    {ZeroToBit, "m", "+BNE * + 6; ~BEQ * + 6; BSET %1; BRA * + 4; BCLR %1", "ZMM", "zMM"},
    {ZeroToBit, "e",
     "BCLR 0,FLAG0_; BNE * + 4; BSET 0,FLAG0_; "
     "+BNE * + 6; ~BEQ * + 6; BSET %1; BRA * + 4; BCLR %1",
     "BMM", "bMM"},
    {AccumulatorToBit, "*", "", "BMM", "bMM"},
    {AccumulatorToBit, "me",
     "+BRCLR 0,FLAG0_,* + 7; ~BRSET 0,FLAG0_,* + 7; BSET %1; BRA * + 4; BCLR %1", "BMM", "bMM"},
    {AToBit, "*", "TSTA", "ZMM", "zMM"},
    {AToBit, "m", "TSTA; +BNE * + 6; ~BEQ * + 6; BSET %1; BRA * + 4; BCLR %1", "ZMM", "zMM"},
    {AToBit, "e",
     "TSTA; BCLR 0,FLAG0_; BNE * + 4; BSET 0,FLAG0_; "
     "+BNE * + 6; ~BEQ * + 6; BSET %1; BRA * + 4; BCLR %1",
     "BMM", "bMM"},
    {XToBit, "*", "TSTX", "ZMM", "zMM"},
    {XToBit, "m", "TSTX; +BNE * + 6; ~BEQ * + 6; BSET %1; BRA * + 4; BCLR %1", "ZMM", "zMM"},
    {XToBit, "e",
     "TSTX; BCLR 0,FLAG0_; BNE * + 4; BSET 0,FLAG0_; "
     "+BNE * + 6; ~BEQ * + 6; BSET %1; BRA * + 4; BCLR %1",
     "BMM", "bMM"},

    {LoadA, "A", "~COMA"},
    {LoadA, "XD", "TXA; ~COMA"},
    {LoadA, "H", "PSHH; PULA; ~COMA"},
    {LoadA, "I", "LDA ,X; ~COMA"},
    {LoadA, "R", "LDA ACUM0_; ~COMA"},
    {LoadA, "me", "LDA %1; ~COMA"},

    {StoreA, "A", "~COMA", "MAM"},
    {StoreA, "X", "~COMA; TAX", "MXX"},
    {StoreA, "H", "~COMA; PSHA; PULH", "MHX"},
    {StoreA, "D", "~COMA; TAX; CLRH", "MDX"},
    {StoreA, "I", "~COMA; STA ,X", "MIX"},
    {StoreA, "R", "~COMA; STA ACUM0_", "MRM"},
    {StoreA, "me", "~COMA; STA %1", "MAM"},

    {LoadH, "A", "~COMA; PSHA; PULH"},
    {LoadH, "XD", "~COMX; PSHX; PULH"},
    {LoadH, "H", "!"},
    {LoadH, "I", "LDX ,X; ~COMX; PSHX; PULH"},
    {LoadH, "R", "LDX ACUM0_; ~COMX; PSHX; PULH"},
    {LoadH, "me", "LDX %1; ~COMX; PSHX; PULH"},

    {StoreH, "A", "PSHH; PULA; ~COMA", "MAX"},
    {StoreH, "X", "PSHH; PULX; ~COMX", "MXX"},
    {StoreH, "H", "!", "MHX"},
    {StoreH, "D", "~LDX #$FF; ~PSHX; PSHH; PULX; ~COMX; +CLRH; ~PULH", "MDX"},
    {StoreH, "I", "PSHH; PULA; ~COMA; STA ,X", "MAX"},
    {StoreH, "R", "PSHH; PULX; ~COMX; STX ACUM0_", "MRX"},
    {StoreH, "me", "PSHH; PULX; ~COMX; STX %1", "MXX"},

    {LoadX, "A", "TAX; ~COMX"},
    {LoadX, "XD", "~COMX"},
    {LoadX, "H", "PSHH; PULX; ~COMX"},
    {LoadX, "I", "LDX ,X; ~COMX"},
    {LoadX, "R", "LDX ACUM0_; ~COMX"},
    {LoadX, "me", "LDX %1; ~COMX"},

    {StoreX, "A", "~COMX; TXA", "MAX"},
    {StoreX, "X", "~COMX", "MXX"},
    {StoreX, "H", "~COMX; PSHX; PULH", "MHX"},
    {StoreX, "D", "+CLRH; ~LDA #$FF; ~PSHA; ~PULH; ~COMX", "MDX"},
    {StoreX, "I", "STX ,X; ~COM ,X", "MIX"},
    {StoreX, "R", "~COMX; STX ACUM0_", "MRX"},
    {StoreX, "me", "~COMX; STX %1", "MXX"},

    {LoadHX, "A", "!TAX; CLRH"},
    {LoadHX, "X", "!CLRH"},
    {LoadHX, "H", "!PSHH; PULX; CLRH"},
    {LoadHX, "D", "!"},
    {LoadHX, "I", "!LDA ,X; LDX 1,X; PSHA; PULH"},
    {LoadHX, "R", "!LDHX ACUM0_"},
    {LoadHX, "me", "!LDHX %1"},

    {StoreHX, "A", "!TXA", "MAX"},
    {StoreHX, "X", "!", "MXX"},
    {StoreHX, "H", "!PSHX; PULH; CLRX", "MDX"},
    {StoreHX, "D", "!", "MDX"},
    {StoreHX, "I", "!PSHH; PULA; STA ,X; STX 1,X", "MIX"},
    {StoreHX, "R", "!STHX ACUM0_", "MRX"},
    {StoreHX, "me", "!STHX %1", "MDX"},

    {Call, "me", "JSR %1"},
};

QString refusal(Transfer transfer) {
    switch (transfer) {
    case BitToCarry:
        return u"ARGUMENTO DE ACARREO INCORRECTO"_s;
    case BitToAccumulator:
        return u"ARGUMENTO DE BOOLEANO INCORRECTO"_s;
    case BitToA:
    case BitToX:
        return u"ARGUMENTO ACUMULADOR DESDE BOOL INCORRECTO"_s;
    case LoadH:
    case StoreH:
        return u"INDICE ALTO NO SE PUEDE NEGAR"_s;
    case LoadHX:
        return u"ENTRADA DE ENTEROS NO SE PUEDE NEGAR"_s;
    case StoreHX:
        return u"SALIDA DE ENTEROS NO SE PUEDE NEGAR"_s;
    case Move:
        return u"ARGUMENTOS ENTEROS NO SE PUEDE NEGAR"_s;
    default:
        return u"SELECCION DE OPERANDOS INCORRECTA"_s;
    }
}

/// The letter under which the tables know the place of an operand.
QChar placeLetter(const QString &operand) {
    if (operand.contains(extendedMark))
        return u'e';
    if (!isPlaceholder(operand))
        return u'm';
    const QChar letter = placeOf(operand);
    return letter == u'E' ? u'R' : letter;
}

OperandCode write(Transfer transfer, const char *code, const char *result, bool negated,
                  const QStringList &operands) {
    if (*code == '!') {
        if (negated)
            return {.refusal = refusal(transfer)};
        ++code;
    }
    return {.code = instructions(QString::fromLatin1(code), operands, negated),
            .result = QString::fromLatin1(result)};
}

OperandCode move(const QString &source, const QString &destination, bool negated) {
    QString way = QString(placeLetter(source)) + placeLetter(destination);
    way.replace(u'e', u'm');
    if (way[0] == way[1] && way[0] != u'm')
        return {};
    for (const OperandMove &one : operandMoves())
        if (way == QLatin1StringView(one.way))
            return write(Move, one.code, one.result, negated, {source, destination});
    return {.refusal = refusal(Move)};
}

} // namespace

OperandCode Codigooperandos(Transfer transfer, const QString &operand, QChar kind,
                            const QString &destination) {
    const bool ofBits = transfer < LoadA;
    bool negated = ofBits ? kind == u'C' : kind == u'G' || kind == u'V';
    if (transfer == Move)
        return move(operand, destination, negated);

    QChar place = placeLetter(operand);
    if ((transfer == BitToAccumulator || transfer == AccumulatorToBit) && operand == resultBit)
        place = u'B';
    const bool fromBit = transfer == BitToCarry || transfer == BitToAccumulator
                         || transfer == BitToA || transfer == BitToX;
    if (ofBits && place != u'm' && place != u'e') {
        if (!fromBit)
            place = u'*';
        else if (std::exchange(negated, false))
            place = opposite(place);
    }

    for (const auto &row : rows) {
        if (row.transfer != transfer || !QLatin1StringView(row.places).contains(place))
            continue;
        const char *result = negated && row.negatedResult ? row.negatedResult : row.result;
        return write(transfer, row.code, result, negated, {operand, {}, branchUnless(place)});
    }
    return {.refusal = refusal(transfer)};
}
