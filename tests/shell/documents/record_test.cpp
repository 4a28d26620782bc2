#include "project/document_file.h"
#include "shell/documents/writing_desk.h"

#include <QScrollBar>
#include <QTableWidget>
#include <QTextEdit>

#include <gtest/gtest.h>

namespace {

class DevelopmentRecord : public testing::Test, protected WritingDesk {
protected:
    QTableWidget &grid() { return control<QTableWidget>(area, u"Griddev"_s); }
    void click(int line, int column) {
        QTableWidgetItem *cell = grid().item(line - 1, column);
        grid().scrollToItem(cell);
        QTest::mouseClick(grid().viewport(), Qt::LeftButton, {},
                          grid().visualItemRect(cell).center());
    }
    void enter(const QString &text) {
        type(text);
        press(Qt::Key_Return);
    }
    QString shown(int line, int column) { return grid().item(line - 1, column)->text(); }
};

TEST_F(DevelopmentRecord, OnlyEscDropsWhatIsTypedAndAllLinesAreSaved) {
    goTo(u"M1"_s);
    EXPECT_EQ(area.activeChild()->windowTitle(), u"Desarrollo   [ Casos_de_Uso ]");
    EXPECT_EQ(placeName(), u"CASOS_DE_USO");
    click(1, 1);
    type(u"perdido"_s);
    press(Qt::Key_Escape);
    EXPECT_FALSE(hasChanges(workbench));
    click(1, 0);
    type(u"OPERARIO"_s);
    press(Qt::Key_Tab);
    press(Qt::Key_Tab);
    enter(u"MARCHA"_s);
    type(u"PARO"_s);
    click(99, 2);
    type(u"ULTIMA"_s);
    EXPECT_EQ(shown(1, 0) + shown(1, 1), u"OPERARIO");

    run(u"Save"_s);
    ASSERT_TRUE(Abrirprograma(workbench, path));
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // the closed window
    for (const QString &step : {u"MB"_s, u"MC"_s}) {
        goTo(step);
        EXPECT_EQ(shown(1, 0) + shown(2, 0) + shown(99, 0), u"MARCHAPAROULTIMA");
    }
}

TEST_F(DevelopmentRecord, TheWheelLeavesATextWhereItIsTyped) {
    goTo(u"M1"_s);
    click(1, 2);
    type(u"MARCHA "_s);
    grid().verticalScrollBar()->setValue(1);
    type(u"Y PARO"_s);
    press(Qt::Key_Return);
    EXPECT_EQ(shown(1, 2), u"MARCHA Y PARO");
}

TEST_F(DevelopmentRecord, AFunctionIsOneTextInWhicheverStepItIsTyped) {
    const QStringList steps{u"M1"_s, u"M2"_s, u"M3"_s};
    for (const QString &step : steps) {
        const int column = step == u"M1" ? 2 : 0;
        goTo(step);
        click(1, column);
        enter(step + u" MARCHA"_s);
        for (const QString &other : steps) {
            goTo(other);
            EXPECT_EQ(shown(1, other == u"M1" ? 2 : 0), step + u" MARCHA"_s) << other;
        }
    }
}

TEST_F(DevelopmentRecord, LinesMoveInAllStepsAtOnce) {
    Sistema61 &sistema = workbench.open.sistema;
    constexpr int hardware = 4, beyond = 16;
    sistema.Ambiente(hardware, 2, u"RELE"_s);
    sistema.Ambiente(beyond, 2, u"AJENA"_s);
    for (const auto &[step, line] : {std::pair(u"M2"_s, 1), {u"M3"_s, 98}}) {
        goTo(step);
        click(line, 1);
        press(Qt::Key_Insert);
        press(Qt::Key_Delete, Qt::ControlModifier);
        EXPECT_FALSE(hasChanges(workbench)) << step;
    }

    click(2, 1);
    press(Qt::Key_Insert);
    EXPECT_TRUE(hasChanges(workbench));
    EXPECT_EQ(shown(2, 0), u"--------");
    EXPECT_EQ(sistema.Ambiente(hardware, 2) + u'/' + sistema.Ambiente(hardware, 3), u"/RELE");
    press(Qt::Key_Up);
    press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(shown(1, 0), u"--------");
    EXPECT_EQ(sistema.Ambiente(hardware, 2) + sistema.Ambiente(beyond, 2), u"RELEAJENA");
}

TEST_F(DevelopmentRecord, TakesTheGuideThatATemplateNeeds) {
    prompts.reply(Prompts::Answer::Ok);
    run(u"Crearplantilla"_s);
    control<QTextEdit>(area, u"RichTextdev"_s).setFocus();
    press(Qt::Key_End, Qt::ControlModifier);
    type(u"Llena un tanque"_s);

    const QString target = folder.filePath(u"tanque.Zvp"_s);
    prompts.reply(target);
    run(u"Crearplantilla"_s);
    EXPECT_EQ(Recuperaprincipal(target, settings, prompts).value().documentacion.info.comment,
              u"Llena un tanque");
}

} // namespace
