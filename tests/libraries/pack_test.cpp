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
    Pack() {
        EXPECT_TRUE(writeFile(folder.filePath(u"cells.h"_s), R"(
namespace row {
inline constexpr int system = 45; ///< 2 rows
inline constexpr int timers = 47;
}
namespace timer {
inline constexpr int use0 = 20;
}
namespace cell {
inline constexpr Cell clockPeriod{
    12, row::system + 1}; ///< five more follow
}
)"));
    }

    /// Runs zvd_pack in a folder of its own; answers what it complains about.
    QString pack(const QByteArray &source, const QString &target) {
        EXPECT_TRUE(writeFile(folder.filePath(u"source"_s), source));
        return run({u"source"_s, target});
    }

    QString run(const QStringList &arguments) {
        QProcess packer;
        packer.setWorkingDirectory(folder.path());
        packer.start(QString::fromUtf8(ZVD_PACK), QStringList{u"cells.h"_s} + arguments);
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

TEST_F(Pack, ReadsItsSourcesAsOneText) {
    EXPECT_TRUE(writeFile(folder.filePath(u"a"_s), "[UNO]\na\n"));
    EXPECT_TRUE(writeFile(folder.filePath(u"b"_s), "b\n"));
    EXPECT_EQ(run({u"a"_s, u"b"_s, u"c.Zvl"_s}), u"");
    EXPECT_EQ(Recuperacodigo(folder.filePath(u"c.Zvl"_s)), u"[UNO]\r\na\r\n\r\nb\r\n");
}

TEST_F(Pack, NumbersTheCellsThatSourcesName) {
    EXPECT_EQ(pack(R"(;SET <clockPeriod> = (<#clockPeriod[1]> + 1)
LDA [<H clockPeriod[1][0]>] ; <$0155>
;DEFINE <[clockPeriod[1]]	A_:
<$timers.use0> <$timers[1].use0>
<$timers[loop].use0> <$timers[1][loop]>
<#clockPeriod[loop-2]>
<!keypadGroup> == <timers>
<ARG1> <LBLQ> <d3055> <.2.> <_&_>)",
                   u"a.Zvl"_s),
              u"");
    EXPECT_EQ(
        Recuperacodigo(folder.filePath(u"a.Zvl"_s)).value_or(QString()).remove(u'\r').toUtf8(),
        R"(;SET <1246> = (<#1346> + 1)
LDA [<H1247>] ; <$0155>
;DEFINE <[1346]	A_:
<$2047> <$2048>
<$20\47DD\> <$\00DD\48>
<#\10DD\46>
<!keypadGroup> == 47
<ARG1> <LBLQ> <d3055> <.2.> <_&_>)");
}

TEST_F(Pack, RefusesACellThatNothingNames) {
    EXPECT_EQ(pack("\n;IF <#clockPeriod> > <#clockPeriods>\n", u"a.Zvl"_s),
              u"source:2: there is no such cell: <#clockPeriods>\n");
    const QByteArrayList others{
        "<#clockPeriod.use0>", "<#clockPeriod[loop-20]>", "<#clockPeriod[x]>",
        "<#clockPeriod + 1>",  "<HclockPeriod>",          "<#timers>",
        "<#timers.use1>",      "<#system.use0>",          "<#timers[loop][loop]>"};
    EXPECT_EQ(pack(others.join('\n'), u"a.Zvl"_s).count(u"no such cell"), others.size());
}

TEST_F(Pack, WritesDevicesOutAndChecksThem) {
    const QByteArray title = "[DISPOSITIVOS VIRTUALES]\n";
    EXPECT_EQ(pack(title
                       + "' a comment\n\nUNO\n"
                         "032 _I___ GTFFBNNN EES  E4 MF : _MAYOR 000 : 2=5; 6=MARCA\n",
                   u"a.Zvm"_s),
              u"");
    EXPECT_EQ(
        Recuperacodigo(folder.filePath(u"a.Zvm"_s)).value_or(QString()).section(u"\r\n"_s, -1),
        u"DV032=(_I___UNO;GTFFBNNN_;83;E400MF23;0FE;1FE;2BS;;;;02;06;A2;;;;[[ DATO ]];5;"
        "[[ BIT ]];;;MARCA;_MAYOR 000;");

    EXPECT_EQ(pack(title
                       + "UNO\n"
                         "032 _I___ GTFFBNNN EES c4 MF : small\n"
                         "034 _I___ GTFFBNNN EES E4 MF : late (034)\n"
                         "DOS\n"
                         "034 nothing\n",
                   u"a.Zvm"_s),
              u"source:3: a block with 2 rows of pins needs another body\n"
              "source:4: device 33 comes here\n"
              "source:4: a name cannot hold a parenthesis\n"
              "source:6: a group has 16 devices\n"
              "source:6: no device: 034 nothing\n");
}

TEST_F(Pack, FindsFaultyRoutines) {
    const QString faults = pack("[COMPILADORES PRESENTES]\n"
                                "    LDA 1\n"
                                "def load n\n"
                                "    LDA <.$n.>\n"
                                "BAX MV?FF MVFF AB[\n"
                                "    .load 1 2\n"
                                "    .store\n"
                                "MV\n",
                                u"a.Zvm"_s);
    const QStringList lines = faults.split(u'\n');
    EXPECT_EQ(lines.mid(0, 6), (QStringList{
                                   u"source:2: belongs to nothing: LDA 1"_s,
                                   u"source:6: there is no such definition: .load 1 2"_s,
                                   u"source:7: there is no such definition: .store"_s,
                                   u"source:5: needs a code that no other routine has: MVFFNNNN_"_s,
                                   u"source:5: no instruction code: AB[NNNNN_"_s,
                                   u"source:8: no routine: MV"_s,
                               }));
    EXPECT_TRUE(lines.value(6).contains(u" blocks have no routine, such as ABFFBNNN_"))
        << lines.value(6);
}

} // namespace
