#include "components/component_work.h"
#include "documents/document.h"
#include "menus/block_menu.h"
#include "project/documentation.h"
#include "shell/documents/writing_desk.h"
#include "workbench/edited.h"

#include <QContextMenuEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextBlock>

#include <gtest/gtest.h>

namespace {

class DocumentEditor : public testing::Test, protected WritingDesk {
protected:
    using Answer = Prompts::Answer;

    QPlainTextEdit &plainBox() { return control<QPlainTextEdit>(area, u"RichTextedit"_s); }
    QTextEdit &formattedBox() { return control<QTextEdit>(area, u"RichTextedit"_s); }
};

TEST_F(DocumentEditor, LookingChangesNothing) {
    for (const QString &key : u"Y1 Y2 Y3 Y4 Y5 K1 K3"_s.split(u' '))
        goTo(key);
    EXPECT_TRUE(shownText().endsWith(u"una velocidad\nde 100 Hertz."));
    EXPECT_EQ(placeName(), u"RTOS_E/S_NORMALES");
    area.currentSubWindow()->close();
    EXPECT_FALSE(hasChanges(workbench));
}

TEST_F(DocumentEditor, GrowsWithTheMainWindow) {
    goTo(u"Y1"_s);
    window.resize(1600, 900);
    QApplication::processEvents();
    for (const QMdiSubWindow *frame : area.subWindowList())
        EXPECT_EQ(frame->geometry(), area.viewport()->rect());
}

TEST_F(DocumentEditor, KeepsTheLookOfASectionInTheFile) {
    prompts.reply(QStringList{u"Documentación de la Ventana ..."_s});
    Activar_Tipopropiedad(workbench, Pointed::Place, {});
    EXPECT_EQ(placeName(), u"[[DOCUMENTACION DE TAREA_NORMAL 0]]");
    formattedBox().setTextColor(Qt::red);
    formattedBox().setFontPointSize(20);
    type(u"rojo"_s);
    run(u"Save"_s);
    EXPECT_FALSE(action(u"Save"_s).isEnabled());

    ASSERT_TRUE(Abrirprograma(workbench, path));
    EXPECT_FALSE(hasChanges(workbench));
    const RichText body =
        Extraecomentarios(workbench.open.documentacion, sectionTitle(u"TAREA_NORMAL 0"_s));
    EXPECT_EQ(body.runs().first(),
              (RichText::Run{4, {.font = {}, .halfPoints = 40, .color = 0xFF0000}}));
}

TEST_F(DocumentEditor, ShowsWhatOthersHaveWrittenAndStoresItToo) {
    goTo(u"Y1"_s);
    activate(u"frmTarea"_s);
    storeSection(workbench.open.documentacion, sectionTitle(u"PEGADO"_s), RichText(lineEnd));
    edited(workbench, Edit::Notes);
    activate(u"frmDoc61"_s);
    EXPECT_EQ(workbench.servicios.Menuactual, u"");
    type(u"x"_s);
    EXPECT_EQ(workbench.servicios.Menuactual, u"Y1");
    goTo(u"U1"_s);
    EXPECT_TRUE(workbench.open.documentacion.text().startsWith(u'x'));
    EXPECT_GT(workbench.open.documentacion.find(u"PEGADO"), 0);
}

TEST_F(DocumentEditor, EmptiedRoutinesComeBack) {
    goTo(u"Y2"_s);
    const QString routines = shownText();
    plainBox().clear();
    activate(u"frmTarea"_s);
    activate(u"frmDoc61"_s);
    EXPECT_EQ(shownText(), routines);
}

TEST_F(DocumentEditor, LeadsToTheWrongLineOfARoutine) {
    goTo(u"Y2"_s);
    plainBox().find(u"RTS"_s);
    plainBox().insertPlainText(u"NOP\nOTRA:\tRTS\nOTRA:\tRTS"_s);
    goTo(u"Y1"_s);
    run(u"Generarhex"_s);
    EXPECT_EQ(placeName(), u"RUTINAS_ASM");
    EXPECT_EQ(plainBox().textCursor().selectedText(), u"OTRA:\tRTS");
    EXPECT_EQ(plainBox().textCursor().block().previous().text(), u"OTRA:\tRTS") << "the second";
}

TEST_F(DocumentEditor, TheListingFollowsABuildAndHasWhatTheKeysLookFor) {
    goTo(u"Y5"_s);
    EXPECT_EQ(shownText(), u"");
    run(u"Generarhex"_s);
    press(Qt::Key_O, Qt::ControlModifier); // and no program is opened
    EXPECT_EQ(plainBox().textCursor().selectedText().toUpper(), u"ORG");
    press(Qt::Key_K, Qt::ControlModifier);
    EXPECT_TRUE(shownText().sliced(plainBox().textCursor().position()).startsWith(u"(MAIN)"));
}

TEST_F(DocumentEditor, TheMenuSearchesTheText) {
    goTo(u"Y1"_s);
    type(u"Bomba y bomba"_s);
    press(Qt::Key_Home, Qt::ControlModifier);
    EXPECT_EQ(action(u"Buscavariable"_s).text(), u"Buscar Texto ...");
    EXPECT_FALSE(action(u"Buscar"_s).isEnabled());
    prompts.reply(u"BOMBA"_s);
    run(u"Buscavariable"_s);
    EXPECT_EQ(action(u"Buscar"_s).text(), u"Nueva Búsqueda Texto");
    run(u"Buscar"_s);
    EXPECT_EQ(formattedBox().textCursor().selectedText(), u"bomba");

    run(u"Buscacomentario"_s);
    EXPECT_EQ(workbench.servicios.Menuactual, u"U1");
    EXPECT_EQ(action(u"Buscavariable"_s).text(), u"Buscar Variable ...");
}

TEST_F(DocumentEditor, ACommentLeadsToWhatTheSectionSaysOfIt) {
    storeSection(workbench.open.documentacion, sectionTitle(u"TAREA_NORMAL 0"_s),
                 RichText(u"La bomba llena\r\n"_s));
    const auto doubleClickOn = [&](const QString &comment) {
        auto &field = control<QLineEdit>(area, u"Textcomentario"_s);
        field.setText(comment);
        QTest::mouseDClick(&field, Qt::LeftButton);
    };
    doubleClickOn(u"MOTOR: bomba"_s);
    EXPECT_EQ(area.activeChild()->objectName(), u"frmTarea");
    doubleClickOn(u"BOMBA: de agua"_s);
    EXPECT_EQ(formattedBox().textCursor().selectedText(), u"bomba");
}

TEST_F(DocumentEditor, AsksBeforeItWritesALibraryAndKeepsWhatItCouldNotWrite) {
    const QString library = folder.filePath(u"Zvs/mia.Zvq"_s);
    ASSERT_TRUE(writeFile(library, "[[UNO]]"));
    prompts.reply(library);
    goTo(u"Y6"_s);
    plainBox().insertPlainText(u"Ω"_s);
    run(u"Guardar"_s);

    prompts.reply(Answer::Yes).reply(Answer::Ok);
    EXPECT_FALSE(area.currentSubWindow()->close());
    press(Qt::Key_Backspace);
    type(u";"_s);
    prompts.reply(Answer::Yes);
    activate(u"frmTarea"_s);
    EXPECT_EQ(readFile(library), ";[[UNO]]\r\n");

    activate(u"frmDoc61"_s);
    type(u"no"_s);
    prompts.reply(Answer::No);
    goTo(u"Y1"_s);
    EXPECT_EQ(readFile(library), ";[[UNO]]\r\n");

    run(u"Guardar"_s);
    prompts.reply(library);
    goTo(u"Y6"_s);
    type(u"'"_s);
    plainBox().insertPlainText(u"Ω"_s);
    prompts.reply(Answer::Ok).reply(Answer::Yes).reply(Answer::Ok);
    run(u"Salir"_s);
    ASSERT_TRUE(window.isVisible()) << "the text would be gone";
    press(Qt::Key_Backspace);
    prompts.reply(Answer::Ok).reply(Answer::Yes);
    run(u"Salir"_s);
    EXPECT_EQ(readFile(library), "';[[UNO]]\r\n\r\n");
}

TEST_F(DocumentEditor, TheRightButtonBringsDevicesOfALibrary) {
    const QString library = folder.filePath(u"mia.Zvq"_s);
    ASSERT_TRUE(writeFile(library, "[[AJENO]]\r\n\tNOP\r\n\r\n[[FIN_DISPOSITIVOS]]\r\n"));
    goTo(u"Y3"_s);
    type(u"[[MIO]]"_s);
    press(Qt::Key_Return);
    prompts.reply(library).reply(1);
    QContextMenuEvent request(QContextMenuEvent::Mouse, {5, 5}, {});
    QApplication::sendEvent(plainBox().viewport(), &request);
    EXPECT_TRUE(shownText().startsWith(u"[[MIO]]") && shownText().contains(u"[[AJENO]]"));
    EXPECT_EQ((workbench.open.sistema[Cell{0, row::editableComponents}]), u"[[MIO]]");
}

TEST_F(DocumentEditor, WritesTheHelpOfAComponent) {
    ComponentWork &work = *workbench.component;
    work.isEdited = true;
    work.file = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    showDocument(workbench, ComponentWork::helpDocument);
    plainBox().selectAll();
    type(u"Llena el tanque"_s);
    area.currentSubWindow()->close();
    EXPECT_EQ(work.file.Ayudaobjetos.trimmed(), u"Llena el tanque");
    EXPECT_FALSE(hasChanges(workbench));
}

} // namespace
