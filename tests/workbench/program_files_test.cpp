#include "project/document_file.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"

#include <gmock/gmock.h>

#ifdef Q_OS_UNIX
#include "support/nearly_full_disk.h"
#endif

namespace {

using Answer = Prompts::Answer;

class ProgramFiles : public testing::Test {
protected:
    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    Servicios61 &servicios = workbench.servicios;
    Programa61 &programa = workbench.open.programa;
    Sistema61 &sistema = workbench.open.sistema;

    void SetUp() override {
        bench.installLibraries();
        workbench.clock = [] { return QDate(2026, 12, 26).startOfDay(); };
        bench.prompts.cancel(); // the chip: the standard one
        Nuevaaplicacion(workbench, u"U"_s);
    }
    QString file(const QString &name) const { return bench.folder.filePath(name); }
    /// Something that only the right program holds.
    void mark(const QString &text) {
        sistema.Interfaz(0, row::constants, text);
        programa.marks.Modificado = true;
    }
    QString marked() const { return sistema.Interfaz(0, row::constants); }
    void saveAs(const QString &name) {
        bench.prompts.reply(file(name));
        ASSERT_TRUE(Guardarprograma(workbench, Save::As));
    }
    /// As a build does.
    void leaveImage(const QByteArray &image) {
        ASSERT_TRUE(writeFile(file(u"X.Sx"_s), image));
        workbench.image.written = QFileInfo(file(u"X.Sx"_s)).lastModified();
        programa.marks.Compilable = programa.marks.Ensamblable = false;
    }
};

TEST_F(ProgramFiles, ANewProgramHasOneBlockAndAName) {
    EXPECT_EQ(programa.Cantidadmain(), 1);
    EXPECT_EQ(programa.Main(Programa61::Instruction, 1), u"MEAXNNNN_"_s);
    EXPECT_FALSE(programa.marks.Modificado);
    EXPECT_EQ(sistema[cell::chip], u"MC68HC908GP32"_s);
    EXPECT_EQ(sistema[cell::chipLibrary], u"ZVP32SYS"_s);
    EXPECT_EQ(sistema.Interfaz(0, row::editableComponents), u"[[ESPERA]]"_s);
    EXPECT_EQ(servicios.Mensaje(), u"SE TRABAJARA CON EL SISTEMA OPERATIVO  << ZVP32SYS >>"_s);

    mark(u"UNO"_s);
    saveAs(u"motor.Zvd"_s);
    EXPECT_FALSE(programa.marks.Modificado);
    EXPECT_EQ(servicios.Mensaje(), u"PROGRAMA DE MC68HC908GP32 GUARDADO EXITOSAMENTE"_s);
    mark(u"DOS"_s);
    bench.prompts.reply(Answer::No).reply(file(u"motor.Zvd"_s));
    ASSERT_TRUE(Abrirprograma(workbench));
    EXPECT_EQ(marked(), u"UNO"_s);
    EXPECT_EQ(servicios.path, file(u"motor.Zvd"_s));
    EXPECT_EQ(servicios.Dirzvd, bench.folder.path());
}

TEST_F(ProgramFiles, WhatAnotherRunHasSavedIsNotWrittenOverUnasked) {
    saveAs(u"motor.Zvd"_s);
    Workbench other(bench.folder.path(), bench.settings, bench.prompts);
    ASSERT_TRUE(Abrirprograma(other, file(u"motor.Zvd"_s)));
    ASSERT_TRUE(Guardarprograma(other, Save::Here));
    QFile saved(file(u"motor.Zvd"_s));
    ASSERT_TRUE(saved.open(QIODevice::ReadWrite));
    ASSERT_TRUE(saved.setFileTime(QDateTime::currentDateTime().addSecs(60),
                                  QFileDevice::FileModificationTime));
    saved.close();
    const std::optional<QByteArray> theirs = readFile(saved.fileName());

    mark(u"UNO"_s);
    bench.prompts.reply(Answer::No);
    EXPECT_FALSE(Guardarprograma(workbench, Save::Here));
    EXPECT_EQ(readFile(saved.fileName()), theirs);
    EXPECT_TRUE(programa.marks.Modificado);
    bench.prompts.reply(Answer::Yes);
    EXPECT_TRUE(Guardarprograma(workbench, Save::Here));
    EXPECT_TRUE(Guardarprograma(workbench, Save::Here)) << "it is this run's again";

    // Here the archive of a revision has the name of the open file.
    saveAs(u"motor_V_01_01.Zvd"_s);
    workbench.file.written = workbench.file.written.addSecs(-60);
    bench.prompts.reply(u"Cambios"_s).reply(Answer::Yes).reply(Answer::No);
    EXPECT_FALSE(Cambiarversiones(workbench, Change::Revision));
}

TEST_F(ProgramFiles, WhatWasSetUpIsSavedWithoutBlocks) {
    saveAs(u"motor.Zvd"_s);
    programa.Borra();
    mark(u"UNO"_s);
    bench.prompts.cancel();
    EXPECT_FALSE(mayReplaceProgram(workbench)) << "he is asked";
    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    ASSERT_TRUE(Abrirprograma(workbench, file(u"motor.Zvd"_s)));
    EXPECT_EQ(workbench.open.programa.Cantidadmain(), 1);
}

TEST_F(ProgramFiles, NorDoesANewRevisionWriteOverIt) {
    saveAs(u"motor_V_01_01.Zvd"_s); // the archive gets this name, too
    const QString name = servicios.path;
    ASSERT_TRUE(writeFile(name, "theirs"));
    QFile saved(name);
    ASSERT_TRUE(saved.open(QIODevice::ReadWrite)
                && saved.setFileTime(QDateTime::currentDateTime().addSecs(60),
                                     QFileDevice::FileModificationTime));
    saved.close();
    bench.prompts.reply(u"Más rápido"_s).reply(Answer::Yes).reply(Answer::No);
    EXPECT_FALSE(Cambiarversiones(workbench, Change::Revision));
    EXPECT_EQ(readFile(name), QByteArray("theirs"));
    EXPECT_EQ(sistema[cell::versionTag], u"_V_01_01"_s);
}

TEST_F(ProgramFiles, NothingIsLostWhenTheUserThinksAgain) {
    saveAs(u"otro.Zvd"_s);
    servicios.path.clear();
    mark(u"UNO"_s);
    // He wants to save first, but then closes the dialog.
    bench.prompts.reply(Answer::Yes).cancel();
    EXPECT_FALSE(Abrirprograma(workbench, file(u"otro.Zvd"_s)));
    EXPECT_EQ(marked(), u"UNO"_s);
    EXPECT_TRUE(programa.marks.Modificado);

    // Or he closes the question itself, which is not a "No".
    bench.prompts.cancel();
    EXPECT_FALSE(Abrirprograma(workbench, file(u"otro.Zvd"_s)));
    EXPECT_EQ(marked(), u"UNO"_s);

    // What he opens is no program.
    ASSERT_TRUE(writeFile(file(u"carta.Zvd"_s), "Hola"));
    bench.prompts.reply(Answer::No).reply(Answer::Ok);
    EXPECT_FALSE(Abrirprograma(workbench, file(u"carta.Zvd"_s)));
    EXPECT_EQ(bench.prompts.asked.last(), u"El Archivo es Para Otro Tipo de Aplicativo"_s);
    EXPECT_EQ(marked(), u"UNO"_s);
}

TEST_F(ProgramFiles, AProgramWithoutItsLibrarySaysSo) {
    sistema.set(cell::chipLibrary, u"ZVX99SYS"_s);
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Answer::Ok);
    ASSERT_TRUE(Abrirprograma(workbench, file(u"motor.Zvd"_s)));
    EXPECT_EQ(bench.prompts.asked.last(), u"ERROR AL ABRIR EL SISTEMA"_s);
    EXPECT_TRUE(workbench.libraries.Recuperalibreria(Library::Chip, u"["_s).isEmpty());

    // A name that leads out of the folder is no library.
    sistema.set(cell::chipLibrary, u"../ZVX99SYS"_s);
    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    ASSERT_TRUE(Abrirprograma(workbench, file(u"motor.Zvd"_s)));
    EXPECT_EQ(sistema[cell::chipLibrary], u"ZVP32SYS"_s);
}

TEST_F(ProgramFiles, TemplatesBecomeProgramsWithoutAName) {
    bench.prompts.reply(Answer::Ok);
    EXPECT_FALSE(Crearplantilla(workbench, u"Taller"_s)) << "nobody would know how to use it";

    RichText &documentation = workbench.open.documentacion;
    const QString heading = u"CARACTERISTICAS\r\n"_s;
    documentation.insert(documentation.find(heading) + heading.size(), u"Para dos motores"_s);
    mark(u"UNO"_s);
    sistema.set(cell::securityCode, u"0123456789ABCDEF0123"_s);
    bench.prompts.reply(file(u"motores.Zvp"_s));
    ASSERT_TRUE(Crearplantilla(workbench, u"Taller"_s));
    EXPECT_TRUE(programa.marks.Modificado) << "a template is a copy";
    EXPECT_TRUE(servicios.Mensaje().endsWith(u" GUARDADO EXITOSAMENTE"));

    bench.prompts.reply(Answer::No).reply(file(u"motores.Zvp"_s));
    ASSERT_TRUE(Nuevaplantilla(workbench));
    EXPECT_EQ(marked(), u"UNO"_s);
    EXPECT_TRUE(servicios.path.isEmpty());
    EXPECT_TRUE(programa.marks.Modificado);
    EXPECT_EQ(workbench.open.documentacion.info.author, u""_s) << "that was the template's";
    EXPECT_EQ(sistema[cell::securityCode], u""_s) << "or its chips would take this program";
    const RichText::Info info =
        Recuperartf(file(u"motores.Zvp"_s), bench.prompts)->documentation.info;
    EXPECT_EQ(info.title, u"motores"_s);
    EXPECT_EQ(info.author, u"Taller"_s);
    EXPECT_TRUE(info.comment.startsWith(u"Para dos motores"_s));
}

TEST_F(ProgramFiles, ANewRevisionArchivesTheOldOne) {
    saveAs(u"motor.Zvd"_s);
    mark(u"UNO"_s);
    workbench.clock = [] { return QDate(2027, 3, 4).startOfDay(); };
    bench.prompts.reply(u"Más rápido"_s).reply(Answer::Yes);
    ASSERT_TRUE(Cambiarversiones(workbench, Change::Revision));
    EXPECT_EQ(servicios.Mensaje(), u"SE HA SALVADO LA VERSION _V_01_01"_s);
    EXPECT_EQ(sistema[cell::versionTag], u"_V_01_02"_s);
    EXPECT_EQ(servicios.path, file(u"motor_V_01_02.Zvd"_s));

    const std::optional<QByteArray> archive = readFile(file(u"motor_V_01_01.Zvd"_s));
    ASSERT_TRUE(archive);
    const QString lastChange = sistema[cell::lastChange];
    mark(u"DOS"_s);
    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    EXPECT_EQ(readFile(file(u"motor_V_01_01.Zvd"_s)), archive);
    ASSERT_TRUE(Abrirprograma(workbench, file(u"motor_V_01_01.Zvd"_s)));
    EXPECT_EQ(marked(), u"UNO"_s);
    EXPECT_EQ(sistema[cell::versionTag], u"_V_01_01"_s);
    EXPECT_EQ(sistema[cell::lastChange], lastChange);
}

TEST_F(ProgramFiles, ARevisionThatCannotBeArchivedChangesNothing) {
    saveAs(u"motor.Zvd"_s);
    ASSERT_TRUE(QDir(bench.folder.path()).mkdir(u"motor_V_01_01.Zvd"_s));
    mark(u"UNO"_s);
    const RichText documentation = workbench.open.documentacion;
    bench.prompts.reply(u"Más rápido"_s).reply(Answer::Yes).reply(Answer::Yes).reply(Answer::Ok);
    EXPECT_FALSE(Cambiarversiones(workbench, Change::Revision));
    EXPECT_EQ(bench.prompts.asked.last(), u"Error al Intentar Guardar el Archivo"_s);
    EXPECT_EQ(servicios.path, file(u"motor.Zvd"_s));
    EXPECT_EQ(sistema[cell::versionTag], u"_V_01_01"_s);
    EXPECT_EQ(workbench.open.documentacion, documentation);
    EXPECT_TRUE(programa.marks.Modificado);
}

TEST_F(ProgramFiles, AnArchiveTakesThePlaceOfItsFileWhateverTheCapitals) {
    saveAs(u"motor_V_01_01.zvd"_s);
    bench.prompts.reply(QString()).reply(Answer::Yes);
    ASSERT_TRUE(Cambiarversiones(workbench, Change::Revision));
    EXPECT_EQ(QDir(bench.folder.path()).entryList({u"*.Zvd"_s}, QDir::Files),
              (QStringList{u"motor_V_01_01.zvd"_s, u"motor_V_01_02.Zvd"_s}));
}

TEST_F(ProgramFiles, AVersionTagNeverLeadsToAnotherFolder) {
    ASSERT_TRUE(QDir(bench.folder.path()).mkdir(u"motor_V"_s));
    for (const QString &tag : {u"_V/../ajeno"_s, u"_V"_s}) {
        saveAs(u"motor.Zvd"_s);
        sistema.set(cell::versionTag, tag);
        bench.prompts.reply(QString()).reply(Answer::Yes);
        ASSERT_TRUE(Cambiarversiones(workbench, Change::Version));
        EXPECT_EQ(servicios.path, file(u"motor_V_02_01.Zvd"_s));
        ASSERT_TRUE(QFile::remove(file(u"motor_V_01_01.Zvd"_s)) && QFile::remove(servicios.path));
    }
    EXPECT_FALSE(QFile::exists(file(u"ajeno.Zvd"_s)));
}

TEST_F(ProgramFiles, ANewSheetKeepsWhatIsNotSaved) {
    saveAs(u"motor.Zvd"_s);
    mark(u"UNO"_s);
    Borrarprograma(workbench);
    EXPECT_EQ(marked(), u"UNO"_s);
    EXPECT_TRUE(servicios.path.isEmpty());
    bench.prompts.cancel();
    EXPECT_FALSE(Abrirprograma(workbench, file(u"motor.Zvd"_s))) << "the configuration would go";
}

TEST_F(ProgramFiles, AssemblyModeWorksOnATextOfItsOwn) {
    saveAs(u"motor.Zvd"_s);
    const std::optional<QByteArray> program = readFile(file(u"motor.Zvd"_s));
    ASSERT_TRUE(writeFile(file(u"pulsos.Asm"_s), "MCULIB_:\tEQU\tZVP32SYS\r\n\t\tNOP\r\n"));
    bench.prompts.reply(file(u"pulsos.Asm"_s));
    ASSERT_TRUE(Edicionasm(workbench));
    EXPECT_TRUE(servicios.assemblyMode);
    EXPECT_TRUE(programa.marks.Ensamblable);

    servicios.assemblyText += u"\t\tRTS\r\n"_s;
    programa.marks.Modificado = true;
    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    EXPECT_TRUE(readFile(file(u"pulsos.Asm"_s))->contains("RTS"));
    EXPECT_EQ(readFile(file(u"motor.Zvd"_s)), program);

    // What its file cannot hold is not called saved.
    servicios.assemblyText += u"; 10 kΩ\r\n"_s;
    programa.marks.Modificado = true;
    bench.prompts.reply(Answer::Ok);
    EXPECT_FALSE(Guardarprograma(workbench, Save::Here));
    EXPECT_THAT(bench.prompts.asked.last().toStdString(), testing::EndsWith("\"Ω\" de la línea 4"));
    EXPECT_TRUE(programa.marks.Modificado);
    EXPECT_FALSE(readFile(file(u"pulsos.Asm"_s))->contains("10 k"));
    servicios.assemblyText.remove(u'Ω');

    // Leaving asks first; who cancels then keeps the text.
    programa.marks.Modificado = true;
    servicios.Archivoasm.clear();
    bench.prompts.reply(Answer::Yes).cancel();
    EXPECT_FALSE(Edicionasm(workbench));
    bench.prompts.reply(Answer::No).cancel().cancel(); // neither a program nor a chip
    EXPECT_FALSE(Edicionasm(workbench));
    EXPECT_TRUE(servicios.assemblyMode);
    EXPECT_TRUE(programa.marks.Modificado);
    EXPECT_TRUE(servicios.assemblyText.contains(u"RTS"_s));
    bench.prompts.reply(Answer::No).reply(file(u"motor.Zvd"_s));
    EXPECT_TRUE(Edicionasm(workbench));
    EXPECT_FALSE(servicios.assemblyMode);
    EXPECT_EQ(servicios.path, file(u"motor.Zvd"_s));
}

TEST_F(ProgramFiles, AnAssemblyTemplateIsChangedOnlyByWhoOpensIt) {
    const QString plt = file(u"base.Plt"_s);
    ASSERT_TRUE(writeFile(plt, "\t\tNOP\r\n"));
    bench.prompts.reply(plt);
    ASSERT_TRUE(Edicionasm(workbench));
    EXPECT_EQ(servicios.Archivoasm, u"");
    ASSERT_TRUE(Abrirprograma(workbench, plt));
    EXPECT_EQ(servicios.Archivoasm, plt);
    bench.prompts.reply(plt);
    ASSERT_TRUE(Nuevaplantilla(workbench));
    EXPECT_EQ(servicios.Archivoasm, u"");
}

TEST_F(ProgramFiles, ChangingTheChipNeedsItsLibrary) {
    sistema.set(cell::oscillator, u"9830400"_s);
    bench.prompts.reply(file(u"Zvs/ZVX99SYS.Zvl"_s)).reply(Answer::Ok);
    EXPECT_FALSE(Cambiarchip(workbench));
    EXPECT_EQ(sistema[cell::chipLibrary], u"ZVP32SYS"_s);
    EXPECT_EQ(sistema[cell::oscillator], u"9830400"_s);

    bench.useChip(u"[VALORES POR DEFECTO]\n<0055>=OTRO:\n"_s, u"ZVX99SYS"_s);
    bench.prompts.reply(file(u"Zvs/ZVX99SYS.Zvl"_s));
    EXPECT_TRUE(Cambiarchip(workbench));
    EXPECT_EQ(sistema[cell::chip], u"OTRO"_s);
    EXPECT_TRUE(sistema[cell::oscillator].isEmpty());
}

TEST_F(ProgramFiles, ExportsGoToTheFileThatWasChosen) {
    EXPECT_FALSE(Guardarasm(workbench, u"NOP"_s)) << "the program has no file yet";
    saveAs(u"motor.Zvd"_s);
    leaveImage("S9");
    const struct {
        QString chosen, written;
    } cases[]{
        {u"a.b"_s, u"a.b.Sx"_s},
        {u"c.sx"_s, u"c.sx"_s},
        {u"d.Sx.old"_s, u"d.Sx"_s},
    };
    for (const auto &[chosen, written] : cases) {
        bench.prompts.reply(file(chosen));
        EXPECT_TRUE(Guardars19(workbench));
        EXPECT_EQ(readFile(file(written)), "S9") << written.toStdString();
    }
    bench.prompts.reply(file(u"a"_s)).reply(file(u"motor.Rpt"_s));
    EXPECT_FALSE(Guardarasm(workbench, {})) << "nothing has been generated";
    EXPECT_TRUE(Guardarasm(workbench, u"NOP"_s));
    EXPECT_TRUE(QFile::exists(file(u"a.ASM"_s)));
    EXPECT_TRUE(Generareporte(workbench));
    EXPECT_EQ(readFile(file(u"motor.Rpt"_s))->count('\n'), Sistema61::Entradas + 1);
}

/// Another run builds while the dialog stands open.
TEST_F(ProgramFiles, TheExportedImageIsTheOneThatWasBuilt) {
    struct : ScriptedPrompts {
        QString image;
        QString saveFile(const File &file) override {
            EXPECT_TRUE(writeFile(image, "another"));
            return ScriptedPrompts::saveFile(file);
        }
    } user;
    user.image = file(u"X.Sx"_s);
    Workbench run(bench.folder.path(), bench.settings, user);
    ASSERT_TRUE(writeFile(user.image, "S9"));
    run.image.written = QFileInfo(user.image).lastModified();
    user.reply(file(u"motor.Sx"_s));
    EXPECT_TRUE(Guardars19(run));
    EXPECT_EQ(readFile(file(u"motor.Sx"_s)), "S9");
}

#ifdef Q_OS_UNIX
TEST_F(ProgramFiles, WhatDoesNotFitOnTheDiskIsNeitherSavedNorLost) {
    const QByteArray longText(200, 'x');
    saveAs(u"motor.Zvd"_s);
    leaveImage("S9" + longText);
    const struct {
        QString name;
        std::function<bool()> write;
    } commands[]{
        {u"motor.Zvd"_s, [&] { return Guardarprograma(workbench, Save::As); }},
        {u"motor.Sx"_s, [&] { return Guardars19(workbench); }},
        {u"motor.ASM"_s, [&] { return Guardarasm(workbench, QString::fromLatin1(longText)); }},
        {u"motor.Rpt"_s, [&] { return Generareporte(workbench); }},
    };
    for (const auto &[name, write] : commands) {
        ASSERT_TRUE(writeFile(file(name), "old"));
        programa.marks.Modificado = true;
        bench.prompts.reply(file(name)).reply(Answer::Ok);
        {
            const NearlyFullDisk disk(100);
            EXPECT_FALSE(write()) << name.toStdString();
        }
        EXPECT_TRUE(bench.prompts.asked.last().startsWith(u"Error al Intentar Guardar"))
            << bench.prompts.asked.last().toStdString();
        EXPECT_EQ(readFile(file(name)), "old") << name.toStdString();
        EXPECT_TRUE(programa.marks.Modificado);
    }
}
#endif

} // namespace
