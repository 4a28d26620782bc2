#pragma once

#include "chip/machine/flash.h"
#include "chip/machine/registers.h"
#include "chip/pin.h"

#include <QAnyStringView>
#include <QByteArray>
#include <QHash>
#include <QString>

#include <functional>
#include <initializer_list>
#include <memory>
#include <variant>

namespace gp32 {

/// A whole MC68HC908GP32 on a board with 5 volts and a crystal of 32,768 hertz. It leaves its first
/// reset when it is first run, so parts that are attached before are there from the start.
///
/// It is strict: a Fault stops it for good and fails the test, with time, address and label.
class TestChip {
public:
    TestChip(); ///< blank
    explicit TestChip(const QByteArray &records);
    /// Assembles the text and loads the result with its names. The test fails when it has errors.
    static TestChip withProgram(const QString &assembly);
    TestChip(TestChip &&) noexcept;
    ~TestChip();

    /// Puts S-records into memory, over what is there. False when a record is damaged or there is
    /// none.
    bool load(const QByteArray &records);
    /// The names of the program, for places and for the messages of faults. With PILA_ among them,
    /// the stack has to stay between that and the end of RAM.
    void setNames(const QHash<QString, int> &names);

    // The board

    Pin &pin(const QString &name); ///< "A0" to "E1", "IRQ", "RST"
    Pin &pin(const char *name) { return pin(QString::fromLatin1(name)); }
    std::vector<Pin *> pins(QAnyStringView names); ///< "B4,B5"
    Pin *findPin(const QString &name);
    Circuit &circuit(); ///< for wires and parts that touch no pin of the chip
    void setCrystal(double hertz);
    void setSupply(double volts);
    void powerOff() { setSupply(0); }
    void powerOn() { setSupply(Circuit::usualSupply); }
    void reset(); ///< a pulse on RST
    /// Resistors on A0, A7, C0, C1 and C3 as the monitor wants them, for a bus of crystal / 4.
    void strapForMonitor();
    void setTestVoltage(bool on); ///< VTST on IRQ; without it the pin is let go

    // Running

    using Place = std::variant<int, QString>; ///< an address, or a name of the program

    void run(ChipTime time);
    /// Asks after each instruction and each event. False when the time is over first.
    [[nodiscard]] bool runUntil(const std::function<bool()> &done, ChipTime limit);
    /// Stops when the instruction at `stop` comes next, for the first time or a later one; at least
    /// one is run. False, and the test fails, when that doesn't happen in time.
    bool runTo(const Place &stop, ChipTime limit = std::chrono::seconds(2), int times = 1);
    void step(); ///< one instruction, or the entry of an interrupt, with its cycles

    ChipTime now() const;
    qint64 cycles() const; ///< of the bus
    double busFrequency() const;
    int resets() const;       ///< starts after the first one
    int deepestStack() const; ///< bytes
    bool isInMonitor() const;

    // Memory. Looking changes no flag.

    int address(const Place &place) const;
    int byte(const Place &place) const;
    int word(const Place &place) const; ///< high byte first
    QByteArray bytes(const Place &start, int count) const;
    /// RAM and flash take the bytes as they are; a register as if the program had written them.
    void write(const Place &start, std::initializer_list<int> bytes);
    void write(const Place &start, const QByteArray &bytes);
    Registers &registers();
    Flash &flash();

    // Faults. With one that is let pass, the chip does what the real one would.

    void allow(Fault fault);
    void expect(Fault fault); ///< allows it, and fails the test if it has not happened in the end
    int count(Fault fault) const;
    /// Lets all pass, and tells of each.
    void reportFaultsTo(const std::function<void(Fault, const QString &message)> &listener);

private:
    struct State;
    std::unique_ptr<State> m;
};

} // namespace gp32

using gp32::TestChip;
