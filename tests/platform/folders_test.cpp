#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "support/printers.h"

#include <QDir>
#include <QFile>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

void write(const QString &path, const QByteArray &bytes) {
    QFile file(path);
    ASSERT_TRUE(QDir().mkpath(folderOf(path)) && file.open(QIODevice::WriteOnly)
                && file.write(bytes) == bytes.size());
}

QByteArray read(const QString &path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : "missing";
}

class ProgramFolder : public testing::Test {
protected:
    QTemporaryDir m_temporary;
    const QString installed = m_temporary.filePath(u"installed"_s);
    const QString program = m_temporary.filePath(u"user/Zvd Plus"_s);
    const Folders folders{program};
};

TEST_F(ProgramFolder, IsFilledWithoutTouchingTheUsersFiles) {
    write(installed + u"/Zvs/Zelvatronic.Zvm"_s, "new");
    write(installed + u"/Zvs/ZVP32SYS.Zvl"_s, "library");
    write(installed + u"/Zvd/Ejemplos/motor.Zvd"_s, "sample");
    QFile::setPermissions(installed + u"/Zvs/ZVP32SYS.Zvl"_s, QFile::ReadOwner);
    write(program + u"/ZVS/zelvatronic.zvm"_s, "the user's");

    ASSERT_EQ(fillProgramFolder(program, installed), u"");
    EXPECT_EQ(read(folders.path(u"Zvs/Zelvatronic.Zvm"_s)), "the user's");
    EXPECT_EQ(read(folders.path(u"Zvs/ZVP32SYS.Zvl"_s)), "library");
    EXPECT_EQ(read(folders.path(u"Zvd/Ejemplos/motor.Zvd"_s)), "sample");
    EXPECT_TRUE(QFile::permissions(folders.path(u"Zvs/ZVP32SYS.Zvl"_s)) & QFile::WriteOwner);
    EXPECT_EQ(QDir(program).entryList(QDir::AllEntries | QDir::NoDotAndDotDot, QDir::Name),
              (QStringList{u"Asm"_s, u"S19"_s, u"Tutoriales"_s, u"ZVS"_s, u"Zvd"_s, u"Zvh"_s,
                           u"Zvo"_s, u"Zvp"_s}));
}

TEST_F(ProgramFolder, FollowsANewerInstallationButNotOverTheUsersChanges) {
    const QString library = u"/Zvs/ZVP32SYS.Zvl"_s, sample = u"/Zvd/motor.Zvd"_s;
    for (const QString &name : {library, sample})
        write(installed + name, "first");
    ASSERT_EQ(fillProgramFolder(program, installed), u"");
    write(program + sample, "the user's");
    for (const QString &name : {library, sample})
        write(installed + name, "second");
    ASSERT_EQ(fillProgramFolder(program, installed), u"");
    EXPECT_EQ(read(program + library), "second");
    EXPECT_EQ(read(program + sample), "the user's");
}

TEST_F(ProgramFolder, IsMadeWithoutInstalledData) {
    EXPECT_EQ(fillProgramFolder(program, installed), u"");
    EXPECT_TRUE(QFileInfo(folders.path(u"Asm"_s)).isDir());
}

TEST_F(ProgramFolder, NamesWhatCannotBeWritten) {
    write(installed + u"/Zvs/Sub/a.Zvl"_s, "a");
    write(program + u"/Zvs/Sub"_s, "a file in the place of the folder");
    EXPECT_EQ(fillProgramFolder(program, installed), folders.path(u"Zvs/Sub/a.Zvl"_s));

    write(m_temporary.filePath(u"file"_s), "");
    EXPECT_EQ(fillProgramFolder(m_temporary.filePath(u"file"_s), installed),
              joined(m_temporary.filePath(u"file"_s), u"Zvs"_s));
}

TEST_F(ProgramFolder, AFailedCopyLeavesNothing) {
    // Reading this one fails after it was opened.
    ASSERT_TRUE(QDir().mkpath(installed + u"/Zvs"_s));
    ASSERT_TRUE(QFile::link(u"/proc/self/mem"_s, installed + u"/Zvs/broken.Zvl"_s));
    EXPECT_EQ(fillProgramFolder(program, installed), folders.path(u"Zvs/broken.Zvl"_s));
    EXPECT_TRUE(QDir(folders.path(u"Zvs"_s)).isEmpty());
}

TEST(DefaultProgramFolder, IsTheUsersUnlessAnotherIsNamed) {
    const QByteArray before = qgetenv("ZVD_FOLDER");
    qputenv("ZVD_FOLDER", "/tmp/x/../mine");
    EXPECT_EQ(defaultProgramFolder(), QDir::cleanPath(u"/tmp/mine"_s));
    qunsetenv("ZVD_FOLDER");
    EXPECT_EQ(QDir(folderOf(defaultProgramFolder())),
              QDir(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)));
    EXPECT_EQ(fileNameOf(defaultProgramFolder()), u"Zvd Plus");
    if (!before.isEmpty())
        qputenv("ZVD_FOLDER", before);
}

} // namespace
