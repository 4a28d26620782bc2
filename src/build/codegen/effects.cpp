#include "build/codegen/effects.h"

#include "build/codegen/extended_instruction.h"
#include "build/codegen/instructions.h"

#include <QHash>

#include <algorithm>

namespace {

const QHash<QString, Effects> &effectsByMnemonic() {
    using namespace reg;
    using enum Effects::Flow;
    using enum Effects::Stack;
    constexpr bool lasting = true;
    static constexpr struct {
        QStringView mnemonics;
        Registers reads, sets, spoils = 0;
        bool lasting = false;
        Effects::Flow flow = Onward;
        Effects::Stack stack = Untouched;
    } families[] = {
        {u"LDA CLRA", 0, a | flags},
        {u"LDX CLRX", 0, x | flags},
        {u"LDHX", 0, reg::index | flags},
        {u"CLRH", 0, h, flags},
        {u"TAX", a, x},
        {u"TXA", x, a},
        {u"AND ORA EOR INCA DECA", a, a | flags},
        {u"INCX DECX", x, x | flags},
        {u"ADD", a, a | flags | carry | halfCarry},
        {u"ADC", a | carry, a | flags | carry | halfCarry},
        {u"SUB COMA NEGA ASLA ASRA LSLA LSRA", a, a | flags | carry},
        {u"SBC ROLA RORA", a | carry, a | flags | carry},
        {u"COMX NEGX ASLX ASRX LSLX LSRX", x, x | flags | carry},
        {u"ROLX RORX", x | carry, x | flags | carry},
        {u"NSA", a, a},
        {u"DAA", a | carry | halfCarry, a | carry, flags},
        {u"MUL", a | x, a | x | carry | halfCarry},
        {u"DIV", a | reg::index, a | h | carry, flags},
        {u"AIX", reg::index, reg::index},
        {u"SEC CLC", 0, carry},
        {u"BIT TSTA", a, flags},
        {u"TSTX", x, flags},
        {u"CMP", a, flags | carry},
        {u"CPX", x, flags | carry},
        {u"CPHX", reg::index, flags | carry},

        {u"STA", a, flags, 0, lasting},
        {u"STX", x, flags, 0, lasting},
        {u"STHX", reg::index, flags, 0, lasting},
        {u"MOV CLR INC DEC TST", 0, flags, 0, lasting},
        {u"COM NEG ASL ASR LSL LSR", 0, flags | carry, 0, lasting},
        {u"ROL ROR", carry, flags | carry, 0, lasting},
        {u"BSET BCLR NOP SEI CLI", 0, 0, 0, lasting},
        // They keep and restore the interrupt mask. What else comes with it is of no use to blocks.
        {u"TPA", 0, a},
        {u"TAP", a, 0, flags | carry | halfCarry, lasting},

        {u"PSHA", a, 0, 0, lasting, Onward, Push},
        {u"PSHX", x, 0, 0, lasting, Onward, Push},
        {u"PSHH", h, 0, 0, lasting, Onward, Push},
        {u"PULA", 0, a, 0, lasting, Onward, Pull},
        {u"PULX", 0, x, 0, lasting, Onward, Pull},
        {u"PULH", 0, h, 0, lasting, Onward, Pull},
        {u"AIS", 0, 0, 0, lasting, Onward, Used},

        {u"BRA", 0, 0, 0, !lasting, Jump},
        {u"BEQ BNE BMI BPL BLT BGE BLE BGT", flags, 0, 0, !lasting, Branch},
        {u"BCC BCS BHS BLO", carry, 0, 0, !lasting, Branch},
        {u"BHI BLS", flags | carry, 0, 0, !lasting, Branch},
        {u"BHCC BHCS", halfCarry, 0, 0, !lasting, Branch},
        {u"BMC BMS BIH BIL", 0, 0, 0, !lasting, Branch},
        {u"BRSET BRCLR", 0, carry, 0, !lasting, Branch},
        {u"DBNZ", 0, 0, 0, lasting, Branch},
        {u"DBNZA", a, a, 0, lasting, Branch},
        {u"DBNZX", x, x, 0, lasting, Branch},
        {u"JSR BSR JMP", all, 0, ofProcessor, lasting, Call, Used},
    };
    static const QHash<QString, Effects> table = [] {
        QHash<QString, Effects> all;
        for (const auto &[mnemonics, reads, sets, spoils, stays, flow, stack] : families)
            for (const QStringView mnemonic : mnemonics.split(u' '))
                all.insert(mnemonic.toString(), {reads, sets, sets | spoils, stays, flow, stack});
        return all;
    }();
    return table;
}

/// Reading it changes nothing, as reading a register of a peripheral may.
bool isConstantOrRam(QStringView operand) {
    constexpr QStringView starts[] = {u"#", u"DAT", u"BUF", u"AUX", u"REG", u"ACUM", u"FLAG"};
    if (operand.startsWith(u'{'))
        operand = operand.sliced(1);
    else if (operand.indexOf(u',') == 1) // a bit
        operand = operand.sliced(2);
    return std::ranges::any_of(starts,
                               [=](QStringView start) { return operand.startsWith(start); });
}

/// The two bits that blocks hand on lie in memory, where any instruction may reach them.
void addResultBits(Effects &effects, const AssemblyLine &line) {
    const bool writesBit = line.mnemonic == u"BSET" || line.mnemonic == u"BCLR";
    const bool testsBit = line.mnemonic == u"BRSET" || line.mnemonic == u"BRCLR";
    for (const auto &[name, bit] :
         {std::pair(&resultBit, reg::resultBit), std::pair(&overflowBit, reg::overflowBit)}) {
        const bool isNamed = line.operand.startsWith(*name);
        if (isNamed && writesBit)
            effects = {.sets = bit, .changes = bit};
        else if (isNamed && testsBit)
            effects.reads |= bit;
        else if (!writesBit && !testsBit && line.operand.contains(QStringView(*name).sliced(2)))
            effects.reads |= bit;
    }
}

void addOperand(Effects &effects, const AssemblyLine &line) {
    const QStringView operand = line.operand;
    const bool stepsOn = operand.contains(u"X+");
    const bool isIndexed = stepsOn || operand.contains(u",X") || operand.startsWith(u"X,");
    if (isIndexed)
        effects.reads |= reg::index;
    if (stepsOn)
        effects.changes |= reg::index;
    if (operand.contains(u",SP"))
        effects.stack = Effects::Stack::Used;
    const bool isLabel = effects.flow != Effects::Flow::Onward && !operand.contains(u',');
    effects.lasting |= isIndexed || !(isLabel || isConstantOrRam(operand));
    addResultBits(effects, line);
    if (copiesBit(line))
        effects.flow = Effects::Flow::Onward;
}

/// Work on a bit beyond the direct page costs the flags, and the instructions that have no long
/// form go through A.
void addLongWay(Effects &effects, const AssemblyLine &line) {
    constexpr QStringView throughA =
        u" MOV CLR INC DEC TST COM NEG ASL ASR LSL LSR ROL ROR DBNZ STHX CPHX ";
    effects.changes |= reg::flags;
    if (line.mnemonic.startsWith(u"BR") && !copiesBit(line))
        effects.sets &= ~reg::carry;
    if (throughA.contains(u' ' + line.mnemonic.toString() + u' '))
        effects.changes |= reg::a;
}

} // namespace

Effects effectsOf(const AssemblyLine &line) {
    if (line.mnemonic.isEmpty())
        return {};
    const auto known = effectsByMnemonic().constFind(line.mnemonic.toString());
    if (known == effectsByMnemonic().cend())
        return {.reads = reg::all,
                .changes = reg::ofProcessor,
                .lasting = true,
                .stack = Effects::Stack::Used};
    Effects effects = *known;
    if (!line.operand.isEmpty())
        addOperand(effects, line);
    if (reachesBeyond(line))
        addLongWay(effects, line);
    return effects;
}

Registers changedBy(QStringView code) {
    Registers changed = 0;
    QList<Registers> pushed; // none for one that had changed by then
    for (const QStringView text : code.tokenize(lineEnd)) {
        const Effects effects = effectsOf(AssemblyLine::parse(text));
        changed |= effects.changes;
        if (effects.stack == Effects::Stack::Push)
            pushed.append(effects.reads & ~changed);
        else if (effects.stack == Effects::Stack::Pull && !pushed.isEmpty())
            changed &= ~(pushed.takeLast() & effects.sets);
        else if (effects.stack == Effects::Stack::Used)
            pushed.clear();
    }
    return changed;
}

QString cellOfPlace(QChar place) {
    return place == u'1' ? u"REGA_"_s : place == u'3' ? u"REGC_"_s : QString();
}

Registers cellNamed(QStringView variable) {
    return variable == cellOfPlace(u'1')   ? reg::cell1
           : variable == cellOfPlace(u'3') ? reg::cell3
                                           : 0;
}

Registers registersOfData(QChar place) {
    switch (place.unicode()) {
    case u'A':
        return reg::a;
    case u'X':
        return reg::x;
    case u'H':
        return reg::h;
    case u'D':
    case u'I':
        return reg::index;
    default:
        return 0;
    }
}

Registers registersOfCondition(QChar condition) {
    if (condition.toUpper() == u'B')
        return reg::resultBit;
    return effectsByMnemonic().value(branchUnless(condition)).reads;
}

Registers registersOfPlace(QChar place) {
    const Registers registers =
        QStringView(u"BCZ").contains(place) ? registersOfCondition(place) : registersOfData(place);
    return registers | cellNamed(cellOfPlace(place));
}
