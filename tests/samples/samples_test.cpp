#include "build/assembler/listing.h"
#include "files/text_file.h"
#include "model/configuration/repeated_names.h"
#include "model/program/rows.h"
#include "platform/paths.h"
#include "project/user_folders.h"
#include "project/documentation.h"
#include "support/simulator.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"

#include <gmock/gmock.h>

// The files that users start from, opened and built as they do it, and watched in the simulator:
// they do what their documentation says.

namespace {

constexpr int portB = 1, portD = 3;
constexpr int turnsPerSecond = 100; ///< of the normal tasks

/// The program after its first start, when it has given the user all samples.
class Samples : public testing::Test {
protected:
    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    QTemporaryDir documents;

    void SetUp() override {
        ASSERT_EQ(fillProgramFolder(bench.folder.path(), QStringLiteral(ZVD_DATA)), QString());
        Distribuir(workbench.folders, documents.path(), workbench.servicios, workbench.settings);
        workbench.assembler = QStringLiteral(ZVD_AHC08);
    }

    QStringList files(const QString &folder) const {
        return QDir(documents.filePath(u"Zelvatronic/"_s + folder)).entryList(QDir::Files);
    }
    QString file(const QString &name) const { return documents.filePath(u"Zelvatronic/"_s + name); }
    QByteArray image() {
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje().toStdString();
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }
    QByteArray open(const QString &name) {
        EXPECT_TRUE(Abrirprograma(workbench, file(name)));
        return image();
    }
};

/// Where the names of the program built last stand.
QHash<QString, int> addressesIn(const Folders &folders) {
    return readListing(Recuperacadena(folders.path(u"X.Lst"_s)).value_or(QString())).addresses;
}

/// A built program on a board: switches from port D to ground, and lights on port B.
class TestBoard {
public:
    TestBoard(const QByteArray &image, const Folders &folders)
        : m_simulator(image), m_addresses(addressesIn(folders)) {
        constexpr int locked = 0x40, noOperation = 0x9D;
        m_simulator.write(m_addresses[u"PBWC_"_s], {locked}); // the PLL
        // Nobody has to wait for the timer that paces the program.
        m_simulator.write(m_addresses[u"LAZO_"_s], {noOperation, noOperation, noOperation});
        m_simulator.write(portD, {m_switches});
        pass(0.1);
    }

    void pass(double seconds) {
        m_simulator.runTo(m_addresses[u"CICLON_"_s], 100'000'000,
                          int(std::lround(seconds * turnsPerSecond)));
    }
    void close(int pin) { move(m_switches & ~(1 << pin)); }
    void open(int pin) { move(m_switches | 1 << pin); }
    void press(int pin) {
        close(pin);
        pass(0.1);
        open(pin);
        pass(0.1);
    }
    /// The lights that are on, "02" for B0 and B2.
    std::string lights() const {
        std::string on;
        for (int pin = 0; pin < 8; ++pin)
            if (isOn(pin))
                on += char('0' + pin);
        return on;
    }
    /// How often a light goes out in this time.
    int flashes(int pin, double seconds) {
        constexpr double step = 0.1;
        int count = 0;
        for (double time = 0; time < seconds - step / 2; time += step) {
            const bool wasOn = isOn(pin);
            pass(step);
            count += wasOn && !isOn(pin);
        }
        return count;
    }

private:
    bool isOn(int pin) const { return m_simulator.byte(portB) >> pin & 1; }
    void move(int switches) {
        m_switches = switches;
        m_simulator.write(portD, {m_switches});
    }

    Simulator m_simulator;
    QHash<QString, int> m_addresses;
    int m_switches = 0xFF;
};

} // namespace

TEST_F(Samples, AreExplainedAndComplete) {
    const QStringList programs = files(u"Zvd"_s);
    EXPECT_EQ(programs.size(), 5);
    for (const QString &name : programs) {
        SCOPED_TRACE(name.toStdString());
        const QByteArray first = open(u"Zvd/"_s + name);
        const Programa61 &programa = workbench.open.programa;
        for (int row = 1; row <= programa.Cantidadmain(); ++row) {
            EXPECT_FALSE(programa.Main(Programa61::RowComment, row).isEmpty()) << row;
            for (int operand = 0; operand < 6; ++operand)
                EXPECT_THAT(
                    programa.Main(Programa61::OperandValue + operand, row),
                    testing::Not(testing::AnyOf(u"[VACIO]"_s, u"[BITTMPA]"_s, u"[REGTMP0]"_s)))
                    << row;
        }
        reportRepeatedNames(workbench.open.sistema, bench.prompts);

        ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
        EXPECT_EQ(open(u"Zvd/"_s + name), first);
    }
}

TEST_F(Samples, ALightFlashes) {
    TestBoard board(open(u"Zvd/1_Parpadeo.Zvd"_s), workbench.folders);
    EXPECT_EQ(board.flashes(0, 4.8), 3);
}

TEST_F(Samples, AStaircaseIsLitForAWhile) {
    TestBoard board(open(u"Zvd/2_Luz_de_escalera.Zvd"_s), workbench.folders);
    EXPECT_EQ(board.lights(), "");
    board.press(0);
    board.pass(14);
    EXPECT_EQ(board.lights(), "0");
    board.press(0); // the time starts anew
    board.pass(14);
    EXPECT_EQ(board.lights(), "0");
    board.pass(4);
    EXPECT_EQ(board.lights(), "01");
    board.pass(2);
    EXPECT_EQ(board.lights(), "");
}

TEST_F(Samples, ABoxTakesTwelvePieces) {
    TestBoard board(open(u"Zvd/3_Contador_de_piezas.Zvd"_s), workbench.folders);
    for (int piece = 1; piece <= 12; ++piece) {
        EXPECT_EQ(board.lights(), "0") << piece;
        board.press(0);
    }
    board.press(0); // a piece that nobody counts
    EXPECT_EQ(board.flashes(0, 1), 0);
    EXPECT_EQ(board.flashes(1, 2), 5);
    board.press(1);
    for (int piece = 1; piece <= 12; ++piece) {
        EXPECT_EQ(board.lights(), "0") << piece;
        board.press(0);
    }
    EXPECT_EQ(board.flashes(0, 1), 0);
}

TEST_F(Samples, AMotorStartsBehindItsPump) {
    constexpr int start = 0, stop = 1, relay = 2;
    TestBoard board(open(u"Zvd/4_Arranque_de_motor.Zvd"_s), workbench.folders);
    board.press(start);
    EXPECT_EQ(board.flashes(2, 2), 5) << "no relay is connected";
    board.close(stop);
    board.close(relay);
    board.press(start);
    EXPECT_EQ(board.lights(), "0");
    board.pass(3.5);
    EXPECT_EQ(board.lights(), "0");
    board.pass(1.5);
    EXPECT_EQ(board.lights(), "01");
    board.open(stop);
    board.pass(0.1);
    EXPECT_EQ(board.lights(), "");
    board.close(stop);
    board.press(start);
    board.pass(6);
    EXPECT_EQ(board.lights(), "01");
    board.open(relay);
    board.pass(0.5);
    EXPECT_EQ(board.flashes(2, 2), 5);
    board.close(relay);
    board.pass(6);
    EXPECT_EQ(board.lights(), "");
}

/// A delay takes its time in whatever task the user draws it.
TEST_F(Samples, AMotorWaitsTheSameInEachScanGroup) {
    constexpr int start = 0, stop = 1, relay = 2;
    constexpr int command = segment::normalTasks, power = command + 1, fast = segment::fastTask(0);
    const struct {
        const char *group;
        QList<int> from;
        int to;
    } moves[] = {
        {"normal", {}, 0}, {"fast", {command, power}, fast}, {"slow", {power}, segment::slowTasks}};
    for (const auto &[group, from, to] : moves) {
        SCOPED_TRACE(group);
        ASSERT_TRUE(Abrirprograma(workbench, file(u"Zvd/4_Arranque_de_motor.Zvd"_s)));
        workbench.open.sistema.set({group::frequency, row::slowGroup}, u"10"_s);
        // Their rows follow each other, so that only the borders move.
        Programa61 &programa = workbench.open.programa;
        for (const int segment : from) {
            addRows(programa, to, programa.Mapa(Programa61::RowCount, segment));
            addRows(programa, segment, -programa.Mapa(Programa61::RowCount, segment));
        }
        programa.marks.Compilable = true;

        TestBoard board(image(), workbench.folders);
        board.close(stop);
        board.close(relay);
        board.press(start);
        board.pass(3.7);
        EXPECT_EQ(board.lights(), "0");
        board.pass(1.4);
        EXPECT_EQ(board.lights(), "01");
    }
}

TEST_F(Samples, PedestriansGetTheirTurn) {
    constexpr int walk = 3;
    TestBoard board(open(u"Zvd/5_Semaforo_peatonal.Zvd"_s), workbench.folders);
    board.pass(15);
    EXPECT_EQ(board.lights(), "04") << "cars have green as long as nobody asks";
    for (int crossing = 0; crossing < 2; ++crossing) {
        board.press(0);
        EXPECT_EQ(board.lights(), "14");
        board.pass(3);
        EXPECT_EQ(board.lights(), "23");
        board.pass(6);
        EXPECT_EQ(board.lights(), "23");
        EXPECT_EQ(board.flashes(walk, 7), 6);
        EXPECT_EQ(board.lights(), "04");
        board.press(0);
        board.pass(6);
        EXPECT_EQ(board.lights(), "04") << "cars keep their ten seconds";
        board.pass(3.5);
        EXPECT_EQ(board.lights(), "14") << "then those who asked are remembered";
        board.pass(30);
        EXPECT_EQ(board.lights(), "04");
    }
}

TEST_F(Samples, ATemplateBecomesAProgram) {
    bench.prompts.reply(file(u"Zvp/Entradas_y_salidas.Zvp"_s));
    ASSERT_TRUE(Nuevaplantilla(workbench));
    EXPECT_TRUE(usageGuide(workbench.open.documentacion).startsWith(u"Plantilla para empezar"_s));
    bench.prompts.reply(file(u"Zvd/Mi_programa.Zvd"_s));
    ASSERT_TRUE(Guardarprograma(workbench, Save::As));
    TestBoard board(image(), workbench.folders);
    EXPECT_EQ(board.flashes(7, 4.8), 3);
}

TEST_F(Samples, AssemblerTextsBuild) {
    bench.prompts.reply(file(u"Asm/MC68HC908GP32.Plt"_s));
    ASSERT_TRUE(Edicionasm(workbench));
    EXPECT_FALSE(image().isEmpty());
    EXPECT_EQ(workbench.open.sistema[cell::chipLibrary], u"ZVP32SYS"_s);

    Simulator simulator(open(u"Asm/Parpadeo.Asm"_s));
    const QHash<QString, int> addresses = addressesIn(workbench.folders);
    simulator.runTo(addresses[u"LAZO_"_s]);
    const int before = simulator.byte(portB);
    const qint64 start = simulator.cycles;
    simulator.runTo(addresses[u"LAZO_"_s]);
    EXPECT_EQ(simulator.byte(portB), before ^ 1);
    constexpr double cyclesPerSecond = 8192;
    EXPECT_NEAR(double(simulator.cycles - start) / cyclesPerSecond, 0.8, 0.02);
}
