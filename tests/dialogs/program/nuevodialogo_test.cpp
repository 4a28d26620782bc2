#include "support/dialog_driver.h"
#include "support/printers.h"

TEST(NewProject, LeavesTheProgramAloneUntilAnotherOneStarts) {
    DialogDriver user;
    const Programa61 &programa = user.workbench.open.programa;
    const auto start = [&](const char *option) {
        user.open("NUEVO");
        user.press(option);
        user.accept();
    };
    const Programa61 before = programa;
    for (const char *option : {"Optiondlg_0", "Optiondlg_1", "Optiondlg_2"}) {
        user.prompts.cancel(); // the file dialog: there is nothing to save first
        start(option);
        EXPECT_TRUE(programa == before) << option;
        EXPECT_FALSE(user.workbench.servicios.path.isEmpty());
    }

    user.workbench.open.programa.marks.Modificado = true;
    user.workbench.servicios.path.clear();
    user.prompts.reply(Prompts::Answer::Yes).cancel();
    start("Optiondlg_2");
    EXPECT_EQ(programa.Cantidadmain(), before.Cantidadmain()) << "it was to be saved, and is not";

    user.prompts.reply(Prompts::Answer::No).reply(u"ZVP32SYS.Zvl"_s);
    start("Optiondlg_2");
    EXPECT_EQ(programa.Cantidadmain(), 1);
    EXPECT_TRUE(programa.marks.Modificado);
}
