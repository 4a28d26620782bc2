#include "model/configuration/symbol_areas.h"
#include "names/flags.h"
#include "platform/numbers.h"
#include "support/blocks.h"
#include "support/grid_driver.h"
#include "support/project_tree.h"

namespace {

struct GridLists : testing::Test, GridDriver {
    void insert(int row, int column) {
        page.moveTo(row, column);
        insertAtCursor(workbench);
    }
    void remove(int row, int column) {
        page.moveTo(row, column);
        deleteAtCursor(workbench);
    }
    QString blockOf(int segment) const {
        return programa.Mapa(Programa61::RowCount, segment) == 0
                   ? QString()
                   : programa.Main(Programa61::RowComment,
                                   programa.Mapa(Programa61::FirstRow, segment));
    }
};

TEST_F(GridLists, EntriesMoveAcrossColumnsAndPagesAndAFullListLosesItsLast) {
    const struct {
        const char *key;
        SymbolArea area;
        int row, column, entry, size;
    } lists[] = {
        {"D1", SymbolArea::Variables, 5, 2, 36, 128}, {"D2", SymbolArea::Constants, 5, 4, 36, 128},
        {"D5", SymbolArea::Constants, 1, 0, 64, 128}, {"D4", SymbolArea::Vectors, 32, 1, 31, 64},
        {"F4", SymbolArea::Flash, 2, 3, 33, 64},      {"G3", SymbolArea::Definitions, 3, 2, 2, 64}};
    for (const auto &[key, area, row, column, entry, size] : lists) {
        SCOPED_TRACE(key);
        QList<Symbol> expected;
        for (int i = 0; i < size; ++i) {
            expected += {QString::fromUtf8(key) + decimal(i),
                         area == SymbolArea::Variables ? QString() : decimal(i)};
            setSymbol(sistema, area, i, expected.last());
        }
        const auto check = [&] {
            for (int i = 0; i < size; ++i)
                EXPECT_EQ(symbolAt(sistema, area, i), expected.value(i)) << i;
            EXPECT_TRUE(std::exchange(programa.marks, {}).Compilable);
        };
        open(key);
        insert(row, column);
        expected.insert(entry, Symbol());
        expected.removeLast();
        check();
        remove(row, column);
        expected.removeAt(entry);
        check();
    }
}

/// Of two variables that make one word, the first may move away, or take the other's part.
TEST_F(GridLists, AskWhetherAWordMayHaveOtherBytes) {
    sistema.set({0, row::ramVariables}, u"1: HORAS"_s);
    sistema.set({1, row::ramVariables}, u"1: MINUTOS"_s);
    addBlock(programa, segment::normalTasks,
             {.instruction = u"MKDWNNNN_"_s,
              .types = {u"0DE"_s, u"1WQ"_s},
              .values = {u"5"_s, u"HORAS"_s}});
    open("D1");
    prompts.reply(Prompts::Answer::No);
    insert(2, 1);
    EXPECT_TRUE(prompts.asked.last().contains(u"Usarían Memoria de Nadie en Lugar de MINUTOS."));
    willChoose("Longitud Variable>>2 Bytes").reply(Prompts::Answer::No);
    rightClickCell(workbench, 1, 1, clipboard);
    EXPECT_TRUE(prompts.asked.last().contains(u"Usarían HORAS en Lugar de MINUTOS."));
    EXPECT_EQ(text(1, 1), "1: HORAS");
    EXPECT_EQ(text(2, 1), "1: MINUTOS");
}

TEST_F(GridLists, BlocksMoveWithTheirNamesAndAreNeverDeleted) {
    const struct {
        const char *key;
        int column, segment;
        const char *refusal;
    } lists[] = {
        {"C3", 3, segment::firstState(2), "Debe Quitar los Dispositivos del Estado"},
        {"C5", 2, segment::module(32), "Debe Quitar los Dispositivos del Módulo Funcional"},
        {"C4", 4, segment::slowTasks, "Debe Quitar los Dispositivos de la Tarea"}};
    for (int sequence = 0; sequence < 3; ++sequence)
        nameSequence(sistema, sequence, u"S%1"_s.arg(sequence), {u"E%1"_s.arg(sequence)});
    for (const auto &[key, column, first, refusal] : lists) {
        SCOPED_TRACE(key);
        open(key);
        for (int entry = 0; entry < 3; ++entry)
            type(entry + 1, column, QString::fromUtf8(key) + decimal(entry));
        addBlock(programa, first + 1, {.comment = u"uno"_s});
        addBlock(programa, first + 2, {.comment = u"dos"_s});
        workbench.undo.push({programa, {}});

        insert(3, column);
        EXPECT_EQ(blockOf(first + 1) + u'|' + blockOf(first + 2) + u'|' + blockOf(first + 3),
                  u"uno||dos");
        EXPECT_TRUE(page.text(4, column).endsWith(u'2'));
        EXPECT_TRUE(workbench.undo.empty());
        remove(3, column);
        remove(1, column);
        EXPECT_EQ(blockOf(first) + blockOf(first + 1), u"unodos");
        EXPECT_TRUE(page.text(1, column).endsWith(u'1'));

        addBlock(programa, first + 31, {});
        const Programa61 before = programa;
        prompts.reply(Prompts::Answer::Ok);
        remove(1, column);
        EXPECT_EQ(prompts.asked.last(), QString::fromUtf8(refusal));
        insert(1, column);
        EXPECT_TRUE(programa == before);
        EXPECT_TRUE(page.text(1, column).endsWith(u'1'));
    }
}

TEST_F(GridLists, WhatIsNoEntryStays) {
    sistema.Interfaz(1, row::adjustments, u"<KV:01031>A"_s);
    sistema.set(moduleName(0), u"NNN:A"_s);
    for (int module = 1; module <= 32; ++module)
        sistema.set(moduleName(module), u"NNN:B%1"_s.arg(module));
    for (const auto &[key, row] :
         {std::pair{"C6", 1}, {"F1", 1}, {"C3", 0}, {"C4", 1}, {"B1", 3}, {"C5", 1}}) {
        open(key);
        remove(row, 1);
        EXPECT_FALSE(programa.marks.Modificado) << key;
    }
}

TEST_F(GridLists, AnEmptiedVariableGoesAndAnInsertedFieldWaitsForItsName) {
    setSymbol(sistema, SymbolArea::Variables, 0, {u"1: A"_s});
    setSymbol(sistema, SymbolArea::Variables, 1, {u"2: B"_s});
    open("D1");
    type(1, 1, "");
    EXPECT_EQ(text(1, 1), "2: B");

    open("D4");
    type(7, 0, "uno");
    insert(1, 0);
    type(1, 0, "cero");
    insert(1, 0);
    finishEditing(workbench);
    EXPECT_EQ(text(1, 0) + text(2, 0), "CEROUNO");
}

/// Blocks call them by their numbers.
TEST_F(GridLists, AnEmptiedFormatLeavesThoseBehindItInTheirPlaces) {
    open("F3");
    for (int row = 1; row <= 3; ++row)
        type(row, 1, u"Zona %1"_s.arg(row));
    type(1, 1, "");
    EXPECT_EQ(text(1, 1) + text(2, 1) + text(3, 1), ".Zona 2Zona 3");
    selectCells(workbench, 2, 3, 1);
    rightClick(2, 1, "Borrar");
    EXPECT_EQ(text(1, 1) + text(2, 1) + text(3, 1), ".");
}

/// An output without a name would hold its pin, and negated, too.
TEST_F(GridLists, PinsThatAreErasedTogetherAreFree) {
    open("E6");
    for (const int row : {30, 31}) {
        type(row, 4, u"RELE%1"_s.arg(row));
        type(row, 5, "OUT");
    }
    selectCells(workbench, 30, 31, 4);
    rightClick(30, 4, "Borrar");
    for (const int row : {30, 31})
        EXPECT_EQ(text(row, 4) + text(row, 5) + text(row, 6), "") << row;
    open("B1");
    open("E6");
    EXPECT_EQ(text(30, 5) + text(30, 6), "");
}

TEST_F(GridLists, NoGapStaysToHideTheNamesBehindIt) {
    const struct {
        const char *key;
        SymbolArea area;
        int column;
    } lists[] = {{"D1", SymbolArea::Variables, 1},
                 {"D2", SymbolArea::Constants, 0},
                 {"F4", SymbolArea::Flash, 0},
                 {"G3", SymbolArea::Definitions, 1}};
    for (const auto &[key, area, column] : lists) {
        SCOPED_TRACE(key);
        const auto symbol = [&](int i) {
            return Symbol{QString::fromUtf8(key) + decimal(i),
                          area == SymbolArea::Variables ? QString() : decimal(i)};
        };
        for (int i = 0; i < 4; ++i)
            setSymbol(sistema, area, i, symbol(i));
        const QList<Symbol> left{symbol(0), symbol(3)};
        open(key);
        selectCells(workbench, 2, 3, column);
        rightClick(2, column, "Borrar");
        EXPECT_EQ(symbolsOf(sistema, area), left);
        insert(1, column);
        open("B1");
        EXPECT_EQ(symbolsOf(sistema, area), left);
    }
}

/// Of three variables with flags, the first one is erased.
TEST_F(GridLists, NoGapHidesTheFlagsBehindIt) {
    for (int byte = 0; byte < 3; ++byte) {
        sistema.set(flagByteCell(byte), byte == 0 ? QString() : u"BYTE%1"_s.arg(byte));
        sistema.set(flagCell(byte, 7), u"BANDERA%1"_s.arg(byte));
    }
    open("D3");
    open("B1");
    EXPECT_EQ(flagBytes(sistema), QStringList({u"BYTE1"_s, u"BYTE2"_s}));
    EXPECT_EQ(Listabanderas(sistema), QStringList({u"BANDERA1"_s, u"BANDERA2"_s}));
    EXPECT_EQ(sistema[flagCell(2, 7)], u"BANDERA0") << "he may still choose its variable";
}

TEST_F(GridLists, AnAdjustmentStaysWithItsConstant) {
    for (int i = 0; i < 3; ++i)
        setSymbol(sistema, SymbolArea::Constants, i, {u"K"_s + decimal(i), decimal(i)});
    sistema.Interfaz(1, row::adjustments, u"<KV:01031>PRIMERA"_s);
    sistema.Interfaz(2, row::adjustments, u"<KV:03031>TERCERA"_s);
    const auto marks = [&] {
        return stored({1, row::adjustments}) + stored({2, row::adjustments});
    };
    open("D2");
    insert(2, 0);
    EXPECT_EQ(marks(), "<KV:01031>PRIMERA<KV:04031>TERCERA");
    rightClick(1, 0, "Borrar");
    type(2, 0, "renombrada");
    EXPECT_EQ(marks(), "<KV:02031>TERCERA");
    type(2, 0, "");
    type(2, 0, "otra");
    EXPECT_EQ(marks(), "") << "which has nothing to do with the erased one";
}

TEST_F(GridLists, AnAdjustmentStaysWithItsValueOfATable) {
    open("F2");
    type(0, 1, "TIEMPOS:\\0A\\14\\1E");
    type(0, 2, "PASOS:\\01\\02");
    const QStringList all{u"<RV:03009>SEGUNDO"_s, u"<RV:03010>DE PASOS"_s, u"<RT:00009>TODOS"_s,
                          u"<RV:04009>TERCERO"_s, u"<RV:33009>ULTIMO"_s};
    for (int slot = 0; slot < all.size(); ++slot)
        sistema.Interfaz(slot + 1, row::adjustments, all[slot]);
    const auto marks = [&] {
        std::string listed;
        for (int slot = 1; slot <= all.size(); ++slot)
            listed += stored({slot, row::adjustments});
        return listed;
    };
    insert(3, 1);
    type(3, 1, "15");
    EXPECT_EQ(marks(), "<RV:04009>SEGUNDO<RV:03010>DE PASOS<RT:00009>TODOS<RV:05009>TERCERO");
    remove(2, 1);
    remove(3, 1);
    EXPECT_EQ(marks(), "<RV:03010>DE PASOS<RT:00009>TODOS<RV:03009>TERCERO");
    type(0, 1, "");
    type(0, 1, "OTRO NOMBRE");
    EXPECT_EQ(marks(), "<RV:03010>DE PASOS<RT:00009>TODOS<RV:03009>TERCERO");
    selectCells(workbench, 0, 33, 1);
    rightClick(0, 1, "Borrar");
    EXPECT_EQ(marks(), "<RV:03010>DE PASOS") << "the next table has nothing to do with the others";
}

/// Interrupts, channels of the converter and others go back to what they begin with.
TEST_F(GridLists, CellsThatAreErasedTogetherAreErasedLikeOne) {
    const struct {
        const char *key;
        int column, first, last;
    } ranges[] = {{"B2", 1, 4, 7}, {"E5", 1, 3, 4}, {"X1", 1, 8, 9}};
    for (const auto &[key, column, first, last] : ranges) {
        SCOPED_TRACE(key);
        const Sistema61 start = sistema;
        open(key);
        for (int row = last; row >= first; --row) {
            selectCells(workbench, row, row, column);
            rightClick(row, column, "Borrar");
        }
        const Sistema61 oneByOne = std::exchange(sistema, start);
        open(key);
        selectCells(workbench, first, last, column);
        rightClick(first, column, "Borrar");
        for (int row = first; row <= last; ++row) {
            const NamePlace place = *boundPlace(layoutOf(page.key), row, column);
            EXPECT_EQ(textAt(sistema, place), textAt(oneByOne, place)) << row;
        }
    }
}

} // namespace
