#include "platform/whole_file.h"
#include "project/import_selection.h"
#include "support/drawing_bench.h"
#include "workbench/commands.h"
#include "workbench/program_edits.h"

#include <QDir>

#include <gtest/gtest.h>

namespace {

struct WholeImport : testing::Test, NewProgramBench {
    QByteArray builtImage() {
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje().toStdString();
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }
};

TEST_F(WholeImport, MakesTheFirmwareOfEverySample) {
    startProgram();
    const QFileInfoList samples = QDir(folder.filePath(u"Zvd"_s)).entryInfoList({u"*.Zvd"_s});
    ASSERT_FALSE(samples.isEmpty());
    for (const QFileInfo &sample : samples) {
        SCOPED_TRACE(sample.fileName().toStdString());
        programa.marks.Modificado = false;
        ASSERT_TRUE(Abrirprograma(workbench, sample.filePath()));
        const QByteArray image = builtImage();
        const QString code = workbench.open.sistema[cell::securityCode];

        prompts.reply(folder.filePath(u"Zvs/ZVP32SYS.Zvl"_s)).reply(sample.filePath());
        ASSERT_TRUE(Nuevaaplicacion(workbench, u"U"_s));
        workbench.open.sistema.set(cell::securityCode, code); // it stays the program's own
        std::optional<Import> import = chooseImport(workbench);
        ASSERT_TRUE(import);
        for (int row = 0; row < import->rows.size(); ++row)
            if (import->rows[row].kind == ImportRow::Kind::Group)
                Seleccionaimportacion(*import, row);
        pasteImport(workbench, *import);
        EXPECT_EQ(workbench.servicios.Mensaje(), u"SEGMENTOS IMPORTADOS");
        workbench.servicios.path = folder.filePath(u"importado.Zvd"_s);
        EXPECT_TRUE(builtImage() == image);
    }
}

TEST_F(WholeImport, ATaskWithoutAPlaceIsNoSuccess) {
    startProgram();
    ASSERT_TRUE(Abrirprograma(workbench, folder.filePath(u"Zvd/01_Parpadeo.Zvd"_s)));
    prompts.reply(folder.filePath(u"Zvd/02_Luz_de_escalera.Zvd"_s));
    Import import = chooseImport(workbench).value();
    for (ImportRow &row : import.rows)
        if (row.name == u"ILUMINACION")
            row.mode = ImportMode::Reemplaza;
    prompts.reply(Prompts::Answer::Ok);
    pasteImport(workbench, import);
    EXPECT_EQ(workbench.servicios.Mensaje(), u"QUEDARON SEGMENTOS SIN IMPORTAR");
    EXPECT_TRUE(workbench.undo.empty());
}

} // namespace
