#pragma once

#include "chip/machine/ports.h"
#include "chip/uart.h"

#include <QList>

#include <functional>

namespace gp32 {

/// What the monitor ROM does on A0. The processor stands still meanwhile, until RUN. As on the real
/// chip, what the host sends while the monitor is not listening is lost without a word.
class Monitor : public Part {
public:
    explicit Monitor(Machine &machine);

    void forget(); ///< at power-on: the way it was entered, and the try with the security bytes
    void reset();
    bool enter(); ///< at the end of a reset; false when the pins and the vector ask for the program
    void takeOver(); ///< SWI comes back here

    bool isActive() const { return m_active; } ///< also while it lets code run
    bool wasEnteredBlank() const { return m_enteredBlank; }
    bool restsWatchdog() const;

private:
    using Action = std::function<void()>;
    enum Command {
        READ = 0x4A,
        WRITE = 0x49,
        IREAD = 0x1A,
        IWRITE = 0x19,
        READSP = 0x0C,
        RUN = 0x28
    };
    enum class Security { Untried, Accepted, Refused };
    static constexpr PortBit dataPin{PortBit::A, 0};

    bool level(PortBit::Port port, std::size_t bit) const;
    void begin();
    void listen();
    void receive(const BitReceiver::Frame &frame);
    void takeByte();
    void checkSecurity();
    void awaitCancel();
    void execute();
    int read(int address);
    void write(int address, int value);
    void reply(QList<int> bytes);
    void sendBreak();
    void send(int bits, int count, const Action &then);
    void after(double bitTimes, const Action &action);
    void wake() override { proceed(); }
    void proceed();
    ChipTime bitTime() const;

    Machine &m_machine;
    BitSender m_sender;
    BitReceiver m_receiver;
    Action m_next;      ///< when the wait or the byte in work is over
    QList<int> m_bytes; ///< of the command, or of the security code
    int m_address = 0;  ///< used last
    Security m_security = Security::Untried;
    bool m_active = false, m_enteredBlank = false, m_cancellable = false;
};

} // namespace gp32
