#include "platform/numbers.h"
#include "support/simulator.h"

#include <gtest/gtest.h>

// Every instruction in every addressing mode, against a disassembler that somebody else wrote.

namespace {

/// An operand as it is written and as the disassembler shows it; "@" is the instruction itself.
struct Form {
    QString written, shown;
};

const Form immediate{u"#$12"_s, u"#$12"_s};
const Form direct{u"$34"_s, u"*$34"_s};
const QList<Form> indexed{{u",X"_s, u",x"_s}, {u"$56,X"_s, u"$56,x"_s}};
const QList<Form> longAddresses{{u"$1234"_s, u"$1234"_s}, {u"$5678,X"_s, u"$5678,x"_s}};
const Form stack{u"$9A,SP"_s, u"$9a,sp"_s};
const Form longStack{u"$9ABC,SP"_s, u"$9abc,sp"_s};

struct Family {
    QString mnemonics;
    QList<Form> forms;
};

QList<Form> bitForms(const QString &written, const QString &shown) {
    QList<Form> forms;
    for (int bit = 0; bit < 8; ++bit)
        forms.append({written.arg(bit), shown.arg(bit)});
    return forms;
}

const Family families[] = {
    {u"ADC ADD AND BIT CMP CPX EOR LDA LDX ORA SBC SUB"_s,
     QList<Form>{immediate, direct, stack, longStack} + indexed + longAddresses},
    {u"STA STX"_s, QList<Form>{direct, stack, longStack} + indexed + longAddresses},
    {u"JMP JSR"_s, QList<Form>{direct} + indexed + longAddresses},
    {u"ASL ASR CLR COM DEC INC LSL LSR NEG ROL ROR TST"_s, QList<Form>{direct, stack} + indexed},
    {u"ASLA ASLX ASRA ASRX CLC CLI CLRA CLRH CLRX COMA COMX DAA DECA DECX DIV INCA INCX LSLA LSLX "
     "LSRA LSRX MUL NEGA NEGX NOP NSA PSHA PSHH PSHX PULA PULH PULX ROLA ROLX RORA RORX RSP RTI "
     "RTS SEC SEI STOP SWI TAP TAX TPA TSTA TSTX TSX TXA TXS WAIT"_s,
     {{u""_s, u""_s}}},
    {u"BRA BRN BHI BLS BCC BHS BCS BLO BNE BEQ BHCC BHCS BPL BMI BMC BMS BIL BIH BGE BLT BGT BLE "
     "DBNZA DBNZX"_s,
     {{u"@"_s, u"@"_s}}},
    {u"BSR"_s, {{u"@"_s, u"*$fe"_s}}}, // shown with the distance
    {u"BSET BCLR"_s, bitForms(u"%1,$34"_s, u"#%1,*$34"_s)},
    {u"BRSET BRCLR"_s, bitForms(u"%1,$34,@"_s, u"#%1,*$34,@"_s)},
    {u"LDHX CPHX"_s, {{u"#$1234"_s, u"#$1234"_s}, direct}},
    {u"STHX"_s, {direct}},
    {u"AIS AIX"_s, {{u"#-2"_s, u"#-2"_s}, {u"#127"_s, u"#127"_s}}},
    {u"MOV"_s,
     {{u"#$12,$34"_s, u"#$12,*$34"_s},
      {u"$56,$34"_s, u"*$56,*$34"_s},
      {u"X+,$34"_s, u",x+,*$34"_s},
      {u",X+,$34"_s, u",x+,*$34"_s},
      {u"$34,X+"_s, u"*$34,x+"_s},
      {u"$34,,X+"_s, u"*$34,x+"_s}}},
    {u"DBNZ"_s,
     // Here the disassembler shows a distance, or takes it for an instruction of its own.
     {{u"$34,@"_s, u"*$34,*$fd"_s},
      {u"X,@"_s, u",x,@"_s},
      {u",X,@"_s, u",x,@"_s},
      {u"$56,X,@"_s, u"$56,x,@\njsr ,x"_s},
      {u"$9A,SP,@"_s, u"$9a,sp,@\njmp ,x"_s}}},
    {u"CBEQ"_s,
     {{u"$34,@"_s, u"*$34,@"_s},
      {u"X+,@"_s, u",x+,@"_s},
      {u"$56,X+,@"_s, u"$56,x+,@"_s},
      {u"$9A,SP,@"_s, u"$9a,sp,@"_s}}},
    {u"CBEQA CBEQX"_s, {{u"#$12,@"_s, u"#$12,@"_s}}},
};

/// Two names of one instruction.
const QHash<QString, QString> shownNames{{u"ASL"_s, u"lsl"_s},
                                         {u"ASLA"_s, u"lsla"_s},
                                         {u"ASLX"_s, u"lslx"_s},
                                         {u"BHS"_s, u"bcc"_s},
                                         {u"BLO"_s, u"bcs"_s}};

TEST(Ahc08Instructions, ReadByADisassemblerAreWhatWasWritten) {
    QString source = u"\t\tORG\t$8000\n"_s;
    QStringList expected;
    for (const Family &family : families)
        for (const QString &mnemonic : family.mnemonics.split(u' '))
            for (const Form &form : family.forms) {
                const QString label = u"L%1_"_s.arg(expected.size());
                // The disassembler takes MOV n,X+ for longer than it is; a NOP behind brings it
                // back.
                source += u"%1:\t%2\t%3\n\t\tNOP\n"_s.arg(label, mnemonic, form.written)
                              .replace(u'@', label);
                expected.append(
                    (shownNames.value(mnemonic, mnemonic.toLower()) + u' ' + form.shown).trimmed());
            }
    const Simulator simulator = Simulator::withProgram(source + u"FIN_:"_s);

    for (int i = 0; i < expected.size(); ++i)
        expected[i].replace(u"@"_s,
                            u'$' + hexadecimal(simulator.address(u"L%1_"_s.arg(i)), 4).toLower());

    QStringList shown = simulator.disassembly(u"L0_"_s, u"FIN_"_s);
    shown.removeAll(u"nop"_s);
    expected.removeAll(u"nop"_s);
    EXPECT_EQ(shown.join(u'\n').toStdString(), expected.join(u'\n').toStdString());
}

} // namespace
