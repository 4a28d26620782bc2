#include "support/printers.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"
#include "workbench/session.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

/// Runs of the program that follow each other in the same folders, with the same settings.
class Session : public testing::Test {
protected:
    TestWorkbench bench;
    ScriptedPrompts &prompts = bench.prompts;
    std::optional<Workbench> run;

    void SetUp() override { bench.installLibraries(); }

    QString file(const QString &name) const { return bench.folder.filePath(name); }
    void start(const QString &document = {}) {
        run.emplace(bench.folder.path(), bench.settings, prompts);
        openSession(*run, {}, document);
    }
    void end() { closeSession(*run, {}); }

    /// Saves the open program, marked, under this name.
    void saveAs(const QString &name) {
        QDir().mkpath(QFileInfo(file(name)).path());
        run->open.sistema.Interfaz(0, row::constants, upper(name));
        prompts.reply(file(name));
        ASSERT_TRUE(Guardarprograma(*run, Save::As));
    }
    QString marked() const { return run->open.sistema.Interfaz(0, row::constants); }
};

TEST_F(Session, TheFirstStartAsksForTheCompanyAndAChip) {
    prompts.cancel().reply(u"Taller Ana"_s);
    for (int start = 0; start < 3; ++start)
        askCompanyName(bench.workbench);
    EXPECT_EQ(companyName(bench.workbench), u"Taller Ana"_s);
    EXPECT_EQ(prompts.asked, QStringList(2, u"Digite el Nombre de su Empresa"_s));

    prompts.cancel();
    start();
    EXPECT_EQ(run->open.programa.Cantidadmain(), 1);
}

TEST_F(Session, TheNextStartGoesOnWhereTheUserLeft) {
    prompts.cancel();
    start();
    saveAs(u"trabajo/motor.b.Zvd"_s);
    saveAs(u"otra/bomba.Zvd"_s);
    ASSERT_TRUE(Abrirprograma(*run, file(u"trabajo/motor.b.Zvd"_s)));
    run->open.sistema.set(cell::linkTime, u"350"_s);
    end();

    start();
    EXPECT_EQ(run->servicios.path, file(u"trabajo/motor.b.Zvd"_s));
    EXPECT_EQ(marked(), u"TRABAJO/MOTOR.B.ZVD"_s);
    EXPECT_EQ(run->open.sistema[cell::linkTime], u"350"_s);
    end();

    start(file(u"otra/bomba.Zvd"_s));
    EXPECT_EQ(marked(), u"OTRA/BOMBA.ZVD"_s);
    end();

    ASSERT_TRUE(QFile::remove(file(u"otra/bomba.Zvd"_s)));
    prompts.cancel();
    start();
    EXPECT_TRUE(run->servicios.path.isEmpty());
    EXPECT_EQ(run->open.programa.Cantidadmain(), 1);
}

TEST_F(Session, APowerCutDoesNotHideTheLastProgram) {
    prompts.cancel();
    start();
    saveAs(u"trabajo/motor.Zvd"_s);
    saveAs(u"otra/bomba.Zvd"_s);

    start();
    EXPECT_EQ(run->servicios.path, file(u"otra/bomba.Zvd"_s));
    ASSERT_TRUE(Abrirprograma(*run, file(u"trabajo/motor.Zvd"_s)));

    start();
    EXPECT_EQ(run->servicios.path, file(u"trabajo/motor.Zvd"_s));
}

TEST_F(Session, AnAssemblerTextComesBackUntilADocumentIsNamed) {
    prompts.cancel();
    start();
    saveAs(u"motor.Zvd"_s);
    ASSERT_TRUE(writeFile(file(u"led.Asm"_s), "INICIO:\tRSP\r\n"));
    prompts.reply(file(u"led.Asm"_s));
    ASSERT_TRUE(Edicionasm(*run));
    end();

    start();
    EXPECT_TRUE(run->servicios.assemblyMode);
    EXPECT_EQ(run->servicios.assemblyText, u"INICIO:\tRSP\r\n"_s);
    end();

    start(file(u"motor.Zvd"_s));
    EXPECT_FALSE(run->servicios.assemblyMode);
    end();

    start();
    EXPECT_EQ(run->servicios.path, file(u"motor.Zvd"_s));
}

TEST_F(Session, AMissingDocumentIsToldAndTheLastOneOpened) {
    prompts.cancel();
    start();
    saveAs(u"motor.Zvd"_s);
    end();
    prompts.reply(Prompts::Answer::Ok);
    start(file(u"motro.Zvd"_s));
    EXPECT_TRUE(prompts.asked.last().endsWith(u"motro.Zvd"_s));
    EXPECT_EQ(run->servicios.path, file(u"motor.Zvd"_s));
}

TEST_F(Session, ADocumentThatIsNoneLeavesANewProgram) {
    ASSERT_TRUE(writeFile(file(u"carta.Zvd"_s), "Hola"));
    prompts.reply(Prompts::Answer::Ok).cancel();
    start(file(u"carta.Zvd"_s));
    EXPECT_EQ(prompts.asked.first(), u"El Archivo es Para Otro Tipo de Aplicativo"_s);
    EXPECT_EQ(run->open.programa.Cantidadmain(), 1);
}

TEST_F(Session, LeavesTheWiresOfTheSheet) {
    prompts.cancel();
    start();
    end();
    const QByteArray wires = readFile(file(u"Conecta.txt"_s)).value_or(QByteArray());
    const QList<QByteArray> lines = wires.split('\n');
    ASSERT_EQ(lines.size(), 152);
    for (int line = 0; line < 150; ++line)
        EXPECT_EQ(lines[line].count('\t'), 21);
    EXPECT_EQ(lines[150], "\r");
}

} // namespace
