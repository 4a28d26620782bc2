#include "build/assembler/listing.h"
#include "chip/parts/digits.h"
#include "chip/parts/keys.h"
#include "chip/parts/lcd.h"
#include "chip/parts/probe.h"
#include "chip/test_chip.h"
#include "dialogs/operands/menu_chooser.h"
#include "drawing/sheet_commands.h"
#include "drawing/sheet_mouse.h"
#include "files/text_file.h"
#include "model/configuration/repeated_names.h"
#include "model/program/alambrado61.h"
#include "model/program/rows.h"
#include "platform/paths.h"
#include "project/documentation.h"
#include "project/user_folders.h"
#include "samples/test_board.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"
#include "workbench/navigation.h"

#include <gmock/gmock.h>

// The files that users start from, opened and built as they do it, and run on the test chip:
// they do what their documentation says.

namespace {

/// A number, a byte of a word, or the input that a block comes with.
bool isTyped(const QString &operand) {
    return operand.front().isDigit() || operand.startsWith(u"LB[") || operand == u"[VERDADERO]";
}

bool offers(const QList<Prompts::Item> &items, const QString &operand) {
    return std::ranges::any_of(items, [&](const Prompts::Item &item) {
        return (item.enabled && item.text.startsWith(operand)) || offers(item.items, operand);
    });
}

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

} // namespace

TEST_F(Samples, AreExplainedAndComplete) {
    const QStringList programs = files(u"Zvd"_s);
    EXPECT_EQ(programs.size(), 10);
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

/// Who looks at what a menu offers can leave everything as it was.
TEST_F(Samples, UseNamesThatTheirMenusOffer) {
    MenuChooser chooser(workbench);
    for (const QString &name : files(u"Zvd"_s)) {
        ASSERT_TRUE(Abrirprograma(workbench, file(u"Zvd/"_s + name)));
        const Programa61 &programa = workbench.open.programa;
        for (const Nodoarbol &node : projectTree(workbench).nodes()) {
            if (!node.isSheet() || programa.Mapa(Programa61::RowCount, node.segment) == 0)
                continue;
            arriveAt(workbench, node.Llave);
            openSheet(workbench, node.segment);
            *workbench.alambrado = Alambrado61(programa);
            for (const Alambrado61::Name &each : workbench.alambrado->names()) {
                const QString text =
                    programa.Main(Programa61::OperandValue + each.operand, each.row);
                const QString type =
                    programa.Main(Programa61::OperandType + each.operand, each.row);
                if (type[1] == u'A' || isTyped(text)) // or the mark of a condition
                    continue;
                const QPoint place(each.x + 200, each.y - 80);
                bench.prompts.cancel();
                pressOnSheet(workbench, place);
                releaseOnSheet(workbench, place, chooser);
                EXPECT_TRUE(offers(bench.prompts.menus.last(), text)) << name << ' ' << text;
            }
        }
    }
}

/// The cells of a row of the configuration come one place late, as in a damaged file.
TEST_F(Samples, AreRefusedOrBuiltWhenTheyAreDamaged) {
    ASSERT_TRUE(Abrirprograma(workbench, file(u"Zvd/07_Cronometro.Zvd"_s)));
    const Sistema61 whole = workbench.open.sistema;
    for (const int row : {row::hardware + 1, row::display, row::display + 1}) {
        workbench.open.sistema = whole;
        for (int cell = 1; cell <= listLength; ++cell)
            workbench.open.sistema.Interfaz(cell, row, whole.Interfaz(cell - 1, row));
        workbench.open.programa.marks.Compilable = true;
        EXPECT_FALSE(workbench.compila.compile().text.isEmpty()) << row;
    }
}

/// No more flash than the same jobs take in C. Vectors, stack and bootloader are not counted.
TEST_F(Samples, AreSmall) {
    const struct {
        QString name;
        int flash, ram;
    } limits[] = {{u"01_Parpadeo"_s, 120, 6},
                  {u"02_Luz_de_escalera"_s, 184, 11},
                  {u"03_Contador_de_piezas"_s, 188, 11},
                  {u"04_Arranque_de_motor"_s, 236, 13},
                  {u"05_Semaforo_peatonal"_s, 327, 15}};
    for (const auto &[name, flash, ram] : limits) {
        ASSERT_TRUE(Abrirprograma(workbench, file(u"Zvd/%1.Zvd"_s.arg(name))));
        workbench.open.sistema.set(cell::onlineProgramming, u"0 Sin programación en Línea"_s);
        workbench.open.programa.marks.Compilable = true;
        image();
        const QHash<QString, int> addresses = addressesIn(workbench.folders);
        EXPECT_LE(addresses[u"FINROM_"_s] - addresses[u"INICIO_"_s], flash) << name;
        EXPECT_LE(addresses[u"FINRAM_"_s] - addresses[u"INIRAM_"_s], ram) << name;
    }
}

TEST_F(Samples, ALightFlashes) {
    TestBoard board(open(u"Zvd/01_Parpadeo.Zvd"_s), workbench.folders);
    const gp32::Probe light(board.light(0));
    board.pass(5);
    EXPECT_NEAR(1 / light.frequency(), 1.6, 0.001);
    EXPECT_NEAR(light.duty(), 0.5, 0.001);
}

TEST_F(Samples, AStaircaseIsLitForAWhile) {
    TestBoard board(open(u"Zvd/02_Luz_de_escalera.Zvd"_s), workbench.folders);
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

    const gp32::Probe light(board.light(0));
    board.press(0);
    board.pass(21);
    // The first second is what is left of the clock's.
    EXPECT_THAT(light.pulses(), testing::ElementsAre(testing::DoubleNear(19.5, 0.52)));
}

TEST_F(Samples, ABoxTakesTwelvePieces) {
    TestBoard board(open(u"Zvd/03_Contador_de_piezas.Zvd"_s), workbench.folders);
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
    TestBoard board(open(u"Zvd/04_Arranque_de_motor.Zvd"_s), workbench.folders);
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
        ASSERT_TRUE(Abrirprograma(workbench, file(u"Zvd/04_Arranque_de_motor.Zvd"_s)));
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
    TestBoard board(open(u"Zvd/05_Semaforo_peatonal.Zvd"_s), workbench.folders);
    expectPedestrianCrossing(board);
}

TEST_F(Samples, ALampKeepsItsLevelThroughAPowerCut) {
    constexpr int store = 0, change = 1;
    TestBoard board(open(u"Zvd/06_Regulador_de_luz.Zvd"_s), workbench.folders);
    const auto brightnessWithKnobAt = [&board](double volts) {
        board.chip.pin("B0").setVolts(volts);
        board.pass(0.3);
        const gp32::Probe lamp(board.chip.pin("D6"));
        board.pass(0.02);
        return lamp.duty();
    };
    const gp32::Pin &witness = board.chip.pin("C0");
    EXPECT_NEAR(brightnessWithKnobAt(1), 0.5, 0.001) << "it begins with what is in the flash";
    board.press(change);
    EXPECT_NEAR(brightnessWithKnobAt(0), 0, 0.001);
    EXPECT_NEAR(brightnessWithKnobAt(5), 1, 0.001);
    EXPECT_NEAR(brightnessWithKnobAt(4), 0.8, 0.001);
    EXPECT_TRUE(witness.level());
    board.press(store);
    EXPECT_FALSE(witness.level());

    board.chip.powerOff();
    board.chip.powerOn();
    EXPECT_NEAR(brightnessWithKnobAt(1), 0.8, 0.001);
}

/// As its guide says: the counts that one dialog shows become the highest value in the other.
TEST(SamplesWithDialogs, ALampIsFullyLitAtEachFrequency) {
    for (const char *hertz : {"120", "7000"}) {
        SCOPED_TRACE(hertz);
        DialogDriver user;
        openSample(user.bench, u"06_Regulador_de_luz"_s);
        user.open("TEMPORIZA");
        user.type("Textdlg_1", hertz);
        user.prompts.reply(Prompts::Answer::Ok); // "Ajuste a Ellas los Valores ..."
        user.apply();
        const QString counts = user["Textdlg_29"].text;
        user.accept();
        user.open("ANALOGO");
        user.type("Textdlg_8", counts);
        user.accept();

        EXPECT_FALSE(Generarcodhex(user.workbench));
        TestBoard board(readFile(user.workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray()),
                        user.workbench.folders);
        board.press(1);
        board.chip.pin("B0").setVolts(5);
        board.pass(0.3);
        const gp32::Probe lamp(board.chip.pin("D6"));
        board.pass(0.1);
        EXPECT_TRUE(board.chip.pin("D6").level());
        EXPECT_TRUE(lamp.edges().empty());
    }
}

TEST_F(Samples, RunFromResetWithTheWatchdogOn) {
    for (const QString &name : files(u"Zvd"_s)) {
        SCOPED_TRACE(name.toStdString());
        ASSERT_TRUE(Abrirprograma(workbench, file(u"Zvd/"_s + name)));
        workbench.open.sistema.set(cell::configRegister1, u"10000000"_s); // a quarter of a second
        workbench.open.programa.marks.Compilable = true;
        TestBoard board(image(), workbench.folders);
        board.chip.pin("D0").set(gp32::Drive::PullDown); // a button, where it is no output
        board.pass(2);
        EXPECT_EQ(board.chip.byte(u"CONFIG1_"_s), 0x80);
        EXPECT_EQ(board.chip.resets(), 0);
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

    TestChip chip(open(u"Asm/Parpadeo.Asm"_s));
    chip.run(1s);
    const gp32::Probe light(chip.pin("B0"));
    chip.run(5s);
    EXPECT_NEAR(1 / light.frequency(), 1.6, 0.04);
}

TEST_F(Samples, AStopwatchCountsTenths) {
    TestBoard board(open(u"Zvd/07_Cronometro.Zvd"_s), workbench.folders);
    TestChip &chip = board.chip;
    const gp32::Digits digits(
        {chip.pins("B0,B1,B2,B3,B4,B5,B6"), &chip.pin("B7"), chip.pins("D0,D1,D2,D3")});
    const auto tap = [&](const char *button, double seconds) {
        chip.pin(button).set(gp32::Drive::Low);
        board.pass(0.1);
        chip.pin(button).set(gp32::Drive::Open);
        board.pass(seconds - 0.1);
    };
    tap("C0", 12.3);
    tap("C0", 1);
    EXPECT_EQ(digits.text(), u" 12.3");
    tap("C1", 1);
    EXPECT_EQ(digits.text(), u"  0.0");
}

TEST_F(Samples, ALockOpensToItsCode) {
    TestChip chip(open(u"Zvd/09_Cerradura_con_clave.Zvd"_s));
    const gp32::Lcd lcd(chip.pin("B1"), chip.pin("B0"), chip.pins("B4,B5,B6,B7"), 2, 16);
    gp32::Keys keys(chip.pins("A4,A5,A6,A7"), chip.pins("C0,C1,C2,C3"));
    const auto after = [&](const QString &typed, double seconds = 0.1) {
        for (const QChar sign : typed) {
            const int key = int(u"123A456B789C*0#D"_s.indexOf(sign));
            keys.press(key);
            chip.run(gp32::fromSeconds(0.06));
            keys.release(key);
            chip.run(gp32::fromSeconds(0.06));
        }
        chip.run(gp32::fromSeconds(seconds));
        return lcd.lines().first().simplified() + (chip.pin("D0").level() ? u" !"_s : QString());
    };
    EXPECT_EQ(after({}, 0.3), u"CLAVE:");
    EXPECT_EQ(after(u"12A"_s), u"CLAVE: **");
    EXPECT_EQ(after(u"*34#"_s, 1.6), u"CLAVE ERRADA");
    EXPECT_EQ(after({}, 0.6), u"CLAVE:");
    EXPECT_EQ(after(u"91234#"_s, 2.6), u"PUERTA ABIERTA !");
    EXPECT_EQ(after({}, 0.6), u"CLAVE:");
    EXPECT_EQ(after(u"#"_s), u"CLAVE ERRADA");
}
