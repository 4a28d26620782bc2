#include "platform/codepage.h"
#include "platform/settings.h"
#include "platform/whole_file.h"
#include "project/document_file.h"
#include "project/documentation.h"
#include "support/blocks.h"
#include "support/test_workbench.h"

#include <gmock/gmock.h>

#ifdef Q_OS_UNIX
#include <random>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>
#endif

namespace {

class Documents : public testing::Test {
protected:
    TestWorkbench bench;
    QString path = bench.folder.filePath(u"motor.Zvd"_s);

    ProgramDocument example() {
        ProgramDocument document;
        document.programa = exampleProgram();
        document.programa.Rutinas = u"PESAR:\r\n\t\tRTS"_s;
        document.programa.Devices = u"[[ESPERA]]\r\n\t\tNOP\r\n[[FIN_DISPOSITIVOS]]"_s;
        document.documentacion = defaultDocumentation();
        document.sistema.set(cell::chip, u"MC68HC908GP32"_s);
        document.sistema.Interfaz(3, row::ramVariables, u"1: PESO"_s);
        return document;
    }
    bool save(ProgramDocument &document) {
        return Guardaprincipal(path, document, bench.workbench.build);
    }
    std::optional<ProgramDocument> read() {
        return Recuperaprincipal(path, bench.settings, bench.prompts);
    }
};

TEST_F(Documents, ComeBackUnchanged) {
    ProgramDocument stored = example();
    // What looks like a part of the file is still the user's text.
    stored.programa.Main(Programa61::RowComment, 3, u"ver [RUTINAS] y [MAPA]"_s);
    stored.programa.Main(Programa61::OperandValue, 3, u"LV[DISPOSITIVOS]"_s);
    stored.sistema.Interfaz(4, row::ramVariables, u"A\tB\r\nC\u2028{\\} ñ €"_s);
    stored.programa.Rutinas += u"\r\n[fin programa]\t\t\r\n[FIN PROGRAMA]\t\t\r\n[DISPOSITIVOS]"_s;
    stored.documentacion.insert(stored.documentacion.find(u"DEFINICION"),
                                u"\r\n[FIN RTF_ZVD_FILE]\r\n"_s);
    stored.documentacion.setStyle(0, 4, {.font = {}, .bold = true});
    stored.documentacion.info = {u"Motor"_s, u"Taller"_s, u"Una prueba"_s};
    ASSERT_TRUE(save(stored));

    std::optional<ProgramDocument> found = read();
    ASSERT_TRUE(found);
    EXPECT_EQ(found->programa.Arrmain(), stored.programa.Arrmain());
    EXPECT_EQ(found->programa.Arrmapa(), stored.programa.Arrmapa());
    EXPECT_EQ(
        found->programa.Rutinas,
        u"PESAR:\r\n\t\tRTS\r\n[fin programa]\t\t\r\n [FIN PROGRAMA]\t\t\r\n [DISPOSITIVOS]"_s);
    EXPECT_EQ(found->programa.Devices, stored.programa.Devices);
    EXPECT_EQ(found->documentacion, stored.documentacion);
    EXPECT_EQ(found->sistema.Interfaz(4, row::ramVariables), u"A B  C {\\} ñ €"_s);
    EXPECT_EQ(found->sistema[cell::chip], u"MC68HC908GP32"_s);

    // From now on nothing moves, however often it is saved.
    ASSERT_TRUE(save(*found));
    const std::optional<QByteArray> once = readFile(path);
    found = read();
    ASSERT_TRUE(found && save(*found));
    EXPECT_EQ(readFile(path), once);
}

TEST_F(Documents, KeepTheOptionsOfThisComputer) {
    ProgramDocument stored = example();
    stored.sistema.set(cell::portNumber, u"7"_s);
    ASSERT_TRUE(save(stored));
    storeSetting(bench.settings, u"Zelvatronic Puerto_Serial_"_s, u"3"_s);
    EXPECT_EQ(read()->sistema[cell::portNumber], u"3"_s);
}

TEST_F(Documents, MayBePlainTextsOfOlderVersions) {
    ProgramDocument stored = example();
    ASSERT_TRUE(save(stored));
    QString body = Recuperartf(path, bench.prompts)->body;
    body.replace(u"64\t\r\n\r\n"_s, u"64\t\r\nHecho en 1999\r\n"_s);
    ASSERT_TRUE(writeFile(path, toCodePage(body)));

    const std::optional<ProgramDocument> found = read();
    ASSERT_TRUE(found);
    EXPECT_EQ(found->programa.Arrmain(), stored.programa.Arrmain());
    EXPECT_THAT(found->documentacion.text().toStdString(), testing::HasSubstr("Hecho en 1999"));
}

TEST_F(Documents, AreRefusedWhenTheyAreNotWhole) {
    ProgramDocument stored = example();
    ASSERT_TRUE(save(stored));
    const QString whole = Recuperartf(path, bench.prompts)->body;
    const auto damaged = [&](const QString &part, const QString &replacement) {
        EXPECT_TRUE(whole.contains(part)) << part.toStdString();
        QString body = whole;
        return body.replace(body.indexOf(part), part.size(), replacement);
    };
    const struct {
        const char *damage;
        QString body;
    } cases[]{
        {"cut", whole.first(whole.size() / 2)},
        {"no program", u"Hola"_s},
        {"no configuration", damaged(u"[CONFIGURA]"_s, u"[CONF"_s)},
        {"settings are missing", damaged(u"[CONFIGURA]\t124"_s, u"[CONFIGURA]\t125"_s)},
        {"a row of settings too many",
         damaged(u"[CONFIGURA]\t124\t"_s, u"[CONFIGURA]\t124\t\r\n"_s + QString(40, u'\t'))},
        {"no segments", damaged(u"[MAPA]\t 452"_s, u"[MAPA]\t 0"_s)},
        {"negative rows", damaged(u" 1\t 1\t 1\t"_s, u" 1\t 1\t-1\t"_s)},
        {"more rows than a program has", damaged(u" 1\t 1\t 1\t"_s, u" 1\t 1\t 3999\t"_s)},
        {"no blocks", damaged(u"[PROGRAMA]\t 6"_s, u"[PROGRAMA]\t 0"_s)},
        {"fewer blocks than segments speak of", damaged(u"[PROGRAMA]\t 6"_s, u"[PROGRAMA]\t 5"_s)},
        {"more blocks than are there", damaged(u"[PROGRAMA]\t 6"_s, u"[PROGRAMA]\t 7"_s)},
    };
    for (const auto &[damage, body] : cases) {
        ASSERT_TRUE(writeFile(path, toCodePage(body)));
        bench.prompts.reply(Prompts::Answer::Ok); // to the message, and there is only one
        EXPECT_FALSE(read()) << damage;
    }
}

TEST_F(Documents, AreRefusedWhereverTheyWereCutOff) {
    ProgramDocument stored = example();
    stored.programa.Main(Programa61::RowComment, 3, u"{a}"_s);
    ASSERT_TRUE(save(stored));
    const QByteArray whole = readFile(path).value();
    for (qsizetype length = 500; length < whole.size(); length += 997) {
        ASSERT_TRUE(writeFile(path, whole.first(length)));
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_FALSE(read()) << length << " of " << whole.size() << " bytes";
    }
}

#ifdef Q_OS_UNIX
TEST_F(Documents, SurviveAProgramKilledWhileItSaves) {
    ProgramDocument document = example();
    ASSERT_TRUE(save(document));
    std::minstd_rand random(1);
    for (int kill = 0; kill < 100; ++kill) {
        const pid_t child = fork();
        if (child == 0) {
            for (int i = 0;; ++i) {
                document.sistema.Interfaz(0, row::definitions, QString::number(i));
                (void)save(document);
            }
        }
        ASSERT_GT(child, 0);
        usleep(useconds_t(random() % 5000));
        ::kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::optional<ProgramDocument> found = read();
        ASSERT_TRUE(found) << "after kill " << kill;
        ASSERT_EQ(found->programa.Arrmain(), document.programa.Arrmain());
    }
}
#endif

TEST_F(Documents, ClearAwayWhatAKilledSaveLeftButNoCopyOfTheUsers) {
    const QFileInfo file(path);
    const QString sign = file.dir().filePath(u'.' + file.fileName() + u".saving"_s);
    QFile copy(path + u".backup"_s);
    ASSERT_TRUE(copy.open(QIODevice::WriteOnly));
    copy.setFileTime(QDateTime::currentDateTime().addDays(-1), QFile::FileModificationTime);
    ASSERT_TRUE(writeFile(sign, {}) && writeFile(path + u".qXbTza"_s, "{\\rtf1"));

    ProgramDocument document = example();
    ASSERT_TRUE(save(document));
    EXPECT_EQ(file.dir().entryList({u'*' + file.fileName() + u'*'}, QDir::Files | QDir::Hidden),
              (QStringList{file.fileName(), file.fileName() + u".backup"_s}));
}

} // namespace
