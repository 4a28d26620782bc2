#include "build/resources/data_sheets.h"
#include "build/resources/display.h"
#include "support/grid.h"
#include "support/settings.h"

namespace {

Sistema61 withEntries(const QStringList &entries) {
    Sistema61 sistema;
    for (int i = 0; i < entries.size(); ++i)
        sistema.Interfaz(i % 32, row::dataSheets + i / 32, entries[i]);
    return sistema;
}

TEST(DataSheetCode, HasPointersAndItems) {
    Sistema61 sistema =
        withEntries({u"02PLANT00_"_s, u"DFVAR1"_s, u"DWVAR2"_s, u"01PLANT01_"_s, u"HFVAR3"_s});
    sistema.set(cell::displayVectors, u"1"_s);
    AliasTable aliases;
    aliases.add(u"VAR3"_s, u"DAT02_"_s);
    EXPECT_EQ(dataSheetCode(sistema, aliases), u"PSHEETS_:\tDC.W\t$0000,$0005,$0008\r\n"
                                               u"SHEET00_:\tDC.W\tPLANT00_\r\n"
                                               u"\t\tDC.B\t{(VAR1 - DATOS_) & $3F | $00}\r\n"
                                               u"\t\tDC.W\t{(VAR2 - DATOS_) & $3FFF | $8000}\r\n"
                                               u"SHEET01_:\tDC.W\tPLANT01_\r\n"
                                               u"\t\tDC.B\t{(DAT02_ - DATOS_) & $3F | $40}\r\n"_s
                                                   + reachCheck(u"VAR1"_s) + reachCheck(u"DAT02_"_s)
                                                   + lineEnd);
    EXPECT_EQ(dataSheetCode({}, aliases), u"PSHEETS_:\tDC.W\t$0000\r\n");
}

TEST(DataSheetCode, EverySheetHasItsOwnLabelAndPointer) {
    const QString code = dataSheetCode(withEntries(QStringList(256, u"00P"_s)), {});
    EXPECT_TRUE(code.startsWith(u"PSHEETS_:\tDC.W\t$0000,$0002,$0004,$0006,$0008,$000A,$000C,$000E"
                                u"\r\n\t\tDC.W\t$0010,$0012,"));
    EXPECT_EQ(code.count(u"SHEET00_:"), 1);
    EXPECT_EQ(code.count(u"SHEET255_:"), 1);
    // The items that are missing at the end keep the sheet from having one.
    EXPECT_TRUE(dataSheetCode(withEntries({u"03P"_s, u"DFA"_s}), {})
                    .startsWith(u"PSHEETS_:\tDC.W\t$0000\r\n"));
}

TEST(DataSheetCode, EachSheetSaysHowManyVariablesItHas) {
    for (const auto &[entries, wrong] :
         {std::pair(u"02P DFA DWB 00Q 01R HFC"_s, QString()),
          {u"02P DFA DWB 02Q DFC"_s, u"LA PLANILLA 2 TIENE 1 VARIABLES, Y SU CASILLA T. DICE 2"_s},
          {u"03P DFA DWB 01Q DFC"_s, u"LA PLANILLA 1 TIENE 2 VARIABLES, Y SU CASILLA T. DICE 3"_s},
          {u"01P DFA DWB 01Q DFC"_s, u"LA PLANILLA 1 TIENE 2 VARIABLES, Y SU CASILLA T. DICE 1"_s}})
        EXPECT_EQ(checkDataSheets(withEntries(entries.split(u' '))), wrong);
}

/// "Quitar" leaves the place of a format to the next one.
TEST(DataSheetCode, EachSheetHasAFormatThatExists) {
    for (const auto &[entries, wrong] :
         {std::pair(u"00PLANT00_ 01[FORMATO_2] DFA"_s, QString()),
          {u"00PLANT00_ 01PLANT01_ DFA"_s, u"LA PLANILLA 2 MUESTRA EL FORMATO 01, QUE NO EXISTE"_s},
          {u"00[FORMATO_3]"_s, u"LA PLANILLA 1 MUESTRA EL FORMATO 03, QUE NO EXISTE"_s}}) {
        Sistema61 sistema = withEntries(entries.split(u' '));
        for (int format = 0; const QString &text : {u"UNO"_s, freedFormat, u"TRES"_s})
            sistema.set(formatCell(format++), text);
        const QString failure = checkDataSheets(sistema);
        EXPECT_EQ(failure.section(u'.', 0, 0), wrong);
    }
}

TEST(DataSheetPage, ShowsEntriesAndTakesThemBack) {
    const Sistema61 sistema = withEntries({u"05PLANT00_"_s, u"HWVAR"_s, u"DF"_s});
    GridPage page = emptyPage(u"F7"_s);
    showDataSheets(sistema, page);
    EXPECT_EQ(column(page, 1, 1, 3), u"5 HW ");
    EXPECT_EQ(column(page, 2, 1, 3), u"PLANT00_ VAR ");

    page.set(32, 15, u"H"_s);
    page.set(32, 16, u"ULTIMA"_s);
    Sistema61 stored;
    storeDataSheets(stored, page);
    expectSettings(stored, {{{0, row::dataSheets}, u"05PLANT00_"_s},
                            {{1, row::dataSheets}, u"HWVAR"_s},
                            {{2, row::dataSheets}, u""_s},
                            {{31, row::dataSheets + 7}, u"HFULTIMA"_s}});
}

GridPage clicked(int row, int column, const QStringList &types, const QStringList &names) {
    GridPage page = emptyPage(u"F7"_s);
    for (int i = 0; i < types.size(); ++i)
        page.set(i + 1, 1, types[i]);
    for (int i = 0; i < names.size(); ++i)
        page.set(i + 1, 2, names[i]);
    page.Fila = row;
    page.Columna = column;
    return page;
}

TEST(DataSheetPage, AClickOnATypeTakesTheNextOne) {
    const struct {
        QString type, name, next, stored;
    } cases[] = {
        {u""_s, u"P"_s, u"1"_s, u"01P"_s},    {u"7"_s, u"P"_s, u"8"_s, u"08P"_s},
        {u"8"_s, u"P"_s, u"0"_s, u"00P"_s},   {u"DF"_s, u"V"_s, u"DW"_s, u"DWV"_s},
        {u"DW"_s, u"V"_s, u"HW"_s, u"HWV"_s}, {u"HW"_s, u"V"_s, u"HF"_s, u"HFV"_s},
        {u"HF"_s, u"V"_s, u"DF"_s, u"DFV"_s}, {u"DF"_s, u""_s, u""_s, u""_s},
    };
    for (const auto &c : cases) {
        GridPage page = clicked(1, 1, {c.type}, {c.name});
        Sistema61 sistema;
        EXPECT_EQ(editDataSheet(sistema, page), Referenciapendiente::None);
        EXPECT_EQ(page.text(1, 1), c.next);
        EXPECT_EQ(sistema[cell::dataSheet], c.stored);
    }
}

TEST(DataSheetPage, AClickOnANameAsksForAFormatOrAVariable) {
    const QStringList types{u"2"_s, u"DF"_s, u"DF"_s, u"1"_s},
        names{u"P"_s, u"A"_s, u"B"_s, u"Q"_s};
    const struct {
        int row, column;
        Referenciapendiente expected;
    } cases[] = {
        {1, 2, Referenciapendiente::Format},   {2, 2, Referenciapendiente::Variable},
        {3, 2, Referenciapendiente::Variable}, {4, 2, Referenciapendiente::Format},
        {5, 2, Referenciapendiente::Variable}, {6, 2, Referenciapendiente::None},
        {1, 4, Referenciapendiente::None},     {0, 2, Referenciapendiente::None},
    };
    for (const auto &c : cases) {
        GridPage page = clicked(c.row, c.column, types, names);
        Sistema61 sistema;
        storeDataSheets(sistema, page);
        EXPECT_EQ(editDataSheet(sistema, page), c.expected) << c.row << ", " << c.column;
    }
}

TEST(DataSheetPage, AListGoesOnInTheNextColumns) {
    GridPage page = emptyPage(u"F7"_s);
    for (int row = 1; row <= 32; ++row) {
        page.set(row, 1, row == 31 ? u"3"_s : u"0"_s);
        page.set(row, 2, u"P"_s);
    }
    Sistema61 sistema;
    storeDataSheets(sistema, page);
    page.Fila = 1;
    page.Columna = 4;
    EXPECT_EQ(editDataSheet(sistema, page), Referenciapendiente::Variable);
}

TEST(DataSheetPage, APastedNameGetsAType) {
    const struct {
        QString type;
        Referenciapendiente pasted;
        QString shown, stored;
    } cases[] = {
        {u""_s, Referenciapendiente::Format, u"0"_s, u"00N"_s},
        {u"3"_s, Referenciapendiente::Format, u"3"_s, u"03N"_s},
        {u"DW"_s, Referenciapendiente::Format, u"0"_s, u"00N"_s},
        {u""_s, Referenciapendiente::Variable, u"DF"_s, u"DFN"_s},
        {u"3"_s, Referenciapendiente::Variable, u"DF"_s, u"DFN"_s},
        {u"HW"_s, Referenciapendiente::Variable, u"HW"_s, u"HWN"_s},
    };
    for (const auto &c : cases) {
        GridPage page = clicked(0, 0, {c.type}, {u"N"_s});
        Sistema61 sistema;
        completeDataSheetEntry(sistema, page, 1, 2, c.pasted);
        EXPECT_EQ(page.text(1, 1), c.shown);
        EXPECT_EQ(sistema[cell::dataSheet], c.stored);
    }
}

} // namespace
