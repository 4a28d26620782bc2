#include "files/libraries.h"
#include "files/library_file.h"
#include "platform/folders.h"
#include "platform/whole_file.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

using enum Library;

TEST(LibraryFile, MixesEachByteWithItsPosition) {
    EXPECT_EQ(scrambled(u"AAñ").first(3), "\x67\x66\xD9");
    QString text;
    for (int i = 0; i < 600; ++i)
        text += QChar(u'a' + i % 7);
    EXPECT_EQ(unscrambled(scrambled(text)), text);
    EXPECT_EQ(unscrambled(scrambled(text).first(300)), u"") << "a part of a library is none";
    EXPECT_EQ(unscrambled("x"), u"");
    EXPECT_EQ(unscrambled(""), u"");
}

class LibrariesTest : public testing::Test {
protected:
    LibrariesTest() { QDir(m_folder.path()).mkdir(u"Zvs"_s); }

    void write(const QString &name, const QString &text) {
        ASSERT_TRUE(writeFile(m_folder.filePath(name), scrambled(text)));
    }

    QTemporaryDir m_folder;
    const Folders folders{m_folder.path()};
    ScriptedPrompts prompts;
    Libraries libraries{folders, prompts};
};

TEST_F(LibrariesTest, GiveTheirSections) {
    write(u"Zvs/CHIP.Zvl"_s, u"[A]\r\n;GETMACRO:[[M]]\r\n;SETMACRO:[[M]]\r\nchip\r\n"
                             u";ENDMACRO:[[M]]\r\n\r\n[VARIABLES DE USUARIO]\r\nv"_s);
    write(u"Zvs/Zelvatronic.Zvm"_s, u"[A]\r\n;GETMACRO:[[M]]\r\nroutine"_s);
    EXPECT_TRUE(libraries.loadChip(u"CHIP"_s));
    EXPECT_TRUE(libraries.loadRoutines());
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(libraries.Recuperalibreria(Chip, u"[A]"_s), u"[A]\r\nchip");
        EXPECT_EQ(libraries.Recuperalibreria(Chip, u"[A]"_s, TitleLine::Dropped), u"chip");
        EXPECT_EQ(libraries.Recuperalibreria(Routines, u"[A]"_s, TitleLine::Dropped),
                  u";GETMACRO:[[M]]\r\nroutine");
    }
    EXPECT_EQ(libraries.Variablesap(), u"[VARIABLES DE USUARIO]\r\nv");

    write(u"Zvs/OTHER.Zvl"_s, u"[A]\r\nother"_s);
    EXPECT_TRUE(libraries.loadChip(u"OTHER"_s));
    EXPECT_EQ(libraries.Recuperalibreria(Chip, u"[A]"_s), u"[A]\r\nother");
    libraries.clear();
    EXPECT_EQ(libraries.Recuperalibreria(Chip, u"[A]"_s), u"");
    EXPECT_EQ(libraries.Recuperalibreria(Routines, u"[A]"_s), u"");
}

TEST_F(LibrariesTest, AFailedLoadKeepsWhatIsThere) {
    prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    EXPECT_FALSE(libraries.loadChip(u"MISSING"_s));
    EXPECT_FALSE(libraries.loadRoutines());
    EXPECT_EQ(prompts.asked,
              QStringList({u"ERROR AL ABRIR EL SISTEMA"_s, u"ERROR AL ABRIR LA LIBRERIA"_s}));

    write(u"Zvs/CHIP.Zvl"_s, u"[A]"_s);
    write(u"outside.Zvl"_s, u"[OUTSIDE]"_s);
    EXPECT_TRUE(libraries.loadChip(u"CHIP"_s));
    EXPECT_FALSE(libraries.loadChip(u"MISSING"_s));
    EXPECT_FALSE(libraries.loadChip(u"../outside"_s));
    write(u"Zvs/EMPTY.Zvl"_s, u""_s);
    EXPECT_FALSE(libraries.loadChip(u"EMPTY"_s));
    EXPECT_EQ(libraries.Recuperalibreria(Chip, u"[A]"_s), u"[A]");
    EXPECT_EQ(libraries.Mculib(), u"CHIP");
    EXPECT_EQ(prompts.asked.size(), 2);
}

TEST_F(LibrariesTest, TheLabelOfTheFirstFormatIsTheProgramsOwn) {
    write(u"Zvs/CHIP.Zvl"_s, u"[A] PLANT00_ PLANT01_ PLANT00_"_s);
    EXPECT_TRUE(libraries.loadChip(u"CHIP"_s));
    for (int build = 0; build < 2; ++build)
        EXPECT_EQ(libraries.Recuperalibreria(Chip, u"[A]"_s), u"[A] PLANTXX_ PLANT01_ PLANTXX_");
}

} // namespace
