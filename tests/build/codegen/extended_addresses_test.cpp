#include "build/codegen/brief_code.h"
#include "build/codegen/extended_addresses.h"
#include "support/test_workbench.h"

namespace {

/// Generated lines from their brief form, with "@" for the mark.
QString generated(QString code) {
    code.replace(u'@', extendedMark.toString());
    QStringList lines = code.split(u"; "_s);
    for (QString &line : lines) {
        const bool label = line.section(u' ', 0, 0).endsWith(u':');
        const qsizetype mnemonic = label ? line.indexOf(u' ') + 1 : 0;
        if (const qsizetype blank = line.indexOf(u' ', mnemonic); blank > 0)
            line[blank] = u'\t';
        line = label ? line.replace(mnemonic - 1, 1, u"\t\t"_s) : u"\t\t"_s + line;
    }
    return lines.join(u"\r\n"_s);
}

TEST(ExtendedAddresses, AreReachedByOtherInstructions) {
    const QString cases[][2] = {
        {u"INC V@"_s, u"LDA V; INCA; STA V"_s},
        {u"L_: CLR V@"_s, u"L_: CLRA; STA V"_s},
        {u"CLR V@,X"_s, u"CLRA; STA V,X"_s},
        {u"STA V@"_s, u"STA V"_s},
        {u"BCLR 0,V@"_s, u"PSHA; LDA V; AND #254; STA V; PULA"_s},
        {u"BSET {F & 7},V@"_s, u"PSHA; LDA V; ORA #{1 << ({F & 7})}; STA V; PULA"_s},
        {u"BRSET 7,V@,L_"_s, u"PSHA; LDA V; BIT #128; PULA; BNE L_"_s},
        {u"BRCLR 3,V@,* + 3"_s, u"PSHA; LDA V; AND #8; ADD #255; PULA"_s},
        {u"DBNZ V@,L_"_s, u"LDA V; DECA; STA V; BNE L_"_s},
        {u"DBNZ V@,X,L_"_s, u"LDA V,X; DECA; STA V,X; BNE L_"_s},
        {u"CBEQ V@,X+,L_"_s, u"CMP V,X; AIX #1; BEQ L_"_s},

        {u"MOV V@,W"_s, u"LDA V; STA W"_s},
        {u"MOV #255,V@"_s, u"LDA #255; STA V"_s},
        {u"MOV #{V@ & !255},W"_s, u"MOV #{V & !255},W"_s},
        {u"MOV {V@ - U@},W@"_s, u"LDA {V - U}; STA W"_s},
        {u"MOV X+,V@"_s, u"LDA ,X; AIX #1; STA V"_s},
        {u"MOV V@,X+"_s, u"LDA V; STA ,X; AIX #1"_s},

        {u"LDHX V@"_s, u"LDX V; PSHX; PULH; LDX V + 1"_s},
        {u"LDHX #V@"_s, u"LDHX #V"_s},
        {u"CPHX V@; BHS L_"_s,
         u"PSHH; PULA; CMP V; BNE LIX00001_; CPX V + 1; LIX00001_:; BHS L_"_s},

        {uR"(DC.B "a@b",V@)"_s, uR"(DC.B "a\\\\b",V)"_s},
        {u"INC V@ ;a@b"_s, uR"(LDA V ;a\\\\b; INCA; STA V)"_s},
    };
    for (const auto &[code, result] : cases)
        EXPECT_EQ(brief(Reemplazaextendidos(generated(code))), result);
}

TEST(ExtendedAddresses, DoNotLeadShortJumpsAstray) {
    const QString cases[][2] = {
        {u"BCC * + 4; BSET 1,V@; RTS"_s,
         u"BCC LIX00001_; PSHA; LDA V; ORA #2; STA V; PULA; LIX00001_:; RTS"_s},
        {u"BNE * + 6; BSET 1,V@; BRA * + 4; BCLR 1,V@"_s,
         u"BNE LIX00001_; PSHA; LDA V; ORA #2; STA V; PULA; BRA LIX00002_; "
         "LIX00001_:; PSHA; LDA V; AND #253; STA V; PULA; LIX00002_:"_s},
        {u"BRCLR 1,V@,*"_s, u"LIX00001_:; PSHA; LDA V; BIT #2; PULA; BEQ LIX00001_"_s},
        {u"LDA V@; DECA; BNE * - 3"_s, u"LIX00001_:; LDA V; DECA; BNE LIX00001_"_s},
        {u"BCC * + 4; BSET 1,W; INC V@"_s, u"BCC * + 4; BSET 1,W; LDA V; INCA; STA V"_s},
        // Into the middle of an instruction: the assembler will miss the label.
        {u"BCC * + 3; INC V@"_s, u"BCC LIX00001_; LDA V; INCA; STA V"_s},
    };
    for (const auto &[code, result] : cases)
        EXPECT_EQ(brief(Reemplazaextendidos(generated(code))), result);
}

TEST(ExtendedAddresses, AreTakenFromTheVariableBlock) {
    const QString block = u"VECTRS_:\r\n\t\tORG\t$0040\r\nFLAG0_:\t\tDS.B\t!200\r\n"
                          "\t\tORG\t$0080\r\nDAT00_:\tDS.B\t64\r\nORGANO_:\t\tDS.B\t!64\r\n"
                          "DAT01_:\tDS.B\t!2\r\nDAT02_:\t\tDS.B\t1\r\n"_s;
    for (const bool unified : {false, true}) {
        TestWorkbench test;
        BuildContext &context = test.workbench.build;
        for (const QString &label :
             {u"FLAG0_"_s, u"DAT00_"_s, u"ORGANO_"_s, u"DAT01_"_s, u"DAT02_"_s})
            context.prepared.aliases.add(label, label);
        context.sistema.set(cell::unifiedMemory, unified ? u"1"_s : u"0"_s);
        Marcaextendidas(context, block);

        QStringList marked;
        for (const QString &label :
             {u"FLAG0_"_s, u"DAT00_"_s, u"ORGANO_"_s, u"DAT01_"_s, u"DAT02_"_s})
            if (context.prepared.aliases.find(label)->endsWith(extendedMark))
                marked += label;
        EXPECT_EQ(marked.join(u' '), unified ? u"DAT01_ DAT02_" : u"");
    }
}

} // namespace
