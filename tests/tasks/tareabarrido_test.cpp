#include "platform/text.h"
#include "support/printers.h"
#include "tasks/tareabarrido.h"

#include <gtest/gtest.h>

namespace {

Sistema61 withFrequencies(const QStringList &frequencies) {
    Sistema61 sistema;
    for (int group = fastGroup; group <= slowGroup; ++group)
        sistema.Interfaz(group::frequency, groupRow(group), frequencies.value(group - fastGroup));
    return sistema;
}

} // namespace

TEST(Tareabarrido, TheSlowestRunningGroupWithTheMarkServesAResource) {
    const struct {
        QString frequencies;
        int resource;
        QString marks, caption;
    } cases[] = {
        {u"1000|100|10"_s, group::display, u"||"_s, u"Recurso Desactivado"_s},
        {u"1000|100|10"_s, group::display, u"1||"_s, u"Grupo de 1000 Hertz (Rápido)"_s},
        {u"1000|100|10"_s, group::display, u"1|1|1"_s, u"Grupo de 10 Hertz (Lento)"_s},
        {u"1000||10"_s, group::display, u"1|1|1"_s, u"Grupo de 1000 Hertz (Rápido)"_s},
        {u"1000|100|10"_s, group::communication, u"S|S,C|I"_s, u"Grupo de 100 Hertz (Normal)"_s},
        {u"1000|100|10"_s, group::inputPorts, u"A,Z|B|"_s, u"Grupo de 1000 Hertz (Rápido)"_s},
    };
    for (const auto &c : cases) {
        Sistema61 sistema = withFrequencies(c.frequencies.split(u'|'));
        for (int group = fastGroup; group <= slowGroup; ++group)
            sistema.Interfaz(c.resource, groupRow(group), c.marks.split(u'|')[group - fastGroup]);
        EXPECT_EQ(groupCaption(sistema, Tareabarrido::buscar(sistema, c.resource)), c.caption)
            << c.marks.toStdString();
    }
}

TEST(Tareabarrido, ANewTaskFollowsTheNamedOnesWhateverTheSlotsSay) {
    // Three tasks share two slots, and nothing was built yet.
    Sistema61 sistema = withFrequencies({u"1000"_s, u"250"_s});
    for (const QString &name : {u"a"_s, u"b"_s, u"c"_s})
        ASSERT_TRUE(addTask(sistema, TaskList::Normal, name));

    QStringList names;
    for (const Cell place : taskCells(sistema, normalGroup))
        names += sistema[place];
    EXPECT_EQ(names.join(u','), u"Tarea_Normal 0,A,B,C"_s);
    EXPECT_EQ(sistema.Interfaz(group::procedures, row::normalGroup), u"TAAQ"_s);
}

TEST(Tareabarrido, AFullListTakesNoTask) {
    for (const auto &[list, room] :
         {std::pair(TaskList::Previous, 16), std::pair(TaskList::Posterior, 16),
          std::pair(TaskList::Slow, 31)}) {
        Sistema61 sistema = withFrequencies({u"1000"_s, u"100"_s, u"1"_s});
        for (int task = 0; task < room; ++task)
            ASSERT_TRUE(addTask(sistema, list, u"T"_s));
        const Sistema61 full = sistema;
        EXPECT_FALSE(hasRoomForName(sistema, list));
        EXPECT_FALSE(addTask(sistema, list, u"T"_s));
        EXPECT_TRUE(sistema == full);
    }
}

TEST(Tareabarrido, ATaskNeedsATickOfItsGroupAndTheSlowGroupTakesOne) {
    const struct {
        QString frequencies;
        bool free;
    } cases[] = {{u"1000|250"_s, true},     // TAQ in four ticks
                 {u"1000|333"_s, false},    // in three
                 {u"1000|333|10"_s, true},  // A and the slow group
                 {u"1000|500|10"_s, false}, //
                 {u"1000|0"_s, false}};
    for (const auto &c : cases)
        EXPECT_EQ(hasFreeTick(withFrequencies(c.frequencies.split(u'|')), normalGroup), c.free)
            << c.frequencies.toStdString();
}
