#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/commands.h"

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

/// With the same code it would take over what that program has stored in its chips, and start its
/// motors.
TEST(NewProject, FromAProgramHasACodeOfItsOwn) {
    DialogDriver user;
    user.sistema.set(cell::securityCode, u"0123456789ABCDEF0123"_s);
    ASSERT_TRUE(Guardarprograma(user.workbench, Save::Here));
    user.prompts.reply(user.workbench.servicios.path);
    user.open("NUEVO");
    user.press("Optiondlg_1");
    user.accept();
    EXPECT_EQ(user.sistema[cell::securityCode], u"");
    EXPECT_EQ(user.workbench.servicios.path, u"");
}

TEST(NewProject, InAssemblyModeIsAnEmptyTextForTheChipOfATemplate) {
    DialogDriver user;
    const Servicios61 &servicios = user.workbench.servicios;
    const QString own = user.bench.folder.filePath(u"pulsos.Asm"_s),
                  chip = user.bench.folder.filePath(u"chip.Plt"_s);
    ASSERT_TRUE(writeFile(own, "\t\tNOP\r\n"));
    ASSERT_TRUE(writeFile(chip, "MCULIB_:\tEQU\tOTRO_SYS\r\n"));
    const Folders &folders = user.workbench.folders;
    ASSERT_TRUE(
        QFile::copy(folders.path(u"Zvs/ZVP32SYS.Zvl"_s), folders.path(u"Zvs/OTRO_SYS.Zvl"_s)));
    user.prompts.reply(own);
    ASSERT_TRUE(Edicionasm(user.workbench));
    const auto start = [&](const char *option) {
        user.open("NUEVO");
        user.press(option);
        user.accept();
    };
    for (const char *option : {"Optiondlg_0", "Optiondlg_1", "Optiondlg_2"}) {
        user.prompts.cancel();
        start(option);
        EXPECT_EQ(std::pair(servicios.assemblyText, servicios.Archivoasm),
                  std::pair(u"\t\tNOP\r\n"_s, own))
            << option;
        EXPECT_FALSE(user.workbench.open.programa.marks.Modificado);
    }

    user.prompts.reply(chip);
    start("Optiondlg_2");
    EXPECT_EQ(std::pair(servicios.assemblyText, servicios.Archivoasm), std::pair(u""_s, u""_s));
    EXPECT_EQ(user.sistema[cell::chipLibrary], u"OTRO_SYS");
}
