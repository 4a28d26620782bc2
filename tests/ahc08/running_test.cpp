#include "support/printers.h"
#include "support/simulator.h"

#include <gtest/gtest.h>

// What only running can prove.

namespace {

TEST(Ahc08, GeneratedFormsRunAsTheyAreMeant) {
    Simulator simulator = Simulator::withProgram(uR"(
MCULIB_:	EQU	ZVP32SYS
		ORG	$0040
FLAG0_:		DS.B	1
DAT00_:	DS.B	!2
SUMA_:	DS.B	1
		ORG	$8000
INICIO_:	RSP
		BCLR	0,FLAG0_
		LDA	#!7
		CMP	DAT00_
		BHI	* + 4
		BSET	0,FLAG0_
		CLR	SUMA_
		LDHX	#TABLA_
LAZO_:
		LDA	SUMA_
		ADD	,X
		STA	SUMA_
		AIX	#1
		CPHX	#{TABLA_ + 3}
		BNE	LAZO_
		MOV	#{(TABLA_ / !256) & !255},{DAT00_ + 1}
FIN_:		BRA	FIN_
TABLA_:	DC.B	1,$10,%100
		ORG	$FFFE
		DC.W	INICIO_
)"_s);
    simulator.write(u"DAT00_"_s, {6});
    ASSERT_TRUE(simulator.runTo(u"FIN_"_s));
    EXPECT_EQ(simulator.byte(u"SUMA_"_s), 0x15);
    EXPECT_EQ(simulator.word(u"DAT00_"_s), 0x0680);
    EXPECT_EQ(simulator.byte(u"FLAG0_"_s) & 1, 0);

    simulator.pc = simulator.address(u"INICIO_"_s);
    simulator.write(u"DAT00_"_s, {7});
    ASSERT_TRUE(simulator.runTo(u"FIN_"_s));
    EXPECT_EQ(simulator.byte(u"FLAG0_"_s) & 1, 1);
}

TEST(Ahc08, BranchesBeyondTheirReachGoWhereTheyShould) {
    // For each value of N_, an instruction branches to a near label and then, from the same state,
    // to a far one. Both must do the same, and branch as often as the processor's manual says.
    struct Case {
        QString preparation, instruction;
        int branches; ///< of 256
    };
    const QString flags = u"LDA N_|TAP"_s, copy = u"MOV N_,COPIA_"_s;
    const Case cases[] = {
        {flags, u"BRA @"_s, 256},
        {flags, u"BRN @"_s, 0},
        {flags, u"BHI @"_s, 64},
        {flags, u"BLS @"_s, 192},
        {flags, u"BCC @"_s, 128},
        {flags, u"BCS @"_s, 128},
        {flags, u"BNE @"_s, 128},
        {flags, u"BEQ @"_s, 128},
        {flags, u"BHCC @"_s, 128},
        {flags, u"BHCS @"_s, 128},
        {flags, u"BPL @"_s, 128},
        {flags, u"BMI @"_s, 128},
        {flags, u"BMC @"_s, 128},
        {flags, u"BMS @"_s, 128},
        {flags, u"BGE @"_s, 128},
        {flags, u"BLT @"_s, 128},
        {flags, u"BGT @"_s, 64},
        {flags, u"BLE @"_s, 192},
        {u"NOP"_s, u"BRSET 3,N_,@"_s, 128},
        {u"NOP"_s, u"BRCLR 3,N_,@"_s, 128},
        {u"LDA N_"_s, u"DBNZA @"_s, 255},
        {u"LDX N_"_s, u"DBNZX @"_s, 255},
        {copy, u"DBNZ COPIA_,@"_s, 255},
        {copy + u"|LDHX #COPIA_"_s, u"DBNZ X,@"_s, 255},
        {copy + u"|LDHX #{COPIA_ - 1}"_s, u"DBNZ 1,X,@"_s, 255},
        {u"LDA N_|PSHA"_s, u"DBNZ 1,SP,@"_s, 255},
        {u"LDA N_"_s, u"CBEQA #5,@"_s, 1},
        {u"LDX N_"_s, u"CBEQX #5,@"_s, 1},
        {u"LDA N_"_s, u"CBEQ CINCO_,@"_s, 1},
        {u"LDA N_|LDHX #CINCO_"_s, u"CBEQ X+,@"_s, 1},
        {u"LDA N_|LDHX #{CINCO_ - 1}"_s, u"CBEQ 1,X+,@"_s, 1},
        {u"LDA #5|PSHA|LDA N_"_s, u"CBEQ 1,SP,@"_s, 1},
    };
    const QString bothWays = uR"(
PRUEBA%1_:	RSP
		%2
		%3CERCA%1_
		CLR	CERCA_
		BRA	OTRA%1_
CERCA%1_:	MOV	#1,CERCA_
OTRA%1_:	RSP
		%2
		%3LEJOS%1_
		CLR	LEJOS_
		BRA	COMPARA%1_
		DS.B	200
LEJOS%1_:	MOV	#1,LEJOS_
COMPARA%1_:	LDA	CERCA_
		CMP	LEJOS_
		BEQ	* + 4
		INC	ERROR%1_
		ADD	SALTOS%1_
		STA	SALTOS%1_
		DBNZ	N_,PRUEBA%1_
)"_s;
    QString variables, code;
    for (int i = 0; i < int(std::size(cases)); ++i) {
        variables += u"ERROR%1_:\tDS.B\t1\nSALTOS%1_:\tDS.B\t1\n"_s.arg(i);
        code += bothWays.arg(QString::number(i), QString(cases[i].preparation).replace(u'|', u'\n'),
                             cases[i].instruction.chopped(1));
    }
    Simulator simulator = Simulator::withProgram(uR"(
		ORG	$40
N_:	DS.B	1
COPIA_:	DS.B	1
CINCO_:	DS.B	1
CERCA_:	DS.B	1
LEJOS_:	DS.B	1
VARIABLES_:
%1
		ORG	$8000
INICIO_:	LDHX	#VARIABLES_
		CLR	,X
		AIX	#1
		CPHX	#$100
		BNE	* - 6
		CLR	N_
		MOV	#5,CINCO_
%2
FIN_:	BRA	FIN_
		ORG	$FFFE
		DC.W	INICIO_
)"_s.arg(variables, code));
    ASSERT_TRUE(simulator.runTo(u"FIN_"_s));
    for (int i = 0; i < int(std::size(cases)); ++i) {
        EXPECT_EQ(simulator.byte(u"ERROR%1_"_s.arg(i)), 0) << cases[i].instruction;
        EXPECT_EQ(simulator.byte(u"SALTOS%1_"_s.arg(i)), cases[i].branches % 256)
            << cases[i].instruction;
    }
}

} // namespace
