#include "chip/machine/machine.h"
#include "platform/text.h"

#include <string_view>
#include <utility>

// The opcode map is regular: the high digit is the addressing mode, the low one the operation.

namespace gp32 {

namespace {

/// By opcode; a dash is no instruction. Behind the prefix of the stack modes, one cycle more.
constexpr std::string_view cycleTable = "5555555555555555"
                                        "4444444444444444"
                                        "3333333333333333"
                                        "45-44444444543-3"
                                        "1451131111131151"
                                        "1471141111131141"
                                        "4534434444454343"
                                        "3423343333343242"
                                        "74-9212222221-11"
                                        "333322-1112211-1"
                                        "222222222222-422"
                                        "3333333333332433"
                                        "4444444444443544"
                                        "4444444444444644"
                                        "3333333333333533"
                                        "2222222222222422";

constexpr int cyclesOf(int opcode) {
    const char digit = cycleTable[std::size_t(opcode)];
    return digit == '-' ? 0 : digit - '0';
}

enum Mode {
    BitBranch,
    BitChange,
    Branch,
    ModifyDirect,
    ModifyA,
    ModifyX,
    ModifyOffset,
    ModifyIndexed,
    Control,
    MoreControl,
    Immediate,
    Direct,
    Extended,
    LongOffset,
    Offset,
    Indexed
};

// clang-format off
enum Modification { NEG, CBEQ, COM = 3, LSR, ROR = 6, ASR, LSL, ROL, DEC, DBNZ, INC, TST, CLR = 15 };
enum Operation { SUB, CMP, SBC, CPX, AND, BIT, LDA, STA, EOR, ADC, ORA, ADD, JMP, JSR, LDX, STX };
enum Opcode {
    BRA = 0x20, BHI = 0x22, BCC = 0x24, BNE = 0x26, BHCC = 0x28, BPL = 0x2A, BMC = 0x2C, BIL = 0x2E,
    STHX = 0x35, MUL = 0x42, LDHXImmediate = 0x45, MOVDirect = 0x4E,
    DIV = 0x52, LDHXDirect = 0x55, MOVToIndexed = 0x5E,
    CBEQOffset = 0x61, NSA = 0x62, CPHXImmediate = 0x65, MOVImmediate = 0x6E,
    CBEQIndexed = 0x71, DAA = 0x72, CPHXDirect = 0x75, MOVFromIndexed = 0x7E,
    RTI = 0x80, RTS, SWI = 0x83, TAP, TPA, PULA, PSHA, PULX, PSHX, PULH, PSHH, CLRH, STOP = 0x8E, WAIT,
    BGE = 0x90, BLT, BGT, BLE, TXS, TSX, TAX = 0x97, CLC, SEC, CLI, SEI, RSP, NOP, StackPrefix, TXA,
    AIS = 0xA7, BSR = 0xAD, AIX = 0xAF
};
// clang-format on

constexpr int signedByte(int value) {
    return std::int8_t(value);
}
constexpr int wrapped(int address) {
    return address & 0xFFFF;
}

} // namespace

int Processor::execute() {
    const int opcode = fetch(), operation = opcode & 0xF;
    const int cycles = cyclesOf(opcode);
    if (cycles == 0)
        return opcode == StackPrefix ? executeOnStack() : illegalOpcode();

    switch (opcode >> 4) {
    case BitBranch:
    case BitChange:
        bitInstruction(opcode);
        break;
    case Branch:
        branchIf(condition(opcode));
        break;
    case Control:
    case MoreControl:
        control(opcode);
        break;
    case ModifyA:
    case ModifyX:
        if (!irregular(opcode))
            modifyRegister(operation, opcode >> 4 == ModifyA ? a : x);
        break;
    case ModifyDirect:
    case ModifyOffset:
    case ModifyIndexed:
        if (!irregular(opcode))
            modifyMemory(operation, operandAddress(opcode));
        break;
    default:
        if (irregular(opcode))
            break;
        if (operation == JMP || operation == JSR)
            jump(opcode, operandAddress(opcode));
        else
            withOperand(operation, operandAddress(opcode));
    }
    return cycles;
}

/// The modes with an offset count from SP in the place of H:X.
int Processor::executeOnStack() {
    const int opcode = fetch(), mode = opcode >> 4, operation = opcode & 0xF;
    if (mode == ModifyOffset && opcode != NSA && opcode != CPHXImmediate && opcode != MOVImmediate)
        modifyMemory(operation, wrapped(sp + fetch()));
    else if ((mode == Offset || mode == LongOffset) && operation != JMP && operation != JSR)
        withOperand(operation, wrapped(sp + (mode == Offset ? fetch() : fetchWord())));
    else
        return illegalOpcode();
    return cyclesOf(opcode) + 1;
}

int Processor::operandAddress(int opcode) {
    switch (opcode >> 4) {
    case Immediate:
        return skip(1);
    case Direct:
    case ModifyDirect:
        return fetch();
    case Extended:
        return fetchWord();
    case LongOffset:
        return wrapped(index() + fetchWord());
    case Offset:
    case ModifyOffset:
        return wrapped(index() + fetch());
    default:
        return index();
    }
}

void Processor::bitInstruction(int opcode) {
    const int address = fetch(), value = m_memory.read(address);
    const int bit = 1 << (opcode >> 1 & 7);
    const bool setting = opcode % 2 == 0;
    if (opcode >> 4 == BitChange) {
        m_memory.write(address, withBits(value, bit, setting));
    } else {
        set(Carry, value & bit);
        branchIf(bool(value & bit) == setting);
    }
}

/// An odd opcode is the opposite of the one before it.
bool Processor::condition(int opcode) const {
    const bool less = bool(flags & Negative) != bool(flags & Overflow);
    const auto even = [&] {
        // clang-format off
        switch (opcode & ~1) {
        case BHI: return !(flags & (Carry | Zero));
        case BCC: return !(flags & Carry);
        case BNE: return !(flags & Zero);
        case BHCC: return !(flags & HalfCarry);
        case BPL: return !(flags & Negative);
        case BMC: return !(flags & Masked);
        case BIL: return !m_machine.irqPin.level();
        case BGE: return !less;
        case BGT: return !less && !(flags & Zero);
        default: return true;
        }
        // clang-format on
    };
    return even() != bool(opcode & 1);
}

/// What fills the gaps of the map. False for all other opcodes.
bool Processor::irregular(int opcode) {
    switch (opcode) {
    case STHX: {
        const int address = fetch();
        m_memory.write(address, h);
        m_memory.write(address + 1, x);
        tested(index(), 0x8000);
        break;
    }
    case LDHXImmediate:
    case LDHXDirect:
        loadIndex(opcode == LDHXDirect ? fetch() : skip(2));
        break;
    case CPHXImmediate:
    case CPHXDirect:
        compareIndex(opcode == CPHXDirect ? fetch() : skip(2));
        break;
    case MOVImmediate:
    case MOVDirect: {
        const int value = opcode == MOVDirect ? m_memory.read(fetch()) : fetch();
        move(value, fetch());
        break;
    }
    case MOVToIndexed:
        move(m_memory.read(fetch()), index());
        setIndex(index() + 1);
        break;
    case MOVFromIndexed:
        move(m_memory.read(index()), fetch());
        setIndex(index() + 1);
        break;
    case CBEQOffset:
    case CBEQIndexed:
        modifyMemory(CBEQ, operandAddress(opcode));
        setIndex(index() + 1);
        break;
    case MUL: {
        const int product = a * x;
        x = product >> 8;
        a = product & 0xFF;
        flags &= ~(HalfCarry | Carry);
        break;
    }
    case BSR:
        pushAddress(wrapped(pc + 1));
        branchIf(true);
        break;
    case AIS:
        sp = wrapped(sp + signedByte(fetch()));
        checkStack();
        break;
        // clang-format off
    case AIX: setIndex(index() + signedByte(fetch())); break;
    case DIV: divide(); break;
    case NSA: a = (a << 4 | a >> 4) & 0xFF; break;
    case DAA: adjustDecimal(); break;
    default: return false;
        // clang-format on
    }
    return true;
}

void Processor::control(int opcode) {
    switch (opcode) {
    case SWI:
        if (m_machine.monitor.isActive())
            m_machine.monitor.takeOver();
        else
            enter(Vector::Software);
        break;
    case STOP:
        if (m_machine.system.has(System::STOP))
            sleep(State::Stopped);
        else
            illegalOpcode();
        break;
        // clang-format off
    case WAIT: sleep(State::Waiting); break;
    case RTI: returnFromInterrupt(); break;
    case RTS: pc = pullAddress(); break;
    case TAP: flags = a | AlwaysSet; break;
    case TPA: a = flags; break;
    case PULA: a = pull(); break;
    case PULX: x = pull(); break;
    case PULH: h = pull(); break;
    case PSHA: push(a); break;
    case PSHX: push(x); break;
    case PSHH: push(h); break;
    case CLRH: h = tested(0); break;
    case TXS: moveStack(index() - 1); break;
    case RSP: moveStack(sp | 0xFF); break;
    case TSX: setIndex(sp + 1); break;
    case TAX: x = a; break;
    case TXA: a = x; break;
    case CLC: case SEC: set(Carry, opcode == SEC); break;
    case CLI: case SEI: set(Masked, opcode == SEI); break;
    case BGE: case BLT: case BGT: case BLE: branchIf(condition(opcode)); break;
    case NOP: break;
        // clang-format on
    }
}

void Processor::modifyRegister(int operation, int &target) {
    if (operation == CBEQ)
        branchIf(target == fetch());
    else
        target = modified(operation, target);
}

void Processor::modifyMemory(int operation, int address) {
    const int value = operation == CLR ? 0 : m_memory.read(address);
    if (operation == CBEQ)
        branchIf(a == value);
    else if (operation == TST)
        tested(value);
    else
        m_memory.write(address, modified(operation, value));
}

int Processor::modified(int operation, int value) {
    const int carry = flags & Carry;
    switch (operation) {
    case COM:
        set(Carry, true);
        return tested(value ^ 0xFF);
    case DEC:
    case INC: {
        const int result = tested((value + (operation == INC ? 1 : -1)) & 0xFF);
        set(Overflow, (operation == INC ? result : value) == 0x80);
        return result;
    }
    case DBNZ:
        branchIf(value != 1);
        return (value - 1) & 0xFF;
        // clang-format off
    case NEG: return subtract(0, value, 0);
    case LSR: return shifted(value >> 1, value & 1);
    case ROR: return shifted(value >> 1 | carry << 7, value & 1);
    case ASR: return shifted(value >> 1 | (value & 0x80), value & 1);
    case LSL: return shifted(value << 1, value & 0x80);
    case ROL: return shifted(value << 1 | carry, value & 0x80);
    case TST: return tested(value);
    default: return tested(0);
        // clang-format on
    }
}

void Processor::withOperand(int operation, int address) {
    if (operation == STA || operation == STX) {
        move(operation == STA ? a : x, address);
        return;
    }
    const int value = m_memory.read(address);
    // clang-format off
    switch (operation) {
    case SUB: a = subtract(a, value, 0); break;
    case SBC: a = subtract(a, value, flags & Carry); break;
    case CMP: subtract(a, value, 0); break;
    case CPX: subtract(x, value, 0); break;
    case ADD: a = add(value, 0); break;
    case ADC: a = add(value, flags & Carry); break;
    case AND: a = tested(a & value); break;
    case BIT: tested(a & value); break;
    case EOR: a = tested(a ^ value); break;
    case ORA: a = tested(a | value); break;
    case LDA: a = tested(value); break;
    case LDX: x = tested(value); break;
    }
    // clang-format on
}

void Processor::jump(int opcode, int address) {
    if (opcode >> 4 >= LongOffset && index() == m_indexFromNoise)
        m_machine.circuit.fault(Fault::UnwrittenRam,
                                u"it jumps through RAM that was never written"_s);
    if ((opcode & 0xF) == JSR)
        pushAddress(pc);
    pc = address;
}

void Processor::branchIf(bool taken) {
    const int distance = signedByte(fetch());
    if (taken)
        pc = wrapped(pc + distance);
}

void Processor::move(int value, int to) {
    m_memory.write(to, tested(value));
}

void Processor::loadIndex(int address) {
    setIndex(tested(readWord(address), 0x8000));
    m_indexFromNoise = m_memory.isNoise(address) || m_memory.isNoise(address + 1) ? index() : none;
}

void Processor::compareIndex(int address) {
    const int value = readWord(address);
    const int result = tested(wrapped(index() - value), 0x8000);
    set(Overflow, (index() ^ value) & (index() ^ result) & 0x8000);
    set(Carry, value > index());
}

/// When the quotient does not fit, the manual leaves A and H open.
void Processor::divide() {
    const int dividend = h << 8 | a;
    const bool fits = h < x;
    a = fits ? dividend / x : m_machine.circuit.noise();
    h = fits ? dividend % x : m_machine.circuit.noise();
    set(Carry, !fits);
    set(Zero, a == 0);
}

void Processor::adjustDecimal() {
    const bool low = (flags & HalfCarry) || (a & 0xF) > 9;
    const bool high = (flags & Carry) || a > 0x99;
    a = tested((a + bitsIf(low, 0x06) + bitsIf(high, 0x60)) & 0xFF);
    set(Carry, high);
}

int Processor::add(int value, int carry) {
    const int sum = a + value + carry;
    const int result = tested(sum & 0xFF);
    set(HalfCarry, (a ^ value ^ sum) & 0x10);
    set(Overflow, (a ^ sum) & (value ^ sum) & 0x80);
    set(Carry, sum > 0xFF);
    return result;
}

int Processor::subtract(int from, int value, int borrow) {
    const int difference = from - value - borrow;
    const int result = tested(difference & 0xFF);
    set(Overflow, (from ^ value) & (from ^ result) & 0x80);
    set(Carry, difference < 0);
    return result;
}

int Processor::shifted(int result, bool carry) {
    tested(result & 0xFF);
    set(Carry, carry);
    set(Overflow, bool(flags & Negative) != carry);
    return result & 0xFF;
}

int Processor::tested(int value, int signBit) {
    flags = (flags & ~(Overflow | Negative | Zero)) | bitsIf(value & signBit, Negative)
            | bitsIf(value == 0, Zero);
    return value;
}

int Processor::skip(int bytes) {
    return std::exchange(pc, wrapped(pc + bytes));
}

int Processor::readWord(int address) {
    const int high = m_memory.read(address);
    return high << 8 | m_memory.read(wrapped(address + 1));
}

void Processor::setIndex(int value) {
    h = value >> 8 & 0xFF;
    x = value & 0xFF;
}

} // namespace gp32
