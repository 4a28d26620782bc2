#include "build/assembler/assembler_run.h"
#include "build/assembler/listing.h"
#include "files/text_file.h"
#include "platform/whole_file.h"

#include <QDir>
#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace {

class AssemblerRun : public testing::Test {
protected:
    QTemporaryDir folder;
    Folders folders{folder.path()};
    Busy busy;

    AssemblyResult run(const QString &text, const QString &assembler = QStringLiteral(ZVD_AHC08)) {
        return runAssembler(assembler, text, folders, busy);
    }
    bool hasImage() const { return QFile::exists(folder.filePath(u"X.Sx"_s)); }
};

TEST_F(AssemblerRun, GivesImageAndListing) {
    const AssemblyResult result = run(u"\t\tORG\t$0040\r\nPESO:\t\tDS.B\t2\r\n"
                                      u"\t\tORG\t$8000\r\nROMES0_:\t\tNOP\r\nEST066_:\t\tNOP\r\n"
                                      u"EST067_:\t\tRTS\r\n"_s);
    EXPECT_TRUE(result.succeeded()) << result.failure.toStdString();
    EXPECT_TRUE(hasImage());

    const Listing listing = readListing(*Recuperacadena(folder.filePath(u"X.Lst"_s)));
    EXPECT_EQ(listing.addresses.value(u"PESO"_s), 0x40);

    Sistema61 sistema;
    sistema.set(cell::ramStart, u"0040"_s);
    sistema.set(cell::ramEnd, u"023F"_s);
    sistema.set(cell::romStart, u"8000"_s);
    sistema.set(cell::romEnd, u"FDFF"_s);
    EXPECT_EQ(reportMemory(sistema, listing).text(),
              u"FLASH: 3 DE 32256 BYTES (0 %)   RAM: 2 DE 512 BYTES (0 %)"_s);
    sistema.set(cell::romEnd, u"8001"_s);
    EXPECT_FALSE(reportMemory(sistema, listing).fits);

    sistema.set(cell::stateForms, u"R,"_s);
    sistema.Interface(0, 0, u"CERRADA"_s);
    sistema.Interface(1, 0, u"ABIERTA"_s);
    EXPECT_EQ(Estados(sistema, listing),
              QString(14, u' ') + u"||00,01,R007CERRADA||00,02,R007ABIERTA||"_s);
}

TEST_F(AssemblerRun, TellsWhatIsWrongAndLeavesNoImage) {
    ASSERT_TRUE(run(u"\t\tORG\t$8000\r\n\t\tNOP\r\n"_s).succeeded());
    const AssemblyResult result = run(u"\t\tORG\t$8000\r\n\t\tLDA\tPESO\r\n\t\tNOPE\r\n"_s);
    ASSERT_EQ(result.errors.size(), 2);
    EXPECT_EQ(result.errors[0].line, 2);
    EXPECT_EQ(result.errors[1].source, u"NOPE"_s);
    EXPECT_FALSE(hasImage());
}

TEST_F(AssemblerRun, FailsWithAReason) {
    EXPECT_FALSE(run(u"\t\tNOP\r\n"_s, u"/nowhere/ahc08"_s).failure.isEmpty());
    EXPECT_FALSE(run(u"\t\tNOP\r\n"_s, u"/bin/true"_s).failure.isEmpty()) << "no image came out";
    folders = Folders(folder.filePath(u"missing"_s));
    EXPECT_FALSE(run(u"\t\tNOP\r\n"_s).failure.isEmpty());
}

TEST_F(AssemblerRun, OldFilesGoBeforeABuildAndTheUsersStay) {
    for (const char *name : {"X.Asm", "X.Lst", "X.Sx", "pulsos.Asm", "motor.Sx"})
        ASSERT_TRUE(writeFile(folder.filePath(QString::fromLatin1(name)), "x"));
    Purgar(folders, u"asm;lst;Sx;map;"_s);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files),
              (QStringList{u"motor.Sx"_s, u"pulsos.Asm"_s}));
}

} // namespace
