#include "files/library_file.h"
#include "platform/text.h"
#include "platform/whole_file.h"
#include "support/printers.h"

#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class Pack : public testing::Test {
protected:
    /// Runs zvd_pack in a folder of its own; answers what it complains about.
    QString pack(const QByteArray &source, const QString &target) {
        EXPECT_TRUE(writeFile(folder.filePath(u"source"_s), source));
        return run({u"source"_s, target});
    }

    QString run(const QStringList &arguments) {
        QProcess packer;
        packer.setWorkingDirectory(folder.path());
        packer.start(QString::fromUtf8(ZVD_PACK), arguments);
        EXPECT_TRUE(packer.waitForFinished());
        const QString errors = QString::fromUtf8(packer.readAllStandardError());
        EXPECT_EQ(packer.exitCode(), errors.isEmpty() ? 0 : 1);
        return errors;
    }

    QTemporaryDir folder;
};

TEST_F(Pack, WritesWhatTheProgramReads) {
    EXPECT_EQ(pack("[AÑO]\n€\r\n\n", u"a.Zvl"_s), u"");
    EXPECT_EQ(Recuperacodigo(folder.filePath(u"a.Zvl"_s)), u"[AÑO]\r\n€\r\n\r\n");
}

TEST_F(Pack, NamesTheFaultyLine) {
    EXPECT_EQ(pack("a\nbΩ\n😀\n\xC3\n", u"a.Zvl"_s), u"source:2: code page 1252 has no Ω\n"
                                                    u"source:3: code page 1252 has no 😀\n"
                                                    u"source:4: not UTF-8\n");
    EXPECT_EQ(readFile(folder.filePath(u"a.Zvl"_s)), std::nullopt);
    EXPECT_EQ(pack("a", u"missing/a.Zvl"_s), u"missing/a.Zvl: cannot be written\n");
    EXPECT_EQ(run({u"missing"_s, u"a.Zvl"_s}), u"missing: cannot be read\n");
}

} // namespace
