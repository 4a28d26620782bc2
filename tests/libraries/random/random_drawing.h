#pragma once

#include "libraries/random/interpreter.h"

#include <random>

/// Draws programs from all blocks that the tests' chip can run without a peripheral. What must not
/// change at random has variables of its own: F6 is small, W5 and W6 point into A1 and A2, X2 is a
/// queue, L1 counts turns and L2 ticks.
class RandomDrawing {
public:
    explicit RandomDrawing(unsigned seed) : m_random(seed) {}

    /// The routine of one for an interrupt leaves the states alone.
    meaning::Program program(bool forInterrupt = false);
    /// Another task of that program.
    Drawing furtherTask();
    /// M_AAN, when no interrupt calls it: it works on the variables of all.
    Drawing module();
    /// Some of the blocks ask one of these bits.
    void connect(Drawing &blocks, const QStringList &inputs);
    /// Gives a refused block plain variables. False: it has no other operands.
    bool makePlain(DrawnBlock &block);
    /// Often one at which something turns over.
    int number(int largest);

private:
    int below(int limit) { return int(m_random() % unsigned(limit)); }
    bool oneIn(int cases) { return below(cases) == 0; }
    QString oneOf(const QString &choices);
    QString oneOf(const QStringList &all);
    QString variable(QChar kind);
    QString operand(QChar kind);
    QString anyRegister();
    bool findsResult() const;
    DrawnBlock block(const QString &code);
    QString anyCode();
    QString withEnabler(const QString &code);

    void add(DrawnBlock block, bool goesOn = false);
    void statements(int count, int depth);
    void line();
    void call(bool goesOn);
    void condition(int depth);
    void loop(int depth);
    void selection();
    void idiom();
    void aboutStates();
    void endOfState();
    DrawnBlock stateChange();
    QString ofSequence(const QString &prefix) const;
    QString namedState();
    QString anyState();
    /// A block with a constant.
    DrawnBlock calculation(const QString &from, const QString &to);

    std::mt19937 m_random;
    bool m_usesHigh = oneIn(3); ///< the register H, which would be a part of an index
    Drawing m_drawing;
    int m_loops = 0;
    bool m_goesOn = false; ///< with the line of the block before
    bool m_inRoutine = false, m_inModule = false;
    bool m_hasSequence = false, m_inState = false;
    int m_sequence = 0;    ///< the one that blocks are being drawn for
    int m_ownSequence = 0; ///< that of the state
    QString m_forms;
};
