#include "build/assembler/assembler_run.h"
#include "project/import_list.h"
#include "support/dialog_driver.h"
#include "support/every_row_dialog.h"
#include "support/printers.h"
#include "workbench/commands.h"
#include "workbench/program_edits.h"

#include <gmock/gmock.h>

namespace {

class DialogDriving : public testing::Test, public DialogDriver {
protected:
    DialogDriving() : DialogDriver(EveryRowDialog::codes()) {
        sistema.set(cell::serialRate, u"9600"_s);
        sistema.set(cell::serialDuplex, {});
        emit workbench.servicios.openDialog(u"FILAS"_s);
    }
    const Marks &marks = workbench.open.programa.marks;
    const Marks allMarks{true, true, true};
};

TEST_F(DialogDriving, AcceptingStoresAllPagesAsTheyWereShown) {
    type("Baudios", "1200");
    choose("Constante", "(DOS) = 2");
    EXPECT_EQ((*this)["Constante"].text, u"(DOS)"_s);
    EXPECT_EQ((*this)["Constante"].number, 1);
    goTo("Tabla");
    EXPECT_EQ(sistema[cell::serialRate], u"9600"_s);
    EXPECT_TRUE(accept());
    EXPECT_EQ(sistema[cell::serialRate], u"1200"_s);
    EXPECT_EQ(sistema[cell::serialCheck], u"(DOS)"_s);
    EXPECT_EQ(sistema[cell::serialDuplex], u"0"_s);
    EXPECT_EQ(marks, allMarks);
    EXPECT_FALSE(dialogo.isOpen());
}

TEST_F(DialogDriving, CancellingLeavesNoTrace) {
    const Sistema61 before = sistema;
    type("Baudios", "1200");
    emit workbench.servicios.closeDialog();
    EXPECT_FALSE(dialogo.isOpen());
    EXPECT_TRUE(sistema == before);
    EXPECT_EQ(marks, Marks());
}

/// It would take the names and clocks that an import moves for changes of its own.
TEST_F(DialogDriving, AnImportClosesTheDialog) {
    Import import;
    pasteImport(workbench, import);
    EXPECT_FALSE(dialogo.isOpen());
}

TEST_F(DialogDriving, WhatADialogRefusesIsNeitherStoredNorLost) {
    const Sistema61 before = sistema;
    choose("Constante", "(DOS) = 2");
    type("Baudios", "");
    apply();
    EXPECT_FALSE(accept());
    EXPECT_TRUE(dialogo.isOpen());
    EXPECT_TRUE(sistema == before);
    EXPECT_EQ(marks, Marks());
    EXPECT_EQ((*this)["Constante"].text, u"(DOS)"_s);
}

TEST_F(DialogDriving, WhatWasAppliedIsMarkedBeforeItCanBeLost) {
    const std::function<void()> endings[] = {[&] { cancel(); }, [&] { open("TABLA"); },
                                             [&] { emit workbench.servicios.aboutToRead(); }};
    for (const auto &end : endings) {
        workbench.open.programa.marks = {};
        open("FILAS");
        const QString rate = sistema[cell::serialRate] + u'0';
        type("Baudios", rate);
        apply();
        EXPECT_EQ(sistema[cell::serialRate], rate);
        EXPECT_EQ(marks, Marks());
        end();
        EXPECT_EQ(marks, allMarks);
    }
}

TEST_F(DialogDriving, AnImageFromBeforeTheOpenDialogIsNotExported) {
    const QString image = imageFile(workbench.folders);
    ASSERT_TRUE(writeFile(image, "S9"));
    workbench.image.written = QFileInfo(image).lastModified();
    prompts.reply(bench.folder.filePath(u"a.Sx"_s));
    EXPECT_TRUE(Guardars19(workbench));

    type("Baudios", "1200");
    apply();
    EXPECT_FALSE(Guardars19(workbench));
}

TEST_F(DialogDriving, AnotherProgramClosesTheDialogAndIsNotMarked) {
    type("Baudios", "1200");
    apply();
    emit workbench.servicios.programReplaced();
    EXPECT_FALSE(dialogo.isOpen());
    EXPECT_EQ(marks, Marks());
}

TEST_F(DialogDriving, ARefusalLeavesTheOpenDialogUnderItsOwnCode) {
    type("Baudios", "1200");
    EXPECT_FALSE(open("NEGADO"));
    EXPECT_EQ(dialogo.Tipodialogo(), u"FILAS"_s);
    accept();
    EXPECT_EQ(sistema[cell::serialRate], u"1200"_s);
    EXPECT_FALSE(open("NEGADO"));
    EXPECT_EQ(dialogo.Tipodialogo(), u"NEGADO"_s);
}

TEST_F(DialogDriving, AHandlerMayReplaceItsOwnDialog) {
    type("Baudios", "1200");
    press("Abrir Tabla");
    EXPECT_EQ(page().tab, u"Tabla"_s);
    EXPECT_EQ(dialogo.helpContext(), 1800);
    EXPECT_EQ((*this)["Baudios"].text, u"9600"_s);
}

TEST(DialogValues, StepAndAreCorrectedWithinTheirLimits) {
    const ValueLimits range(0, 255), list = ValueLimits::oneOf({10, 15, 30, 57});
    const struct {
        const ValueLimits &limits;
        int value, up, down, validated;
    } cases[] = {{range, 255, 255, 254, 255}, {range, 0, 1, 0, 0},    {range, 300, 255, 255, 255},
                 {range, -5, 0, 0, 0},        {list, 57, 10, 30, 57}, {list, 10, 15, 57, 10},
                 {list, 20, 57, 10, 10}};
    for (const auto &[limits, value, up, down, validated] : cases)
        EXPECT_THAT((QList{limits.up(value), limits.down(value), limits.validated(value)}),
                    testing::ElementsAre(up, down, validated))
            << value;
    EXPECT_EQ(typedValue(u"ffff"_s, ValueBase::Hex), 65535);
    EXPECT_EQ(typedValue(u"1Fz3"_s, ValueBase::Hex), 31);
    EXPECT_EQ(typedValue(u"$9876"_s, ValueBase::Dec), 0x9876);
}

TEST(DialogValues, AStoredNumberIsAPositionEvenWhenAnItemHasThatText) {
    const QStringList items{u"1"_s, u"2"_s, u"400"_s};
    EXPECT_EQ(storedItem(items, u"1"_s), u"2"_s);
    EXPECT_EQ(storedItem(items, u"400"_s), u"400"_s);
    EXPECT_EQ(storedItem(items, u"-1"_s), QString());
    EXPECT_EQ(storedItem(items, u"OTRO"_s), u"OTRO"_s);
}

} // namespace
