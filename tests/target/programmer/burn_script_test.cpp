#include "support/printers.h"
#include "target/programmer/burn_script.h"
#include "target/programmer/burn_texts.h"

#include <gtest/gtest.h>

TEST(BurnScript, ReadsOrdersAndCode) {
    const BurnScript script =
        parseBurnScript(u"[TITULO]\r\n' nota\r\nDIVISOR\t1024\r\n"
                        "ESCRIBE FE08 01 a0\r\nEXIGE 40 40 40 NO  ENTRA\r\n"
                        "CARGA UNO\r\nCODIGO UNO 0100\r\n20 FE\r\n9D\r\nFIN"_s);
    ASSERT_EQ(script.error, QString());
    EXPECT_EQ(script.orders[1].numbers, (QList{0xFE08, 1, 0xA0}));
    EXPECT_EQ(script.orders[2].text, u"NO ENTRA");
    EXPECT_EQ(script.code[u"UNO"_s].bytes, "\x20\xFE\x9D");
}

TEST(BurnScript, NamesTheLineOfAnError) {
    const std::pair<QString, QString> cases[] = {
        {u"BORRA"_s, u"ORDEN DESCONOCIDA: BORRA"_s},
        {u"ESCRIBE 0040"_s, u"FALTA UN DATO"_s},
        {u"ESCRIBE 0040 100"_s, u"NUMERO INCORRECTO: 100"_s},
        {u"LAZOS 0102 1O 0"_s, u"NUMERO INCORRECTO: 1O"_s},
        {u"APAGA YA"_s, u"SOBRA YA"_s},
        {u"DIVISOR 0"_s, u"EL DIVISOR ES CERO"_s},
        {u"VERIFICA 9000 8000"_s, u"EL FINAL ESTA ANTES DEL COMIENZO"_s},
        {u"GRABA 8000 9000\nVERIFICA 8000 8FFF"_s, u"NADIE VERIFICA LO QUE SE GRABA"_s},
        {u"EJECUTA OTRO 5\nAPAGA"_s, u"NO EXISTE EL CODIGO OTRO"_s},
        {u"ENVIA UNO 0101\nCODIGO UNO 0100\n20 FE\nFIN"_s, u"NO CABE EL CODIGO UNO"_s},
        {u"CODIGO UNO 0100"_s, u"FALTA EL FIN DEL CODIGO UNO"_s},
    };
    for (const auto &[lines, reason] : cases)
        EXPECT_EQ(parseBurnScript(u"[TITULO]\nDIVISOR 1024\n"_s + lines).error,
                  burnText::badScript(3, reason));
}
