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
        return refusal();
    }

    /// What is wrong with the selection; empty: it is right.
    QString refusal() {
        Block block{.row = row, .segment = segment};
        Armaseleccion(context, state, block);
        return block.message.value_or(QString());
    }
};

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
        {u"MBBB"_s, // the sheet numbers only what can be an item
         {{u"V"_s, u"W"_s}, {u"V"_s, u"W"_s}},
         u"LA ESTRUCTURA DE SELECCION TIENE DISPOSITIVOS NO PERMITIDOS"_s},
        {u"MVFF"_s,
         {{u"[[X]]"_s, u"W"_s}, {item, u"W"_s}},
         u"LA ESTRUCTURA DE SELECCION TIENE VARIABLES NO PERMITIDAS"_s},
        {u"MVFF"_s,
         {{u"{{:V:},X}"_s, u"W"_s}, {item, u"W"_s}},
         u"LA ESTRUCTURA DE SELECCION TIENE VARIABLES NO PERMITIDAS"_s},
    };
    for (const auto &[device, list, message] : cases)
        EXPECT_EQ(trim(build(device, list)), message);
    EXPECT_TRUE(state.Tablasseleccion.isEmpty());
    EXPECT_EQ(build(u"MVFF"_s, items(63)), u"");

    end = u"XX"_s;
    EXPECT_EQ(trim(build(u"MVFF"_s, items(2))),
              u"LA ESTRUCTURA DE SELECCION TIENE DISPOSITIVOS DIFERENTES");
    for (const QString &numbered : {item, u"V"_s}) { // the sheet waits for the end
        build(u"MVFF"_s, {{u"V"_s, u"W0"_s}, {numbered, u"W1"_s}});
        context.programa.Mapa(Programa61::RowCount, segment, row + 2);
        EXPECT_EQ(trim(refusal()), u"LA ESTRUCTURA DE SELECCION ESTA INCOMPLETA");
    }
}

} // namespace
