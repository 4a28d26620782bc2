#include "drawing/looks.h"
#include "support/drawing_bench.h"
#include "support/printers.h"
#include "workbench/program_edits.h"

#include <QRandomGenerator>

#include <gmock/gmock.h>
#include <utility>

namespace {

class SheetMouse : public testing::Test, protected DrawingBench {};

TEST(SheetClicks, PlaceADeviceOrSayWhyNot) {
    enum Where { Body, Behind, Below };
    const struct {
        QStringView before;
        int device;
        bool inserts;
        Where where;
        int block;
        QStringView after; ///< empty: refused
    } cases[] = {
        {u"", 55, false, Below, 0, u"55"},
        {u"55", 96, true, Below, 0, u"55 96"},
        {u"55 64", 96, true, Body, 1, u"55 96 64"},
        {u"55 64", 96, false, Body, 1, u"55 96"},
        {u"96+48", 64, true, Body, 0, u"64 96+48"},
        {u"96+48", 49, true, Body, 1, u"96+49"}, // a block within a line is replaced in both modes
        {u"96", 48, true, Behind, 0, u"96+48"},
        {u"96+48", 55, true, Behind, 0, u"96+55+48"},
        {u"96+48", 112, false, Body, 0, u""},       // other operands
        {u"96", 112, true, Behind, 0, u""},         // a byte cannot hang on a bit
        {u"96+48", 64, true, Behind, 0, u""},       // nothing can follow it
        {u"96+48", 33, true, Behind, 0, u""},       // its structure begins on the next line
        {u"55", 39, true, Below, 0, u""},           // it links to a condition
        {u"55", 39, true, Body, 0, u""},            //
        {u"96+48+48+48", 48, true, Behind, 1, u""}, // a fifth block
    };
    for (const auto &[before, device, inserts, where, block, after] : cases) {
        SCOPED_TRACE(before.toString().toStdString() + " with " + std::to_string(device));
        DrawingBench bench;
        bench.draw(before.toString());
        ASSERT_EQ(bench.drawn(), before);
        bench.workbench.servicios.Inserta = inserts;
        bench.programa.marks = {};
        const TextTable rows = bench.programa.Arrmain();

        bench.click(where == Body     ? bench.body(block)
                    : where == Behind ? bench.behind(block)
                                      : bench.belowAll(),
                    device);
        EXPECT_EQ(bench.programa.marks.Compilable, !after.isEmpty());
        EXPECT_EQ(bench.beeps, after.isEmpty() ? 2 : 0);
        if (after.isEmpty()) {
            EXPECT_TRUE(bench.workbench.servicios.Mensaje().contains(u"DISPOSITIVO"));
        } else {
            EXPECT_EQ(bench.drawn(), after);
            EXPECT_EQ(bench.workbench.servicios.Mensaje(), deviceName(bench.componentes, device));
            undoChange(bench.workbench);
        }
        EXPECT_TRUE(bench.programa.Arrmain() == rows);
    }
}

TEST_F(SheetMouse, LookingChangesNothing) {
    draw(u"96+48"_s);
    programa.marks = {};
    const std::size_t steps = workbench.undo.size();
    click(body(0));
    EXPECT_EQ(cursor.Puntero, block(0).row);
    EXPECT_EQ(workbench.servicios.Mensaje(), u"COMPARACION de byte mayor que byte");
    chooser.choices = {std::nullopt};
    click(name(1, 1));
    EXPECT_EQ(programa.marks, Marks());
    EXPECT_EQ(workbench.undo.size(), steps);
}

TEST_F(SheetMouse, ANameIsHitFromItsWireToTheTopOfItsLetters) {
    draw(u"96"_s);
    for (const Alambrado61::Wire &wire : workbench.alambrado->wires())
        for (const int above : {0, 170}) {
            cursor.Indicevar = -1;
            EXPECT_EQ(pointAt(workbench, {name(0, wire.operand).x(), wire.y1 - above}),
                      Pointed::Name);
            EXPECT_EQ(cursor.Indicevar, wire.operand);
        }
}

TEST_F(SheetMouse, ALinkedInputGetsItsOwnWireWithAName) {
    draw(u"96+48"_s);
    chooser.choices = {{{u"LISTO"_s}}};
    click({block(1).x - 75, block(1).y});
    EXPECT_EQ(programa.Main(Programa61::OperandValue, block(1).row), u"LISTO");
    EXPECT_EQ(name(1, 0).x(), name(0, 0).x());
}

TEST_F(SheetMouse, TheDisplaysDialogOpensOnlyTheMenusThatItFills) {
    draw(u"55 160 162"_s);
    const auto repeat = [&](QPoint place) {
        pointAt(workbench, place);
        chooser.choices = {std::nullopt};
        repeatRelease(workbench, chooser);
        return std::exchange(chooser.choices, {}).isEmpty();
    };
    EXPECT_TRUE(repeat(name(1, 1)));
    EXPECT_TRUE(repeat(name(2, 1)));
    EXPECT_FALSE(repeat(name(1, 0)));
    EXPECT_FALSE(repeat(name(0, 0)));
    EXPECT_FALSE(repeat(body(1)));
}

TEST_F(SheetMouse, TheKeyboardWalksTheOperands) {
    draw(u"68"_s);
    using enum OperandStep;
    QList<int> operands;
    for (const OperandStep step : {First, Next, Next, Next, Next, Previous}) {
        chooser.choices = {std::nullopt};
        chooseOperand(workbench, step, chooser);
        operands.append(cursor.Indicevar);
    }
    EXPECT_EQ(operands, QList<int>({0, 1, 3, 4, 0, 4})) << "The clock has no pin";
}

TEST_F(SheetMouse, EveryPartOfRandomLinesIsHitWhereItIsDrawn) {
    QRandomGenerator random(1);
    const auto anyDevice = [&] { return random.bounded(32, 176); };
    for (int program = 0; program < 100; ++program) {
        Borrarsegmento(programa, 2, programa.Cantidadmain(), programa.Tarea);
        layOut();
        for (int line = 0; line < 4; ++line) {
            click(belowAll(), anyDevice());
            for (int tries = 0; tries < 12 && !drawn().isEmpty(); ++tries)
                if (const auto &last = workbench.alambrado->wires().last();
                    last.part == Alambrado61::Wire::Output && last.x1 < 5500)
                    click({last.x1 + 400, last.y1}, anyDevice());
        }
        SCOPED_TRACE(drawn().toStdString());
        const Alambrado61 shown = *workbench.alambrado;
        for (const Alambrado61::Name &each : shown.names()) {
            ASSERT_EQ(pointAt(workbench, {each.x + 200, each.y - 80}), Pointed::Name);
            ASSERT_EQ(std::pair(cursor.Puntero, cursor.Indicevar),
                      std::pair(each.row, each.operand));
        }
        for (const Alambrado61::Block &each : shown.blocks())
            for (const int y : {each.y, each.y + each.height}) {
                click({each.x + 300, y});
                ASSERT_EQ(cursor.Puntero, each.row);
            }
        for (const Alambrado61::Line &line : shown.lines()) {
            ASSERT_EQ(click({9700, sheet::rowMiddle(line.top + 1)}), AfterClick::EditComment);
            ASSERT_EQ(cursor.Puntero, line.firstRow);
        }
    }
}

} // namespace
