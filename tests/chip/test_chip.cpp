#include "chip/test_chip.h"

#include "chip/machine/machine.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "support/image.h"
#include "support/printers.h"

#include <gtest/gtest.h>
#include <map>
#include <set>

namespace gp32 {

struct TestChip::State {
    Machine machine;
    QHash<QString, int> names;
    std::set<Fault> allowed, expected;
    std::map<Fault, int> counts;
    std::function<void(Fault, const QString &)> listener;
    bool stopped = false;

    State();
    ~State();
    void take(Fault fault, const QString &what);
    QString describe(int address) const;

    /// `done` is asked after each event and instruction, `stopsBefore` ahead of each instruction.
    template<typename Done, typename StopsBefore>
    bool run(ChipTime time, Done done, StopsBefore stopsBefore);
};

TestChip::State::State() {
    machine.circuit.fault = [this](Fault fault, const QString &what) { take(fault, what); };
}

TestChip::State::~State() {
    for (const Fault fault : expected)
        EXPECT_GT(counts[fault], 0) << "The expected fault " << int(fault) << " never happened";
}

void TestChip::State::take(Fault fault, const QString &what) {
    ++counts[fault];
    if (stopped || (allowed.contains(fault) && !listener))
        return;
    const QString message = u"At %1 s, %2: %3"_s.arg(inSeconds(machine.circuit.now()), 0, 'f', 6)
                                .arg(describe(machine.processor.lastInstruction()), what);
    if (listener)
        return listener(fault, message);
    stopped = true;
    ADD_FAILURE() << message.toStdString();
}

/// "$8012 (LAZO_ + 3)"
QString TestChip::State::describe(int address) const {
    constexpr int reach = 0x400;
    std::pair<int, QString> nearest{address - reach, {}};
    for (const auto &[name, value] : names.asKeyValueRange())
        if (value <= address)
            nearest = std::max(nearest, {value, name});
    const QString number = u'$' + hexadecimal(address, 4);
    if (nearest.second.isEmpty())
        return number;
    return u"%1 (%2 + %3)"_s.arg(number, nearest.second).arg(address - nearest.first);
}

template<typename Done, typename StopsBefore>
bool TestChip::State::run(ChipTime time, Done done, StopsBefore stopsBefore) {
    Circuit &circuit = machine.circuit;
    Processor &processor = machine.processor;
    const ChipTime end = circuit.now() + time;
    while (!stopped && !done()) {
        const ChipTime next = std::min(processor.due(), end);
        if (circuit.nextEvent() <= next) {
            circuit.runNextEvent();
            continue;
        }
        circuit.moveTo(next);
        if (next == end)
            return false;
        if (stopsBefore())
            break;
        processor.step();
    }
    return !stopped;
}

namespace {
constexpr auto goesOn = [] { return false; };
} // namespace

TestChip::TestChip() : m(std::make_unique<State>()) {}

TestChip::TestChip(const QByteArray &records) : TestChip() {
    EXPECT_TRUE(load(records)) << "These are no S-records: " << records.left(80).constData();
}

TestChip TestChip::withProgram(const QString &assembly) {
    const AssembledProgram program = assembleProgram(assembly);
    TestChip chip(program.records);
    chip.setNames(program.names);
    return chip;
}

TestChip::TestChip(TestChip &&) noexcept = default;
TestChip::~TestChip() = default;

bool TestChip::load(const QByteArray &records) {
    const QList<DataRecord> data = dataRecordsOf(records);
    for (const auto &[start, bytes] : data)
        write(start, bytes);
    return !data.isEmpty();
}

void TestChip::setNames(const QHash<QString, int> &names) {
    m->names = names;
    m->machine.processor.setStackArea(names.value(u"PILA_"_s, ramStart), ramEnd - 1);
}

std::vector<Pin *> TestChip::pins(QAnyStringView names) {
    std::vector<Pin *> found;
    for (const QString &name : names.toString().split(u','))
        found.push_back(&pin(name));
    return found;
}

Pin *TestChip::findPin(const QString &name) {
    for (Pin *pin : {&m->machine.irqPin, &m->machine.resetPin})
        if (pin->name() == name)
            return pin;
    return m->machine.ports.find(name);
}

Pin &TestChip::pin(const QString &name) {
    Pin *pin = findPin(name);
    if (!pin)
        throw std::invalid_argument("The chip has no pin " + name.toStdString());
    return *pin;
}

Circuit &TestChip::circuit() {
    return m->machine.circuit;
}

void TestChip::setCrystal(double hertz) {
    m->machine.clock.setCrystal(hertz);
}

void TestChip::setSupply(double volts) {
    circuit().setSupply(volts);
}

void TestChip::reset() {
    m->machine.system.resetBy(System::ResetPin);
}

void TestChip::strapForMonitor() {
    for (const char *name : {"A0", "C0", "C3"})
        pin(name).set(Drive::PullUp);
    for (const char *name : {"A7", "C1"})
        pin(name).set(Drive::PullDown);
}

void TestChip::setTestVoltage(bool on) {
    constexpr double testVoltage = 8;
    if (on)
        m->machine.irqPin.setVolts(testVoltage);
    else
        m->machine.irqPin.set(Drive::Open);
}

void TestChip::run(ChipTime time) {
    m->run(time, goesOn, goesOn);
}

bool TestChip::runUntil(const std::function<bool()> &done, ChipTime limit) {
    return m->run(limit, std::cref(done), goesOn);
}

bool TestChip::runTo(const Place &stop, ChipTime limit, int times) {
    const Processor &processor = m->machine.processor;
    const int target = address(stop);
    const auto isThere = [&] { return processor.pc == target && !processor.interruptIsNext(); };
    if (processor.due() == now() && isThere())
        ++times;
    const bool reached = m->run(limit, goesOn, [&] { return isThere() && --times == 0; });
    EXPECT_TRUE(reached || m->stopped)
        << inSeconds(limit) << " s never reached " << m->describe(target) << ", the chip is at "
        << m->describe(processor.pc);
    return reached;
}

void TestChip::step() {
    int steps = 0;
    m->run(1s, goesOn, [&] { return steps++ == 1; });
}

ChipTime TestChip::now() const {
    return m->machine.circuit.now();
}

qint64 TestChip::cycles() const {
    return m->machine.clock.cycles();
}

double TestChip::busFrequency() const {
    return m->machine.clock.busFrequency();
}

int TestChip::resets() const {
    return std::max(m->machine.system.resets(), 0);
}

int TestChip::deepestStack() const {
    return m->machine.processor.deepestStack();
}

bool TestChip::isInMonitor() const {
    return m->machine.monitor.isActive();
}

int TestChip::address(const Place &place) const {
    return addressIn(m->names, place);
}

int TestChip::byte(const Place &place) const {
    return m->machine.memory.peek(address(place) & 0xFFFF);
}

int TestChip::word(const Place &place) const {
    const int at = address(place);
    return byte(at) << 8 | byte(at + 1);
}

QByteArray TestChip::bytes(const Place &start, int count) const {
    QByteArray result;
    for (int at = address(start); result.size() < count; ++at)
        result += char(byte(at));
    return result;
}

void TestChip::write(const Place &start, std::initializer_list<int> bytes) {
    QByteArray array;
    for (const int byte : bytes)
        array += char(byte);
    write(start, array);
}

void TestChip::write(const Place &start, const QByteArray &bytes) {
    Memory &memory = m->machine.memory;
    int next = address(start);
    for (const char byte : bytes) {
        const int at = next++ & 0xFFFF;
        if (isFlash(at))
            memory.poke(at, quint8(byte));
        else
            memory.write(at, quint8(byte));
    }
}

Registers &TestChip::registers() {
    return m->machine.processor;
}

Flash &TestChip::flash() {
    return m->machine.flash;
}

void TestChip::allow(Fault fault) {
    m->allowed.insert(fault);
}

void TestChip::expect(Fault fault) {
    allow(fault);
    m->expected.insert(fault);
}

int TestChip::count(Fault fault) const {
    return m->counts[fault];
}

void TestChip::reportFaultsTo(const std::function<void(Fault, const QString &)> &listener) {
    m->listener = listener;
}

} // namespace gp32
