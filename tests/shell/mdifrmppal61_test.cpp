#include "shell/mdifrmppal61.h"
#include "support/printers.h"
#include "support/test_workbench.h"

#include <QAction>
#include <QLabel>
#include <QLineEdit>

#include <gtest/gtest.h>

namespace {

class MainWindowTest : public testing::Test, protected TestWorkbench {
protected:
    template<typename Control>
    Control &control(const QString &name) {
        auto *found = window.findChild<Control *>(name);
        if (!found)
            throw std::runtime_error("no control " + name.toStdString());
        return *found;
    }

    MDIfrmPpal61 window{workbench};
};

TEST_F(MainWindowTest, LeavesOnlyWhenTheUserAgrees) {
    window.show();
    prompts.reply(Prompts::Answer::Cancel);
    control<QAction>(u"Salir"_s).trigger();
    EXPECT_TRUE(window.isVisible());

    prompts.reply(Prompts::Answer::Ok);
    control<QAction>(u"Salir"_s).trigger();
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(prompts.asked, QStringList(2, u"Desea Salir del Programa ?"_s));
}

TEST_F(MainWindowTest, StaysOpenDuringALongCommand) {
    window.show();
    const Busy::Scope building = workbench.busy.begin();
    EXPECT_FALSE(window.close());
    EXPECT_TRUE(prompts.asked.isEmpty());
}

TEST_F(MainWindowTest, FollowsTheProgram) {
    workbench.servicios.path = u"/home/ana/Motor.Zvd"_s;
    workbench.servicios.Mensaje(u"PROGRAMA GUARDADO"_s);
    workbench.servicios.Mensaje({});
    EXPECT_EQ(window.windowTitle(), u"_Zelvatronic Plus_    [ /home/ana/Motor.Zvd ]");
    EXPECT_EQ(control<QLineEdit>(u"Textpath_0"_s).text(), u" ... /home/ana/motor.zvd");
    EXPECT_EQ(control<QLabel>(u"StatusBar1_4"_s).text(), u"PROGRAMA GUARDADO");
}

} // namespace
