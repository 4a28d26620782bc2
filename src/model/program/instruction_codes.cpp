#include "model/program/instruction_codes.h"

#include "platform/text.h"

namespace {

/// Instruction codes without the "_" that closes them. A letter in square brackets is one of
/// several, each of which makes a code of its own: the plain and the negated form of an operand,
/// the direct and the indirect one, a byte or a word.
const struct {
    int device;
    QStringView patterns;
} devices[] = {
    {32, u"SEMANNNN"},
    {33, u"JP[BC][AJ]NNNN"},
    {34, u"CEMMNNNN CE[BC]MMNNN"},
    {35, u"LEAANNNN"},
    {36, u"LL[BC]MNNNN"},
    {37, u"LPAANNNN"},
    {38, u"WHKFNNNN"},
    {39, u"LAA[BC]ANNN"},
    {40, u"WHFFNNNN"},
    {41, u"LA[BC][BC]ANNN"},
    {42, u"WH[BC]ANNNN"},
    {43, u"LOA[BC]ANNN"},
    {44, u"WHAANNNN"},
    {45, u"LO[BC][BC]ANNN"},
    {46, u"SCF[AJ]NNNN SC[BC]F[AJ]NNN"},
    {47, u"JP[BC][Ff]ANNN JP[Ff]ANNNN"},
    {48, u"AN[BC][BC][BC]NNN"},
    {49, u"OR[BC][BC][BC]NNN"},
    {50, u"AL[BC][FG][FG][FG]NN AL[FG][FG][FG]NNN"},
    {51, u"OL[BC][FG][FG][FG]NN OL[FG][FG][FG]NNN"},
    {52, u"AL[BC][FG]K[FG]NN AL[FG]K[FG]NNN"},
    {53, u"OL[BC][FG]K[FG]NN OL[FG]K[FG]NNN"},
    {54, u"XR[BC][BC][BC]NNN"},
    {55, u"MBB[BC]NNNN MB[BC]B[BC]NNN"},
    {56, u"XL[BC][FG][FG][FG]NN XL[FG][FG][FG]NNN"},
    {57, u"FL[BC]B[BC]NNN"},
    {58, u"XL[BC][FG]K[FG]NN XL[FG]K[FG]NNN"},
    {59, u"FC[BC]B[BC]NNN"},
    {60, u"AB[FG]F[BC]NNN"},
    {61, u"AB[FG]K[BC]NNN"},
    {62, u"AB[VW]W[BC]NNN"},
    {63, u"AB[VW]D[BC]NNN"},
    {64, u"ST[BC]BNNNN"},
    {65, u"RS[BC]BNNNN"},
    {66, u"TG[BC]BNNNN"},
    {67, u"QT[BC]BNNNN"},
    {68, u"ND[BC]KTF[BC]N"},
    {69, u"ND[BC]FTF[BC]N"},
    {70, u"FD[BC]KTF[BC]N"},
    {71, u"FD[BC]FTF[BC]N"},
    {72, u"PL[BC]KTF[BC]N"},
    {73, u"PL[BC]FTF[BC]N"},
    {74, u"OSFKTF[BC]N"},
    {75, u"OSFFTF[BC]N"},
    {76, u"SDBKTF[BC]N SDCKTF[BC]N"},
    {77, u"SDBFTF[BC]N SDCFTF[BC]N"},
    {78, u"NL[BC]DTW[BC]N"},
    {79, u"NL[BC]WTW[BC]N"},
    {80, u"MKK[Ff]NNNN MK[BC]K[Ff]NNN"},
    {81, u"MKD[Ww]NNNN MK[BC]D[Ww]NNN"},
    {82, u"MV[Ff][FGfg]NNNN MV[BC][Ff][FGfg]NNN"},
    {83, u"MV[Ww][VWvw]NNNN MV[BC][Ww][VWvw]NNN"},
    {84, u"MQKKWNNN MQ[BC]KKWNN"},
    {85, u"MV[Ff][VW]NNNN MV[BC][Ff][VW]NNN"},
    {86, u"PGFKFNNN PG[BC]FKFNN"},
    {87, u"PGFFFNNN PG[BC]FFFNN"},
    {88, u"MQ[Ww]K[Ww]NNN MQ[BC][Ww]K[Ww]NN"},
    {89, u"MQ[Ww]F[Ww]NNN MQ[BC][Ww]F[Ww]NN"},
    {90, u"MTFMFNNN MT[BC]FMFNN"},
    {91, u"MTFMWNNN MT[BC]FMWNN"},
    {92, u"DSFKWNNN DS[BC]FKWNN"},
    {93, u"DSWKFNNN DS[BC]WKFNN"},
    {94, u"CFFMKWNN CF[BC]FMKWN"},
    {95, u"CCWFKWNN CC[BC]WFKWN"},
    {96, u"GTFF[BC]NNN"},
    {97, u"GT[FG]K[BC]NNN"},
    {98, u"LTFF[BC]NNN"},
    {99, u"LT[FG]K[BC]NNN"},
    {100, u"EQFF[BC]NNN"},
    {101, u"EQ[FG]K[BC]NNN"},
    {102, u"GTWW[BC]NNN"},
    {103, u"GT[VW]D[BC]NNN"},
    {104, u"LTWW[BC]NNN"},
    {105, u"LT[VW]D[BC]NNN"},
    {106, u"EQWW[BC]NNN"},
    {107, u"EQ[VW]D[BC]NNN"},
    {108, u"EIWF[BC]NNN"},
    {109, u"EIWK[BC]NNN"},
    {110, u"EN[FG]F[BC]NNN"},
    {111, u"ES[Ww][Ww][BC]NNN"},
    {112, u"AD[FG]F[FG]NNN AD[BC][FG]F[FG]NN"},
    {113, u"AD[FG]K[FG]NNN AD[BC][FG]K[FG]NN"},
    {114, u"ADWWWNNN AD[BC]WWWNN"},
    {115, u"ADWDWNNN AD[BC]WDWNN"},
    {116, u"SB[FG]F[FG]NNN SB[BC][FG]F[FG]NN"},
    {117, u"SB[FG]K[FG]NNN SB[BC][FG]K[FG]NN"},
    {118, u"SBWWWNNN SB[BC]WWWNN"},
    {119, u"SBWDWNNN SB[BC]WDWNN"},
    {120, u"SBKFFNNN SB[BC]KFFNN"},
    {121, u"SBDWWNNN SB[BC]DWWNN"},
    {122, u"DIWF[VW]NNN DI[BC]WF[VW]NN"},
    {123, u"MUFFWNNN MU[BC]FFWNN"},
    {124, u"DIWK[VW]NNN DI[BC]WK[VW]NN"},
    {125, u"MUFKWNNN MU[BC]FKWNN"},
    {126, u"DIDF[VW]NNN DI[BC]DF[VW]NN"},
    {127, u"RNWFFNNN RN[BC]WFFNN"},
    {128, u"FAWWWNNN FA[BC]WWWNN"},
    {129, u"FMWWWNNN FM[BC]WWWNN"},
    {130, u"FAWDWNNN FA[BC]WDWNN"},
    {131, u"FMWDWNNN FM[BC]WDWNN"},
    {132, u"FSWWWNNN FS[BC]WWWNN"},
    {133, u"FQWWWNNN FQ[BC]WWWNN"},
    {134, u"FSWDWNNN FS[BC]WDWNN"},
    {135, u"FQWDWNNN FQ[BC]WDWNN"},
    {136, u"FSDWWNNN FS[BC]DWWNN"},
    {137, u"FQDWWNNN FQ[BC]DWWNN"},
    {138, u"ITWKWNNN IT[BC]WKWNN"},
    {139, u"DVWWWNNN DV[BC]WWWNN"},
    {140, u"BNWW[BC]NNN"},
    {141, u"BNWD[BC]NNN"},
    {142, u"MDWWNNNN MD[BC]WWNNN"},
    {143, u"EP[VW][VW]NNNN EP[BC][VW][VW]NNN"},
    {144, u"SR[BC]FNNNN SR[BC][BC]FNNN"},
    {145, u"SL[BC]FNNNN SL[BC][BC]FNNN"},
    {146, u"SR[BC]WNNNN SR[BC][BC]WNNN"},
    {147, u"SL[BC]WNNNN SL[BC][BC]WNNN"},
    {148, u"SWF[FG]NNNN SW[BC]F[FG]NNN"},
    {149, u"CHFFNNNN CH[BC]FFNNN"},
    {150, u"MRKFNNNN MR[BC]KFNNN"},
    {151, u"MLKFNNNN ML[BC]KFNNN"},
    {152, u"VRKWNNNN VR[BC]KWNNN"},
    {153, u"VLKWNNNN VL[BC]KWNNN"},
    {154, u"AHWFNNNN AH[BC]WFNNN"},
    {155, u"AH[FG]FNNNN AH[BC][FG]FNNN"},
    {156, u"HAFWNNNN HA[BC]FWNNN"},
    {157, u"HA[FG]FNNNN HA[BC][FG]FNNN"},
    {158, u"PSFXNNNN PS[BC]FXNNN"},
    {159, u"PUXFNNNN PU[BC]XFNNN"},
    {160, u"VS[BC]ONNNN"},
    {161, u"MEX[BCFGMW]NNNN ME[ADFGKMW]XNNNN ME[BC]X[BCFGMNW]NNN ME[BC][ABCDFGKMW]XNNN"},
    {162, u"VS[Ff][OR]NNNN VS[BC][Ff][OR]NNN"},
    {163, u"MEFXFNNN ME[BC]FXFNN"},
    {164, u"VS[Ww][OR]NNNN VS[BC][Ww][OR]NNN"},
    {165, u"MEFXFFNN ME[BC]FXFFN"},
    {166, u"RTF[FK][BC]NNN RT[BC]F[FK][BC]NN"},
    {167, u"CDF[FG]NNNN CD[BC]F[FG]NNN"},
    {168, u"RD[Mm][FK][KÑ][Ww]NN RD[BC][Mm][FK][KÑ][Ww]N"},
    {169, u"WR[Ww][FK][KÑ][Mm]NN WR[BC][Ww][FK][KÑ][Mm]N"},
    {170, u"CLK[Mm]NNNN CL[BC]K[Mm]NNN"},
    {171, u"WR[Ff]K[Mm]NNN WR[BC][Ff]K[Mm]NN"},
    {172, u"CLF[Mm]NNNN CL[BC]F[Mm]NNN"},
    {173, u"WR[Ff]F[Mm]NNN WR[BC][Ff]F[Mm]NN"},
    {174, u"DHK[Ww]NNNN DH[BC]K[Ww]NNN"},
    {175, u"DD[BC][Ww]NNNN"},
    {232, u"PEMMNNNN"},
    {247, u"JZ[Ff]ANNNN JZ[BC][Ff]ANNN"},
    {276, u"NR[BC]KTF[BC]N"},
    {277, u"NR[BC]FTF[BC]N"},
    {280, u"MXK[Ff]NNNN MX[BC]K[Ff]NNN"},
    {281, u"MXD[Ww]NNNN MX[BC]D[Ww]NNN"},
    {282, u"MX[Ff][FGfg]NNNN MX[BC][Ff][FGfg]NNN"},
    {283, u"MX[Ww][VWvw]NNNN MX[BC][Ww][VWvw]NNN"},
    {285, u"MVW[FGfg]NNNN MV[BC]W[FGfg]NNN"},
    {292, u"DCFKWNNN DC[BC]FKWNN"},
    {293, u"DCWKFNNN DC[BC]WKFNN"},
    {294, u"CFWMKWNN CF[BC]WMKWN"},
    {296, u"GT[FG]FPNNN"},
    {297, u"GT[FG]KPNNN"},
    {298, u"LTPF[BC]NNN"},
    {299, u"LTPK[BC]NNN"},
    {302, u"GT[VW]WPNNN"},
    {303, u"GT[VW]DPNNN"},
    {304, u"LTPW[BC]NNN"},
    {305, u"LTPD[BC]NNN"},
    {310, u"EN[FG]K[BC]NNN"},
    {311, u"EC[Ww][Ww][BC]NNN"},
    {317, u"SZFKFNNN SZ[BC]FKFNN"},
    {323, u"MUFFFNNN MU[BC]FFFNN"},
    {325, u"MUFKFNNN MU[BC]FKFNN"},
    {358, u"PSWXNNNN PS[BC]WXNNN"},
    {359, u"PUXWNNNN PU[BC]XWNNN"},
    {367, u"CDW[FG]NNNN CD[BC]W[FG]NNN"},
    {368, u"DC[FG]FNNNN DC[BC][FG]FNNN"},
    {369, u"DC[FG]WNNNN DC[BC][FG]WNNN"},
    {374, u"DAK[Ww]NNNN DA[BC]K[Ww]NNN"},
    {375, u"DG[BC][Ww]NNNN"},
    {376, u"DT[BC][Ww]NNNN"},
};

/// Every code that a pattern stands for.
QStringList expanded(QStringView pattern) {
    QStringList codes{QString()};
    for (qsizetype i = 0; i < pattern.size(); ++i) {
        QStringView letters = pattern.sliced(i, 1);
        if (letters == u"[") {
            const qsizetype end = pattern.indexOf(u']', i);
            letters = pattern.sliced(i + 1, end - i - 1);
            i = end;
        }
        QStringList longer;
        for (const QString &code : codes)
            for (const QChar letter : letters)
                longer += code + letter;
        codes = longer;
    }
    return codes;
}

QMap<QString, int> allCodes() {
    QMap<QString, int> codes;
    for (const auto &[device, patterns] : devices)
        for (const QStringView pattern : patterns.split(u' '))
            for (const QString &code : expanded(pattern))
                codes.insert(code + u'_', device);
    return codes;
}

} // namespace

const QMap<QString, int> &instructionCodes() {
    static const QMap<QString, int> codes = allCodes();
    return codes;
}

int Buscadevice(const QString &instruction, QStringView position) {
    constexpr int shortAssignment = 163, longAssignment = 165;
    const auto code = instructionCodes().constFind(instruction);
    if (code != instructionCodes().constEnd())
        return *code;
    // An assignment between operands that no code names: its height tells the device.
    if (instruction.startsWith(u"ME"))
        return position.startsWith(u"83") ? shortAssignment : longAssignment;
    return 0;
}
