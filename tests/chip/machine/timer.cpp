#include "chip/machine/timer.h"

#include "chip/machine/machine.h"
#include "platform/text.h"

#include <algorithm>

namespace gp32 {

namespace {

int withByte(int word, bool high, int value) {
    return high ? value << 8 | (word & 0xFF) : (word & 0xFF00) | value;
}

int byteOf(int word, bool high) {
    return high ? word >> 8 : word & 0xFF;
}

} // namespace

void Timer::Status::raise() {
    bits |= FLAG;
    seen = false;
}

void Timer::Status::write(int value) {
    const bool cleared = seen && !(value & FLAG);
    bits = (value & ~FLAG) | bitsIf(!cleared, bits & FLAG);
    seen = seen && !cleared;
}

Timer::Timer(Machine &machine, const Place &place)
    : Module(machine, place.address, place.address + RegisterCount - 1),
      m_place(place),
      m_status{TSTOP} {
    for (std::size_t index = 0; index < m_channels.size(); ++index)
        watch(machine.ports.pin(pinOf(index)));
}

void Timer::reset() {
    m_status = {TSTOP};
    m_channels = {};
    m_modulo = 0xFFFF;
    m_moduloHalfWritten = false;
    m_frozenLowByte.reset();
    m_buffer = m_nextBuffer = 0;
    m_count = 0;
    update();
}

int Timer::peek(int address) const {
    const int offset = address - m_place.address;
    switch (offset) {
    case SC:
        return m_status.bits;
    case CNTH:
        return count() >> 8;
    case CNTL:
        return m_frozenLowByte.value_or(count() & 0xFF);
    case MODH:
    case MODL:
        return byteOf(m_modulo, offset == MODH);
    }
    const Channel &channel = m_channels[std::size_t(offset - Channels) / ChannelSize];
    const int part = (offset - Channels) % ChannelSize;
    return part == CSC ? channel.status.bits : byteOf(channel.value, part == CHH);
}

void Timer::wasRead(int address) {
    const int offset = address - m_place.address;
    if (offset == SC) {
        m_status.seen = m_status.bits & FLAG;
    } else if (offset == CNTH) {
        m_frozenLowByte = m_frozenLowByte.value_or(count() & 0xFF);
    } else if (offset == CNTL) {
        m_frozenLowByte.reset();
    } else if (offset >= Channels) {
        Channel &channel = m_channels[std::size_t(offset - Channels) / ChannelSize];
        const int part = (offset - Channels) % ChannelSize;
        if (part == CSC)
            channel.status.seen = channel.status.bits & FLAG;
        else if (!channel.compares() && !isBuffered())
            channel.halfDone = part == CHH;
    }
}

void Timer::write(int address, int value) {
    catchUp();
    const int offset = address - m_place.address;
    if (offset == SC) {
        writeControl(value);
    } else if (offset == MODH || offset == MODL) {
        m_modulo = withByte(m_modulo, offset == MODH, value);
        m_moduloHalfWritten = offset == MODH;
    } else if (offset >= Channels) {
        writeChannel(std::size_t(offset - Channels) / ChannelSize,
                     (offset - Channels) % ChannelSize, value);
    }
    update();
}

void Timer::writeControl(int value) {
    if ((value & PS) == PS)
        report(u"the timer has no clock pin"_s, Fault::UnknownRegister);
    if ((value & TRST) || ((value ^ m_status.bits) & (TSTOP | PS)))
        m_countedAt = m_machine.clock.cycles();
    if (value & TRST)
        m_count = 0;
    m_status.write(value & (FLAG | IE | TSTOP | PS));
}

void Timer::writeChannel(std::size_t index, int part, int value) {
    Channel &channel = m_channels[index];
    if (part != CSC) {
        channel.value = withByte(channel.value, part == CHH, value);
        channel.halfDone = part == CHH;
        if (isBuffered() && part == CHL)
            m_nextBuffer = index;
        return;
    }
    channel.status.write(index == 0 ? value : value & ~MSB);
    if (!(value & ELS)) // the level that the pin will begin with
        channel.output = !(value & MSA);
    if (!isBuffered())
        m_buffer = m_nextBuffer = 0;
}

std::optional<int> Timer::compareValue(std::size_t index) const {
    const Channel &source = m_channels[isBuffered() ? m_buffer : index];
    if (!isAlive(index) || !m_channels[index].compares() || source.halfDone)
        return {};
    return source.value;
}

int Timer::count() const {
    if (m_status.bits & TSTOP)
        return m_count;
    return m_count + int((m_machine.clock.cycles() - m_countedAt) >> (m_status.bits & PS));
}

void Timer::catchUp() {
    const int counted = count();
    m_countedAt += std::int64_t(counted - m_count) << (m_status.bits & PS);
    m_count = counted;
}

void Timer::schedule() {
    if (m_status.bits & TSTOP)
        return wakeAt(never);
    int next = top() + 1;
    for (std::size_t index = 0; index < m_channels.size(); ++index)
        if (const auto value = compareValue(index); value && *value > m_count)
            next = std::min(next, *value);
    wakeAt(m_machine.clock.timeOf(m_countedAt + ((next - m_count) << (m_status.bits & PS))));
}

void Timer::wake() {
    const int last = top();
    catchUp();
    if (m_count > last) {
        m_count = 0;
        if (last == m_modulo)
            overflow();
    }
    for (std::size_t index = 0; index < m_channels.size(); ++index)
        if (compareValue(index) == m_count)
            compare(m_channels[index]);
    update();
}

void Timer::overflow() {
    if (!m_moduloHalfWritten)
        m_status.raise();
    m_buffer = m_nextBuffer;
    for (Channel &channel : m_channels) {
        const int bits = channel.status.bits;
        const bool toggles = channel.compares() && (bits & ELS) && (bits & TOV);
        if (toggles && !channel.full)
            channel.output = !channel.output;
        channel.full = toggles && (bits & CHMAX);
        if (channel.full)
            channel.output = (bits & ELS) != Set;
    }
}

void Timer::compare(Channel &channel) {
    channel.status.raise();
    if (const int action = channel.status.bits & ELS; action != 0 && !channel.full)
        channel.output = action == Toggle ? !channel.output : action == Set;
}

void Timer::pinChanged(Pin &pin) {
    const std::size_t index = &pin == &m_machine.ports.pin(pinOf(0)) ? 0 : 1;
    Channel &channel = m_channels[index];
    if (!isAlive(index) || channel.compares() || channel.halfDone
        || !(channel.status.bits & (pin.level() ? Rising : Falling)))
        return;
    channel.value = count() % (top() + 1); // the overflow of this instant may still be to come
    channel.status.raise();
    m_machine.processor.request(Vector(int(m_place.firstVector) + int(index)),
                                channel.status.requests());
}

void Timer::update() {
    schedule();
    int vector = int(m_place.firstVector);
    for (std::size_t index = 0; index < m_channels.size(); ++index) {
        const Channel &channel = m_channels[index];
        std::optional<Drive> drive;
        if (isAlive(index) && (channel.status.bits & ELS))
            drive = channel.compares() ? driveOf(channel.output) : Drive::Open;
        m_machine.ports.lend(pinOf(index), drive);
        m_machine.processor.request(Vector(vector++), isAlive(index) && channel.status.requests());
    }
    m_machine.processor.request(Vector(vector), m_status.requests());
}

} // namespace gp32
