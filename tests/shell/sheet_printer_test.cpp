#include "shell/sheet_printer.h"
#include "support/controls.h"
#include "support/drawing_bench.h"
#include "support/next_box.h"
#include "support/printers.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLineEdit>
#include <QPrinter>
#include <QWidget>

#include <gmock/gmock.h>

#ifdef Q_OS_UNIX
#include "support/nearly_full_disk.h"
#endif

namespace {

class SheetPrinterTest : public testing::Test, protected NewProgramBench {
protected:
    void SetUp() override {
        startProgram();
        Seleccionamenu(workbench, u"U1"_s);
        printer.printer().setOutputFileName(path);
    }

    QWidget window;
    SheetPrinter printer{workbench, window};
    const QString path = folder.filePath(u"hoja.pdf"_s);
};

TEST_F(SheetPrinterTest, PrintsTheActiveSheetToAFile) {
    printer.Imprimir();
    EXPECT_EQ(workbench.servicios.Mensaje(), u"HOJA IMPRESA  "_s + path);
    EXPECT_EQ(readFile(path)->count("/Type /Page\n"), 1);
}

#ifdef Q_OS_UNIX
TEST_F(SheetPrinterTest, GoesWhereTheUserHasChosen) {
    printer.printer().setOutputFileName({});
    inNextBox([this](QWidget &box) {
        auto &targets = control<QComboBox>(box, u"printers"_s);
        targets.setCurrentIndex(targets.count() - 1); // a file
        control<QLineEdit>(box, u"filename"_s).setText(path);
        for (QAbstractButton *button : box.findChildren<QAbstractButton *>())
            if (button->text().remove(u'&') == u"Aceptar")
                button->click();
    });
    printer.Configurarimpresora();
    printer.Imprimir();
    EXPECT_EQ(workbench.servicios.Mensaje(), u"HOJA IMPRESA  "_s + path);
    EXPECT_TRUE(QFile::exists(path));
}

TEST_F(SheetPrinterTest, AFileThatIsNotWholeIsNoSuccess) {
    prompts.reply(Prompts::Answer::Ok);
    const NearlyFullDisk disk(1000);
    printer.Imprimir();
    EXPECT_EQ(prompts.asked.last(), u"No se Pudo Imprimir la Hoja"_s);
    EXPECT_FALSE(QFile::exists(path));
}
#endif

} // namespace
