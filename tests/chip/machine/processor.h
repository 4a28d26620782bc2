#pragma once

#include "chip/machine/memory.h"
#include "chip/machine/registers.h"

namespace gp32 {

/// The CPU08. An instruction happens in one instant; the next one is due when its cycles are over.
/// processor.cpp has its states, the interrupts and the stack, instructions.cpp the opcodes.
class Processor : public Registers {
public:
    explicit Processor(Machine &machine);

    void reset(); ///< and stands still
    void start(); ///< at the reset vector
    void halt();
    /// What the monitor does to take over and to hand back: H lies on the frame of an interrupt.
    void stackRegisters();
    void resumeFromStack();

    ChipTime due() const { return m_due; } ///< `never` while it does not run
    void step();                           ///< an instruction, or the entry of an interrupt
    bool interruptIsNext() const { return m_requests != 0 && !(flags & Masked); }
    int lastInstruction() const { return m_instruction; } ///< its address

    void request(Vector vector, bool requested);

    /// Holds from the moment that the program puts the stack pointer at `last`.
    void setStackArea(int first, int last);
    int deepestStack() const { return m_deepestStack; }

private:
    enum class State { Halted, Running, Waiting, Stopped };

    int takeInterrupt();
    void enter(Vector vector);
    void stackFrame();
    void returnFromInterrupt();
    void watchForStarvation();
    bool canFetch();
    int illegalOpcode();
    void sleep(State state);
    void wakeUp();

    void push(int value);
    int pull();
    void pushAddress(int address);
    int pullAddress();
    void moveStack(int to);
    void checkStack();

    int execute(); ///< answers the cycles, as do the others that answer a number
    int executeOnStack();
    void bitInstruction(int opcode);
    bool condition(int opcode) const;
    bool irregular(int opcode);
    void control(int opcode);
    void modifyRegister(int operation, int &target);
    void modifyMemory(int operation, int address);
    int modified(int operation, int value);
    void withOperand(int operation, int address);
    int operandAddress(int opcode);
    void jump(int opcode, int address);
    void branchIf(bool taken);
    void move(int value, int to);
    void loadIndex(int address);
    void compareIndex(int address);
    void divide();
    void adjustDecimal();
    int add(int value, int carry);
    int subtract(int from, int value, int borrow);
    int shifted(int result, bool carry);
    int tested(int value, int signBit = 0x80);

    int fetch() { return m_memory.read(skip(1)); }
    int fetchWord() { return readWord(skip(2)); }
    int skip(int bytes); ///< answers where they begin
    int readWord(int address);
    int index() const { return h << 8 | x; }
    void setIndex(int value);
    void set(Flag flag, bool on) { flags = withBits(flags, flag, on); }

    static constexpr int none = -1;

    Machine &m_machine;
    Memory &m_memory;
    State m_state = State::Halted;
    ChipTime m_due = never;
    int m_instruction = 0;
    unsigned m_requests = 0;     ///< a bit for each vector
    int m_interruptedSp = none;  ///< of the program, while interrupts keep it from running
    ChipTime m_interruptedAt{};  ///< since when
    int m_indexFromNoise = none; ///< what LDHX last took from unwritten RAM
    int m_areaFirst = ramStart, m_areaLast = ramEnd - 1;
    int m_stackTop = 0, m_deepestStack = 0;
};

} // namespace gp32
