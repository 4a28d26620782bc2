#include "build/resources/table_bytes.h"
#include "build/resources/tables.h"
#include "support/settings.h"

namespace {

/// A block that reads bytes would take a wider table's halves.
const QString readsWords = u". CON 16 BITS SE LEE CON LA LECTURA DE UN ENTERO"_s;

void fill(Sistema61 &sistema, Cell first, const QStringList &texts) {
    for (int i = 0; i < texts.size(); ++i)
        sistema.Interfaz(first.cell + i, first.row, texts[i]);
}

AliasTable someAliases() {
    AliasTable aliases;
    aliases.add(u"CIEN"_s, u"100"_s);
    aliases.add(u"TEMP"_s, u"DAT0A_"_s);
    return aliases;
}

TEST(TableBytes, ValuesAreNumbersConstantsOrNames) {
    const QStringList values{u"10"_s, u"&H1F"_s, u"300"_s, u"CIEN"_s, u"TOPE"_s, u" "_s, u"7"_s};
    const QString gap = u"LA TABLA T TIENE UN HUECO, Y LO QUE LE SIGUE NO SE USARIA. LLENELO"_s;
    const struct {
        QString name, width, expected, complaint;
    } cases[] = {
        {u"T"_s, u"8 Bits"_s, u"\\0A\\1F\\2C\\64\\\\TOPE\\\\"_s,
         u"LA TABLA T TIENE UN VALOR QUE NO CABE EN 8 BITS: 300"_s + readsWords},
        {u"T"_s, u"16 Bits"_s, u"\\00\\0A\\00\\1F\\01\\2C\\00\\64\\\\TOPE\\\\"_s, gap},
        {u"T"_s, u""_s, u"\\00\\0A\\00\\1F\\01\\2C\\00\\64\\\\TOPE\\\\"_s, gap},
        {u""_s, u"8 Bits"_s, u""_s, u""_s},
    };
    for (const int row : {row::romTables, row::romTables + 15, row::moreRomTables + 7})
        for (const auto &c : cases) {
            Sistema61 sistema = configured({{{user_table::name, row}, c.name},
                                            {{user_table::bytes, row}, u"before"_s},
                                            {{user_table::width, row}, c.width}});
            fill(sistema, {user_table::firstValue, row}, values);
            EXPECT_EQ(writeTableBytes(sistema, someAliases()), c.complaint);
            EXPECT_EQ(sistema.Interfaz(user_table::bytes, row), c.expected) << row;
        }
}

TEST(TableBytes, NumbersFitTheirTable) {
    const struct {
        QString value, of8Bits, of16Bits;
    } cases[] = {
        {u"255"_s, {}, {}},
        {u"-128"_s, {}, {}},
        {u"65 {ASCII}"_s, {}, {}},
        {u"5....[1 SEG.] / 3"_s, {}, {}},
        {u"-"_s, {}, {}},
        {u"TEMP"_s, {}, {}},
        {u"'A'"_s, {}, {}},
        {u"TEMP ; A"_s, u"NO ES UN NUMERO ENTERO: TEMP ; A"_s,
         u"NO ES UN NUMERO ENTERO: TEMP ; A"_s},
        {u"'A"_s, u"NO ES UN NUMERO ENTERO: 'A"_s, u"NO ES UN NUMERO ENTERO: 'A"_s},
        {u"300"_s, u"NO CABE EN 8 BITS: 300"_s + readsWords, {}},
        {u"-200"_s, u"NO CABE EN 8 BITS: -200"_s + readsWords, {}},
        {u"70000"_s, u"NO CABE EN 8 BITS: 70000"_s + readsWords, u"NO CABE EN 16 BITS: 70000"_s},
        {u"0X3"_s, u"NO ES UN NUMERO ENTERO: 0X3"_s, u"NO ES UN NUMERO ENTERO: 0X3"_s},
        {u"$7F"_s, {}, {}},
        {u"%101"_s, {}, {}},
        {u"$7O"_s, u"NO ES UN NUMERO ENTERO: $7O"_s, u"NO ES UN NUMERO ENTERO: $7O"_s},
        {u"1.000"_s, u"NO ES UN NUMERO ENTERO: 1.000"_s, u"NO ES UN NUMERO ENTERO: 1.000"_s},
        {u"1,5"_s, u"NO ES UN NUMERO ENTERO: 1,5"_s, u"NO ES UN NUMERO ENTERO: 1,5"_s},
    };
    for (const auto &[value, of8Bits, of16Bits] : cases)
        for (const auto &[width, problem] :
             {std::pair(u"8 Bits"_s, of8Bits), {u"16 Bits"_s, of16Bits}}) {
            Sistema61 sistema = configured({{{user_table::name, row::romTables}, u"CURVA"_s},
                                            {{user_table::width, row::romTables}, width},
                                            {{user_table::firstValue, row::romTables}, u"7"_s},
                                            {{user_table::firstValue + 1, row::romTables}, value}});
            EXPECT_EQ(writeTableBytes(sistema, someAliases()),
                      problem.isEmpty() ? QString()
                                        : u"LA TABLA CURVA TIENE UN VALOR QUE "_s + problem);
        }
}

/// The assembler would speak of it without saying where it stands.
TEST(TableBytes, TheNamesOfATableExist) {
    AliasTable aliases = someAliases();
    for (const auto &[name, kind] :
         {std::pair{u"REPOSO_SEC_2"_s, u"ESTADO"_s}, {u"[PUERTO_Z]"_s, u"NOMBRE"_s}}) {
        Sistema61 sistema = configured({{{user_table::name, row::romTables}, u"PASOS"_s},
                                        {{user_table::firstValue, row::romTables}, name}});
        EXPECT_EQ(writeTableBytes(sistema, aliases),
                  u"LA TABLA PASOS USA UN %1 QUE NO EXISTE: %2"_s.arg(kind, name));
        aliases.add(name, u"{EST098_ - ROMES1_}"_s);
        EXPECT_EQ(writeTableBytes(sistema, aliases), QString());
    }
}

TEST(TableBytes, SerialFramesEndInOneMark) {
    const struct {
        QStringList entries;
        QString expected;
    } cases[] = {
        {{u"12"_s, u"5 {ASCII}"_s, u"TEMP"_s}, u"\\0C\\05\\8A\\FF"_s},
        {{u"12"_s, u"FF"_s, u"1"_s}, u"\\0C\\FF\\01"_s},
        {{}, u"\\FF"_s},
    };
    for (const int row : {row::serialReceive, row::serialTransmit})
        for (const auto &c : cases) {
            Sistema61 sistema;
            fill(sistema, {0, row}, c.entries);
            EXPECT_EQ(writeTableBytes(sistema, someAliases()), u"");
            EXPECT_EQ(sistema.Interfaz(32, row), c.expected);
        }
}

TEST(FlashBuffers, HaveALengthAndAMark) {
    for (const int names : {row::flashVectors, row::flashVectors + 2}) {
        Sistema61 sistema;
        fill(sistema, {0, names}, {u"A"_s, u"B"_s, u"C"_s, u""_s, u"E"_s});
        fill(sistema, {0, names + 1}, {u"5"_s, u"8:\\01"_s});
        completeFlashBuffers(sistema);
        QStringList buffers;
        for (int i = 0; i < 5; ++i)
            buffers += sistema.Interfaz(i, names + 1);
        EXPECT_EQ(buffers.join(u' '), u":5 8:\\01 16:  16:");
    }
}

} // namespace
