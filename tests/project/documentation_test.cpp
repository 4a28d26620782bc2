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

} // namespace
