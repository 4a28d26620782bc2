#include "files/text_file.h"
#include "platform/codepage.h"
#include "platform/whole_file.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <QFileInfo>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#ifdef Q_OS_UNIX
#include "support/nearly_full_disk.h"

#include <sys/stat.h>
#endif

namespace {

class TextFile : public testing::Test {
protected:
    QString path(const QString &name) const { return m_folder.filePath(name); }
    ScriptedPrompts prompts;

private:
    QTemporaryDir m_folder;
};

TEST_F(TextFile, EndsWithALineEndOfItsOwn) {
    const struct {
        QString text;
        QByteArray file;
    } cases[] = {
        {u""_s, "\r\n"},
        {u"abc"_s, "abc\r\n"},
        {u"abc\r\n"_s, "abc\r\n\r\n"},
        {u"abc\r\n\r\n"_s, "abc\r\n\r\n"},
        {u"año €\r\n\r\n\r\n"_s, "a\xF1o \x80\r\n\r\n\r\n"},
    };
    for (const auto &[text, file] : cases) {
        EXPECT_TRUE(Guardacadena(path(u"a.txt"_s), text, prompts));
        EXPECT_EQ(readFile(path(u"a.txt"_s)), file);
        EXPECT_EQ(Recuperacadena(path(u"a.txt"_s), prompts), fromCodePage(file));
    }
}

TEST_F(TextFile, TellsWhatItCannotRead) {
    const QString missing = path(u"missing.txt"_s);
    EXPECT_EQ(Recuperacadena(missing), std::nullopt);
    EXPECT_TRUE(prompts.messages.isEmpty());

    prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(Recuperacadena(missing, prompts), std::nullopt);
    ASSERT_EQ(prompts.messages.size(), 1);
    EXPECT_EQ(prompts.messages[0].text, u"Error al Recuperar el Archivo "_s + missing);
    EXPECT_EQ(prompts.messages[0].caption, u"_Zelvatronic Plus_");
    EXPECT_EQ(prompts.messages[0].icon, Prompts::Icon::Critical);
}

TEST_F(TextFile, TellsWhatItCannotWrite) {
    for (const QString &name :
         {u""_s, u"missing/a.txt"_s}) { // a folder is in the way, or none there
        prompts.reply(Prompts::Answer::Ok);
        EXPECT_FALSE(Guardacadena(path(name), u"abc", prompts));
        EXPECT_EQ(prompts.asked.last(), u"Error al Intentar Guardar el Archivo");
    }
}

#ifdef Q_OS_UNIX

TEST_F(TextFile, AFullDiskLeavesTheOldFile) {
    ASSERT_TRUE(Guardacadena(path(u"a.txt"_s), u"old", prompts));
    for (const int length : {1200, 100'000}) { // the short one fails only when it is flushed
        prompts.reply(Prompts::Answer::Ok);
        {
            const NearlyFullDisk disk(1000);
            EXPECT_FALSE(Guardacadena(path(u"a.txt"_s), QString(length, u'x'), prompts));
        }
        EXPECT_EQ(readFile(path(u"a.txt"_s)), "old\r\n");
    }
}

TEST_F(TextFile, LeavesDevicesAlone) {
    const QString pipe = path(u"pipe"_s);
    ASSERT_EQ(mkfifo(QFile::encodeName(pipe).constData(), 0600), 0);
    EXPECT_EQ(Recuperacadena(pipe), std::nullopt);
    prompts.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(Guardacadena(pipe, u"abc", prompts));
    EXPECT_FALSE(QFileInfo(pipe).isFile());
}

TEST_F(TextFile, KeepsLinksAndPermissions) {
    ASSERT_TRUE(Guardacadena(path(u"a.txt"_s), u"old", prompts));
    ASSERT_TRUE(QFile::setPermissions(path(u"a.txt"_s),
                                      QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup));
    const QFile::Permissions permissions = QFile::permissions(path(u"a.txt"_s));
    ASSERT_TRUE(QFile::link(u"a.txt"_s, path(u"link"_s)));

    ASSERT_TRUE(Guardacadena(path(u"link"_s), u"new", prompts));
    EXPECT_TRUE(QFileInfo(path(u"link"_s)).isSymLink());
    EXPECT_EQ(readFile(path(u"a.txt"_s)), "new\r\n");
    EXPECT_EQ(QFile::permissions(path(u"a.txt"_s)), permissions);
}

#endif

} // namespace
