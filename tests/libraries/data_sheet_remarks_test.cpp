#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/display.h"
#include "libraries/firmware.h"

/// What a data sheet shows is asked the same as what a block shows.
TEST(DataSheetRemarks, TellWhatTheDisplayShowsWrongly) {
    const QString type = u"DDBW TRUE, W2"_s;
    const struct {
        QList<BuildRemark> (*find)(const ProgramSurvey &);
        QString blocks, items, told;
    } cases[] = {
        {findMixedSizes, u"MKKF 7, F6"_s, u"DFF6"_s, {}},
        {findMixedSizes, u"MKKF 7, F6"_s, u"DWF6"_s, u"F6 Tiene un Byte, y su Planilla"_s},
        {findMixedSizes, u"MVFF F1, W1"_s, u"DWW1"_s, u"W1 Tiene Dos Bytes, y Este Dispositivo"_s},
        {findTypedDigits, type, u"HWW2"_s, {}},
        {findTypedDigits, type, u"DWW2"_s, u"W2 Tiene Cifras Digitadas, y su Planilla"_s},
        {findIgnoredSign, u"MVWW W5, W4"_s, u"DWW4"_s, u"W4 Puede Ser Negativo"_s},
        {findIgnoredSign, u"MDWW W5, W4"_s, u"DWW4"_s, {}},
        {findUnchosenOperand, u"MKKF 7, F3"_s, u"DFF3"_s, {}},
        {findUnchosenOperand, u"MKKF 7, F3"_s, u"DFF4"_s, u"Una Planilla Muestra F4"_s},
        {findUnchosenField, u"MKKF 7, F3"_s, u"DFF3 DFF3"_s, {}},
        {findUnchosenField, u"MKKF 7, F3"_s, u"DFF3"_s,
         u"Ningún Dispositivo Dice qué Muestra el Campo 2 del Formato 00"_s},
    };
    for (const auto &[find, blocks, items, told] : cases) {
        SCOPED_TRACE(blocks + u' ' + items);
        Firmware firmware;
        firmware.draw(drawingOf(blocks));
        firmware.compile();
        Sistema61 &sistema = firmware.sistema;
        sistema.set({group::converter, row::fastGroup}, u"1"_s);
        ConverterChannel channel = plainConverterChannel(u"255"_s);
        channel.variable = u"W5"_s;
        channel.format = u"3"_s;
        channel.presentedLow = u"-20"_s;
        setConverterChannel(sistema, 0, channel);
        sistema.set({group::display, row::fastGroup}, u"2"_s);
        sistema.set(formatCell(0), u"(##)(##)"_s);
        sistema.set(cell::dataSheet, u"0%1PLANT00_"_s.arg(items.count(u' ') + 1));
        for (int entry = 1; const QString &item : items.split(u' '))
            sistema.set(inRows(cell::dataSheet, entry++), item);

        const QList<BuildRemark> remarks = find(firmware.bench.workbench.build);
        EXPECT_EQ(remarks.size(), told.isEmpty() ? 0 : 1);
        EXPECT_TRUE(remarks.value(0).text.startsWith(told)) << remarks.value(0).text;
    }
}
