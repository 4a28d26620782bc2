#include "platform/paths.h"
#include "platform/short_path.h"
#include "platform/text.h"
#include "support/printers.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct Split {
    QString path, folder, fileName, baseName;
};

TEST(Paths, SplitAtEitherSeparator) {
    const Split cases[] = {
        {u"C:\\Prog\\motor.b.Zvd"_s, u"C:\\Prog"_s, u"motor.b.Zvd"_s, u"motor.b"_s},
        {u"/home/ana\\Zvd/leeme"_s, u"/home/ana\\Zvd"_s, u"leeme"_s, u"leeme"_s},
        {u"C:\\motor.Zvd"_s, u"C:"_s, u"motor.Zvd"_s, u"motor"_s},
        {u"\\motor.Zvd"_s, u""_s, u"motor.Zvd"_s, u"motor"_s},
        {u"motor.Zvd"_s, u""_s, u"motor.Zvd"_s, u"motor"_s},
        {u"/prog/.cfg"_s, u"/prog"_s, u".cfg"_s, u""_s},
        {u"/prog/"_s, u"/prog"_s, u""_s, u""_s},
        {u""_s, u""_s, u""_s, u""_s},
    };
    for (const Split &expected : cases) {
        EXPECT_EQ(folderOf(expected.path), expected.folder) << expected.path;
        EXPECT_EQ(fileNameOf(expected.path), expected.fileName) << expected.path;
        EXPECT_EQ(baseNameOf(expected.path), expected.baseName) << expected.path;
    }
}

/// A folder of its own for each test, with what the test puts there.
class PathsOnDisk : public testing::Test {
protected:
    QString path(const QString &name) const { return joined(m_folder.path(), name); }

    void makeFolder(const QString &name) const { ASSERT_TRUE(QDir().mkpath(path(name))); }

    void makeFile(const QString &name) const {
        QFile file(path(name));
        ASSERT_TRUE(QDir().mkpath(folderOf(path(name))) && file.open(QIODevice::WriteOnly));
    }

    /// Last changed so many days after the others.
    void makeFile(const QString &name, int day) const {
        makeFile(name);
        QFile file(path(name));
        ASSERT_TRUE(file.open(QIODevice::ReadWrite)
                    && file.setFileTime(QDateTime(QDate(2020, 1, 1).addDays(day), QTime(12, 0)),
                                        QFile::FileModificationTime));
    }

    QTemporaryDir m_folder;
};

TEST_F(PathsOnDisk, FindsNamesInAnyCapitals) {
    makeFile(u"Zvs/Señal.Zvl"_s);
    makeFile(u"Zvs/SEÑAL.ZVL"_s);
    makeFile(u"Asm/[a]*.asm"_s);
    EXPECT_EQ(findPath(path(u"zvs/SEÑAL.ZVL"_s)), path(u"Zvs/SEÑAL.ZVL"_s));
    EXPECT_EQ(findPath(path(u"ZVS/Señal.Zvl"_s)), path(u"Zvs/Señal.Zvl"_s));
    EXPECT_EQ(findPath(m_folder.path() + u"\\ASM\\[A]*.Asm"_s), path(u"Asm/[a]*.asm"_s));
    EXPECT_EQ(findPath(path(u"zvs/Nueva/Lib.Zvl"_s)), path(u"Zvs/Nueva/Lib.Zvl"_s));
    EXPECT_EQ(findPath(u""_s), u"");
}

TEST_F(PathsOnDisk, NamesFromOutsideStayInTheirFolder) {
    makeFile(u"secret.txt"_s);
    makeFile(u"in/Sub/a.asm"_s);
    ASSERT_TRUE(QFile::link(m_folder.path(), path(u"in/out"_s)));
    ASSERT_TRUE(QFile::link(path(u"not-there.txt"_s), path(u"in/dangling"_s)));
    ASSERT_TRUE(QFile::link(path(u"in/Sub"_s), path(u"in/link"_s)));
    const QString folder = path(u"in"_s), real = QFileInfo(folder).canonicalFilePath();

    EXPECT_EQ(pathInside(folder, u"sub\\A.ASM"_s), real + u"/Sub/a.asm"_s);
    EXPECT_EQ(pathInside(folder, u"Sub/../new.asm"_s), real + u"/new.asm"_s);
    EXPECT_EQ(pathInside(folder, u"link/new.asm"_s), real + u"/Sub/new.asm"_s);
    EXPECT_EQ(pathInside(folder, u"..a"_s), real + u"/..a"_s);

    for (const QString &name :
         {u"../secret.txt"_s, u"..\\secret.txt"_s, u"Sub/../../secret.txt"_s,
          u"missing/../../secret.txt"_s, u"../inside-by-name"_s, path(u"in/Sub/a.asm"_s),
          u"C:\\a.asm"_s, u"c:a.asm"_s, u"\\a.asm"_s, u"out/secret.txt"_s, u"out/new.txt"_s,
          u"OUT/new.txt"_s, u"out/missing/new.txt"_s, u"dangling"_s, u"dangling/new"_s, u"."_s,
          u""_s})
        EXPECT_EQ(pathInside(folder, name), u"") << name;
}

TEST_F(PathsOnDisk, CommandLineNamesADocument) {
    makeFile(u"motor.Zvd"_s);
    makeFile(u"a~b.Zvd"_s);
    const auto resolved = [&](const QString &argument) {
        return Resolverutacomando(argument, m_folder.path());
    };
    EXPECT_EQ(resolved(u""_s), u"");
    EXPECT_EQ(resolved(u"\"\""_s), u"");
    EXPECT_EQ(resolved(u"\"C:\\Mis Programas\\motor.Zvd\""_s), u"C:\\Mis Programas\\motor.Zvd");
    EXPECT_EQ(resolved(u"\"C:\\motor.Zvd"_s), u"C:\\motor.Zvd");
    EXPECT_EQ(resolved(u"motor.Zvd"_s), path(u"motor.Zvd"_s));
    EXPECT_EQ(resolved(u"new.Zvd"_s), path(u"new.Zvd"_s));
    EXPECT_EQ(resolved(u"\"a~b.Zvd\""_s), path(u"a~b.Zvd"_s));
}

TEST_F(PathsOnDisk, ShortNamesCountFromTheOldest) {
    makeFile(u"Programas/motor b.Zvd"_s, 3);
    makeFile(u"Programas/Motor~a.zvd"_s, 2);
    makeFile(u"Programas/motor.txt"_s, 1);
    makeFile(u"progra.txt"_s, 9);
    makeFolder(u"Programas/motor c.Zvd"_s);
    const struct {
        QString argument, resolved;
    } cases[] = {
        {u"PROGRA~1/x.Zvd"_s, u"progra.txt/x.Zvd"_s},
        {u"PROGRA~2/MOTOR~1.ZVD"_s, u"Programas/Motor~a.zvd"_s},
        {u"PROGRA~2/MOTOR~2.ZVD"_s, u"Programas/motor b.Zvd"_s},
        {u"PROGRA~2/MOTOR~3.ZVD"_s, u""_s},
        {u"PROGRA~2/MOTOR~0.ZVD"_s, u""_s},
        {u"PROGRA~2/MOTOR~1"_s, u""_s},
        {u"PROGRA~2/MOTOR~.ZVD"_s, u""_s},
        {u"PROGRA~/MOTOR~1.ZVD"_s, u""_s},
        {u"OTHER~1/x.Zvd"_s, u""_s},
    };
    for (const auto &[argument, expected] : cases) {
        const QString full = expected.isEmpty() ? QString() : path(expected);
        EXPECT_EQ(Resolverutacomando(argument, m_folder.path()), full) << argument;
        const QString quoted = u'"' + m_folder.path() + u'\\' + argument + u'"';
        EXPECT_EQ(findPath(Resolverutacomando(quoted, {})), full) << quoted;
    }
}

TEST_F(PathsOnDisk, ShortNamesHaveLimits) {
    QString deep, shortened;
    for (int level = 1; level <= 21; ++level) {
        deep += u"folder/"_s;
        shortened += u"FOL~1/"_s;
    }
    makeFolder(deep);
    EXPECT_EQ(Resolverutacomando(shortened + u"a.Zvd"_s, m_folder.path()),
              path(deep.first(20 * 7) + u"FOL~1/a.Zvd"_s));

    for (int number = 1; number <= 33; ++number)
        makeFile(u"many/m%1.Zvd"_s.arg(number, 2, 10, QChar(u'0')), 40 - number);
    EXPECT_EQ(Resolverutacomando(u"many/m~1.Zvd"_s, m_folder.path()), path(u"many/m32.Zvd"_s));
    EXPECT_EQ(Resolverutacomando(u"many/m~33.Zvd"_s, m_folder.path()), u"");
}

} // namespace
