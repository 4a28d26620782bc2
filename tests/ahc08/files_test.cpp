#include "platform/codepage.h"
#include "platform/text.h"
#include "platform/whole_file.h"
#include "support/printers.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// The program as others start it, and the files that they read.

namespace {

class Ahc08Files : public testing::Test {
protected:
    int assemble(const QString &source) {
        EXPECT_TRUE(writeFile(path(u"X.Asm"_s), toCodePage(source)));
        return run({path(u"X.Asm"_s)});
    }
    static int run(const QStringList &arguments) {
        return QProcess::execute(QCoreApplication::applicationDirPath() + u"/ahc08"_s, arguments);
    }
    QString content(const QString &name) const {
        return fromCodePage(readFile(path(name)).value_or("missing"));
    }
    QString path(const QString &name) const { return folder.filePath(name); }

    const QTemporaryDir folder;
};

TEST_F(Ahc08Files, HoldTheImageAndTheListing) {
    EXPECT_EQ(
        assemble(
            u"\tORG\t$FFFE\r\n\tDC.W\tAÑO_\r\n\tORG\t$8000\r\nAÑO_:\tDC.B\t1,2,3,4,5,6,7,8,9\r\n"_s),
        0);
    EXPECT_EQ(content(u"X.Sx"_s), u"S10C8000010203040506070809"
                                  "46\r\n"
                                  "S105FFFE80007D\r\n"
                                  "S9030000FC\r\n"_s);
    EXPECT_EQ(content(u"X.Lst"_s),
              u"FFFE                       1  \tORG\t$FFFE\r\n"
              "FFFE 8000                  2  \tDC.W\tAÑO_\r\n"
              "8000                       3  \tORG\t$8000\r\n"
              "8000 0102030405060708      4  AÑO_:\tDC.B\t1,2,3,4,5,6,7,8,9\r\n"
              "8008 09               \r\n"
              "\r\n"
              "NOMBRES Y DIRECCIONES\r\n"
              "AÑO_                     8000\r\n"
              "\r\n"
              "ZONAS DE MEMORIA\r\n"
              "8000 8008\r\n"
              "FFFE FFFF\r\n"_s);
    EXPECT_EQ(content(u"X.Err"_s), u""_s);
}

TEST_F(Ahc08Files, LeaveNoImageBehindAnError) {
    EXPECT_EQ(assemble(u"\tNOP\n"_s), 0);
    EXPECT_EQ(assemble(u"\tLDQ\n"_s), 1);
    EXPECT_FALSE(QFile::exists(path(u"X.Sx"_s)));
    EXPECT_TRUE(
        content(u"X.Lst"_s).endsWith(u"**** FATAL ERROR ***** ASSEMBLY ABORTED ****\r\n"_s));
    EXPECT_EQ(content(u"X.Err"_s), u"Línea 1: Instrucción desconocida: LDQ\r\n    LDQ\r\n"_s);
}

TEST_F(Ahc08Files, AreNeverTheSource) {
    ASSERT_TRUE(writeFile(path(u"X.Lst"_s), "\tNOP\n"));
    EXPECT_EQ(run({path(u"X.Lst"_s)}), 2);
    EXPECT_EQ(content(u"X.Lst"_s), u"\tNOP\n"_s);
}

TEST_F(Ahc08Files, ThatCannotBeReadOrWrittenAreAFailure) {
    EXPECT_EQ(run({}), 2);
    EXPECT_EQ(run({path(u"NADA.Asm"_s)}), 2);
    EXPECT_EQ(run({folder.path()}), 2);
    ASSERT_TRUE(QDir(folder.path()).mkdir(u"X.Lst"_s));
    EXPECT_EQ(assemble(u"\tNOP\n"_s), 2);
    EXPECT_FALSE(QFile::exists(path(u"X.Sx"_s)));
}

} // namespace
