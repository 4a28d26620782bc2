#include "grid/cell_rules.h"
#include "model/configuration/environment_options.h"
#include "platform/codepage.h"
#include "target/programmer/board_language.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/sample_target.h"
#include "workbench/burn_commands.h"
#include "workbench/commands.h"
#include "workbench/link_session.h"

#include <QEventLoop>
#include <QTimer>

namespace {

struct BurnCommands : testing::Test, SampleTarget {
    BurnCommands() : SampleTarget(Road::Direct) {
        QObject::connect(&link, &Grabacion61::openConsole,
                         [this](ConsoleMode mode) { console = mode; });
        QObject::connect(&link, &Grabacion61::closeConsole, [this] { console.reset(); });
    }
    std::optional<ConsoleMode> console; ///< as it is open
};

} // namespace

TEST_F(BurnCommands, TakeABlankChipToItsSecondProgramWithOneAdapter) {
    target.connect(Road::Monitor);
    target.wireForMonitor(32768);
    Dialogomcu(workbench);
    EXPECT_EQ(console, ConsoleMode::Monitor);
    bench.prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
    burnThroughMonitor(workbench);
    EXPECT_EQ(chip.flash().operations(), 0);
    burnThroughMonitor(workbench);
    EXPECT_EQ(workbench.servicios.Mensaje(), burnText::burned);
    EXPECT_EQ(blinks(chip), 2);

    const Timer1::Time start = link.timer->now();
    Quemadatos(workbench); // with the adapter still on the monitor's pin
    EXPECT_TRUE(target.console.contains(burnText::cableOfBootloader));
    EXPECT_LT(link.timer->now() - start, 20s);

    target.connect(Road::Direct);
    changeABlock(workbench);
    target.set(cell::saveBeforeBurning, u"1"_s);
    const int erases = chip.flash().erases();
    Quemadatos(workbench);
    EXPECT_EQ(workbench.servicios.Mensaje(), burnText::burned);
    EXPECT_EQ(chip.flash().erases() - erases, 3);
    EXPECT_FALSE(console);
    EXPECT_FALSE(hasChanges(workbench));
    EXPECT_EQ(blinks(chip), 8);
}

TEST_F(BurnCommands, TheChipIsKnownAgainInTheNextRun) {
    // A sample has no security code. A build draws one, which is worth a save once it is burned.
    ASSERT_TRUE(Abrirprograma(workbench, workbench.servicios.path));
    target.installBootloader();
    workbench.open.programa.marks.Modificado = false;
    ASSERT_FALSE(Generarcodhex(workbench));
    EXPECT_FALSE(hasChanges(workbench));
    Quemar(workbench);
    EXPECT_TRUE(hasChanges(workbench));

    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    ASSERT_TRUE(Abrirprograma(workbench, workbench.servicios.path));
    Quemar(workbench); // no question whether to replace another project's program
    EXPECT_EQ(workbench.servicios.Mensaje(), burnText::burned);
    EXPECT_FALSE(hasChanges(workbench));
}

/// It brought another watchdog along, so the program would start over and over.
TEST_F(BurnCommands, TellThatTheChipHasTheBootloaderOfAnotherProgram) {
    target.installBootloader();
    workbench.build.options.bootloader = false; // "Pegar Bootloader", as in most programs
    Quemar(workbench);
    EXPECT_EQ(workbench.servicios.Mensaje(), burnText::burned);
    target.set(cell::configRegister1, u"00001000"_s);
    Quemadatos(workbench);
    EXPECT_EQ(workbench.servicios.Mensaje(),
              burnText::followedBy(burnText::burned, burnText::otherBootloader));
    Quemadatos(workbench);
    EXPECT_EQ(workbench.servicios.Mensaje(), burnText::alreadyThere) << "once is enough";
    target.set(cell::configRegister1, u"00001010"_s);
    Quemadatos(workbench);
    EXPECT_TRUE(workbench.servicios.Mensaje().endsWith(burnText::otherBootloader));
    const ReadRecords exported = readRecords(QString::fromLatin1(*builtImage(workbench)));
    EXPECT_FALSE(exported.image.fillsPage(0xFB80)) << "what is exported is the user's choice";
}

TEST_F(BurnCommands, ReachAProgramThatIsFasterThanItsBootloader) {
    target.installBootloader();
    Quemar(workbench);
    for (const QString &baud : {u"19200"_s, u"38400"_s, u"9600"_s}) {
        chooseBootloaderBaud(workbench, baud);
        for (int time = 0; time < 2; ++time) {
            Quemar(workbench);
            EXPECT_TRUE(workbench.servicios.Mensaje().startsWith(burnText::burned)) << baud;
            EXPECT_EQ(blinks(chip), 2);
        }
        ASSERT_TRUE(link.Controlpuerto(true));
        EXPECT_TRUE(link.accepts(boardCommand::traceOff)) << "the running program can be watched";
    }
}

/// The supply of the motors has to be up. Who exports a program burns it without the bootloader.
TEST_F(BurnCommands, TheChipWaitsOnceAtItsStartWhoeverBurnedIt) {
    const auto secondsOfStart = [this] {
        chip.reset();
        const double start = seconds();
        chip.runTo(addressInListing(workbench, u"LAZO_"_s), 10s);
        return seconds() - start;
    };
    target.set(cell::startDelay, u"3000"_s);
    target.installBootloader();
    Bootloader(workbench); // "Pegar Bootloader" off
    Quemar(workbench);
    ASSERT_EQ(workbench.servicios.Mensaje(), burnText::burned);
    EXPECT_NEAR(secondsOfStart(), 3, 0.3);

    const ReadRecords exported = readRecords(QString::fromLatin1(*builtImage(workbench)));
    chip.flash().setContents(exported.image.bytes(TestTarget::firstFlash, Image::lastAddress));
    EXPECT_NEAR(secondsOfStart(), 3, 0.3);
}

/// Monitor mode erases what the program has saved, so nobody is sent there for nothing.
TEST_F(BurnCommands, TheGridKnowsWhatTheBootloaderIsBuiltWith) {
    constexpr int first = 0xFB80;
    const auto bootloader = [&] { return target.build().bytes(first, Image::lastAddress); };
    const QByteArray delivered = bootloader();
    for (const auto &[place, value] : {std::pair(cell::configRegister1, u"00001000"_s),
                                       {cell::oscillator, u"19660800"_s},
                                       {cell::startDelay, u"1000"_s},
                                       {cell::securityCode, u"0102030405060708"_s},
                                       {cell::initialDataLength, u"512"_s},
                                       {cell::tracePin, u"D3"_s}}) {
        const QString before = workbench.open.sistema[place];
        target.set(place, value);
        EXPECT_EQ(belongsToBootloader(place), bootloader() != delivered) << value;
        target.set(place, before);
    }
}

/// The user's own text is not taken for the program that was open before it.
TEST_F(BurnCommands, AnAssemblerTextIsBurnedWhole) {
    target.installBootloader();
    Quemar(workbench);
    ASSERT_EQ(workbench.servicios.Mensaje(), burnText::burned);
    const QString path = bench.folder.filePath(u"luz.Asm"_s);
    changeABlock(workbench);
    ASSERT_FALSE(Generarcodhex(workbench));
    ASSERT_TRUE(writeFile(path, toCodePage(workbench.compila.text())));
    target.set(cell::initialDataLength, u"512"_s);
    target.set(cell::burnProgramOnly, u"1"_s);
    storeEnvironmentOptions(workbench.open.sistema, workbench.settings);
    workbench.open.programa.marks.Modificado = false;
    bench.prompts.reply(path);
    ASSERT_TRUE(Edicionasm(workbench));

    bench.prompts.reply(Prompts::Answer::Yes);
    Quemar(workbench);
    EXPECT_EQ(bench.prompts.asked.last(),
              u"La Tarjeta Tiene el Programa de Otro Proyecto. ¿Desea Reemplazarlo?"_s);
    EXPECT_EQ(workbench.servicios.Mensaje(), burnText::burned);
    EXPECT_EQ(blinks(chip), 8);
}

TEST_F(BurnCommands, ChooseTheRoad) {
    target.installBootloader();
    target.set(cell::askBeforeBurning, u"1"_s);
    workbench.compila.Monitor = true;
    bench.prompts.cancel().reply(Prompts::Answer::Yes).reply(Prompts::Answer::No);
    for (const auto expected :
         {std::optional<ConsoleMode>(), {ConsoleMode::Monitor}, {ConsoleMode::User}}) {
        Quemar(workbench);
        EXPECT_EQ(console, expected);
    }
    EXPECT_FALSE(workbench.compila.Monitor);
    EXPECT_EQ(chip.flash().operations(), 0) << "the console waits for its buttons";

    target.set(cell::onlineProgramming, u"0"_s);
    Quemar(workbench);
    EXPECT_EQ(console, ConsoleMode::Monitor);
}

TEST_F(BurnCommands, AskForTheNameOfANewProgramAndGoOn) {
    workbench.servicios.path.clear();
    bench.prompts.cancel().reply(bench.folder.filePath(u"luz.Zvd"_s));
    Dialogomcu(workbench);
    EXPECT_FALSE(console);
    Dialogomcu(workbench);
    EXPECT_EQ(console, ConsoleMode::Monitor);
}

TEST_F(BurnCommands, ANewProgramCallsItsChipAsAnOpenedOneDoes) {
    // Else no BREAK is sent, and a chip that runs a program with the serial port is never found.
    bench.prompts.reply(workbench.folders.path(u"Zvs/ZVP32SYS.Zvl"_s));
    ASSERT_TRUE(Nuevaaplicacion(workbench, u"U"_s));
    EXPECT_TRUE(isDirect(link));
}

TEST_F(BurnCommands, SayWhyTheyDoNotBurn) {
    Quemar(workbench); // the chip is blank, so no search finds its port
    EXPECT_EQ(workbench.servicios.Mensaje(),
              burnText::followedBy(burnText::noProgrammer, burnText::noPort));

    target.set(cell::portNumber, u"1"_s);
    Quemar(workbench);
    EXPECT_EQ(workbench.servicios.Mensaje(), burnText::chipSilent);
    EXPECT_TRUE(target.console.contains(burnText::mayBeBlank));
    console.reset();

    ASSERT_TRUE(workbench.servicios.takePort(PortOwner::Terminal));
    Quemar(workbench);
    EXPECT_EQ(workbench.servicios.Mensaje(), burnText::terminalOpen);
    workbench.servicios.releasePort(PortOwner::Terminal);

    target.set(cell::bootloaderRate, u"57600"_s);
    Quemar(workbench);
    EXPECT_TRUE(workbench.servicios.Mensaje().startsWith(u"ERROR"));
    EXPECT_FALSE(console);
}

TEST_F(BurnCommands, OfferTheAssistantAtStartUpOnlyToWhoNeedsIt) {
    QStringList opened;
    QObject::connect(&workbench.servicios, &Servicios61::openDialog, &link,
                     [&](const QString &code) {
                         opened += code;
                         workbench.servicios.tutorialContext = code; // as a dialog does
                     });
    const auto start = [&](const QString &port) {
        target.set(cell::portNumber, port);
        startLink(workbench);
        QEventLoop loop;
        QTimer::singleShot(300, &loop, &QEventLoop::quit);
        loop.exec();
        return std::exchange(opened, {});
    };
    EXPECT_EQ(start(u"AUTO"_s), QStringList{u"CONEXION"_s});
    EXPECT_EQ(workbench.servicios.tutorialContext, u"");
    EXPECT_EQ(start(u"NO_COM"_s), QStringList());
    target.connect(Road::OldBoard);
    EXPECT_EQ(start(u"AUTO"_s), QStringList());
}
