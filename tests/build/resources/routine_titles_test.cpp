#include "build/resources/caption_places.h"
#include "build/resources/routine_titles.h"
#include "support/settings.h"

namespace {

QStringList titles(const Sistema61 &sistema) {
    QStringList found;
    for (int slot = 8; slot < 32; ++slot)
        found += sistema.Variables(caption::placeOf(slot), caption::routineSlots);
    return found;
}

TEST(RoutineTitles, ComeFromTheChipLibrary) {
    Sistema61 sistema;
    readRoutineTitles(sistema, u"[VARIABLES DE USUARIO]\r\n<861> / <862>= UNO\r\n"
                               "<961> / <962>= DOS\r\nnot closed"_s);
    EXPECT_EQ(titles(sistema).first(3).join(u'|'),
              u"<861> / <862>= UNO|<961> / <962>= DOS|<1061> / <1062>= .");
    EXPECT_EQ(titles(sistema).last(), u"<3161> / <3162>= .");
}

TEST(RoutineTitles, TravelInOneText) {
    Sistema61 sistema, other;
    readRoutineTitles(sistema, u"[]\r\n<861> / <862>= UNO\r\n"_s);
    const QString packed = packedRoutineTitles(sistema);
    EXPECT_TRUE(packed.startsWith(u"<861> / <862>= UNO>><961> / <962>= .>><10"_s));
    unpackRoutineTitles(other, packed);
    EXPECT_EQ(titles(other), titles(sistema));

    unpackRoutineTitles(other, u"..<861> / <862>= DOS>><961> / <962>= not closed"_s);
    EXPECT_EQ(titles(other).first(2).join(u'|'), u"<861> / <862>= DOS|<961> / <962>= .");
}

TEST(Routines, AreListedByName) {
    const QString header = u"       ***\r\n"_s;
    const struct {
        Settings pins;
        QStringList routines;
        QString names;
    } cases[] = {
        {{}, {u"INIC: NOP"_s, u"LEER:"_s}, u"INIC LEER"_s},
        {{{cell::frameOutputPin, u"A0"_s}}, {u"INIC:"_s}, u"NRZDEVICE INIC"_s},
        {{{cell::softwareI2cData, u"A0"_s}}, {u"INIC:"_s}, u"INIC"_s},
        {{{cell::frameInputPin, u"A0"_s},
          {cell::softwareI2cData, u"A1"_s},
          {cell::softwareI2cClock, u"A2"_s}},
         {u"INIC:"_s},
         u"I2CDEVICE NRZDEVICE INIC"_s},
        {{}, {u"TEN_LETTER: "_s, u"ELEVENCHARS:"_s, u"LOST:"_s}, u"TEN_LETTER"_s},
        {{}, QStringList(20, u"R:"_s), QStringList(16, u"R"_s).join(u' ')},
    };
    for (const auto &c : cases) {
        Sistema61 sistema = configured(c.pins);
        sistema.Interfaz(31, row::slowGroup, u"before"_s);
        Programa61 programa;
        for (const QString &routine : c.routines)
            programa.Rutinas += header + routine + u"\r\n RTS\r\n"_s;
        Armarutinas(sistema, programa);

        QStringList names;
        for (const int row : {row::normalGroup, row::slowGroup})
            for (int cell = 24; cell < 32; ++cell)
                names += sistema.Interfaz(cell, row);
        EXPECT_EQ(names.join(u' ').trimmed(), c.names);
    }
}

} // namespace
