#include "build/assembler/listing.h"
#include "chip/test_chip.h"
#include "files/library_file.h"
#include "files/text_file.h"
#include "workbench/build_bench.h"

#include <QLockFile>

#ifdef Q_OS_UNIX
#include "support/nearly_full_disk.h"
#endif

namespace {

using testing::StartsWith;

TEST_F(Build, GoesFromTheStoredProgramToAnImageThatRuns) {
    EXPECT_EQ(build(), "ERROR M:0000 Cambie el nombre de la aplicación");
    saveAs(u"motor.Zvd"_s);
    ASSERT_TRUE(Abrirprograma(workbench, servicios.path));
    EXPECT_EQ(build(), "");
    EXPECT_THAT(servicios.Mensaje().toStdString(), StartsWith("FLASH: "));
    EXPECT_TRUE(readFile(bench.folder.filePath(u"motor.ASM"_s)));

    const std::optional<QByteArray> image = readFile(bench.folder.filePath(u"X.Sx"_s));
    ASSERT_TRUE(image);
    const Listing listing = readListing(*Recuperacadena(bench.folder.filePath(u"X.Lst"_s)));
    TestChip chip(*image);
    chip.run(300ms);
    EXPECT_EQ(chip.byte(listing.addresses[u"DAT00_"_s]), 7);

    // Nothing has changed: nothing is built.
    ASSERT_TRUE(writeFile(bench.folder.filePath(u"X.Lst"_s), "old"));
    EXPECT_EQ(build(), "");
    EXPECT_EQ(readFile(bench.folder.filePath(u"X.Lst"_s)), "old");
}

TEST_F(Build, DoesNotTakeTheImageOfAnotherProgramForItsOwn) {
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");
    const QString path = bench.folder.filePath(u"X.Sx"_s);
    const std::optional<QByteArray> own = readFile(path);
    // Two programs are at work in the same folder, and the other one builds its image.
    ASSERT_TRUE(writeFile(path, "S9030000FC\r\n"));
    QFile image(path);
    ASSERT_TRUE(image.open(QIODevice::ReadWrite));
    ASSERT_TRUE(image.setFileTime(QDateTime::currentDateTime().addSecs(1),
                                  QFileDevice::FileModificationTime));
    EXPECT_FALSE(hasImage());
    EXPECT_EQ(build(), "");
    EXPECT_EQ(readFile(path), own);
}

/// Else nobody would read the new ones.
TEST_F(Build, TellsEachRemarkOnce) {
    const auto buildAnew = [&] {
        bench.prompts.asked.clear();
        Actualizable(programa.marks, u"MEC");
        EXPECT_EQ(build(), "");
        return servicios.Mensaje().toStdString();
    };
    const QString unwritten = u"[REGTMP0]"_s;
    const int row = place(copyByte, segment::normalTasks, {unwritten, u"PESO"_s});
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_THAT(buildAnew(), testing::EndsWith("   AVISOS: 1"));
    EXPECT_THAT(buildAnew(), testing::EndsWith("   AVISOS: 1"));
    EXPECT_EQ(bench.prompts.asked, QStringList());

    workbench.open.sistema.Interfaz(1, row::ramVariables, u"1: GRADOS"_s);
    place(copyByte, segment::normalTasks, {u"GRADOS"_s, u"PESO"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_THAT(buildAnew(), testing::EndsWith("   AVISOS: 2"));
    EXPECT_THAT(bench.prompts.asked.first().toStdString(),
                testing::AllOf(testing::HasSubstr("GRADOS"), testing::HasSubstr("[REGTMP0]")));

    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    ASSERT_TRUE(Abrirprograma(workbench, servicios.path));
    bench.prompts.reply(Prompts::Answer::Ok);
    buildAnew();
    programa.Main(Programa61::OperandValue, row, u"PESO"_s);
    EXPECT_THAT(buildAnew(), testing::EndsWith("   AVISOS: 1"));
    programa.Main(Programa61::OperandValue, row + 1, u"PESO"_s);
    EXPECT_THAT(buildAnew(), testing::Not(testing::HasSubstr("AVISOS")));
}

/// Who leaves one thing as it is has to hear of the next.
TEST_F(Build, ARemarkThatIsKnownHidesNoOther) {
    constexpr int delayDevice = 68, sheet = segment::initialization; // where no timer ends
    Sistema61 &sistema = workbench.open.sistema;
    for (int entry = 1; const QString &name : u"UNO DOS TRES"_s.split(u' '))
        sistema.Interfaz(entry++, row::ramVariables, u"1: "_s + name);
    const auto delayBy = [&](int clock, const QString &count, int segment) {
        return place(
            delayDevice, segment,
            {u"[VERDADERO]"_s, u"3"_s, decimal(clock) + u",CLOCK_"_s, count, u"[BITTMPA]"_s});
    };
    const auto remarksOfBuild = [&](bool hasNews = true) {
        bench.prompts.asked.clear();
        shownRows.clear();
        Actualizable(programa.marks, u"MEC");
        if (hasNews)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        return bench.prompts.asked.join(u'|').toStdString();
    };
    saveAs(u"motor.Zvd"_s);
    const int first = delayBy(1, u"UNO"_s, sheet);
    EXPECT_THAT(remarksOfBuild(), StartsWith("Este Temporizador no Llega a Contar"));
    const int second = delayBy(3, u"DOS"_s, sheet);
    EXPECT_THAT(remarksOfBuild(), testing::EndsWith("(Hay 2 Dispositivos Así)"));
    EXPECT_EQ(shownRows, QList<int>{second});
    EXPECT_EQ(remarksOfBuild(false), "");
    programa.removeRow(first);
    addRows(programa, sheet, -1);
    EXPECT_THAT(remarksOfBuild(), StartsWith("Este Temporizador no Llega a Contar"));
    EXPECT_EQ(shownRows, QList<int>{first}) << "where the second one is now";

    delayBy(1, u"TRES"_s, segment::normalTasks);
    for (const auto &[clock, name] : {std::pair(0, u"5 SEG."_s), {2, u"9 SEG."_s}}) {
        sistema.set(inRows(cell::firstClock, clock), name);
        EXPECT_THAT(remarksOfBuild(), testing::HasSubstr(name.toStdString() + " Dura Ahora"));
    }
}

/// The wrong name is what the user has to see.
TEST_F(Build, TellsNothingBesideAFailure) {
    delay(2);
    delay(3);
    copy(u"NADIE"_s);
    const int wrong = programa.Cantidadmain();
    saveAs(u"motor.Zvd"_s);
    bench.prompts.asked.clear();
    EXPECT_THAT(build(), StartsWith("ERROR A:"));
    EXPECT_EQ(bench.prompts.asked, QStringList());
    EXPECT_EQ(shownRows, QList<int>{wrong});

    programa.Main(Programa61::OperandValue + 1, wrong, u"PESO"_s);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked.size(), 1);
    EXPECT_THAT(servicios.Mensaje().toStdString(), StartsWith("FLASH"));
}

TEST_F(Build, TellsWhenTheStackMayReachTheVariables) {
    callRoutine(u"HONDA"_s);
    programa.Rutinas = u"HONDA:\tAIS\t#-30\r\n\t\tAIS\t#30\r\n\t\tRTS"_s;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set(cell::stackLength, u"16"_s);
    sistema.Interfaz(0, row::ramVectors, u"DATOS"_s);
    saveAs(u"motor.Zvd"_s);
    for (const int length : {460, 480}) {
        sistema.Interfaz(0, row::ramVectors + 1, QString::number(length));
        Actualizable(programa.marks, u"MEC");
        if (length == 480)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
    }
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("La Pila Puede Llegar a 38 Bytes, y las Variables Solo le Dejan 21"));
}

TEST_F(Build, LeadsToTheBlockThatIsWrong) {
    copy(u"NADIE"_s);
    const int wrong = programa.Cantidadmain();
    saveAs(u"motor.Zvd"_s);
    EXPECT_THAT(build(), StartsWith("ERROR A:000" + std::to_string(wrong) + " "));
    EXPECT_EQ(shownRows, QList<int>{wrong});
    EXPECT_FALSE(hasImage());
}

/// A call then leads beyond the last address, and the block that makes it is not to blame.
TEST_F(Build, SaysThatAProgramHasOutgrownTheFlash) {
    callRoutine(u"ULTIMA"_s);
    for (const int length : {31'300, 32'000, 33'000}) {
        programa.Rutinas = u"\t\tDS.B\t!%1\r\nULTIMA:\tRTS"_s.arg(length);
        saveAs(u"motor.Zvd"_s);
        Actualizable(programa.marks, u"MEC");
        EXPECT_THAT(build(), testing::EndsWith("El programa no cabe en la memoria flash"));
    }
}

TEST_F(Build, LeadsToTheLineOfARoutineThatIsNotUnderstood) {
    saveAs(u"motor.Zvd"_s);
    programa.Rutinas = u"AQUI:\tRTS\r\n\tLDA\t[PESO]"_s;
    const std::optional<BuildFailure> failure = Generarcodhex(workbench);
    ASSERT_TRUE(failure);
    EXPECT_THAT(failure->message.toStdString(), testing::HasSubstr("[<:NOMBRE>]   LDA\t[PESO]"));
    EXPECT_EQ(shownRoutines, QList<int>{12});
}

TEST_F(Build, HasNoImageWithoutTheWholeTemplate) {
    saveAs(u"motor.Zvd"_s);
    const QString path = bench.folder.filePath(u"Zvs/ZVP32SYS.Zvl"_s);
    const QString library = *Recuperacodigo(path);
    for (const qsizetype length :
         {library.indexOf(u"[SISTEMA OPERATIVO]"), library.lastIndexOf(u"VECT")}) {
        ASSERT_TRUE(writeFile(path, scrambled(library.first(length))));
        workbench.libraries.loadChip(u"ZVP32SYS"_s);
        Actualizable(programa.marks, u"MEC");
        EXPECT_THAT(build(), testing::EndsWith("LA LIBRERIA DEL MICROCONTROLADOR ESTA INCOMPLETA"));
        EXPECT_FALSE(hasImage());
    }
}

TEST_F(Build, LeadsToTheRoutineThatIsWrong) {
    saveAs(u"motor.Zvd"_s);
    for (const QString &wrong :
         {u"NOPE"_s, u"NOPE 3Ω"_s, u"LDQ [<:PESO>]"_s, u"LDA [<:NADIE>]"_s}) {
        programa.Rutinas = u"\r\nMALA:\r\n\t\t"_s + wrong + u"\r\n\t\tRTS\r\n"_s;
        Actualizable(programa.marks, u"MEC");
        const int place = int(programa.Rutinas.indexOf(wrong)) + 1;
        EXPECT_THAT(build(), StartsWith("ERROR R:000" + std::to_string(place)));
        EXPECT_EQ(shownRoutines, QList<int>{place});
        shownRoutines.clear();
    }
}

TEST_F(Build, SaysWhatIsMissingAndWorksTheNextTime) {
    saveAs(u"motor.Zvd"_s);
    std::swap(workbench.assembler, servicios.Dirobjeto);
    EXPECT_THAT(build(), StartsWith("ERROR M:0000 NO SE PUEDE EJECUTAR EL ENSAMBLADOR"));
    EXPECT_FALSE(hasImage());
    std::swap(workbench.assembler, servicios.Dirobjeto);

    workbench.libraries.clear();
    EXPECT_THAT(build(), StartsWith("ERROR S:0000 ERROR AL ABRIR EL SISTEMA"));
    workbench.libraries.loadChip(u"ZVP32SYS"_s);
    workbench.libraries.loadRoutines();
    EXPECT_EQ(build(), "");
    programa.Main(Programa61::OperandValue, programa.Cantidadmain(), u"123"_s);
    Actualizable(programa.marks, u"MEC");
    {
        const Busy::Scope other = workbench.busy.begin();
        EXPECT_FALSE(Compilar(workbench));
        EXPECT_THAT(build(), StartsWith("ERROR M:0000 Espere"));
    }
    EXPECT_EQ(build(), "");
    EXPECT_TRUE(workbench.compila.code().contains(u"123")); // not the code of the build before
    EXPECT_TRUE(hasImage());
}

TEST_F(Build, KeepsOutOfTheFilesOfAnotherRun) {
    saveAs(u"motor.Zvd"_s);
    QLockFile other(bench.folder.filePath(u"X.lock"_s));
    ASSERT_TRUE(other.lock());
    EXPECT_THAT(build(), StartsWith("ERROR M:0000 Otra ventana"));
    other.unlock();
    EXPECT_EQ(build(), "");

    // Its computer lost its power yesterday, and this one cannot ask for it.
    ASSERT_TRUE(writeFile(other.fileName(), "4711\nzvd\naula-07\n"_ba));
    QFile left(other.fileName());
    ASSERT_TRUE(left.open(QIODevice::ReadWrite)
                && left.setFileTime(QDateTime::currentDateTime().addDays(-1),
                                    QFileDevice::FileModificationTime));
    left.close();
    Actualizable(programa.marks, u"MEC");
    EXPECT_EQ(build(), "");
}

#ifdef Q_OS_UNIX
TEST_F(Build, AFullDiskNeverGivesAnImageThatIsNotWhole) {
    saveAs(u"motor.Zvd"_s);
    ASSERT_EQ(build(), "");
    const QString image = bench.folder.filePath(u"X.Sx"_s);
    const QByteArray whole = *readFile(image);
    const auto assembly = rlim_t(QFileInfo(generatedAssembly(workbench)).size());
    int failures = 0;
    for (rlim_t room = 0; room < 20'000; room += 400) {
        Actualizable(programa.marks, u"MEC");
        if (room < assembly)
            bench.prompts.reply(Prompts::Answer::Ok); // to the message that it cannot be written
        const NearlyFullDisk disk(room);
        if (build() == "") {
            EXPECT_EQ(readFile(image), whole) << room;
        } else {
            ++failures;
            EXPECT_FALSE(hasImage()) << room;
        }
    }
    EXPECT_GT(failures, 10);
}
#endif

TEST_F(Build, WritesTheTextAnewUnderAnotherName) {
    for (const QString &name : {u"motor.Zvd"_s, u"copia.Zvd"_s}) {
        saveAs(name);
        EXPECT_EQ(build(), "");
        EXPECT_TRUE(QFile::exists(generatedAssembly(workbench))) << name.toStdString();
    }
}

TEST_F(Build, AssemblesTheUsersOwnText) {
    const QString path = bench.folder.filePath(u"pulsos.Asm"_s);
    ASSERT_TRUE(writeFile(path, "MCULIB_:\tEQU\tZVP32SYS\r\n\t\tORG\t$8000\r\n\t\tNOP\r\n"));
    bench.prompts.reply(Prompts::Answer::No).reply(path);
    ASSERT_TRUE(Edicionasm(workbench));
    EXPECT_EQ(build(), "");
    EXPECT_TRUE(hasImage());
}

} // namespace
