#include "chip/machine/processor.h"

#include "chip/machine/machine.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>
#include <bit>

namespace gp32 {

Processor::Processor(Machine &machine) : m_machine(machine), m_memory(machine.memory) {}

void Processor::reset() {
    halt();
    static_cast<Registers &>(*this) = {.a = a, .x = x};
    m_stackTop = sp;
    m_interruptedSp = m_indexFromNoise = none;
}

void Processor::start() {
    pc = readWord(addressOf(Vector::Reset));
    m_state = State::Running;
    m_due = m_machine.circuit.now();
}

void Processor::halt() {
    m_state = State::Halted;
    m_due = never;
}

void Processor::stackRegisters() {
    halt();
    stackFrame();
    push(h);
}

void Processor::resumeFromStack() {
    h = pull();
    returnFromInterrupt();
    m_state = State::Running;
    m_due = m_machine.clock.nextCycle();
}

void Processor::step() {
    int cycles = 0;
    if (interruptIsNext()) {
        cycles = takeInterrupt();
    } else {
        if (m_interruptedSp != none)
            watchForStarvation();
        m_instruction = pc;
        if (canFetch())
            cycles = execute();
    }
    if (m_state == State::Running)
        m_due = m_machine.circuit.now() + cycles * m_machine.clock.busPeriod();
}

bool Processor::canFetch() {
    if (isFlash(pc) ? !m_machine.flash.isLocked() : isRam(pc) || m_memory.exists(pc)) {
        if (m_memory.isNoise(pc))
            m_machine.circuit.fault(Fault::UnwrittenRam, u"it runs RAM that was never written"_s);
        return true;
    }
    m_machine.circuit.fault(Fault::IllegalAddress, u"no code can be fetched here"_s);
    m_machine.system.resetBy(System::IllegalAddress);
    return false;
}

int Processor::illegalOpcode() {
    m_machine.circuit.fault(Fault::IllegalOpcode,
                            u"illegal opcode $"_s + hexadecimal(m_memory.peek(m_instruction), 2));
    m_machine.system.resetBy(System::IllegalOpcode);
    return 0;
}

// Interrupts

void Processor::request(Vector vector, bool requested) {
    const unsigned bit = 1u << int(vector);
    m_requests = requested ? m_requests | bit : m_requests & ~bit;
    if (requested)
        wakeUp();
}

int Processor::takeInterrupt() {
    constexpr int cycles = 9;
    if (m_interruptedSp == none) {
        m_interruptedSp = sp;
        m_interruptedAt = m_machine.circuit.now();
    }
    const auto vector = Vector(std::countr_zero(m_requests));
    enter(vector);
    for (Module *module : m_machine.modules)
        module->vectorFetched(vector);
    return cycles;
}

void Processor::enter(Vector vector) {
    stackFrame();
    pc = readWord(addressOf(vector));
}

void Processor::stackFrame() {
    pushAddress(pc);
    for (const int value : {x, a, flags})
        push(value);
    set(Masked, true);
}

void Processor::returnFromInterrupt() {
    flags = pull() | AlwaysSet;
    a = pull();
    x = pull();
    pc = pullAddress();
}

void Processor::watchForStarvation() {
    if (sp >= m_interruptedSp) {
        m_interruptedSp = none;
    } else if (m_machine.circuit.now() - m_interruptedAt > 1s) {
        m_interruptedAt = m_machine.circuit.now();
        m_machine.circuit.fault(Fault::Starvation,
                                u"interrupts have kept the program waiting for a second"_s);
    }
}

void Processor::sleep(State state) {
    set(Masked, false);
    if (m_requests != 0)
        return;
    m_state = state;
    m_due = never;
    if (state == State::Stopped)
        m_machine.system.enterStop();
}

void Processor::wakeUp() {
    if (m_state != State::Waiting && m_state != State::Stopped)
        return;
    if (m_state == State::Stopped)
        m_machine.system.leaveStop();
    m_state = State::Running;
    m_due = m_machine.clock.nextCycle();
}

// The stack

void Processor::setStackArea(int first, int last) {
    m_areaFirst = first;
    m_areaLast = last;
}

void Processor::push(int value) {
    const int address = sp;
    sp = (sp - 1) & 0xFFFF;
    checkStack();
    m_memory.write(address, value);
}

int Processor::pull() {
    sp = (sp + 1) & 0xFFFF;
    checkStack();
    return m_memory.read(sp);
}

void Processor::pushAddress(int address) {
    push(address & 0xFF);
    push(address >> 8);
}

int Processor::pullAddress() {
    const int high = pull();
    const int low = pull();
    if (m_memory.isNoise(sp - 1) || m_memory.isNoise(sp))
        m_machine.circuit.fault(Fault::UnwrittenRam,
                                u"it returns through RAM that was never written"_s);
    return high << 8 | low;
}

void Processor::moveStack(int to) {
    sp = to & 0xFFFF;
    m_stackTop = std::max(m_stackTop, sp);
}

void Processor::checkStack() {
    m_deepestStack = std::max(m_deepestStack, m_stackTop - sp);
    const int first = m_stackTop == m_areaLast ? m_areaFirst : ramStart;
    if (sp + 1 < first || sp >= ramEnd)
        m_machine.circuit.fault(Fault::Stack,
                                u"the stack leaves its area: SP is $"_s + hexadecimal(sp, 4));
}

} // namespace gp32
