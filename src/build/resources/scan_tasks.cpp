#include "build/resources/scan_tasks.h"

#include "build/resources/scan_groups.h"
#include "model/configuration/chip_timers.h"
#include "model/program/segment_lists.h"
#include "platform/numbers.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int slotLimit = segment::scanTasksPerGroup;

int namedIn(const Sistema61 &sistema, SheetKind tasks) {
    return int(namesOf(sistema, {tasks}).size());
}

/// What a group does in slots of its own, before and after the slots of the tasks.
struct FixedSlots {
    QString before, after;
    int count() const { return int(before.size() + after.size()); }
};

FixedSlots fixedSlots(const Sistema61 &sistema, int groupRow) {
    const auto uses = [&sistema, groupRow](std::initializer_list<int> cells) {
        return std::any_of(cells.begin(), cells.end(),
                           [&](int cell) { return !sistema.Interfaz(cell, groupRow).isEmpty(); });
    };
    const auto traced = [&sistema](int row) {
        return !sistema.Interfaz(group::tracing, row).isEmpty();
    };
    constexpr int receives = 1, sends = 2;
    const int serialPort = wholeNumber(sistema.Interfaz(group::serialPort, groupRow));
    const bool slowest =
        groupRow == row::slowGroup || sistema.Interfaz(group::frequency, row::slowGroup).isEmpty();
    const bool tracedFaster =
        traced(row::fastGroup) || (groupRow == row::slowGroup && traced(row::normalGroup));

    FixedSlots fixed;
    if (uses({group::keypad, group::timing, group::tracing}) || (slowest && !tracedFaster))
        fixed.before += u'T';
    if (serialPort & receives || uses({group::converter, group::inputPorts}))
        fixed.before += u'E';
    if (uses({group::display, group::communication}))
        fixed.after += u'V';
    if (slowest || serialPort & sends || uses({group::outputPorts, group::flash}))
        fixed.after += u'Q';
    return fixed;
}

void layOutGroup(Sistema61 &sistema, int groupRow) {
    if (!isRunning(sistema, groupRow)) {
        for (const int count : {group::taskCount, group::slotCount, group::divider})
            sistema.Interfaz(count, groupRow, {});
        return;
    }
    const FixedSlots fixed = fixedSlots(sistema, groupRow);
    const Cell frequency{group::frequency, groupRow};
    const double faster = number(sistema.Interfaz(group::frequency, groupRow - 1)),
                 wanted = number(sistema[frequency]);
    constexpr int fewestTicks = 2; // else it would leave no time for its tasks
    const int ticks = std::max({wholePart(faster / wanted), fixed.count() + 1, fewestTicks});
    // The user sees what he gets: less than he wants when the group has too much to do, more when
    // his frequency does not go into the faster one. One of 0 would switch the group off.
    const double given = faster / ticks;
    if (given < wanted || wholePart(given) > wanted)
        sistema.set(frequency, decimal(given < 1 ? given : wholePart(given)));
    const int tasks = wholeNumber(sistema.Interfaz(cell::normalTasksNamed.cell, groupRow));
    const int taskSlots = std::clamp(tasks, 0, std::min(ticks - fixed.count(), slotLimit));
    const QString work = fixed.before + QString(taskSlots, u'A') + fixed.after;
    sistema.Interfaz(group::procedures, groupRow, work);
    sistema.Interfaz(group::taskCount, groupRow, decimal(taskSlots));
    sistema.Interfaz(group::slotCount, groupRow, decimal(int(work.size())));
    sistema.Interfaz(group::divider, groupRow, decimal(ticks));
}

/// The tasks of one group. Those of a slot follow each other, so that only the first task of each
/// slot has to be known.
class Spread {
public:
    Spread(const Programa61 &programa, int firstSegment, int tasks, int slotCount)
        : m_programa(programa), m_firstSegment(firstSegment) {
        for (int slot = 0; slot <= slotCount; ++slot)
            m_first.append((slot * tasks + slotCount - 1) / slotCount);
    }

    /// Moves tasks between each slot and the next as long as that brings their sizes together.
    void balance() {
        for (qsizetype slot = 0; slot + 2 < m_first.size(); ++slot)
            while (moveTask(m_first[slot], m_first[slot + 1], m_first[slot + 2])) {
            }
    }

    int slotCount() const { return int(m_first.size()) - 1; }
    QString tasksIn(int slot) const {
        QString numbers;
        for (int task = m_first[slot]; task < m_first[slot + 1]; ++task)
            numbers += zeroPadded(task, 2);
        return numbers;
    }

private:
    /// Two slots hold the tasks from `first` and from `middle` on, up to `end`.
    bool moveTask(int first, int &middle, int end) const {
        const int difference = size(first, middle) - size(middle, end);
        const int moved = difference > 0 ? middle - 1 : middle + 1;
        if (difference == 0 || moved == first || moved == end)
            return false;
        const int newDifference = size(first, moved) - size(moved, end);
        if (difference > 0 ? newDifference < 0 : newDifference > 0)
            return false;
        middle = moved;
        return true;
    }

    int size(int first, int end) const {
        return m_programa.Mapa(Programa61::LastRow, m_firstSegment + end - 1)
               - m_programa.Mapa(Programa61::FirstRow, m_firstSegment + first) + 1;
    }

    const Programa61 &m_programa;
    int m_firstSegment;
    QList<int> m_first; ///< closed by the end of the last slot
};

} // namespace

int tasksOfGroup(const Sistema61 &sistema, int groupRow) {
    if (sistema.Interfaz(group::frequency, groupRow).isEmpty())
        return 0;
    Sistema61 counted = sistema;
    countTasks(counted);
    return wholeNumber(counted.Interfaz(cell::normalTasksNamed.cell, groupRow));
}

bool isNameOfNewProgram(const QString &task) {
    constexpr QStringView givenName = u"PRETAREA_R"; // older versions wrote it without its accent
    return upper(task).startsWith(givenName);
}

bool isGivenTaskName(const QString &task) {
    return isNameOfNewProgram(task) || task == firstNormalTaskName || task == firstSlowTaskName;
}

void nameFirstFastTask(Sistema61 &sistema, const Programa61 &programa) {
    if (sistema[cell::firstFastTask].isEmpty()
        && programa.Mapa(Programa61::RowCount, segment::fastTask(0)) > 0)
        sistema.set(cell::firstFastTask, firstFastTaskName);
}

void countTasks(Sistema61 &sistema) {
    const int early = namedIn(sistema, SheetKind::EarlyTask);
    const int late = namedIn(sistema, SheetKind::LateTask);
    sistema.set(cell::fastTaskSlots, decimal(early));
    sistema.set(cell::lateFastTaskSlots, decimal(late));
    sistema.set(cell::fastTasksUsed, decimal(early + late));

    struct Group {
        int row;
        SheetKind tasks;
        Cell count;
        QString firstName;
    };
    const Group groups[] = {
        {row::normalGroup, SheetKind::NormalTask, cell::normalTasksNamed, firstNormalTaskName},
        {row::slowGroup, SheetKind::SlowTask, cell::slowTasksNamed, firstSlowTaskName}};
    for (const Group &scan : groups) {
        if (!sistema.Interfaz(group::frequency, scan.row).isEmpty()
            && namedIn(sistema, scan.tasks) == 0)
            setTextAt(sistema, SegmentList{scan.tasks}.name(0), scan.firstName);
        sistema.set(scan.count, decimal(namedIn(sistema, scan.tasks)));
    }
}

void layOutSlots(Sistema61 &sistema, std::optional<int> onlyRow) {
    for (const int groupRow : {row::normalGroup, row::slowGroup})
        if (!onlyRow || onlyRow == groupRow)
            layOutGroup(sistema, groupRow);
}

void refreshSlots(Sistema61 &sistema) {
    const Sistema61 before = sistema;
    layOutSlots(sistema);
    keepFrequencies(sistema, before);
}

void keepFrequencies(Sistema61 &sistema, const Sistema61 &before) {
    for (const Cell place :
         {Cell{group::frequency, row::normalGroup}, Cell{group::frequency, row::slowGroup},
          timerCell(timer::timeBase, 1), cell::timeBaseDivider})
        sistema.set(place, before[place]);
}

double turnsInSecond(const Sistema61 &sistema, int groupRow) {
    const Cell pace = presentSampler(sistema) == Sampler::TimeBase ? timerCell(timer::timeBase, 1)
                                                                   : cell::scanFrequency;
    double turns = number(sistema[pace]);
    if (groupRow == row::fastGroup)
        return turns;
    Sistema61 current = sistema; // the stored slots are those of the last build, if there was one
    countTasks(current);
    layOutSlots(current);
    for (int row = row::normalGroup; row <= groupRow; ++row)
        turns /= std::max(1, wholeNumber(current.Interfaz(group::divider, row)));
    return turns;
}

void spreadTasks(const Sistema61 &sistema, const Programa61 &programa, TaskGroups &tasks) {
    tasks.fill({});
    auto slotTasks = tasks.begin();
    for (const auto &[groupRow, firstSegment] : {std::pair(row::normalGroup, segment::normalTasks),
                                                 std::pair(row::slowGroup, segment::slowTasks)}) {
        if (isRunning(sistema, groupRow)) {
            const int slotCount =
                std::clamp(wholeNumber(sistema.Interfaz(group::taskCount, groupRow)), 1, slotLimit);
            const int named =
                std::clamp(wholeNumber(sistema.Interfaz(cell::normalTasksNamed.cell, groupRow)),
                           slotCount, slotLimit);
            Spread spread(programa, firstSegment, named, slotCount);
            spread.balance();
            for (int slot = 0; slot < spread.slotCount(); ++slot)
                slotTasks[slot] = spread.tasksIn(slot);
        }
        slotTasks += slotLimit;
    }
}
