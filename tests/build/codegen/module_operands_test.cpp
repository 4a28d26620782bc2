#include "build/codegen/brief_code.h"
#include "build/codegen/module_operands.h"
#include "model/program/segments.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

struct Call {
    QString places; ///< as the module declares them
    QString kinds;  ///< of the block's operands 2 to 5; X is the module
    QStringList operands;
};

QString codeOf(const Call &call) {
    Sistema61 sistema;
    sistema.Interfaz(2, row::modules, call.places + u":PROMEDIO"_s);
    Argumentos arguments;
    for (qsizetype i = 0; i < call.operands.size(); ++i)
        arguments[size_t(i) + 2] = call.operands[i];
    arguments[8] = u"[MEB"_s + call.kinds + u"N_]"_s;
    return brief(Cargaoperandos(sistema, arguments, u"RUT163"_s));
}

TEST(ModuleOperands, GoWhereTheModuleWantsThem) {
    const struct {
        Call call;
        QString code;
    } cases[] = {
        {{u"ADX"_s, u"FFXF"_s, {u"V1"_s, u"V2"_s, u"M"_s, u"V3"_s}},
         u"LDA V1; LDHX V2; JSR M; STX V3;DEVICE_OUT=MXX"_s},
        {{u"ADX"_s, u"XFNN"_s, {u"M"_s, u"V1"_s}}, u"JSR M; STA V1;DEVICE_OUT=MAM"_s},
        {{u"ADX"_s, u"FXNN"_s, {u"V1"_s, u"M"_s}}, u"LDA V1; JSR M"_s},
        {{u"AD1"_s, u"FFFX"_s, {u"V1"_s, u"V2"_s, u"V3"_s, u"M"_s}},
         u"LDA V1; LDHX V2; MOV V3,REGA_; JSR M"_s},
        {{u"ADX"_s, u"FFFF"_s, {}}, {}},
        {{u"NNN"_s, u"AXAN"_s, {u"T"_s, u"M"_s, u"T"_s}}, u"JSR M"_s},

        {{u"ADN"_s, u"KDXN"_s, {u"5"_s, u"LIMITE"_s, u"M"_s}}, u"LDA #!5; LDHX #LIMITE; JSR M"_s},
        {{u"13N"_s, u"KKXN"_s, {u"5"_s, u"LIMITE"_s, u"M"_s}},
         u"MOV #!5,REGA_; MOV #LIMITE,REGC_; JSR M"_s},
        {{u"D1N"_s, u"MMXN"_s, {u"BUF00_"_s, u"BUF01_"_s, u"M"_s}},
         u"LDHX #BUF01_; STHX REGA_; LDHX #BUF00_; JSR M"_s},
        {{u"1NN"_s, u"XFNN"_s, {u"M"_s, u"V1"_s}}, u"JSR M; LDA REGA_; STA V1;DEVICE_OUT=MAM"_s},
        // A word has two bytes on its way back, too.
        {{u"3NN"_s, u"XWNN"_s, {u"M"_s, u"V1"_s}}, u"JSR M; LDHX REGC_; STHX V1;DEVICE_OUT=MDX"_s},
        {{u"ANN"_s, u"XFNN"_s, {u"M"_s, u"[[A]]"_s}}, u"JSR M;DEVICE_OUT=MAM"_s},

        {{u"FNN"_s, u"FXNN"_s, {u"V1"_s, u"M"_s}}, u"ERROR: SELECCION DE OPERANDOS INCORRECTA"_s},
        {{u"NNN"_s, u"FXNN"_s, {u"V1"_s, u"M"_s}},
         u"ERROR: SELECCION DE OPERANDOS INCORRECTA. ARGUMENTOS DEL MODULO: 0, DE ESTE "
         "DISPOSITIVO: 1"_s},
        {{u"ANN"_s, u"XNNN"_s, {u"M"_s}},
         u"ERROR: SELECCION DE OPERANDOS INCORRECTA. ARGUMENTOS DEL MODULO: 1, DE ESTE "
         "DISPOSITIVO: 0"_s},
        {{u"1NN"_s, u"VXNN"_s, {u"V1"_s, u"M"_s}}, u"ERROR: SALIDA DE ENTEROS NO SE PUEDE NEGAR"_s},
        {{u"CNN"_s, u"CXNN"_s, {u"1,V1"_s, u"M"_s}}, u"ERROR: ARGUMENTO DE ACARREO INCORRECTO"_s},
    };
    for (const auto &[call, code] : cases)
        EXPECT_EQ(codeOf(call), code) << call.places << ' ' << call.kinds;
}

TEST(ModuleOperands, AreLoadedSoThatNoneIsLost) {
    const QString lost =
        u"ERROR: DOS ARGUMENTOS DEL MODULO NECESITAN EL MISMO REGISTRO. ELIJALE OTRO "
        "SITIO A UNO EN LA PAGINA FUNCIONALES, O DELOS EN VARIABLES"_s;
    const struct {
        Call call;
        QString code;
    } cases[] = {
        // H is loaded through X, and a bit costs the carry.
        {{u"XHN"_s, u"FFXN"_s, {u"V1"_s, u"V2"_s, u"M"_s}}, u"LDX V2; PSHX; PULH; LDX V1; JSR M"_s},
        {{u"CBN"_s, u"BBXN"_s, {u"1,V1"_s, u"2,V2"_s, u"M"_s}},
         u"BCLR 0,FLAG0_; BRCLR 2,V2,* + 5; BSET 0,FLAG0_; BRCLR 1,V1,* + 3; JSR M"_s},
        // What the block before left in a register is read first.
        {{u"AXN"_s, u"FFXN"_s, {u"V1"_s, u"[[A]]"_s, u"M"_s}}, u"TAX; CLRH; LDA V1; JSR M"_s},
        {{u"1AN"_s, u"WFXN"_s, {u"V1"_s, u"[[X]]"_s, u"M"_s}},
         u"TXA; LDHX V1; STHX REGA_; JSR M"_s},
        {{u"ABN"_s, u"FBXN"_s, {u"V1"_s, u"[[Z]]"_s, u"M"_s}},
         u"BCLR 0,FLAG0_; BNE * + 4; BSET 0,FLAG0_; LDA V1; JSR M"_s},
        {{u"1BN"_s, u"FBXN"_s, {u"[[A]]"_s, u"[[Z]]"_s, u"M"_s}},
         u"BCLR 0,FLAG0_; BNE * + 4; BSET 0,FLAG0_; STA REGA_; JSR M"_s},
        // Beyond the direct page a copy needs A.
        {{u"A1N"_s, u"FFXN"_s, {u"V1"_s, uR"(V2\\\\)"_s, u"M"_s}},
         uR"(MOV V2\\\\,REGA_; LDA V1; JSR M)"_s},
        {{u"AXN"_s, u"FFXN"_s, {u"[[X]]"_s, u"[[A]]"_s, u"M"_s}}, lost},
        // A place has room for one value.
        {{u"AAX"_s, u"FFXF"_s, {u"V1"_s, u"V2"_s, u"M"_s, u"V3"_s}}, lost},
        {{u"11N"_s, u"FFXN"_s, {u"V1"_s, u"V2"_s, u"M"_s}}, lost},
        {{u"BBN"_s, u"BCXN"_s, {u"1,V1"_s, u"1,V1"_s, u"M"_s}}, lost},
        {{u"XDN"_s, u"FWXN"_s, {u"V1"_s, u"V2"_s, u"M"_s}}, lost},
        {{u"HDN"_s, u"FWXN"_s, {u"V1"_s, u"V2"_s, u"M"_s}}, lost},
        {{u"AAN"_s, u"FFXN"_s, {u"V1"_s, u"V1"_s, u"M"_s}}, u"LDA V1; LDA V1; JSR M"_s},
    };
    for (const auto &[call, code] : cases)
        EXPECT_EQ(codeOf(call), code) << call.places << ' ' << call.operands.join(u' ');
}

TEST(ModuleOperands, AreFoundForBothBanksOfModulesAndTheDisplay) {
    Sistema61 sistema;
    sistema.Interfaz(31, row::moreModules, u"XNN:ULTIMO"_s);
    Argumentos arguments;
    arguments[2] = u"V1"_s;
    arguments[3] = u"M"_s;
    arguments[8] = u"[MEBFXNNN_]"_s;
    EXPECT_EQ(brief(Cargaoperandos(sistema, arguments, u"RUT419"_s)), u"LDX V1; CLRH; JSR M");
    EXPECT_EQ(brief(Cargaoperandos(sistema, arguments, u"LOADVI"_s)), u"LDA V1; JSR M");
}

} // namespace
