#include "build/codegen/operand_moves.h"

std::span<const OperandMove> operandMoves() {
    static const OperandMove moves[] = {
        {"AX", "~COMA; TAX", "MXX"},
        {"AH", "~COMA; PSHA; PULH", "MHX"},
        {"AD", "~COMA; TAX; CLRH", "MDX"},
        {"AI", "~COMA; STA ,X", "MIX"},
        {"AR", "~COMA; STA ACUM0_", "MRM"},
        {"Am", "~COMA; STA %2", "MAM"},

        {"XA", "TXA; ~COMA", "MAX"},
        {"XH", "~COMX; PSHX; PULH", "MHX"},
        {"XD", "~COMX; CLRH", "MDX"},
        {"XI", "STX ,X; ~COM ,X", "MIX"},
        {"XR", "~COMX; STX ACUM0_", "MRX"},
        {"Xm", "~COMX; STX %2", "MXX"},

        {"HA", "PSHH; PULA; ~COMA", "MAX"},
        {"HX", "PSHH; PULX; ~COMX", "MXX"},
        {"HD", "PSHH; PULX; ~COMX; CLRH", "MDX"},
        {"HI", "PSHH; PULA; ~COMA; STA ,X", "MIX"},
        {"HR", "PSHH; PULX; ~COMX; STX ACUM0_", "MRX"},
        {"Hm", "PSHH; PULX; ~COMX; STX %2", "MXX"},

        {"DA", "TXA; ~COMA", "MAX"},
        {"DX", "", ""},
        {"DH", "!PSHX; PULH; CLRX", "MDX"},
        {"DI", "!PSHH; PULA; STA ,X; STX 1,X", "MIX"},
        {"DR", "!STHX ACUM0_", "MRX"},
        {"Dm", "~COMX; STX %2", "MXX"},

        {"IA", "LDA ,X; ~COMA", "MAX"},
        {"IX", "LDX ,X; ~COMX", "MXX"},
        {"IH", "LDX ,X; ~COMX; PSHX; PULH; CLRX", "MHX"},
        {"ID", "!LDA ,X; LDX 1,X; PSHA; PULH", "MDX"},
        {"IR", "MOV X+,ACUM0_; ~COM ACUM0_", "MRX"},
        {"Im", "MOV X+,%2; ~COM %2", "MIX"},

        {"RA", "LDA ACUM0_; ~COMA", "MAM"},
        {"RX", "LDX ACUM0_; ~COMX", "MXX"},
        {"RH", "LDX ACUM0_; ~COMX; PSHX; PULH; CLRX", "MDX"},
        {"RD", "!LDHX ACUM0_", "MDX"},
        {"RI", "+MOV ACUM0_,X+; ~LDA ACUM0_; ~COMA; ~STA ,X; ~AIX #1", "MIX"},
        {"Rm", "MOV ACUM0_,%2; ~COM %2", "MRM"},

        {"mA", "LDA %1; ~COMA", "MAM"},
        {"mX", "LDX %1; ~COMX", "MXX"},
        {"mH", "LDX %1; ~COMX; PSHX; PULH; CLRX", "MDX"},
        {"mD", "!LDHX %1", "MDX"},
        {"mI", "+MOV %1,X+; ~LDA %1; ~COMA; ~STA ,X; ~AIX #1", "MIX"},
        {"mR", "MOV %1,ACUM0_; ~COM ACUM0_", "MRM"},
        {"mm", "MOV %1,%2; ~COM %2", "MMM"},
    };
    return moves;
}
