#include "build/codegen/brief_code.h"
#include "build/codegen/selection.h"
#include "platform/numbers.h"
#include "support/test_workbench.h"

namespace {

const QString item = u"[_[ ITEM ]_]"_s; ///< in all items but the first for what they share

/// Each item's two operands.
using Items = QList<QStringList>;

/// A selection in row 12.
struct SelectionTest : testing::Test {
    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    GeneratorState state;

    static constexpr int row = 12, segment = 0;
    QString kind = u"STBBNNNN_"_s;
    QString end = u"EC0001"_s;

    QString build(const QString &device, const Items &items, const QString &selector = u"SEL"_s) {
        Programa61 &programa = context.programa;
        programa.Mapa(Programa61::RowCount, segment, row + int(items.size()) + 1);
        state = {};
        state.Argumento[2] = selector;
        programa.Main(Programa61::Instruction, row, kind);
        int at = row;
        for (const QStringList &operands : items) {
            programa.Main(Programa61::Instruction, ++at, device + u"NNNN_"_s);
            programa.Main(Programa61::OperandValue, at, operands[0]);
            programa.Main(Programa61::OperandValue + 1, at, operands[1]);
        }
        programa.Main(Programa61::Instruction, ++at, u"LPAANNNN_"_s);
        programa.Main(Programa61::OperandValue, at, QString());
        programa.Main(Programa61::OperandValue + 1, at, end);
        return brief(Armaseleccion(context, state, row, segment));
    }
};

TEST_F(SelectionTest, LooksItsItemsUpInATable) {
    const struct {
        QString device;
        Items items;
        QString code, table;
    } cases[] = {
        {u"MKKF"_s,
         {{u"7"_s, u"V"_s}, {u"LIMITE"_s, item}, {u"9"_s, item}},
         u"LDX SEL; CPX #!3; BHS LI00129_; LI00121_: CLRH; LDA TSL0012_,X; STA V"_s,
         u"TSL0012_: DC.B !7; DC.B LIMITE; DC.B !9; "_s},
        {u"LLBM"_s,
         {{u"T"_s, u"RUT130_"_s}, {item, u"RUT131_"_s}},
         u"LDX SEL; CPX #!2; BHS LI00129_; LI00121_: LSLX; CLRH; LDA TSL0012_,X; "
         "LDX {TSL0012_ + 1},X; PSHA; PULH; JSR ,X"_s,
         u"TSL0012_: DC.W RUT130_; DC.W RUT131_; "_s},
        {u"CEMM"_s,
         {{u"0I"_s, u"EST1"_s}, {item, u"EST2"_s}},
         u"LDX SEL; CPX #!2; BHS LI00129_; LI00121_: CLRH; LDA TSL0012_,X; STA ESTD0_"_s,
         u"TSL0012_: DC.B EST1; DC.B EST2; "_s},
        {u"CEMM"_s,
         {{u"3S"_s, u"EST1"_s}, {item, u"EST2"_s}},
         u"LDX SEL; CPX #!2; BHS LI00129_; LI00121_: LSLX; CLRH; LDA TSL0012_,X; STA ESTD3_; "
         "LDA {TSL0012_ + 1},X; STA {ESTD3_ + 1}"_s,
         u"TSL0012_: DC.W EST1; DC.W EST2; "_s},
        {u"VSBO"_s,
         {{u"V"_s, u"[03]"_s}, {item, u"[1F]"_s}},
         u"LDX SEL; CPX #!2; BHS LI00129_; LI00121_: LSLX; CLRH; LDA TSL0012_,X; STA IVS0H_; "
         "LDA {TSL0012_ + 1},X; STA {IVS0H_ + 1}"_s,
         u"TSL0012_: DC.W PLANT03_; DC.W PLANT1F_; "_s},
        {u"MVFF"_s,
         {{u"V"_s, u"W1"_s}, {item, u"W2"_s}},
         u"LDX SEL; CPX #!2; BHS LI00129_; LI00121_: CLRH; LDX TSL0012_,X; MOV V,X+"_s,
         u"TSL0012_: DC.B W1; DC.B W2; "_s},
        // A byte that goes to a word is its low one.
        {u"MVFW"_s,
         {{u"[[A]]"_s, u"W1"_s}, {item, u"W2"_s}},
         u"LDX SEL; CPX #!2; BHS LI00129_; LI00121_: CLRH; LDX TSL0012_,X; CLR ,X; STA 1,X"_s,
         u"TSL0012_: DC.B W1; DC.B W2; "_s},
        // The stack is as it was when no item is chosen.
        {u"MVWM"_s,
         {{u"[[D]]"_s, u"W1"_s}, {item, u"W2"_s}},
         u"PSHH; PSHX; LDX SEL; CPX #!2; BLO LI00121_; AIS #2; BRA LI00129_; LI00121_: LSLX; "
         "CLRH; LDA TSL0012_,X; LDX {TSL0012_ + 1},X; PSHA; PULH; PULA; STA 1,X; PULA; STA ,X"_s,
         u"TSL0012_: DC.W W1; DC.W W2; "_s},
        // Beyond the direct page an address has two bytes.
        {u"MVFF"_s,
         {{u"[[A]]"_s, u"W1"_s}, {item, uR"(W2\\\\)"_s}},
         u"PSHA; LDX SEL; CPX #!2; BLO LI00121_; AIS #1; BRA LI00129_; LI00121_: LSLX; CLRH; "
         "LDA TSL0012_,X; LDX {TSL0012_ + 1},X; PSHA; PULH; PULA; STA ,X"_s,
         uR"(TSL0012_: DC.W W1; DC.W W2\\\\; )"_s},
    };
    for (const auto &[device, items, code, table] : cases) {
        EXPECT_EQ(build(device, items), code);
        EXPECT_EQ(brief(state.Tablasseleccion), table);
        EXPECT_EQ(state.Filasomitir, items.size());
    }
    EXPECT_EQ(context.sistema[cell::selectionsUsed], u"1");
}

TEST_F(SelectionTest, MayTakeTheFirstItemForASelectorOutOfRange) {
    kind = u"STBBJNN_"_s;
    EXPECT_EQ(build(u"MKKF"_s, {{u"7"_s, u"[[A]]"_s}, {u"8"_s, item}}, u"[[A]]"_s),
              u"TAX; CPX #!2; BLO LI00121_; CLRX; LI00121_: CLRH; LDA TSL0012_,X");
}

TEST_F(SelectionTest, PacksWhatADisplayShows) {
    context.sistema.set(cell::displayVectors, u"1"_s);
    const QString wide = u"PVIS1_"_s, narrow = u"PVIS0_"_s;
    EXPECT_EQ(build(u"VSWO"_s, {{u"V"_s, wide}, {item, wide}}),
              u"LDX SEL; CPX #!2; BHS LI00129_; LI00121_: CLRH; LDX TSL0012_,X; "
              "LDA #{((V - DATOS_) & $3FFF | $8000) / $100}; STA ,X; "
              "LDA #{((V - DATOS_) & $3FFF | $8000) & $FF}; STA 1,X");
    EXPECT_EQ(build(u"VSFO"_s, {{u"V"_s, wide}, {item, narrow}}),
              u"MESSAGE: LOS VISUALIZADORES DEBEN SER DEL MISMO TIPO. CORREGIR EN DISPLAY ");
    build(u"VSFO"_s, {{u"V"_s, narrow}, {u"W"_s, item}});
    EXPECT_TRUE(
        brief(state.Tablasseleccion)
            .startsWith(u"TSL0012_: DC.B {(V - DATOS_) & $3F}; DC.B {(W - DATOS_) & $3F}; "));
}

TEST_F(SelectionTest, SaysWhatIsWrongWithIt) {
    const auto items = [](int count) {
        Items list{{u"V"_s, u"W0"_s}};
        while (list.size() < count)
            list += {item, u"W"_s + decimal(int(list.size()))};
        return list;
    };
    const struct {
        QString device;
        Items items;
        QString message;
    } cases[] = {
        {u"MVFF"_s,
         {{u"V"_s, u"W"_s}, {u"V"_s, u"W"_s}},
         u"LA ESTRUCTURA DE SELECCION NO TIENE INDICES"_s},
        {u"MKKF"_s, {{u"V"_s, u"W"_s}, {item, u"W"_s}}, u"INDICES DEL DISPOSITIVO MAL UBICADOS"_s},
        {u"MVFF"_s,
         {{u"V"_s, u"W"_s}, {item, u"W"_s}, {item, item}},
         u"INDICES DEL DISPOSITIVO MAL UBICADOS"_s},
        {u"MVFF"_s, items(64), u"LA CANTIDAD DE ITEMS EN LA ESTRUCTURA ES INCORRECTA"_s},
        {u"XXXX"_s, items(2), u"LA ESTRUCTURA DE SELECCION TIENE DISPOSITIVOS NO PERMITIDOS"_s},
        {u"MVFF"_s,
         {{u"[[X]]"_s, u"W"_s}, {item, u"W"_s}},
         u"LA ESTRUCTURA DE SELECCION TIENE VARIABLES NO PERMITIDAS"_s},
        {u"MVFF"_s,
         {{u"{{:V:},X}"_s, u"W"_s}, {item, u"W"_s}},
         u"LA ESTRUCTURA DE SELECCION TIENE VARIABLES NO PERMITIDAS"_s},
    };
    for (const auto &[device, list, message] : cases)
        EXPECT_EQ(build(device, list), u"MESSAGE: "_s + message + u' ');
    EXPECT_TRUE(state.Tablasseleccion.isEmpty());
    EXPECT_TRUE(build(u"MVFF"_s, items(63)).startsWith(u"LDX SEL; CPX #!63; "));

    end = u"XX"_s;
    EXPECT_EQ(build(u"MVFF"_s, items(2)),
              u"MESSAGE: LA ESTRUCTURA DE SELECCION TIENE DISPOSITIVOS DIFERENTES ");
    context.programa.Mapa(Programa61::RowCount, segment, row + 2);
    EXPECT_EQ(Armaseleccion(context, state, row, segment),
              u"MESSAGE: LA ESTRUCTURA DE SELECCION ESTA INCOMPLETA ");
}

} // namespace
