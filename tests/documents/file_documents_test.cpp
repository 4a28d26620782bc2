#include "documents/document.h"
#include "support/blocks.h"
#include "support/printers.h"
#include "support/test_workbench.h"

#include <gtest/gtest.h>

namespace {

TEST(FileDocuments, TheListingOfAnAbortedRunIsItsErrors) {
    TestWorkbench bench;
    const auto listing = [&] {
        return documentOfType(bench.workbench, documentType::listing)->Cargatexto().text();
    };
    const QByteArray aborted = "**** FATAL ERROR ***** ASSEMBLY ABORTED ****";
    bench.workbench.open.programa = exampleProgram();
    ASSERT_TRUE(writeFile(bench.folder.filePath(u"X.LST"_s), aborted));
    EXPECT_EQ(listing(), u"") << "a program without a name has none";

    bench.workbench.servicios.path = u"motor.Zvd"_s;
    bench.workbench.texts = {.program = u"motor.Zvd"_s,
                             .listing =
                                 QFileInfo(bench.folder.filePath(u"X.LST"_s)).lastModified()};
    EXPECT_EQ(listing(), QString::fromLatin1(aborted));
    ASSERT_TRUE(writeFile(bench.folder.filePath(u"X.ERR"_s), "errores"));
    EXPECT_EQ(listing(), u"errores");
}

TEST(FileDocuments, TheGeneratedAssemblyIsThatOfTheWholeName) {
    TestWorkbench bench;
    const auto assembly = [&](const QString &program) {
        bench.workbench.servicios.path = bench.workbench.texts.program = program;
        return documentOfType(bench.workbench, documentType::assembly)->Cargatexto().text();
    };
    bench.workbench.open.programa = exampleProgram();
    const QString file = bench.folder.filePath(u"Bomba v1.1.ASM"_s);
    ASSERT_TRUE(writeFile(file, "NOP"));
    bench.workbench.texts.assembly = QFileInfo(file).lastModified();
    EXPECT_EQ(assembly(u"Bomba v1.1.Zvd"_s), u"NOP");
    EXPECT_EQ(assembly(u"Bomba v1.2.Zvd"_s), u"");

    bench.workbench.servicios.path = u"copia/Bomba v1.1.Zvd"_s;
    bench.workbench.texts.program = u"Bomba v1.1.Zvd"_s;
    EXPECT_EQ(documentOfType(bench.workbench, documentType::assembly)->Cargatexto().text(), u"")
        << "it was built from the program of that name in another folder";

    bench.workbench.texts.assembly = bench.workbench.texts.assembly.addSecs(-1);
    EXPECT_EQ(assembly(u"Bomba v1.1.Zvd"_s), u"") << "another run has written its own there";
}

TEST(FileDocuments, ALibraryThatCouldNotBeReadIsNotReplaced) {
    TestWorkbench bench;
    const QString path = bench.folder.filePath(u"mia.Zvq"_s);
    bench.prompts.reply(path).reply(Prompts::Answer::Ok);
    const std::unique_ptr<Document> library =
        documentOfType(bench.workbench, documentType::library);
    EXPECT_TRUE(library->Cargatexto().isEmpty());

    ASSERT_TRUE(writeFile(path, "valiosa"));
    library->Descargatexto(RichText(u"x"_s));
    EXPECT_EQ(readFile(path), "valiosa");
}

TEST(FileDocuments, ALibraryThatAnotherRunHasWrittenIsNotWrittenOverUnasked) {
    using Answer = Prompts::Answer;
    TestWorkbench bench;
    bench.installLibraries();
    const QString path = bench.folder.filePath(u"mia.Zvq"_s);
    ASSERT_TRUE(writeFile(path, "[[UNO]]\r\n"));
    const std::unique_ptr<Document> library =
        documentOfType(bench.workbench, documentType::library);
    bench.prompts.reply(path);
    EXPECT_EQ(library->Cargatexto().text(), u"[[UNO]]\r\n");

    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    ASSERT_TRUE(file.setFileTime(QDateTime::currentDateTime().addSecs(60),
                                 QFileDevice::FileModificationTime));
    file.close();
    bench.prompts.reply(Answer::Yes).reply(Answer::No).reply(Answer::Yes).reply(Answer::Yes);
    EXPECT_FALSE(library->Descargatexto(RichText(u"[[DOS]]"_s))) << "it stays in the editor";
    EXPECT_EQ(readFile(path), "[[UNO]]\r\n");
    EXPECT_TRUE(library->Descargatexto(RichText(u"[[DOS]]"_s)));
    EXPECT_EQ(readFile(path), "[[DOS]]\r\n");
}

} // namespace
