#include "chip/machine/monitor.h"

#include "chip/machine/machine.h"

#include <utility>

namespace gp32 {

namespace {

constexpr int cyclesPerBit = 256, dataBits = 8, frameBits = 10;
// In bit times. A byte is received in the middle of its stop bit.
constexpr double restOfStopBit = 0.5, beforeAnswer = 2, behindAnswer = 0.5, cancelTime = 11;
constexpr int securityBytes = 8, securityCode = 0xFFF6;
constexpr int securityFlags = ramStart, securityAccepted = 0x40;

} // namespace

Monitor::Monitor(Machine &machine)
    : Part(machine.circuit),
      m_machine(machine),
      m_sender(
          circuit(),
          [this](bool level) {
              drive(m_machine.ports.pin(dataPin), level ? Drive::Open : Drive::Low);
          },
          [this] { proceed(); }),
      m_receiver(
          circuit(),
          [this] {
              return BitReceiver::Format{bitTime(), dataBits};
          },
          [this](const BitReceiver::Frame &frame) { receive(frame); }) {}

void Monitor::forget() {
    m_security = Security::Untried;
    m_enteredBlank = false;
}

void Monitor::reset() {
    m_active = m_cancellable = false;
    m_bytes.clear();
    m_sender.stop();
    m_receiver.stop();
    wakeAt(never);
    drive(m_machine.ports.pin(dataPin), Drive::Open);
    m_machine.flash.setLocked(false);
}

bool Monitor::level(PortBit::Port port, std::size_t bit) const {
    return m_machine.ports.pin({port, bit}).level();
}

bool Monitor::enter() {
    const int vector = addressOf(Vector::Reset);
    const bool forced =
        m_machine.system.hasTestVoltage() && level(PortBit::C, 0) && !level(PortBit::C, 1);
    m_enteredBlank |=
        !forced
        && (m_machine.memory.cell(vector) & m_machine.memory.cell(vector + 1)) == Flash::erased;
    if (!forced && !m_enteredBlank)
        return false;

    m_active = true;
    m_machine.flash.setLocked(m_security != Security::Accepted);
    m_machine.processor.stackRegisters();
    if (forced && !level(PortBit::C, 3))
        m_machine.clock.halveDivider();
    if (level(PortBit::A, 7)) // it waits for the security bytes on all of port A, for ever
        return true;
    if (m_machine.irqPin.level()) {
        begin();
    } else {
        m_next = [this] {
            m_machine.clock.selectMonitorPll();
            begin();
        };
        wakeIn(ClockGenerator::lockTime);
    }
    return true;
}

void Monitor::takeOver() {
    m_machine.processor.stackRegisters();
    sendBreak();
}

bool Monitor::restsWatchdog() const {
    return m_active && (m_enteredBlank || m_machine.system.hasTestVoltage());
}

void Monitor::begin() {
    if (m_security == Security::Untried)
        listen();
    else
        sendBreak();
}

void Monitor::listen() {
    m_receiver.listenTo(m_machine.ports.pin(dataPin));
}

void Monitor::receive(const BitReceiver::Frame &frame) {
    m_receiver.stop();
    if (frame.isBreak() && m_security != Security::Untried) {
        m_cancellable = false;
        after(restOfStopBit, [this] { sendBreak(); });
    } else if (!m_cancellable) {
        m_bytes += frame.data;
        after(restOfStopBit + beforeAnswer, [this] {
            send(BitSender::framed(m_bytes.last(), dataBits), frameBits, [this] { takeByte(); });
        });
    }
}

/// Behind its echo.
void Monitor::takeByte() {
    const int command = m_bytes.first();
    const int length = command == WRITE ? 4 : command == READ ? 3 : command == IWRITE ? 2 : 1;
    const bool securing = m_security == Security::Untried;
    if (m_bytes.size() < (securing ? securityBytes : length))
        after(behindAnswer, [this] { listen(); });
    else if (securing)
        checkSecurity();
    else
        awaitCancel();
}

void Monitor::checkSecurity() {
    Memory &memory = m_machine.memory;
    bool right = true;
    for (int i = 0; i < securityBytes; ++i)
        right = right && m_bytes[i] == memory.cell(securityCode + i);
    m_security = right ? Security::Accepted : Security::Refused;
    m_machine.flash.setLocked(!right);
    memory.poke(securityFlags, withBits(memory.cell(securityFlags), securityAccepted, right));
    sendBreak();
}

void Monitor::awaitCancel() {
    m_cancellable = true;
    listen();
    after(cancelTime, [this] {
        if (m_receiver.isBusy()) // it may be a break
            after(frameBits, [this] { execute(); });
        else
            execute();
    });
}

void Monitor::execute() {
    m_cancellable = false;
    m_receiver.stop();
    const QList<int> bytes = std::exchange(m_bytes, {});
    const int frame = m_machine.processor.sp + 1;
    switch (bytes[0]) {
    case READ:
        return reply({read(bytes[1] << 8 | bytes[2])});
    case IREAD:
        return reply({read(m_address + 1), read(m_address + 1)});
    case READSP:
        return reply({frame >> 8, frame & 0xFF});
    case RUN:
        return m_machine.processor.resumeFromStack();
    case WRITE:
        write(bytes[1] << 8 | bytes[2], bytes[3]);
        break;
    case IWRITE:
        write(m_address + 1, bytes[1]);
        break;
    }
    listen();
}

int Monitor::read(int address) {
    m_address = address % memorySize;
    Memory &memory = m_machine.memory;
    return memory.exists(m_address) ? memory.read(m_address) : circuit().noise();
}

void Monitor::write(int address, int value) {
    m_address = address % memorySize;
    m_machine.memory.write(m_address, value);
}

void Monitor::reply(QList<int> bytes) {
    if (bytes.isEmpty())
        return after(behindAnswer, [this] { listen(); });
    const int byte = bytes.takeFirst();
    after(beforeAnswer, [this, byte, bytes] {
        send(BitSender::framed(byte, dataBits), frameBits, [this, bytes] { reply(bytes); });
    });
}

void Monitor::sendBreak() {
    m_bytes.clear();
    after(beforeAnswer, [this] { send(1 << frameBits, frameBits + 1, [this] { listen(); }); });
}

void Monitor::send(int bits, int count, const Action &then) {
    m_next = then;
    m_sender.send(bits, count, bitTime());
}

void Monitor::after(double bitTimes, const Action &action) {
    m_next = action;
    wakeIn(std::chrono::round<ChipTime>(bitTimes * bitTime()));
}

void Monitor::proceed() {
    std::exchange(m_next, {})();
}

ChipTime Monitor::bitTime() const {
    return cyclesPerBit * m_machine.clock.busPeriod();
}

} // namespace gp32
