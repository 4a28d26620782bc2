#include "editor/plot/frmplot61.h"
#include "editor/plot/plot_pane.h"
#include "editor/plot/plot_picture.h"
#include "editor/plot/terminal_text.h"
#include "platform/numbers.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/pictures.h"
#include "support/pseudo_terminal.h"
#include "target/trace/serial_grapher.h"
#include "target/trace/traced_light.h"
#include "tree/keys.h"
#include "workbench/navigation.h"
#include "workbench/watch_commands.h"

#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QLabel>
#include <QLineEdit>
#include <QTableWidget>
#include <QTest>

namespace {

TEST(TraceButton, StaysDownUntilAnotherIsPressed) {
    TracedLight t(Road::Direct);
    MDIfrmPpal61 window(t.workbench);
    window.show();
    t.burn();
    Armaarbol(t.workbench);
    Seleccionamenu(t.workbench, treeKey::normalTasks);
    QApplication::processEvents();
    QAction &trace = control<QAction>(window, u"Trace"_s);
    trace.trigger();
    t.traceFor(100ms);
    EXPECT_TRUE(trace.isChecked());
    EXPECT_EQ(t.valueBeside(u"[SEMAFORO]"_s), u".06CARROS");
    EXPECT_EQ(control<QLabel>(window, u"StatusBar1_4"_s).text().count(u','), 4);
    control<QAction>(window, u"Assemble"_s).trigger();
    EXPECT_FALSE(trace.isChecked());
    EXPECT_EQ(t.workbench.servicios.portOwner(), PortOwner::Nobody);
}

TEST(PlotterWindow, ShowsAndSavesWhatTheChipDoes) {
    TracedLight t(Road::Direct);
    MDIfrmPpal61 window(t.workbench);
    window.show();
    t.burn();
    Armaarbol(t.workbench);
    Seleccionamenu(t.workbench, treeKey::plotter);
    auto &plot = control<frmPlot61>(window, u"frmPlot61"_s);
    const auto press = [&](int button) {
        control<QAbstractButton>(plot, u"Commandtrz_%1"_s.arg(button)).click();
    };
    const auto waitFor = [&](const std::function<bool()> &done) {
        return QTest::qWaitFor([&] {
            t.runFor(5ms, [] {});
            return done();
        });
    };
    control<QComboBox>(plot, u"Combotrz_0"_s).setCurrentText(u"APAGADAS"_s);
    control<QLineEdit>(plot, u"Textunidtime"_s).setText(u".02"_s);
    t.target.chip.write(addressInListing(t.workbench, u"DAT01_"_s), {0xFE});
    press(0);
    EXPECT_TRUE(
        waitFor([&] { return control<QLineEdit>(plot, u"Textvaltrz_0"_s).text() == u"254"; }));
    EXPECT_TRUE(waitFor([&, end = t.target.chip.now() + gp32::fromSeconds(0.2)] {
        return t.target.chip.now() > end;
    }));
    press(2);
    const QString path = t.bench.folder.filePath(u"curva.Trz"_s);
    t.bench.prompts.reply(path);
    press(3);
    EXPECT_TRUE(readFile(path)->contains("254\t"));
    plot.close();
    EXPECT_EQ(t.workbench.servicios.portOwner(), PortOwner::Nobody);
}

TEST(PlotScales, AFieldThatGoesAwayWithItsPaneDoesNotFinishItsEditing) {
    TestWorkbench bench;
    SerialGrapher grapher(*bench.workbench.programmer);
    auto pane = std::make_unique<PlotPane>(bench.workbench, grapher);
    pane->show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(pane.get()));
    auto &range = control<QLineEdit>(*pane, u"Textrangoval"_s);
    range.setFocus();
    range.selectAll();
    QTest::keyClicks(&range, u"0"_s);
    pane.reset();
    EXPECT_EQ(grapher.settings.valueRange, u"0") << "a pane that is gone has repaired it";
}

/// The main window with a sample, and a device at port 1 that is no programmer.
struct PlotWindowTest : testing::Test, TestWorkbench {
    PlotWindowTest() {
        openSample(*this);
        workbench.ports.setDevice(1, peer->device());
        sistema.set(cell::dedicatedPort, u"0"_s);
        sistema.set(cell::terminalSettings, u"115200,N,8,1"_s);
        sistema.set(cell::terminalFormat, u"HEXADECIMAL"_s);
        window.show();
        Armaarbol(workbench);
    }
    void openTerminal() {
        prompts.reply(u"1"_s);
        Seleccionamenu(workbench, treeKey::terminal);
    }
    void press(const QString &button) { control<QAbstractButton>(window, button).click(); }
    TerminalText &text() { return control<TerminalText>(plot, u"Textterm"_s); }
    bool shows(const QString &end) {
        return QTest::qWaitFor([&] { return text().toPlainText().remove(u'\n').endsWith(end); });
    }

    Sistema61 &sistema = workbench.open.sistema;
    std::optional<PseudoTerminal> peer{std::in_place};
    MDIfrmPpal61 window{workbench};
    frmPlot61 &plot = control<frmPlot61>(window, u"frmPlot61"_s);
};

TEST_F(PlotWindowTest, TheTerminalCarriesEveryByteBothWays) {
    QByteArray bytes;
    QString frame, shown;
    for (int byte = 0; byte < 256; ++byte) {
        bytes += char(byte);
        frame += u'\\' + hexadecimal(byte, 2);
        shown += u'{' + hexadecimal(byte, 2) + u'}';
    }
    sistema.Interfaz(0, row::terminalFrames, frame);
    openTerminal();
    EXPECT_EQ(peer->settings(), u"115200,n,8,1");
    EXPECT_FALSE(control<QAction>(window, u"Burn"_s).isEnabled());
    peer->send(bytes);
    EXPECT_TRUE(shows(shown));

    auto &frames = control<QTableWidget>(plot, u"Gridterm"_s);
    QTest::mouseClick(frames.viewport(), Qt::LeftButton, {}, {5, 5});
    QTest::keyRelease(&text(), Qt::Key_Return); // that closed the question for the port
    QTest::keyClick(&text(), Qt::Key_B, Qt::ControlModifier);
    QTest::keyClick(&text(), 'a');
    QTest::keyClick(&text(), Qt::Key_Delete);
    text().selectAll();
    QTest::keyClick(&text(), Qt::Key_Delete);
    EXPECT_EQ(peer->received(), bytes + "A.");
    EXPECT_EQ(text().toPlainText(), u"");

    ASSERT_TRUE(QTest::qWaitForWindowActive(&plot));
    window.activateWindow();
    EXPECT_TRUE(QTest::qWaitFor([&] { return plot.isHidden(); }));
    EXPECT_EQ(workbench.servicios.Mensaje(), u"EL TERMINAL HA LIBERADO EL PUERTO");
    EXPECT_FALSE(workbench.port.isOpen());
    EXPECT_TRUE(control<QAction>(window, u"Burn"_s).isEnabled());
}

TEST_F(PlotWindowTest, TheTerminalKeepsOnlyItsLatestText) {
    openTerminal();
    for (int part = 0; part < 30; ++part)
        text().add(QString(10'000, u'x'));
    text().add(u"fin"_s);
    EXPECT_TRUE(shows(u"xfin"_s));
    EXPECT_NEAR(double(text().toPlainText().size()), TerminalText::longest - 100, 100);
}

TEST_F(PlotWindowTest, TheTerminalFollowsItsDialogAndTellsOfAPulledCable) {
    openTerminal();
    QTest::mouseClick(&control<QAbstractButton>(window, u"Commandcomm"_s), Qt::LeftButton);
    EXPECT_EQ(plot.focusWidget(), &text()) << "the keys stay the terminal's";
    EXPECT_EQ(peer->settings(), u"115200,n,8,1");
    control<QComboBox>(window, u"Combodlg_1"_s).setCurrentText(u"19200"_s);
    control<QComboBox>(window, u"Combodlg_2"_s).setCurrentText(u"COMBINADO"_s);
    control<QAbstractButton>(window, u"Checkdlg_0"_s).setChecked(false);
    control<QAbstractButton>(window, u"Checkdlg_1"_s).setChecked(true);
    QTest::keyClick(&control<QDialog>(window, u"frmDialog61"_s), Qt::Key_Return);
    EXPECT_EQ(peer->settings(), u"19200,n,8,1");
    EXPECT_TRUE(peer->dtr() && !peer->rts());
    EXPECT_EQ(control<QLabel>(plot, u"Labelcomm"_s).text(), u"19200,N,8,1");
    peer->send("A\r");
    EXPECT_TRUE(shows(u"A{0D}"_s));

    prompts.reply(Prompts::Answer::Ok);
    peer.reset();
    EXPECT_TRUE(QTest::qWaitFor(
        [&] { return prompts.asked.last() == u"Hay Errores en la Configuración del Puerto"; }));
    plot.close();
    EXPECT_EQ(workbench.servicios.portOwner(), PortOwner::Nobody);
}

TEST_F(PlotWindowTest, TheTerminalsMenuClearsItsTextAndOpensItsSettings) {
    openTerminal();
    const auto choose = [&](const QString &item) {
        prompts.reply(QStringList{item});
        QContextMenuEvent rightClick(QContextMenuEvent::Mouse, {5, 5}, {5, 5});
        QApplication::sendEvent(text().viewport(), &rightClick);
    };
    text().add(u"fin"_s);
    ASSERT_TRUE(shows(u"fin"_s));
    choose(u"Borrar Ventana"_s);
    EXPECT_EQ(text().toPlainText(), u"");
    choose(u"Configuración ..."_s);
    auto &settings = control<QDialog>(window, u"frmDialog61"_s);
    EXPECT_TRUE(settings.isVisible());
    settings.reject();
}

TEST_F(PlotWindowTest, TheGrapherSendsValuesAndKeys) {
    prompts.reply(u"1"_s).reply(u"9600"_s);
    Seleccionamenu(workbench, treeKey::grapher);
    QByteArray heard;
    const auto hears = [&](const QByteArray &expected) {
        heard.clear();
        return QTest::qWaitFor([&] {
            heard += peer->received();
            return heard == expected;
        });
    };
    control<QLineEdit>(plot, u"Textcomponente_0"_s).setText(u"7"_s);
    control<QLineEdit>(plot, u"Textcomponente_1"_s).setText(u"300"_s);
    control<QComboBox>(plot, u"Combocomponent_1"_s).setCurrentIndex(1);
    control<QLineEdit>(plot, u"Textcomponente_4"_s).setText(u"9"_s);
    press(u"Commandcompon_0"_s);
    EXPECT_TRUE(hears("\x80\x07\x01\x2C")) << heard.toHex().toStdString();
    press(u"Commandcompon_1"_s);
    EXPECT_TRUE(hears("\x81\x09")) << heard.toHex().toStdString();
    QTest::keyClicks(&control<QLineEdit>(plot, u"Textcomponente_5"_s), u"A"_s);
    EXPECT_TRUE(hears("A")) << heard.toHex().toStdString();
}

TEST_F(PlotWindowTest, TheGrapherDrawsWhatItReceivesAndEndsWithTheProgram) {
    peer->answer([](const QByteArray &) { return QByteArray(1, 100); });
    prompts.reply(u"1"_s).reply(u"9600"_s);
    Seleccionamenu(workbench, treeKey::grapher);
    control<QComboBox>(plot, u"Combotrz_2"_s).setCurrentIndex(1);
    control<QLineEdit>(plot, u"Textunidtime"_s).setText(u".02"_s);
    control<QLineEdit>(plot, u"Textrangotime"_s).setText(u"10"_s);
    press(u"Commandvarplt"_s);
    press(u"Commandtrz_0"_s);

    const auto isDrawn = [&] {
        auto &picture = control<PlotPicture>(plot, u"Picturetrz"_s);
        const PlotScale scale{.valueRange = 512, .timeRange = 10, .scanTime = .02};
        const QPoint place = picture.toWidget(scale.x(25), scale.y(100)).toPoint();
        const QColor colour = picture.grab().toImage().pixelColor(place);
        return colour.blue() > colour.red() + 100;
    };
    EXPECT_TRUE(QTest::qWaitFor(isDrawn));
    EXPECT_EQ(control<QLineEdit>(plot, u"Textvaltrz_2"_s).text(), u"100");
    leavePicture(plot.grab().toImage(), u"grapher"_s);
    plot.setPalette(QPalette(QColor(0x353535), QColor(0x202020)));
    EXPECT_TRUE(QTest::qWaitFor(isDrawn));
    leavePicture(plot.grab().toImage(), u"grapher_dark"_s);

    plot.close();
    prompts.reply(u"1"_s).reply(u"9600"_s);
    Seleccionamenu(workbench, treeKey::grapher);
    EXPECT_TRUE(QTest::qWaitFor(isDrawn)) << "the samples have gone with the window";
    press(u"Commandtrz_1"_s);
    EXPECT_TRUE(workbench.port.isOpen());

    control<QLineEdit>(plot, u"Textrangoval"_s).setText(u"0"_s);
    EXPECT_FALSE(workbench.port.isOpen()) << "the run has stopped";
    press(u"Commandtrz_1"_s);
    EXPECT_EQ(control<QLineEdit>(plot, u"Textrangoval"_s).text(), u"10");
    EXPECT_TRUE(workbench.port.isOpen());
    emit workbench.servicios.aboutToLeave();
    EXPECT_TRUE(plot.isHidden());
    EXPECT_FALSE(workbench.port.isOpen());
    EXPECT_EQ(workbench.servicios.portOwner(), PortOwner::Nobody);
}

} // namespace
