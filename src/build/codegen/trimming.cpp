#include "build/codegen/trimming.h"

#include "build/codegen/instructions.h"
#include "platform/numbers.h"

#include <utility>

namespace {

class Trimmer {
public:
    Trimmer(SegmentCode &code, const Wanted &wanted) : m_lines(code.lines), m_wanted(wanted) {}

    void run() {
        do {
            m_changed = false;
            findEntries();
            findLiveRegisters();
            dropUnusedWork();
            followResultBit();
            dropDetours();
        } while (m_changed);
    }

private:
    using Flow = Effects::Flow;
    using Index = std::size_t;

    // --- What is known of the lines ---

    void findEntries() {
        m_entered.assign(m_lines.size(), false);
        for (const CodeLine &line : m_lines)
            if (line.target)
                m_entered[*line.target] = true;
    }

    /// A register is live where a later instruction may still read what it holds.
    void findLiveRegisters() {
        m_live.assign(m_lines.size() + 1, 0);
        m_live.back() = m_wanted.atEnd & m_wanted.anywhere;
        for (bool again = true; std::exchange(again, false);)
            for (Index i = m_lines.size(); i-- > 0;) {
                const Registers live = liveBefore(i) & m_wanted.anywhere;
                again |= std::exchange(m_live[i], live) != live && m_entered[i];
            }
    }
    Registers liveBefore(Index i) const {
        const CodeLine &line = m_lines[i];
        if (line.rest.isEmpty() || isUnused(i))
            return liveBehind(i);
        return line.trimmable ? line.effects.reads | (liveBehind(i) & ~line.effects.sets)
                              : reg::all;
    }
    Registers liveBehind(Index i) const {
        const CodeLine &line = m_lines[i];
        return (line.effects.flow == Flow::Jump ? 0 : m_live[i + 1])
               | (line.target ? m_live[*line.target] : 0);
    }

    bool canChange(Index i) const {
        return i < m_lines.size() && m_lines[i].trimmable && !m_lines[i].rest.isEmpty();
    }
    bool leavesNothing(Index i) const {
        return !m_lines[i].effects.lasting && !(m_lines[i].effects.changes & liveBehind(i));
    }
    bool isUnused(Index i) const {
        return canChange(i) && m_lines[i].effects.flow == Flow::Onward && leavesNothing(i);
    }
    bool isJump(Index i) const { return canChange(i) && m_lines[i].effects.flow == Flow::Jump; }

    /// The first line with an instruction from this one on.
    Index instructionAt(Index i) const {
        while (i < m_lines.size() && m_lines[i].rest.isEmpty())
            ++i;
        return i;
    }
    /// A branch leads to a line behind the first one, up to the last.
    bool isEnteredWithin(Index first, Index last) const {
        while (last > first && !m_entered[last])
            --last;
        return last > first;
    }

    // --- Changes ---

    void drop(Index i) {
        m_lines[i].rest.clear();
        m_lines[i].effects = {};
        m_lines[i].target.reset();
        m_changed = true;
    }

    /// Makes the line a branch to another one. `tested` ends with its comma.
    void branch(Index i, const QString &mnemonic, const QString &tested, Index target) {
        CodeLine &line = m_lines[i], &goal = m_lines[target];
        if (goal.label.isEmpty())
            goal.label = u"LI%1P%2_:"_s.arg(zeroPadded(goal.row, 4), decimal(int(target)));
        line.rest = instructions(mnemonic + u" %1%2"_s, {tested, goal.label.chopped(1)});
        line.effects = effectsOf(line.instruction());
        line.target = target;
        m_entered[target] = true;
        m_changed = true;
    }
    void redirect(Index i, Index target, const QString &mnemonic = {}) {
        const AssemblyLine line = m_lines[i].instruction();
        branch(i, mnemonic.isEmpty() ? line.mnemonic.toString() : mnemonic,
               line.operand.first(line.operand.lastIndexOf(u',') + 1).toString(), target);
    }

    // --- Work that nothing takes ---

    void dropUnusedWork() {
        for (Index i = 0; i < m_lines.size(); ++i) {
            if (isUnused(i))
                drop(i);
            else if (canChange(i) && m_lines[i].effects.stack == Effects::Stack::Pull
                     && !(m_lines[i].effects.sets & liveBehind(i)))
                dropWithItsPush(i);
        }
    }

    void dropWithItsPush(Index pull) {
        for (Index i = pull; i > 0 && !m_entered[i]; --i) {
            const CodeLine &before = m_lines[i - 1];
            if (before.rest.isEmpty())
                continue;
            if (!before.trimmable || before.effects.flow != Flow::Onward)
                return;
            if (before.effects.stack == Effects::Stack::Untouched)
                continue;
            if (before.effects.stack == Effects::Stack::Push) {
                drop(i - 1);
                drop(pull);
            }
            return;
        }
    }

    // --- A boolean that one block writes and the next one tests ---

    /// Where a line leads that tests the result bit; nowhere when it does something else or more.
    std::optional<Index> wayOfTest(Index i, bool bit) const {
        if (!canChange(i) || !m_lines[i].target || !(m_lines[i].effects.reads & reg::resultBit)
            || !leavesNothing(i))
            return {};
        return bit == (m_lines[i].instruction().mnemonic == u"BRSET") ? *m_lines[i].target : i + 1;
    }

    void followResultBit() {
        enum class Bit { Unknown, Clear, Set };
        Bit bit = Bit::Unknown;
        for (Index i = 0; i < m_lines.size(); ++i) {
            const CodeLine &line = m_lines[i];
            if (m_entered[i])
                bit = Bit::Unknown;
            if (line.rest.isEmpty())
                continue;
            if (line.trimmable && line.effects.sets & reg::resultBit)
                bit = line.instruction().mnemonic == u"BSET" ? Bit::Set : Bit::Clear;
            else if (!line.trimmable
                     || (line.effects.lasting && line.effects.reads & reg::resultBit))
                bit = Bit::Unknown;
            else if (bit != Bit::Unknown && line.target)
                skipTest(i, bit == Bit::Set);
        }
    }

    void skipTest(Index i, bool bit) {
        if (const auto way = wayOfTest(i, bit))
            branch(i, u"BRA"_s, {}, *way);
        else if (const auto further = wayOfTest(instructionAt(*m_lines[i].target), bit))
            redirect(i, *further);
    }

    // --- Ways ---

    void dropDetours() {
        bool reached = true;
        for (Index i = 0; i < m_lines.size(); ++i) {
            reached = reached || m_entered[i] || (!canChange(i) && !m_lines[i].rest.isEmpty());
            if (canChange(i) && !reached)
                drop(i);
            else if (canChange(i) && m_lines[i].target)
                shorten(i);
            if (isJump(i))
                reached = false;
        }
    }

    void shorten(Index i) {
        const Index next = instructionAt(i + 1), goal = instructionAt(*m_lines[i].target);
        if (goal == next) {
            if (leavesNothing(i))
                drop(i);
        } else if (isJump(goal) && m_lines[goal].target > goal) {
            redirect(i, *m_lines[goal].target);
        } else if (isJump(next) && goal == instructionAt(next + 1) && !isEnteredWithin(i, next)) {
            const QString opposite = oppositeBranch(m_lines[i].instruction().mnemonic);
            if (opposite.isEmpty())
                return;
            redirect(i, *m_lines[next].target, opposite);
            drop(next);
        }
    }

    std::vector<CodeLine> &m_lines;
    const Wanted m_wanted;
    std::vector<bool> m_entered;   ///< a branch leads to the line
    std::vector<Registers> m_live; ///< in front of each line, and behind the last
    bool m_changed = false;
};

} // namespace

void trimCode(SegmentCode &code, const Wanted &wanted) {
    Trimmer(code, wanted).run();
}
