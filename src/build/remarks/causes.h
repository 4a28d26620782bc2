#pragma once

#include "build/remarks/task_blocks.h"

/// Goes back from bits and variables to the pins that decide over them.
class Causes {
public:
    explicit Causes(const Tasks &tasks) : m_tasks(tasks) {}

    void add(const QStringList &names);
    void addInput(const TaskBlock &reader, int operand);
    void addInputs(const TaskBlock &block); ///< and its conditions

    /// No state, peripheral or flag of the system decides.
    bool areKnown() const { return m_areKnown; }
    bool haveNothingFrom(const Causes &other) const { return !m_names.intersects(other.m_names); }
    bool include(const QString &name) const { return m_names.contains(name); }
    bool haveRoots() const { return !m_roots.isEmpty(); }
    /// There are others, and all of them go back to what is known here, too. Who looks whether a
    /// pressure is above 200 does not know that it is below 20.
    bool includeRootsOf(const Causes &other) const;
    void addLimit(const ProgramSurvey::Block &block); ///< a comparison with a constant

private:
    struct Limit {
        QString operation, name;
        int constant;
        /// Whoever is beyond the other one is beyond this one, too.
        bool includes(const Limit &other) const;
    };

    void add(const QString &name);
    void addLimitsBefore(int row);

    const Tasks &m_tasks;
    QSet<QString> m_names; ///< of bits and variables; a pin is "2D"
    QSet<QString> m_roots; ///< those that no task gives a value
    QList<Limit> m_limits;
    bool m_areKnown = true;
};
