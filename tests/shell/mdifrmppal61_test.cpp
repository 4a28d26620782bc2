#include "shell/child_area.h"
#include "shell/mdifrmppal61.h"
#include "support/blocks.h"
#include "support/controls.h"
#include "support/next_box.h"
#include "support/printers.h"
#include "support/test_workbench.h"
#include "target/trace/sheet_tracer.h"
#include "widgets/child_window.h"
#include "workbench/commands.h"

#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QTest>
#include <QWindow>

#include <gmock/gmock.h>

namespace {

using Answer = Prompts::Answer;

class MainWindowTest : public testing::Test, protected TestWorkbench {
protected:
    template<typename Control>
    Control &control(const QString &name) {
        return ::control<Control>(window, name);
    }
    void choose(const QString &command) {
        ASSERT_TRUE(isEnabled(command)) << command;
        control<QAction>(command).trigger();
    }
    bool isEnabled(const QString &command) { return control<QAction>(command).isEnabled(); }
    QString panel(int number) { return control<QLabel>(u"StatusBar1_%1"_s.arg(number)).text(); }

    void newProgram() {
        installLibraries();
        prompts.cancel(); // the chip: the standard one
        Nuevaaplicacion(workbench, u"U"_s);
    }
    QPlainTextEdit &openText(const QByteArray &text) {
        installLibraries();
        const QString path = folder.filePath(u"led.Asm"_s);
        EXPECT_TRUE(writeFile(path, text));
        prompts.reply(path);
        choose(u"Edicionasm"_s);
        return control<QPlainTextEdit>(u"RichTextedit"_s);
    }

    /// The user asks to close the window. False: it stays.
    bool closes() {
        window.close();
        QApplication::processEvents();
        return !window.isVisible();
    }

    MDIfrmPpal61 window{workbench};
};

TEST_F(MainWindowTest, KnowsWhereTheUserIs) {
    window.show();
    auto &area = control<ChildArea>(u"Ventanas"_s);
    auto *first = new ChildWindow, *second = new ChildWindow;
    first->setTreeKey(u"U1"_s);
    area.open(first);
    EXPECT_EQ(workbench.servicios.Menuactual, u"U1");
    area.open(second);
    second->setTreeKey(u"C2"_s);
    EXPECT_EQ(workbench.servicios.Menuactual, u"C2");
    second->parentWidget()->close();
    EXPECT_EQ(workbench.servicios.Menuactual, u"U1");
    area.closeAllSubWindows();
    EXPECT_EQ(workbench.servicios.Menuactual, u"");
}

TEST_F(MainWindowTest, TheAdjustmentsCoverTheWorkButNotTheKeysOfTheCommands) {
    window.show();
    workbench.open.sistema.Interfaz(1, row::adjustments, u"<KV:05031>Riego"_s);
    emit workbench.servicios.openDialog(u"AJUSTES"_s);
    auto &adjustments = control<QDialog>(u"frmDialog61"_s);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&adjustments));
    QTest::keyClick(&adjustments, Qt::Key_F8);
    EXPECT_EQ(workbench.servicios.Mensaje(), u"El programa no tiene dispositivos");
}

TEST_F(MainWindowTest, HearsNothingMoreWhenItsPartsClose) {
    struct Part : QObject {
        Servicios61 &servicios;
        Part(QObject *parent, Servicios61 &servicios) : QObject(parent), servicios(servicios) {}
        ~Part() override { emit servicios.changed(); }
    };
    const auto another = std::make_unique<MDIfrmPpal61>(workbench);
    new Part(another.get(), workbench.servicios);
}

TEST_F(MainWindowTest, AMessageOutlivesTheNextFramesOfTheTrace) {
    emit workbench.tracer->framed(u"01 02"_s);
    EXPECT_EQ(panel(4), u"01 02");
    workbench.servicios.Mensaje(u"PRIMERO DEBE DETENER EL TRAZADO"_s);
    emit workbench.tracer->framed(u"01 02"_s);
    EXPECT_EQ(panel(4), u"PRIMERO DEBE DETENER EL TRAZADO");
}

TEST_F(MainWindowTest, LeavesOnlyWhenTheUserAgrees) {
    window.show();
    prompts.reply(Answer::Cancel);
    choose(u"Salir"_s);
    EXPECT_FALSE(closes());

    prompts.reply(Answer::Ok);
    EXPECT_TRUE(closes());
    EXPECT_EQ(prompts.asked, QStringList(2, u"Desea Salir del Programa ?"_s));
}

TEST_F(MainWindowTest, StaysWhileItAsksHoweverOftenItIsClosed) {
    struct : ScriptedPrompts {
        QWindow *window = nullptr;
        Answer message(const Message &question) override {
            QCloseEvent again;
            QApplication::sendEvent(window, &again);
            EXPECT_FALSE(again.isAccepted());
            return ScriptedPrompts::message(question);
        }
    } impatient;
    Workbench another(folder.path(), settings, impatient);
    MDIfrmPpal61 asking(another);
    asking.show();
    impatient.window = asking.windowHandle();
    impatient.cancel();
    asking.close();
    QApplication::processEvents();
    EXPECT_TRUE(asking.isVisible());
}

TEST_F(MainWindowTest, KeepsTheProgramUntilItIsSavedOrGivenUp) {
    newProgram();
    window.show();
    workbench.open.programa.marks.Modificado = true;
    prompts.reply(Answer::Cancel);
    EXPECT_FALSE(closes());

    // He wants to save, but then closes the dialog.
    prompts.reply(Answer::Yes).cancel();
    EXPECT_FALSE(closes());
    EXPECT_TRUE(window.isVisible());

    prompts.reply(Answer::Yes).reply(folder.filePath(u"motor.Zvd"_s));
    EXPECT_TRUE(closes());
    EXPECT_TRUE(QFile::exists(folder.filePath(u"motor.Zvd"_s)));
}

TEST_F(MainWindowTest, StandsStillDuringALongCommand) {
    newProgram();
    window.show();
    {
        const Busy::Scope building = workbench.busy.begin();
        EXPECT_FALSE(closes());
        for (const QString &command : {u"Abrir"_s, u"Guardar"_s, u"Salir"_s, u"New"_s})
            EXPECT_FALSE(isEnabled(command)) << command;
        EXPECT_EQ(QApplication::overrideCursor()->shape(), Qt::WaitCursor);
    }
    EXPECT_TRUE(isEnabled(u"Abrir"_s));
    EXPECT_EQ(QApplication::overrideCursor(), nullptr);
}

TEST_F(MainWindowTest, OffersWhatCanBeDone) {
    const QStringList needProgram{u"Guardar"_s, u"Guardarcomo"_s, u"Generareporte"_s};
    const QStringList needBlocks{u"Borrarprograma"_s, u"Clr_Sch"_s};
    const auto expect = [&](const QStringList &commands, bool enabled) {
        for (const QString &command : commands)
            EXPECT_EQ(isEnabled(command), enabled) << command;
    };
    expect(needProgram + needBlocks + QStringList{u"Save"_s, u"Undo"_s, u"Crearplantilla"_s},
           false);
    newProgram();
    expect(needProgram, true);
    expect(needBlocks + QStringList{u"Save"_s, u"Undo"_s, u"Crearplantilla"_s}, false);

    workbench.undo.push(ProgramSnapshot(workbench.open.programa, {}));
    addBlock(workbench.open.programa, segment::normalTasks, {});
    workbench.open.programa.marks.Modificado = true;
    workbench.servicios.path = u"/home/ana/Motor.Zvd"_s;
    emit workbench.servicios.changed();
    expect(needProgram + needBlocks + QStringList{u"Save"_s, u"Undo"_s, u"Crearplantilla"_s}, true);
    EXPECT_EQ(panel(2), u"G  /  C  /  S"_s);
    EXPECT_EQ(panel(3), u"D = 0  /  2  /  1"_s);

    choose(u"Deshacer"_s);
    expect(needBlocks + QStringList{u"Undo"_s, u"Deshacer"_s}, false);
    EXPECT_EQ(panel(3), u"D = 0  /  1  /  0"_s);
}

TEST_F(MainWindowTest, SaysThatANewProgramHasNothingToBuildAndAsksForNoName) {
    newProgram();
    for (const QString &command : {u"Compile"_s, u"Assemble"_s, u"Burn"_s}) {
        workbench.servicios.Mensaje(command);
        choose(command);
        EXPECT_EQ(panel(4), u"El programa no tiene dispositivos"_s) << command;
    }
}

TEST_F(MainWindowTest, ShowsWhatIsOpen) {
    workbench.servicios.path = u"/home/ana/Motor.Zvd"_s;
    workbench.servicios.Mensaje(u"PROGRAMA GUARDADO"_s);
    workbench.servicios.Mensaje({});
    EXPECT_EQ(window.windowTitle(), u"_Zelvatronic Plus_    [ /home/ana/Motor.Zvd ]"_s);
    EXPECT_EQ(control<QLineEdit>(u"Textpath_0"_s).text(), u" ... /home/ana/motor.zvd"_s);
    EXPECT_EQ(panel(4), u"PROGRAMA GUARDADO"_s);
}

TEST_F(MainWindowTest, ShortensALongPathAtItsStart) {
    workbench.servicios.path = u"/home/"_s + QString(70, u'm') + u"/Motor.Zvd"_s;
    workbench.servicios.Mensaje({});
    const auto &path = control<QLineEdit>(u"Textpath_0"_s);
    EXPECT_TRUE(path.text().startsWith(u" ... m") && path.text().endsWith(u"/motor.zvd"));
    EXPECT_LT(path.fontMetrics().horizontalAdvance(path.text()), path.width());
}

TEST_F(MainWindowTest, StartsANewProgramFromAnExistingOne) {
    newProgram();
    const QString path = folder.filePath(u"motor.Zvd"_s);
    prompts.reply(path);
    choose(u"Guardarcomo"_s);
    EXPECT_EQ(workbench.servicios.path, path);

    choose(u"New"_s);
    control<QAbstractButton>(u"Optiondlg_1"_s).click();
    prompts.reply(path);
    control<QAbstractButton>(u"OKButtondlg"_s).click();
    EXPECT_TRUE(workbench.servicios.path.isEmpty());
    EXPECT_EQ(workbench.open.programa.Cantidadmain(), 1);
}

TEST_F(MainWindowTest, BuildsTheProgramAndExportsWhatItMade) {
    newProgram();
    useChip(u"[SISTEMA OPERATIVO]\n\t\tORG\t$8000\nINICIO_:\tRSP\n"
            "\t\tORG\t$FFFE\n\t\tDC.W\tINICIO_\n'%1\n' fin\n"_s.arg(QString(42, u'*')));
    workbench.assembler = QStringLiteral(ZVD_AHC08);
    workbench.open.sistema.set(cell::oscillator, u"9830400"_s);
    workbench.open.sistema.set(cell::secondClockPeriod, u"10"_s);
    addBlock(workbench.open.programa, segment::normalTasks, {.comment = u";"_s});
    EXPECT_FALSE(isEnabled(u"Guardarasm"_s));
    EXPECT_FALSE(isEnabled(u"Guardars19"_s));

    window.show();
    prompts.reply(folder.filePath(u"motor.Zvd"_s)).reply(Answer::Yes); // it has no name yet
    choose(u"Compilar"_s);
    EXPECT_EQ(panel(4), u"Compilacion Exitosa"_s);
    EXPECT_EQ(panel(5), u"ARCHIVO_ASM"_s);
    prompts.reply(folder.filePath(u"copia.Asm"_s));
    choose(u"Guardarasm"_s);
    EXPECT_THAT(readFile(folder.filePath(u"copia.Asm"_s)).value().toStdString(),
                testing::HasSubstr("INICIO_:\tRSP"));

    choose(u"Assemble"_s);
    EXPECT_THAT(panel(4).toStdString(), testing::StartsWith("FLASH: "));
    prompts.reply(folder.filePath(u"copia.Sx"_s));
    choose(u"Guardars19"_s);
    EXPECT_TRUE(readFile(folder.filePath(u"copia.Sx"_s)).value().contains("S1048000"));
}

TEST_F(MainWindowTest, EditsAnAssemblerText) {
    // What the user leaves alone stays as it is, an odd line end and a hard blank too.
    QPlainTextEdit &editor = openText("UNO\nDOS\r\n;\xA0TRES\r\n");
    EXPECT_EQ(panel(5), u"ASSEMBLER"_s);
    EXPECT_FALSE(isEnabled(u"Save"_s));
    emit workbench.servicios.aboutToRead();
    EXPECT_EQ(workbench.servicios.assemblyText, u"UNO\nDOS\r\n;\u00A0TRES\r\n"_s);

    editor.textCursor().insertText(u"CERO\n"_s);
    EXPECT_EQ(panel(2), u"G  /  E  /  S"_s);
    choose(u"Save"_s);
    EXPECT_EQ(readFile(folder.filePath(u"led.Asm"_s)), "CERO\r\nUNO\r\nDOS\r\n;\xA0TRES\r\n\r\n");
    EXPECT_FALSE(isEnabled(u"Save"_s));

    editor.textCursor().insertText(u"X"_s);
    EXPECT_TRUE(isEnabled(u"Save"_s));
    window.show();
    prompts.reply(Answer::Cancel);
    EXPECT_FALSE(closes());
    EXPECT_EQ(prompts.asked.last(), u"Desea Guardar el Programa ?"_s);
}

TEST_F(MainWindowTest, LeadsToTheLineOfATextThatIsWrong) {
    const QPlainTextEdit &editor = openText("UNO:\tNOP\r\n\tNADA\r\n\tNOP\r\n");
    workbench.assembler = QStringLiteral(ZVD_AHC08);
    choose(u"Assemble"_s);
    EXPECT_EQ(panel(4), u"Instrucción desconocida: NADA   NADA"_s);
    EXPECT_EQ(editor.textCursor().selectedText(), u"\tNADA"_s);
}

TEST_F(MainWindowTest, ATextGivenUpDoesNotComeBack) {
    openText("UNO\r\n").textCursor().insertText(u"X"_s);
    const QString other = folder.filePath(u"otro.Asm"_s);
    ASSERT_TRUE(writeFile(other, "OTRO\r\n"));
    prompts.reply(Answer::No).reply(other);
    choose(u"Open"_s);
    emit workbench.servicios.aboutToRead();
    EXPECT_EQ(workbench.servicios.assemblyText, u"OTRO\r\n"_s);
}

TEST_F(MainWindowTest, FillsTheScreenInTheFirstMenuModes) {
    for (const auto &[mode, whole] : {std::pair(u"0"_s, true), std::pair(u"2"_s, false)}) {
        workbench.open.sistema.set(cell::menuMode, mode);
        window.showMaximized();
        window.showNormal();
        QApplication::processEvents();
        EXPECT_EQ(window.isMaximized(), whole) << mode;
    }
}

TEST_F(MainWindowTest, SaysWhichVersionRunsOnWhatSystem) {
    QString version;
    inNextBox([&](QWidget &about) {
        version = ::control<QLabel>(about, u"lblVersion"_s).text();
        inNextBox([](QWidget &system) {
            for (QAbstractButton *button : system.findChildren<QAbstractButton *>())
                if (button->text() == u"Copiar")
                    button->click();
        });
        ::control<QAbstractButton>(about, u"cmdSysInfo"_s).click();
        EXPECT_TRUE(about.isVisible());
        ::control<QAbstractButton>(about, u"cmdOk"_s).click();
        EXPECT_FALSE(about.isVisible());
    });
    choose(u"Acercade"_s);
    EXPECT_EQ(version, u"V e r s i ó n :     "_s + Aplicacion::version);
    EXPECT_TRUE(QApplication::clipboard()->text().contains(workbench.folders.program()));
}

TEST_F(MainWindowTest, ListsTheOpenWindows) {
    auto &area = control<ChildArea>(u"Ventanas"_s);
    auto *menu = &control<QMenu>(u"mnuVentana"_s);
    for (const QString &title : {u"Uno"_s, u"Dos"_s}) {
        auto *child = new ChildWindow;
        child->setObjectName(u"frmTarea"_s);
        child->setWindowTitle(title);
        area.open(child);
    }
    const auto listed = [&] {
        emit menu->aboutToShow();
        QStringList texts;
        for (const QAction *action : menu->actions())
            texts.append(action->text());
        return texts;
    };
    EXPECT_EQ(listed(),
              QStringList({u"Uno"_s, u"Dos"_s, {}, u"Cascada"_s, u"Mosaico Horizontal"_s}));
    area.subWindowList().constFirst()->showMinimized();
    QApplication::processEvents();
    menu->actions().constFirst()->trigger();
    QApplication::processEvents();
    EXPECT_EQ(panel(5), u"UNO"_s);
    area.Cierraventanas(u"frmTarea"_s, 1);
    EXPECT_EQ(area.activeChild()->windowTitle(), u"Dos"_s);
    area.Cierraventanas(u"frmTarea"_s);
    EXPECT_EQ(listed(), QStringList({u"Cascada"_s, u"Mosaico Horizontal"_s}));
    EXPECT_FALSE(isEnabled(u"mnuVentanas_0"_s));
}

TEST_F(MainWindowTest, OffersTheWaysToTheChipThatAreOpen) {
    newProgram();
    const auto offered = [this] {
        emit control<QMenu>(u"Herramientas"_s).aboutToShow();
        QStringList names = u"Bootloader Dialogomcu Quemar Burn"_s.split(u' ');
        names.removeIf([this](const QString &name) { return !isEnabled(name); });
        return names.join(u' ');
    };
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set(cell::oscillator, u"9830400"_s);
    sistema.set(cell::onlineProgramming, u"5"_s);
    EXPECT_EQ(offered(), u"Bootloader Burn");
    choose(u"Bootloader"_s);
    EXPECT_EQ(offered(), u"Bootloader Dialogomcu Burn");
    workbench.board.found = true;
    sistema.set(cell::oscillator, u"1000000"_s); // too slow for a bootloader
    EXPECT_EQ(offered(), u"Dialogomcu Quemar Burn");
}

} // namespace
