#include "build/resources/vectors.h"
#include "support/settings.h"

namespace {

const QString buffer = u"__BUFFER_FLASH__"_s;

Cell nameCell(int vector) {
    return {vector % 32, row::ramVectors + vector / 32 * 2};
}

/// Each vector has its place as its length.
Sistema61 withVectors(const QStringList &names, bool needsBuffer) {
    Sistema61 sistema = configured({{{group::flash, row::fastGroup}, u"0 No Utiliza Flash"_s},
                                    {{group::flash, row::slowGroup}, needsBuffer ? u"1"_s : u"0"_s},
                                    {cell::flashModes, u"1"_s},
                                    {cell::flashBufferLength, u"64"_s}});
    for (int i = 0; i < names.size(); ++i) {
        sistema.set(nameCell(i), names[i]);
        sistema.Interfaz(nameCell(i).cell, nameCell(i).row + 1, QString::number(i));
    }
    return sistema;
}

/// "A0 B1 ..."
QString vectors(const Sistema61 &sistema) {
    QStringList found;
    for (int i = 0; i < 64; ++i)
        found += sistema[nameCell(i)] + sistema.Interfaz(nameCell(i).cell, nameCell(i).row + 1);
    return found.join(u' ').trimmed();
}

TEST(Vectors, TheFlashBufferIsTheLastOne) {
    const struct {
        QStringList names;
        bool needsBuffer;
        QString expected;
    } cases[] = {
        {{u"A"_s, u"B"_s, buffer, u"C"_s, u"D"_s}, true, u"A0 B1 C3 D4 __BUFFER_FLASH__64"_s},
        {{u"A"_s, u"B"_s, buffer, u"C"_s, u"D"_s}, false, u"A0 B1 C3 D4"_s},
        {{u"A"_s, buffer, u"B"_s, buffer, u"C"_s}, true, u"A0 B2 C4 __BUFFER_FLASH__64"_s},
        {{u"A"_s, u"B"_s}, true, u"A0 B1 __BUFFER_FLASH__64"_s},
        {{u"A"_s, u""_s, u"B"_s}, true, u"A0 B2 __BUFFER_FLASH__64"_s},
        {{u"A"_s, buffer, u""_s}, true, u"A0 __BUFFER_FLASH__64 2"_s}, // it waits for its name
        {{buffer}, false, u""_s},
    };
    for (const auto &c : cases) {
        Prepared prepared;
        Sistema61 sistema = withVectors(c.names, c.needsBuffer);
        Organizavectores(sistema, prepared);
        EXPECT_EQ(vectors(sistema), c.expected);
        EXPECT_EQ(prepared.Errorconfigura, u"");
    }
}

TEST(Vectors, AFullListLosesNothing) {
    const QStringList full(64, u"V"_s);
    for (const bool needsBuffer : {false, true}) {
        Prepared prepared;
        Sistema61 sistema = withVectors(full, needsBuffer);
        const Sistema61 before = sistema;
        Organizavectores(sistema, prepared);
        EXPECT_EQ(sistema, before);
        EXPECT_EQ(prepared.Errorconfigura,
                  needsBuffer ? u"FALLA: NO HAY ESPACIO PARA EL VECTOR __BUFFER_FLASH__" : u"");
    }
}

TEST(Vectors, OneThatNoMemoryHasIsRefused) {
    for (const auto &[length, expected] :
         {std::pair(u"300"_s, u""_s),
          {u"2147483647"_s, u"FALLA: EL VECTOR A NO CABE EN LA MEMORIA RAM"_s}}) {
        Prepared prepared;
        Sistema61 sistema = withVectors({u"A"_s}, false);
        sistema.Interfaz(0, row::ramVectors + 1, length);
        Organizavectores(sistema, prepared);
        EXPECT_EQ(prepared.Errorconfigura, expected);
    }
}

} // namespace
