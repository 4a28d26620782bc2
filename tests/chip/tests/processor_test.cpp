#include "chip/tests/small_program.h"
#include "platform/numbers.h"
#include "platform/whole_file.h"

#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <random>

// The processor against two witnesses that others wrote: the simulator shc08 for what an
// instruction does, the assembler sdas6808 for its cycles.

namespace {

using gp32::Registers;
constexpr int opcodeCount = 288; ///< without WAIT and STOP
constexpr int codeStart = 0x8000;

QString outputOfTool(const QString &tool, const QStringList &arguments) {
    QProcess process;
    process.setStandardInputFile(QProcess::nullDevice());
    process.start(tool, arguments);
    EXPECT_TRUE(process.waitForFinished(100'000)) << tool << ": " << process.errorString();
    return QString::fromLatin1(process.readAllStandardOutput());
}

/// Every instruction in every addressing mode, as sdas6808 writes it.
QByteArray everyInstruction() {
    const QString memory = u"*0x50|0x150|,x|0x50,x|0x150,x"_s, stack = u"|0x50,s|0x150,s"_s;
    QString bits, bitBranches;
    for (int bit = 0; bit < 8; ++bit) {
        bits += u"|#%1,*0x50"_s.arg(bit);
        bitBranches += u"|#%1,*0x50,."_s.arg(bit);
    }
    const std::pair<QString, QString> families[] = {
        {u"adc add and bit cmp cpx eor lda ldx ora sbc sub"_s, u"#1|"_s + memory + stack},
        {u"sta stx"_s, memory + stack},
        {u"jmp jsr"_s, memory},
        {u"asr clr com dec inc lsl lsr neg rol ror tst"_s, u"*0x50|,x|0x50,x|0x50,s"_s},
        {u"asra asrx clc cli clra clrh clrx coma comx daa deca decx div inca incx lsla lslx lsra "
         "lsrx mul nega negx nop nsa psha pshh pshx pula pulh pulx rola rolx rora rorx rsp rti rts "
         "sec sei swi tap tax tpa tsta tstx tsx txa txs"_s,
         u""_s},
        {u"bra brn bhi bls bcc bcs bne beq bhcc bhcs bpl bmi bmc bms bil bih bge blt bgt ble bsr "
         "dbnza dbnzx"_s,
         u"."_s},
        {u"bset bclr"_s, bits.sliced(1)},
        {u"brset brclr"_s, bitBranches.sliced(1)},
        {u"ldhx cphx"_s, u"#0x1234|*0x50"_s},
        {u"sthx"_s, u"*0x50"_s},
        {u"ais aix"_s, u"#1"_s},
        {u"mov"_s, u"#1,*0x50|*0x50,*0x51|,x+,*0x50|*0x50,x+"_s},
        {u"dbnz"_s, u"*0x50,.|,x,.|0x50,x,.|0x50,s,."_s},
        {u"cbeq"_s, u"*0x50,.|,x+,.|0x50,x+,.|0x50,s,."_s},
        {u"cbeqa cbeqx"_s, u"#1,."_s}};
    QString text = u"\t.area CODE (ABS)\n"_s;
    for (const auto &[mnemonics, forms] : families)
        for (const QString &mnemonic : mnemonics.split(u' '))
            for (const QString &form : forms.split(u'|'))
                text += u"\t%1 %2\n"_s.arg(mnemonic, form);
    return text.toLatin1();
}

struct Listed {
    QByteArray opcode; ///< with its prefix
    int cycles;
    QString mnemonic, operand;
};

QList<Listed> listedInstructions() {
    const QTemporaryDir folder;
    EXPECT_TRUE(writeFile(folder.filePath(u"all.s"_s), everyInstruction()));
    outputOfTool(u"sdas6808"_s, {u"-l"_s, folder.filePath(u"all.s"_s)});
    const QString listing =
        QString::fromLatin1(readFile(folder.filePath(u"all.lst"_s)).value_or(QByteArray()));
    const QRegularExpression line(
        uR"(\n +[0-9A-F]{4} ((?:9E )?[0-9A-F]{2})[^\n\[]*\[ ?(\d+)\] +\d+ \t(\w+) ?(\S*))"_s);
    QList<Listed> instructions;
    QSet<QString> opcodes;
    for (const auto &match : line.globalMatch(listing)) {
        instructions.append({QByteArray::fromHex(match.captured(1).toLatin1()),
                             match.captured(2).toInt(), match.captured(3), match.captured(4)});
        opcodes += match.captured(1);
    }
    EXPECT_EQ(opcodes.size(), opcodeCount);
    return instructions;
}

/// States from the edges of the range and from anywhere, whose operands all lie in RAM.
class Dice {
public:
    int between(int low, int high) { return low + int(m_random() % unsigned(high - low + 1)); }
    int byte() {
        constexpr int edges[] = {0, 1, 0x0F, 0x10, 0x7F, 0x80, 0x81, 0xFF};
        return between(0, 1) ? edges[between(0, 7)] : between(0, 0xFF);
    }
    QByteArray ram() {
        QByteArray bytes;
        while (bytes.size() < gp32::ramEnd - gp32::ramStart)
            bytes += char(byte());
        return bytes;
    }
    Registers registersFor(const Listed &instruction) {
        Registers state{byte(), byte(), byte(), between(0xC8, 0x13F), codeStart, byte() | 0x60};
        if (instruction.operand.contains(u",x"_s)) {
            const int index = between(gp32::ramStart, 0x13F);
            state.h = index >> 8;
            state.x = index & 0xFF;
        } else if (instruction.mnemonic == u"div") {
            state.x = between(1, 0xFF);
            state.h %= state.x;
        }
        return state;
    }
    QByteArray codeFor(const Listed &instruction) {
        const QString &operand = instruction.operand;
        const auto direct = [&] { return between(gp32::ramStart, 0xFE); };
        const bool isImmediate = operand.startsWith(u'#') && !operand.contains(u'*');
        int first = isImmediate || operand == u"." ? byte() : direct();
        if (operand.startsWith(u"0x150"_s))
            first = operand.contains(u',') ? 0 : 1;
        const int second = instruction.mnemonic == u"mov" ? direct() : byte();
        return instruction.opcode + char(first) + char(second);
    }

private:
    std::mt19937 m_random;
};

TestChip chipForSingleSteps() {
    TestChip chip = chipRunning(u"MOV #1,$1F"_s); // without the watchdog
    chip.runTo(u"FIN_"_s);
    return chip;
}

Registers stepOnce(TestChip &chip, const Registers &before, const QByteArray &code) {
    chip.registers() = before;
    chip.write(codeStart, code);
    chip.step();
    return chip.registers();
}

QString textOf(const Registers &state) {
    return u"A=%1 H=%2 X=%3 SP=%4 PC=%5 CCR=%6"_s.arg(
        hexadecimal(state.a), hexadecimal(state.h), hexadecimal(state.x), hexadecimal(state.sp),
        hexadecimal(state.pc), hexadecimal(state.flags | Registers::AlwaysSet));
}

QString settingOf(int address, const QByteArray &bytes) {
    QString command = u"set memory rom %1"_s.arg(address);
    for (const char byte : bytes)
        command += u' ' + QString::number(quint8(byte));
    return command + u'\n';
}

/// Where shc08 is not the chip.
bool isDisputed(const Listed &instruction) {
    return instruction.mnemonic.startsWith(u"dbnz"_s)
           || QStringList{u"daa"_s, u"swi"_s, u"rsp"_s}.contains(instruction.mnemonic);
}

} // namespace

TEST(ChipProcessor, DoesWhatTheSimulatorDoes) {
    constexpr int statesEach = 16;
    Dice dice;
    TestChip chip = chipForSingleSteps();
    const QByteArray ram = dice.ram();
    chip.write(gp32::ramStart, ram);

    QString script = u"expression sp_limit=0\nstep 1\n"_s;
    for (int at = 0; at < ram.size(); at += 16)
        script += settingOf(gp32::ramStart + at, ram.sliced(at, 16));
    QStringList cases, results;
    QList<std::pair<QString, QByteArray>> memories; // behind the states of each opcode
    for (const Listed &instruction : listedInstructions()) {
        if (isDisputed(instruction))
            continue;
        for (int i = 0; i < statesEach; ++i) {
            const Registers state = dice.registersFor(instruction);
            const QByteArray code = dice.codeFor(instruction);
            cases += QString::fromLatin1(code.toHex(' ')) + u" from "_s + textOf(state);
            results += textOf(stepOnce(chip, state, code));
            script += settingOf(codeStart, code)
                      + u"set memory regs8 0 %1 %2 %3 %4\nset memory regs16 0 %5\npc %6\nstep 1\n"_s
                            .arg(state.a)
                            .arg(state.flags)
                            .arg(state.h)
                            .arg(state.x)
                            .arg(state.sp)
                            .arg(state.pc);
        }
        script += u"dump /i rom %1 %2\n"_s.arg(gp32::ramStart).arg(gp32::ramEnd - 1);
        memories.append({cases.last(), chip.bytes(gp32::ramStart, int(ram.size()))});
    }

    const QTemporaryDir folder;
    ASSERT_TRUE(writeFile(folder.filePath(u"steps"_s), script.toLatin1() + "quit\n"));
    const QString output = outputOfTool(
        u"shc08"_s, {u"-q"_s, u"-b"_s, u"-t"_s, u"HC08"_s, u"-C"_s, folder.filePath(u"steps"_s)});

    const QRegularExpression stop(
        uR"(Stop at 0x(\w+)[^$]*\$(\w+).*A= \$(\w+).*\n.*H= \$(\w+).*X= \$(\w+).*\nSP= \$(\w+))"_s);
    QStringList witnessed;
    for (const auto &match : stop.globalMatch(output)) {
        const auto at = [&](int group) { return match.captured(group).toInt(nullptr, 16); };
        witnessed += textOf({at(3), at(4), at(5), at(6), at(1), at(2)});
    }
    ASSERT_EQ(witnessed.size(), 1 + results.size()); // the reset takes a step of its own
    for (int i = 0; i < results.size(); ++i)
        EXPECT_EQ(results[i], witnessed[i + 1]) << cases[i];

    QByteArray dumps;
    for (const auto &match : QRegularExpression(uR"(\n:\w{6}00(\w+)\w\w)"_s).globalMatch(output))
        dumps += QByteArray::fromHex(match.captured(1).toLatin1());
    for (int i = 0; i < memories.size(); ++i)
        ASSERT_EQ(memories[i].second, dumps.mid(i * ram.size(), ram.size())) << memories[i].first;
}

TEST(ChipProcessor, FollowsTheManualWhereTheSimulatorDoesNot) {
    constexpr int counter = 0x150, flags = 0x65; // negative and carry stay as they are
    const struct {
        const char *code;
        int count; ///< in the counter, before
        Registers after;
        int countAfter;
    } cases[] = {{"4B 10", 0, {1, 1, 0x50, 0x14F, 0x8012, flags}, 0},       // DBNZA
                 {"5B 10", 0, {2, 1, 0x4F, 0x14F, 0x8012, flags}, 0},       // DBNZX
                 {"7B 10", 1, {2, 1, 0x50, 0x14F, 0x8002, flags}, 0},       // DBNZ ,X
                 {"6B 00 FD", 0, {2, 1, 0x50, 0x14F, 0x8000, flags}, 0xFF}, // DBNZ 0,X
                 {"9E 6B 01 10", 2, {2, 1, 0x50, 0x14F, 0x8014, flags}, 1}, // DBNZ 1,SP
                 {"9C", 0, {2, 1, 0x50, 0x1FF, 0x8001, flags}, 0}};         // RSP
    TestChip chip = chipForSingleSteps();
    const Registers before{2, 1, 0x50, 0x14F, codeStart, flags};
    for (const auto &[code, count, after, countAfter] : cases) {
        chip.write(counter, {count});
        EXPECT_EQ(textOf(stepOnce(chip, before, QByteArray::fromHex(code))), textOf(after)) << code;
        EXPECT_EQ(chip.byte(counter), countAfter) << code;
    }

    EXPECT_EQ(textOf(stepOnce(chip, before, "\x83")), // SWI
              textOf({2, 1, 0x50, 0x14A, chip.address(u"INT_"_s), flags | Registers::Masked}));
    EXPECT_EQ(chip.bytes(0x14B, 5), QByteArray::fromHex("65 02 50 80 01"));
}

TEST(ChipProcessor, AdjustsEveryDecimalSum) {
    const auto packed = [](int value) { return value / 10 % 10 * 16 + value % 10; };
    TestChip chip = chipForSingleSteps();
    for (int one = 0; one < 100; ++one)
        for (int other = 0; other < 100; ++other)
            for (int carry = 0; carry < 2; ++carry) {
                const QByteArray addAndAdjust = QByteArray("\xA9") + char(packed(other)) + '\x72';
                stepOnce(chip, {.a = packed(one), .pc = codeStart, .flags = carry}, addAndAdjust);
                chip.step();
                const int sum = one + other + carry;
                ASSERT_EQ(chip.registers().a, packed(sum)) << one << " + " << other;
                ASSERT_EQ(chip.registers().flags & Registers::Carry, sum / 100);
            }
}

TEST(ChipProcessor, TakesTheCyclesThatTheAssemblerLists) {
    Dice dice;
    TestChip chip = chipForSingleSteps();
    chip.write(gp32::ramStart, dice.ram());
    for (const Listed &instruction : listedInstructions()) {
        const qint64 before = chip.cycles();
        stepOnce(chip, dice.registersFor(instruction), dice.codeFor(instruction));
        EXPECT_EQ(chip.cycles() - before, instruction.cycles)
            << instruction.mnemonic << ' ' << instruction.operand;
    }
}

TEST(ChipProcessor, ServesTheMoreUrgentInterruptFirstAndSleepsBetween) {
    // The time base asks first. The handler notes the flag of IRQ, and turns the time base off.
    TestChip chip = chipRunning(u"LDHX #$80|MOV #$76,$1C|BRCLR 7,$1C,*|WAIT|WAIT"_s,
                                u"MOV $1D,X+|MOV #$08,$1C"_s);
    chip.pin("IRQ").set(true);
    chip.run(1us);
    chip.pin("IRQ").set(false);
    chip.run(10ms);
    EXPECT_EQ(chip.byte(0x80), 0) << "IRQ came first, so its flag was gone";
    const int asleepAt = chip.registers().pc;
    EXPECT_EQ(asleepAt, chip.address(u"FIN_"_s));

    chip.pin("IRQ").set(true);
    chip.pin("IRQ").set(false);
    EXPECT_TRUE(chip.runTo(u"INT_"_s, 20us));
}
