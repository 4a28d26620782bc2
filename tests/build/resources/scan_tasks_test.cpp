#include "build/resources/scan_tasks.h"
#include "support/settings.h"

namespace {

constexpr Cell inGroup(int cell, int groupRow) {
    return {cell, groupRow};
}

void nameTasks(Sistema61 &sistema, int row, int count) {
    for (int task = 0; task < count; ++task)
        sistema.Interfaz(task, row, u"TAREA"_s);
}

TEST(ScanTasks, AreCounted) {
    Sistema61 sistema = configured({{inGroup(group::frequency, row::normalGroup), u"100"_s},
                                    {{16, row::fastTasks}, u"TAREA"_s},
                                    {{18, row::fastTasks}, u"behind a gap"_s}});
    for (int task = 0; task < 16; ++task)
        sistema.Interfaz(task, row::fastTasks, u"TAREA"_s);
    countTasks(sistema);
    expectSettings(sistema, {{cell::fastTaskSlots, u"16"_s},
                             {cell::lateFastTaskSlots, u"1"_s},
                             {cell::fastTasksUsed, u"17"_s},
                             {{0, row::normalTasks}, u"Tarea_Normal 0"_s},
                             {cell::normalTasksNamed, u"1"_s},
                             {{0, row::slowTasks}, u""_s},
                             {cell::slowTasksNamed, u"0"_s}});

    nameTasks(sistema, row::normalTasks, 32);
    countTasks(sistema);
    EXPECT_EQ(sistema[cell::normalTasksNamed], u"32");
}

TEST(ScanTasks, SlotsShowWhatAGroupDoes) {
    constexpr int normal = row::normalGroup, slow = row::slowGroup;
    const struct {
        const char *what;
        int row;
        Settings given;
        QString procedures, frequency, divider;
    } cases[] = {
        {"keypad and display",
         normal,
         {{inGroup(group::frequency, slow), u"10"_s},
          {inGroup(group::keypad, normal), u"1"_s},
          {inGroup(group::display, normal), u"1"_s}},
         u"TAAAAAV"_s,
         u"100"_s,
         u"10"_s},
        {"nothing but tasks",
         normal,
         {{inGroup(group::frequency, slow), u"10"_s}},
         u"AAAAA"_s,
         u"100"_s,
         u"10"_s},
        {"the slowest group keeps the time and sends", normal, {}, u"TAAAAAQ"_s, u"100"_s, u"10"_s},
        {"unless a faster one is traced",
         normal,
         {{inGroup(group::tracing, row::fastGroup), u"1"_s}},
         u"AAAAAQ"_s,
         u"100"_s,
         u"10"_s},
        {"a serial port that receives",
         normal,
         {{inGroup(group::frequency, slow), u"10"_s}, {inGroup(group::serialPort, normal), u"1"_s}},
         u"EAAAAA"_s,
         u"100"_s,
         u"10"_s},
        {"a serial port that sends",
         normal,
         {{inGroup(group::frequency, slow), u"10"_s}, {inGroup(group::serialPort, normal), u"2"_s}},
         u"AAAAAQ"_s,
         u"100"_s,
         u"10"_s},
        {"the slow group always ends with Q",
         slow,
         {{inGroup(group::frequency, slow), u"25"_s}, {inGroup(group::tracing, normal), u"1"_s}},
         u"AAAQ"_s,
         u"25"_s,
         u"4"_s},
        {"more work than slots",
         normal,
         {{inGroup(group::frequency, normal), u"500"_s},
          {inGroup(group::inputPorts, normal), u"A"_s},
          {inGroup(group::display, normal), u"1"_s}},
         u"TEAVQ"_s,
         u"200"_s,
         u"5"_s},
        {"as fast as the group before it",
         normal,
         {{inGroup(group::frequency, normal), u"1000"_s},
          {inGroup(group::frequency, slow), u"10"_s}},
         u"AA"_s,
         u"500"_s,
         u"2"_s},
        {"a frequency that does not go into the faster one",
         normal,
         {{inGroup(group::frequency, row::fastGroup), u"999"_s}},
         u"TAAAAAQ"_s,
         u"111"_s,
         u"9"_s},
        {"a group slowed below one hertz still runs",
         slow,
         {{inGroup(group::frequency, normal), u"4"_s},
          {inGroup(group::frequency, slow), u"2"_s},
          {inGroup(group::inputPorts, slow), u"A"_s},
          {inGroup(group::display, slow), u"1"_s}},
         u"TEAVQ"_s,
         u"0.8"_s,
         u"5"_s},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.what);
        Sistema61 sistema = configured({{inGroup(group::frequency, row::fastGroup), u"1000"_s},
                                        {inGroup(group::frequency, normal), u"100"_s}});
        for (const auto &[place, text] : c.given)
            sistema.set(place, text);
        nameTasks(sistema, row::normalTasks, 5);
        nameTasks(sistema, row::slowTasks, 5);
        countTasks(sistema);
        for (int compile = 0; compile < 2; ++compile) {
            layOutSlots(sistema);
            expectSettings(
                sistema,
                {{inGroup(group::procedures, c.row), c.procedures},
                 {inGroup(group::frequency, c.row), c.frequency},
                 {inGroup(group::divider, c.row), c.divider},
                 {inGroup(group::taskCount, c.row), QString::number(c.procedures.count(u'A'))},
                 {inGroup(group::slotCount, c.row), QString::number(c.procedures.size())}});
        }
    }
}

TEST(ScanTasks, AGroupNeedsTheFasterOne) {
    for (const QString &fast : {u"1000"_s, u"0"_s}) {
        Sistema61 sistema = configured({{inGroup(group::frequency, row::fastGroup), fast},
                                        {inGroup(group::frequency, row::slowGroup), u"10"_s},
                                        {inGroup(group::divider, row::slowGroup), u"before"_s},
                                        {inGroup(group::procedures, row::slowGroup), u"stays"_s}});
        countTasks(sistema);
        layOutSlots(sistema, row::slowGroup);
        expectSettings(sistema, {{inGroup(group::divider, row::slowGroup), u""_s},
                                 {inGroup(group::procedures, row::slowGroup), u"stays"_s}});
        TaskGroups tasks;
        tasks.fill(u"before"_s);
        spreadTasks(sistema, Programa61(), tasks);
        EXPECT_EQ(tasks, TaskGroups());
    }
}

TEST(ScanTasks, AreSpreadBySize) {
    const struct {
        QList<int> rows; ///< of each task
        int slotCount;
        QStringList expected;
    } cases[] = {{{1, 1, 1}, 3, {u"00"_s, u"01"_s, u"02"_s}},
                 {{9, 1, 1}, 3, {u"00"_s, u"01"_s, u"02"_s}},
                 {{10, 1, 1, 1, 1}, 2, {u"00"_s, u"01020304"_s}},
                 {{1, 1, 1, 1, 10}, 2, {u"00010203"_s, u"04"_s}},
                 {{0, 0, 0, 0, 0}, 2, {u"000102"_s, u"0304"_s}},
                 {{5, 5, 5, 5, 5}, 2, {u"000102"_s, u"0304"_s}},
                 {{2, 2}, 0, {u"0001"_s}}};
    for (const int slow : {false, true})
        for (const auto &c : cases) {
            const int groupRow = slow ? row::slowGroup : row::normalGroup;
            const int firstSegment = slow ? segment::slowTasks : segment::normalTasks;
            Sistema61 sistema;
            for (const int group : {row::fastGroup, row::normalGroup, groupRow})
                sistema.Interfaz(group::frequency, group, u"10"_s);
            sistema.Interfaz(group::taskCount, groupRow, QString::number(c.slotCount));
            sistema.Interfaz(cell::normalTasksNamed.cell, groupRow, QString::number(c.rows.size()));
            Programa61 programa;
            programa.Mapa(Programa61::RowCount, firstSegment - 1, 100);
            for (int task = 0; task < c.rows.size(); ++task)
                programa.Mapa(Programa61::RowCount, firstSegment + task, c.rows[task]);

            TaskGroups tasks;
            spreadTasks(sistema, programa, tasks);
            QStringList found;
            for (int slot = 0; slot < c.expected.size(); ++slot)
                found += tasks[std::size_t(slot + (slow ? 32 : 0))];
            EXPECT_EQ(found.join(u' '), c.expected.join(u' '));
        }
}

} // namespace
