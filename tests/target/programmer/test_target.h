#pragma once

#include "build/assembler/listing.h"
#include "chip/parts/line_faults.h"
#include "chip/parts/programmer_board.h"
#include "files/text_file.h"
#include "support/printers.h"
#include "target/programmer/grabacion61.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

#include <gmock/gmock.h>
#include <random>

enum class Road { Direct, OldBoard, NewBoard, Monitor };

inline void PrintTo(Road road, std::ostream *out) {
    *out << std::array{"Direct", "OldBoard", "NewBoard", "Monitor"}[std::size_t(road)];
}

/// A chip at port 1 of a workbench, whose link then waits in the chip's time: a burn of a minute
/// takes a moment, and always goes the same way.
class TestTarget {
public:
    TestTarget(Workbench &workbench, Road road) : link(*workbench.programmer), m_bench(workbench) {
        link.timer = std::make_unique<ChipTimer>(*this);
        QObject::connect(&link, &Grabacion61::logged, &m_receiver,
                         [this](const QString &line) { console += line; });
        chip.allow(gp32::Fault::IllegalOpcode); // how a program resets the chip
        set(cell::portList, u"1"_s);
        connect(road);
    }
    ~TestTarget() { link.timer = std::make_unique<Timer1>(); }

    /// Takes the cable off, and connects another one. The program is set up for that road.
    void connect(Road road) {
        faults.reset();
        cable.reset();
        board.reset();
        m_line.reset();
        cable.emplace(chip, lineFor(road), gp32::Cable::Pace::ByCaller);
        faults.emplace(*cable);
        if (road == Road::Monitor)
            cable->switchSupplyByModemLines();
        m_bench.port.close();
        m_bench.ports.setDevice(1, cable->device());
    }

    /// Ends all faults of the line. The cable is plugged in anew.
    void mendCable() {
        faults->mend();
        cable->plugIn();
        m_bench.ports.setDevice(1, cable->device());
    }

    /// A clock and resistors with which a chip enters monitor mode, blank or not.
    void wireForMonitor(int hertz = 9'830'400) {
        chip.strapForMonitor();
        chip.setCrystal(hertz);
        set(cell::portNumber, u"1"_s);
        set(cell::powerOffTime, u"100"_s);
        set(cell::monitorFrequency, QString::number(hertz));
        set(cell::crystal, QString::number(hertz));
        if (hertz > 100'000)
            set(cell::oscillator, QString::number(hertz));
        else
            chip.pin("IRQ").set(gp32::Drive::PullDown);
    }

    void set(Cell place, const QString &text) {
        m_bench.open.sistema.set(place, text);
        Actualizable(m_bench.open.programa.marks, u"_EC");
    }

    /// The image of the open program, with its bootloader.
    Image build() {
        m_bench.build.options.bootloader = true;
        Actualizable(m_bench.open.programa.marks, u"_EC");
        EXPECT_FALSE(Generarcodhex(m_bench)) << m_bench.servicios.Mensaje();
        return readRecords(Recuperacadena(m_bench.folders.path(u"X.Sx"_s)).value_or(u""_s)).image;
    }
    /// Gives the chip the bootloader of the open program, and no program.
    void installBootloader() {
        constexpr int bootloader = 0xFB80;
        chip.flash().setContents(build().from(bootloader).bytes(firstFlash, Image::lastAddress));
        chip.run(200ms);
    }

    /// From now on the computer is busy elsewhere, again and again, for up to a second.
    void stallOften() {
        meanwhile = [this, random = std::mt19937()]() mutable {
            if (random() % 200 > 0)
                return;
            chip.run(std::chrono::milliseconds(random() % 1000));
            cable->exchange();
        };
    }

    bool holds(const Image &image) {
        return std::ranges::all_of(image.pages(0, lastProgram), [&](int page) {
            return chip.bytes(page, Image::pageLength) == image.page(page);
        });
    }

    static constexpr int firstFlash = 0x8000, lastProgram = 0xFAFF, statePage = 0xFB00;

    TestChip chip;
    Grabacion61 &link;
    std::optional<gp32::ProgrammerBoard> board;
    QStringList console;
    std::function<void()> meanwhile; ///< whenever the link waits

private:
    struct ChipTimer : Timer1 {
        explicit ChipTimer(TestTarget &ofTarget) : target(ofTarget) {}
        Time now() const override { return std::chrono::duration_cast<Time>(target.chip.now()); }
        void pass() override {
            target.cable->exchange();
            const Time before = now();
            target.chip.run(500us);
            if (now() == before)
                throw std::runtime_error("A fault has stopped the chip.");
            target.cable->exchange();
            if (target.meanwhile)
                target.meanwhile();
        }
        TestTarget &target;
    };

    gp32::SerialLine &lineFor(Road road) {
        if (road == Road::Monitor)
            return m_line.emplace(chip.pin("A0"));
        if (road == Road::Direct)
            return m_line.emplace(chip.pin("E0"), chip.pin("E1"));
        set(cell::onlineProgramming, u"1 PROGRAMA PIN EXCLUSIVO"_s);
        set(cell::programmingPin, u"D3"_s);
        set(cell::bootloaderMode, u"0 Búsqueda Automática"_s);
        using Generation = gp32::ProgrammerBoard::Generation;
        return board
            .emplace(chip, chip.pin("D3"),
                     road == Road::OldBoard ? Generation::Old : Generation::New)
            .computer();
    }

    Workbench &m_bench;
    QObject m_receiver;
    std::optional<gp32::SerialLine> m_line;

public:
    std::optional<gp32::Cable> cable;
    std::optional<gp32::LineFaults> faults;
};

/// Bytes at addresses, as a program would bring them.
inline Image imageOf(std::initializer_list<std::pair<int, QByteArray>> parts) {
    Image image;
    for (const auto &[address, bytes] : parts)
        for (int i = 0; i < bytes.size(); ++i)
            image.put(address + i, bytes[i]);
    return image;
}

/// Where a name of the program built last stands.
inline int addressInListing(const Workbench &workbench, const QString &name) {
    return readListing(*Recuperacadena(workbench.folders.path(u"X.Lst"_s))).addresses.value(name);
}

/// Lets the light of the first sample blink four times as fast.
inline void changeABlock(Workbench &workbench) {
    Programa61 &programa = workbench.open.programa;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        if (programa.Main(Programa61::OperandValue, row) == u"[PULSO_1.6SEG]")
            programa.Main(Programa61::OperandValue, row, u"[PULSO_0.4SEG]"_s);
    Actualizable(programa.marks, u"MEC");
}

/// How often the light of the first sample comes on in 3.2 seconds.
inline int blinks(TestChip &chip) {
    chip.run(500ms);
    int count = 0;
    for (int step = 0; step < 64; ++step) {
        const bool before = chip.pin("B0").level();
        chip.run(50ms);
        count += chip.pin("B0").level() && !before;
    }
    return count;
}
