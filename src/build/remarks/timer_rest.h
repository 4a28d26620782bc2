#pragma once

#include "build/remarks/brief_bits.h"
#include "build/remarks/task_blocks.h"

/// What others do while a timer rests with its conditional block, as in a machine with a manual
/// mode, and what it finds when it works again.
class TimerRest {
public:
    TimerRest(const ProgramSurvey &survey, const QList<TaskBlock> &all, const BriefBits &edges,
              const TaskBlock &timer)
        : m_survey(survey), m_all(all), m_edges(edges), m_timer(timer) {}

    /// Its input may be on at once, without a turn in which the timer has seen it off.
    bool endsWithInputOn() const { return !beginsWithInputOff() && isOnAgain(m_timer, 0); }
    /// The rest itself brings what the timer waits for: a pump that rests has no flow, or has lost
    /// its order and gets it anew. An overload comes from outside.
    bool causesInput() const;
    /// The line of that block looks at what the timer works by, as for a change of the mode, or at
    /// what changes that.
    bool followsMode(const ProgramSurvey::Block &block) const;

private:
    /// What the timer works by only changes while its input is off.
    bool beginsWithInputOff() const;
    /// The reader may find its operand on in the first turn after the rest: nobody has switched it
    /// off meanwhile, or the blocks above switch it on anew.
    bool isOnAgain(const TaskBlock &reader, int operand) const;
    /// The bit is switched by other blocks than those that only do so if somebody orders it. The
    /// latch is "ST" or "RS".
    bool isSwitched(const QString &bit, QStringView latch) const;
    bool isSwitchedByState(const QString &bit, QStringView latch) const;
    /// The block gives the bit its value above that row, whenever the timer works.
    bool makes(const TaskBlock &block, const QString &bit, int row) const;
    /// The block may have what it waits for in that first turn.
    bool isEnabledAgain(const TaskBlock &block) const;

    const ProgramSurvey &m_survey;
    const QList<TaskBlock> &m_all;
    const BriefBits &m_edges;
    const TaskBlock &m_timer;
    mutable QHash<int, bool> m_enabled; ///< by rows: many blocks may read the same bits
};
