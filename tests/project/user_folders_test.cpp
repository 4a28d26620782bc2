#include "platform/settings.h"
#include "project/user_folders.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

class UserFolders : public testing::Test {
protected:
    TestWorkbench bench;
    Servicios61 &servicios = bench.workbench.servicios;
    const QString documents = bench.folder.filePath(u"Documentos"_s);
    const QString work = documents + u"/Zelvatronic/"_s;

    void write(const QString &name, const QByteArray &bytes) {
        const QString path = bench.folder.filePath(name);
        ASSERT_TRUE(QDir().mkpath(QFileInfo(path).path()) && writeFile(path, bytes));
    }
    QByteArray read(const QString &name) {
        return readFile(bench.folder.filePath(name)).value_or("missing");
    }
    void run() { Distribuir(bench.workbench.folders, documents, servicios, bench.settings); }
};

TEST_F(UserFolders, StartWithTheSamples) {
    write(u"Zvd/motor.Zvd"_s, "sample");
    write(u"Asm/pulsos.Asm"_s, "sample");
    write(u"Asm/GP32.Plt"_s, "sample");
    run();
    EXPECT_EQ(readFile(work + u"Zvd/motor.Zvd"_s), "sample");
    EXPECT_EQ(readFile(work + u"Asm/GP32.Plt"_s), "sample");
    EXPECT_TRUE(QFileInfo(work + u"Tutoriales"_s).isDir());
    EXPECT_EQ(servicios.Dirzvd, work + u"Zvd"_s);
    EXPECT_EQ(setting(bench.settings, u"Zelvatronic Dirzvp"_s), work + u"Zvp"_s);

    // From now on they are the user's, and so is the choice of the folder.
    ASSERT_TRUE(writeFile(work + u"Zvd/motor.Zvd"_s, "changed"));
    ASSERT_TRUE(writeFile(work + u"Asm/GP32.Plt"_s, "changed"));
    ASSERT_TRUE(QFile::remove(work + u"Asm/pulsos.Asm"_s));
    servicios.Dirzvp = u"/otra"_s;
    run();
    EXPECT_EQ(readFile(work + u"Zvd/motor.Zvd"_s), "changed");
    EXPECT_EQ(readFile(work + u"Asm/GP32.Plt"_s), "changed");
    EXPECT_EQ(readFile(work + u"Asm/pulsos.Asm"_s), "sample");
    EXPECT_EQ(servicios.Dirzvp, u"/otra"_s);
}

TEST_F(UserFolders, TakeInLooseFilesWithoutReplacingTheUsers) {
    for (const QString &folder : {u"Zvd/"_s, u"Zvs/"_s}) {
        write(folder + u"motor.Zvd"_s, "old");
        write(folder + u"Zelvatronic.zvq"_s, "old");
        write(folder + u"ZVP32SYS.Zvl"_s, "old");
    }
    for (const QString &name :
         {u"motor.Zvd"_s, u"bomba.Zvd"_s, u"Zelvatronic.zvq"_s, u"ZVP32SYS.Zvl"_s})
        write(name, "new");
    servicios.path = bench.folder.filePath(u"bomba.Zvd"_s);
    run();
    EXPECT_EQ(read(u"Zvd/motor.Zvd"_s), "old");
    EXPECT_EQ(read(u"motor.Zvd"_s), "new");
    EXPECT_EQ(read(u"Zvs/Zelvatronic.zvq"_s), "old");
    EXPECT_EQ(read(u"Zelvatronic.zvq"_s), "new");
    EXPECT_EQ(read(u"Zvs/ZVP32SYS.Zvl"_s), "new");
    EXPECT_EQ(read(u"ZVP32SYS.Zvl"_s), "missing");
    EXPECT_EQ(read(u"Zvd/bomba.Zvd"_s), "new");
    EXPECT_EQ(servicios.path, bench.folder.filePath(u"Zvd/bomba.Zvd"_s));
}

} // namespace
