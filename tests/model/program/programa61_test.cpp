#include "model/program/programa61.h"
#include "support/printers.h"

#include <gtest/gtest.h>
#include <set>

namespace {

TEST(Programa61, SegmentsFollowEachOtherByTheirRowCounts) {
    Programa61 programa;
    programa.Mapa(Programa61::RowCount, 0, 1);
    programa.Mapa(Programa61::RowCount, 2, 2);
    programa.Mapa(Programa61::FirstRow, 5, 7);

    const struct {
        int segment, first, last;
    } cases[] = {{0, 1, 1}, {1, 2, 1}, {2, 2, 3}, {3, 4, 3}, {5, 4, 3}, {451, 4, 3}};
    for (const auto &c : cases) {
        EXPECT_EQ(programa.Mapa(Programa61::FirstRow, c.segment), c.first) << c.segment;
        EXPECT_EQ(programa.Mapa(Programa61::LastRow, c.segment), c.last) << c.segment;
    }
    EXPECT_EQ(programa.Cantidadmain(), 3);
}

TEST(Programa61, AMapFromOutsideIsLaidOutAnew) {
    NumberTable map(6, Programa61::Cantidadtareas);
    map.set(Programa61::RowCount, 0, 5);
    map.set(Programa61::RowCount, 1, -3);
    map.set(Programa61::FirstRow, 2, 900);
    map.set(Programa61::TopRow, 3, 4);
    Programa61 programa;
    programa.Arrmapa(map);
    EXPECT_EQ(programa.Cantidadmain(), 5);
    EXPECT_EQ(programa.Mapa(Programa61::FirstRow, 2), 6);
    EXPECT_EQ(programa.Mapa(Programa61::TopRow, 0), 1);
    EXPECT_EQ(programa.Mapa(Programa61::TopRow, 3), 4);
}

TEST(Programa61, ClearingLeavesTheTexts) {
    Programa61 programa;
    programa.Main(Programa61::Instruction, 1, u"MEAXNNNN_"_s);
    programa.Mapa(Programa61::RowCount, 0, 1);
    programa.Rutinas = u"RUTINA:"_s;
    programa.Borra();
    EXPECT_EQ(programa.Cantidadmain(), 0);
    EXPECT_EQ(programa.Main(Programa61::Instruction, 1), u"");
    EXPECT_EQ(programa.Rutinas, u"RUTINA:");
}

TEST(Segments, EveryPartHasItsOwn) {
    std::set<int> numbers{segment::initialization, segment::preconfiguration,
                          segment::postconfiguration, segment::coldStart};
    std::size_t parts = numbers.size();
    const auto add = [&](int first, int count) {
        for (int i = 0; i < count; ++i)
            numbers.insert(first + i);
        parts += std::size_t(count);
    };
    add(segment::normalTasks, segment::scanTasksPerGroup);
    add(segment::slowTasks, segment::scanTasksPerGroup);
    add(segment::routines, segment::routineCount);
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        add(segment::firstState(sequence), segment::statesPerSequence);
    for (int module = 0; module < segment::moduleCount; ++module)
        add(segment::module(module), 1);
    for (int slot = 0; slot < segment::fastTaskCount; ++slot)
        add(segment::fastTask(slot), 1);

    EXPECT_EQ(numbers.size(), parts);
    // The two segments without a meaning are the only ones left.
    EXPECT_EQ(parts, std::size_t(segment::count - 2));
    EXPECT_FALSE(numbers.contains(435));
    EXPECT_FALSE(numbers.contains(451));
}

TEST(Marks, AreSetByTheirPlaceAndNeverCleared) {
    Marks marks;
    Actualizable(marks, u"_EC");
    EXPECT_EQ(marks, (Marks{.Modificado = false, .Compilable = true, .Ensamblable = true}));
    Actualizable(marks, u"mec");
    Actualizable(marks, u"");
    EXPECT_FALSE(marks.Modificado);
    Actualizable(marks, u"M");
    EXPECT_TRUE(marks.Modificado && marks.Compilable);
}

} // namespace
