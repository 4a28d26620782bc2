#include "platform/text.h"
#include "project/documentation.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Documentation, OfANewProgramHasItsSections) {
    const RichText documentation = defaultDocumentation();
    EXPECT_EQ(documentation.text().count(u"\r\n"), 17);
    EXPECT_EQ(Extraecomentarios(documentation, sectionTitle(u"equipo desarrollador"_s)).length(),
              97);
    EXPECT_EQ(Extraecomentarios(documentation, sectionTitle(u" REQUERIMIENTO_BASICO "_s)).length(),
              103);
    EXPECT_EQ(Extraecomentarios(documentation, sectionTitle(u"LOS COMPONENTES"_s)).text(),
              u"\r\n"_s);
    EXPECT_EQ(Extraecomentarios(documentation, sectionTitle(u"TAREA"_s)).text(),
              u"\r\n\r\n\r\n\r\n"_s);

    RichText repaired = documentation;
    repairDocumentation(repaired);
    EXPECT_EQ(repaired, documentation);
}

TEST(Documentation, OfOlderVersionsGetsTitles) {
    const QString separator = QString(30, u'*') + u"\r\n"_s;
    const auto line = [](QStringView text) { return text.toString() + u"\r\n"_s; };
    RichText documentation(line(u"A") + separator + line(u"B") + separator + line(u"C") + separator
                           + line(u"D"));
    convertDocumentation(documentation);
    EXPECT_EQ(documentation.text(), line(u"[[DOCUMENTACION de EQUIPO DESARROLLADOR]]") + line(u"C")
                                        + line(u"[[DOCUMENTACION de REQUERIMIENTO_BASICO]]")
                                        + line(u"D") + line(u"")
                                        + line(u"[[DOCUMENTACION de PRETAREA RÁPIDA]]"));

    RichText plain(u"Texto"_s);
    convertDocumentation(plain);
    EXPECT_EQ(plain.text(), line(u"[[DOCUMENTACION de EQUIPO DESARROLLADOR]]") + line(u"Texto")
                                + line(u"[[DOCUMENTACION de REQUERIMIENTO_BASICO]]") + line(u"")
                                + line(u"[[DOCUMENTACION de PRETAREA RÁPIDA]]"));
}

TEST(Documentation, StoresASectionWhereverItFindsRoom) {
    const QString title = Obtienetitulo(u"130=Alarma"_s), end = u"[[FIN_DEL_DOCUMENTO]]"_s;
    ASSERT_EQ(title, u"[[DOCUMENTACION de ALARMA]]");
    const QString stored = title + u"\r\nusa [ [X]] y [ [ [\r\n"_s;
    const QString other = u"[[DOCUMENTACION de OTRA]]\r\notra\r\n"_s, head = u"cabeza\r\n"_s;
    const QString old = u"[[DOCUMENTACION de Alarma]]\r\nvieja\r\n"_s;
    const std::pair<QString, QString> cases[]{
        {head + old + other + end, head + stored + other + end},
        {head + other + end, head + other + stored + end},
        {head + old, head + stored + end},
        {head + other, head + other + stored + end},
        {old + end, old + stored + end}, // a title at the very start does not count
        {head + old + end + old + end, head + stored + end + old + end},
    };
    for (const auto &[before, after] : cases) {
        RichText documentation(before);
        storeSection(documentation, title, RichText(u"usa [[X]] y [[[\r\n"_s));
        EXPECT_EQ(documentation.text(), after);
    }
}

TEST(Documentation, ABodyMayBeginOnTheLineOfItsTitle) {
    const RichText documentation(
        u" [[DOCUMENTACION de A]] mía\r\n[[DOCUMENTACION de B]]\r\najena\r\n"_s);
    EXPECT_EQ(Extraecomentarios(documentation, sectionTitle(u"A"_s)).text(), u" mía\r\n");
}

TEST(Documentation, AShortRequirementStaysBelowItsHeading) {
    RichText documentation = defaultDocumentation();
    const QString heading = headedRequirement(documentation).text();
    for (const auto &[typed, kept] :
         {std::pair(u"Bomba\r\n"_s, u"Bomba\r\n"_s), {u" \r\n"_s, {}}, {heading.trimmed(), {}}}) {
        storeSection(documentation, sectionTitle(section::requirement), RichText(typed));
        EXPECT_EQ(headedRequirement(documentation).text(), heading + kept);
    }
}

} // namespace
