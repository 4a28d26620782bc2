#include "build/codegen/row_conditions.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

const Argumentos arguments{u"HED__"_s, u"[[A]]"_s,  u"DAT00_"_s,      u"12"_s, u"{DAT01_ + 1}"_s,
                           QString(),  u"[TRUE]"_s, u"[GTFMBCNN_]"_s, {},      {}};

TEST(RowConditions, AskForWhatABlockIsMadeOf) {
    TestWorkbench bench;
    constexpr int row = 3;
    Programa61 &programa = bench.workbench.open.programa;
    programa.Main(Programa61::OperandType, row, u"0FE"_s);
    programa.Main(Programa61::OperandType + 1, row, u"1wE"_s);
    bench.workbench.open.sistema.Interfaz(7, 12, u"8,DAT00_,9"_s);

    const std::pair<QString, bool> cases[] = {
        {u"EQU(1,1)"_s, true},           {u"EQU(1,2) anything else"_s, false},
        {u"NEQ(1,2)"_s, true},           {u"EQU(x,0)"_s, true},
        {u"LTV(3,255)"_s, true},         {u"LTV(3,5)"_s, false},
        {u"GTV(3,115)"_s, true},                                 // only two digits count
        {u"EQV(3,12)"_s, true},          {u"EQV(2,0)"_s, false}, // a name has no value here
        {u"NEV(2,0)"_s, true},           {u"EQV(5,0)"_s, false},
        {u"NEV(5,0)"_s, false},          {u"NEV(5,1)"_s, true},
        {u"SBS(4,\"DAT01_\")"_s, true},  {u"SBS(5,\"\")"_s, false},
        {u"NSB(4,\"DAT00_\")"_s, true},  {u"STR(6,\"[TRUE]\")"_s, true},
        {u"NST(6,\"[TRUE]\")"_s, false}, {u"INS(3,\"10,12,14\")"_s, true},
        {u"IND(1,F)"_s, true},           {u"IND(1,M)"_s, false},
        {u"IND(2,M)"_s, true},           {u"NIN(2,F)"_s, true},
        {u"IPL(1,A)"_s, true},           {u"IPL(1,M)"_s, true},
        {u"IPL(2,M)"_s, false},          {u"NIP(1,X)"_s, true},
        {u"STB(3,B)"_s, true},           {u"NTB(3,B)"_s, false},
        {u"FND(2,(0712)"_s, true},       {u"FND(4,(0712)"_s, false},
        {u"TYP(3,N)"_s, true},           {u"TYP(5,T)"_s, true},
        {u"TYP(3,Q)"_s, false},          {u"SYS 2 > 1"_s, true},
        {u"<#0712> == 9"_s, false},      {u""_s, false},
    };
    for (const auto &[condition, holds] : cases)
        EXPECT_EQ(Evaluacondicion(bench.workbench.build, arguments, row, condition), holds)
            << condition;
}

TEST(RowConditions, JoinTermsFromLeftToRight) {
    TestWorkbench bench;
    const std::pair<QString, bool> cases[] = {
        {u"EQU(1,1) && EQU(1,2)"_s, false},
        {u"EQU(1,2) || EQU(1,1)"_s, true},
        {u"EQU(1,1) || EQU(1,1) && EQU(1,2)"_s, false},
        {u"EQU(1,2) && EQU(1,2) || EQU(1,1)"_s, true},
        {u"EQU(1,1) AND EQU(1,1)"_s, false},
    };
    for (const auto &[condition, holds] : cases)
        EXPECT_EQ(Evaluacondicion(bench.workbench.build, arguments, 1, condition), holds)
            << condition;
}

} // namespace
