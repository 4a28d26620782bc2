#pragma once

#include "chip/machine/module.h"

namespace gp32 {

/// What IRQ and the keyboard share: a falling edge is latched, a low level may hold the request.
class PinInterrupt : public Module {
public:
    void reset() override;
    int peek(int address) const override;
    void write(int address, int value) override;
    void vectorFetched(Vector vector) override;

protected:
    PinInterrupt(Machine &machine, int first, int last, Vector vector);
    virtual bool isLow() const = 0;
    void pinChanged(Pin &) override { look(); }
    void look();

private:
    enum Control { MODE = 0x01, IMASK = 0x02, ACK = 0x04, FLAG = 0x08 };

    bool isPending() const { return m_latched || ((m_control & MODE) && m_wasLow); }
    void updateRequest();

    Vector m_vector;
    int m_control = 0;
    bool m_latched = false, m_wasLow = false;
};

class Irq : public PinInterrupt {
public:
    explicit Irq(Machine &machine);

private:
    static constexpr int INTSCR = 0x1D;
    bool isLow() const override;
};

/// The enabled pins of port A count as one: while one is low, the edge of another is lost.
class Keyboard : public PinInterrupt {
public:
    explicit Keyboard(Machine &machine);

    void reset() override;
    int peek(int address) const override;
    void write(int address, int value) override;

private:
    enum Register { INTKBSCR = 0x1A, INTKBIER };
    static constexpr std::size_t pins = 8;
    bool isLow() const override;

    int m_enabled = 0;
};

} // namespace gp32
