#pragma once

#include "model/program/name_uses.h"
#include "model/program/programa61.h"

#include <QList>

#include <deque>
#include <functional>
#include <optional>
#include <utility>

/// A state of the program to return to. It shares all rows with the program until they change.
struct ProgramSnapshot {
    ProgramSnapshot(const Programa61 &programa, const QString &currentKey)
        : rows(programa.Arrmain()),
          segments(programa.Arrmapa()),
          ownersUsed(programa.ownersUsed),
          treeKey(currentKey) {}

    bool empty() const { return segments(Programa61::LastRow, segment::count - 1) == 0; }

    TextTable rows;
    NumberTable segments;
    QMap<QString, QStringList> ownersUsed;
    QString treeKey; ///< what the user was looking at

    void returnTo(Programa61 &programa) const;
};

/// The 16 latest states of the program, the oldest dropped first.
class UndoRing {
public:
    static constexpr std::size_t depth = 16;

    /// Keeps a state aside until something really changes, in place of an earlier one.
    void stage(const ProgramSnapshot &state);
    void commit(); ///< the state kept aside can now be returned to
    /// The same when the program is no longer in that state; else it is dropped.
    void commitIfLeft(const Programa61 &programa);
    void dropStaged() { m_staged.reset(); }
    /// For commands that are sure to change the program: stage and commit in one.
    void push(const ProgramSnapshot &state);

    /// The ring holds no names of the configuration, so a new one cannot be undone: the operands of
    /// all its states take it.
    void rename(const QString &oldName, const QString &newName);
    /// All old and new names that it has been told, the latest last.
    const QList<std::pair<QString, QString>> &newNames() const { return m_newNames; }
    void changeOperands(const ValueChange &change);
    /// Gives each state to `change`, as the program that it is.
    void changeStates(const std::function<void(Programa61 &)> &change);

    bool empty() const { return m_states.empty(); }
    std::size_t size() const { return m_states.size(); }
    /// The latest state, which leaves the ring.
    std::optional<ProgramSnapshot> undo();
    /// Empties the ring. What is kept aside stays.
    void Borraapilados() { m_states.clear(); }

private:
    std::deque<ProgramSnapshot> m_states; ///< latest last
    std::optional<ProgramSnapshot> m_staged;
    QList<std::pair<QString, QString>> m_newNames;
};

/// Returns the program to its latest state. Answers the tree key to go to; nothing: there was no
/// state to return to.
std::optional<QString> Deshacer(Programa61 &programa, UndoRing &undo);
