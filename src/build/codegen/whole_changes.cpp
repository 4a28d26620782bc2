#include "build/codegen/whole_changes.h"

#include "build/codegen/instructions.h"
#include "platform/numbers.h"

#include <algorithm>
#include <utility>

namespace {

/// Both leave the registers and flags alone, which may be handed on; the mask waits on the stack.
const QString hold = u"PSHA; PSHA; TPA; STA 2,SP; ORA #8; TAP; PULA"_s,
              release = u"PSHA; TPA; EOR 2,SP; AND #$F7; EOR 2,SP; TAP; PULA; AIS #1"_s;

/// "BUF00_,X" is somewhere in BUF00_. What only a register leads to, such as "1,X", has no name.
QStringList namedPlaces(QStringList places) {
    for (QString &place : places)
        if (place.endsWith(u",X"))
            place.chop(2);
    places.removeIf([](const QString &place) {
        return place.isEmpty() || place == u"X" || isNumber(place) || place.endsWith(u",SP");
    });
    return places;
}

class WholeChanges {
public:
    WholeChanges(SegmentCode &code, const QStringList &shared, const SecondBytes &secondBytes)
        : m_code(code),
          m_old(code.lines),
          m_shared(namedPlaces(shared)),
          m_secondBytes(secondBytes) {}

    void run() {
        m_code.lines.clear();
        for (Index first = 0, end = 0; first < m_old.size(); first = end) {
            end = endOfBlock(first);
            while (end < m_old.size() && m_old[end].handover.needed != 0)
                end = endOfBlock(end);
            if (!keepWhole({first, end}))
                keepEachWhole({first, end});
        }
        m_code.findTargets();
    }

private:
    using Index = std::size_t;
    struct Lines {
        Index first, end;
    };

    Index endOfBlock(Index first) const {
        Index end = first;
        while (end < m_old.size() && m_old[end].row == m_old[first].row)
            ++end;
        return end;
    }

    /// False when there is nothing to hold, or when interrupts could not wait for it.
    bool keepWhole(Lines blocks) {
        const std::optional<Lines> change = changeIn(blocks);
        if (change)
            write(blocks, *change);
        return change.has_value();
    }
    void keepEachWhole(Lines blocks) {
        for (Index next = 0; blocks.first < blocks.end; blocks.first = next) {
            next = endOfBlock(blocks.first);
            if (!keepWhole({blocks.first, next}))
                copy({blocks.first, next});
        }
    }

    // --- Where blocks change what is shared ---

    /// From the first instruction that reads such a place to the last one that writes it.
    std::optional<Lines> changeIn(Lines blocks) const {
        Lines change{blocks.end, blocks.first};
        for (const QString &place : m_shared) {
            Index read = blocks.end;
            for (Index i = blocks.first; i < blocks.end; ++i) {
                const AssemblyLine instruction = m_old[i].instruction();
                const QString second = secondByte(instruction, m_secondBytes);
                const auto isMeant = [&](const QString &text) {
                    return speaksOf(text, place) || speaksOf(second, place);
                };
                if (!isMeant(m_old[i].rest))
                    continue;
                const QString changed = changedPlace(instruction);
                if (changed.isEmpty() || !isMeant(changed))
                    read = std::min(read, i);
                else if (read < i)
                    change = {std::min(change.first, read), std::max(change.end, i + 1)};
            }
        }
        if (change.first >= change.end || isHeld(blocks, change))
            return {};
        while (const std::optional<Index> missing = missingIn(change)) {
            if (*missing < blocks.first || *missing >= blocks.end)
                return {};
            change = {std::min(change.first, *missing), std::max(change.end, *missing + 1)};
        }
        return canWait(change) ? std::optional(change) : std::nullopt;
    }

    /// The routine of a block has thought of it.
    bool isHeld(Lines blocks, Lines change) const {
        bool held = false;
        for (Index i = blocks.first; i < change.end; ++i) {
            const AssemblyLine line = m_old[i].instruction();
            held = line.mnemonic == u"SEI" || (held && line.mnemonic != u"TAP");
            if (i >= change.first && !held)
                return false;
        }
        return true;
    }

    /// The next line that cannot be parted from the change: it leaves something on the stack for
    /// it, or takes that from there, such as another mask, or it leads into its midst.
    std::optional<Index> missingIn(Lines change) const {
        int depth = 0, lowest = 0;
        for (Index i = change.first; i < change.end; ++i) {
            lowest = std::min(lowest, depth += m_old[i].instruction().bytesPushed());
            if (depth > 0 && m_old[i].target && !isWithin(change, *m_old[i].target))
                return change.end;
        }
        if (lowest < 0 || does(change.first - 1, u"TPA"))
            return change.first - 1;
        if (depth > 0 || does(change.end, u"TAP"))
            return change.end;
        for (Index i = 0; i < m_old.size(); ++i)
            if (m_old[i].target && (i < change.first || i >= change.end)
                && isWithin(change, *m_old[i].target))
                return i;
        return {};
    }
    bool does(Index i, QStringView mnemonic) const {
        return i < m_old.size() && m_old[i].instruction().mnemonic == mnemonic;
    }
    /// Who goes to its first line begins it anew.
    static bool isWithin(Lines change, Index target) {
        return target > change.first && target < change.end;
    }

    /// Interrupts can wait for a few instructions of the library's.
    bool canWait(Lines change) const {
        return std::all_of(m_old.begin() + std::ptrdiff_t(change.first),
                           m_old.begin() + std::ptrdiff_t(change.end), [](const CodeLine &line) {
                               return line.rest.isEmpty()
                                      || (line.trimmable && line.effects.flow != Effects::Flow::Call
                                          && !line.rest.contains(u",SP"));
                           });
    }

    // --- Writing it ---

    void copy(Lines lines) {
        m_code.lines.insert(m_code.lines.end(), m_old.begin() + std::ptrdiff_t(lines.first),
                            m_old.begin() + std::ptrdiff_t(lines.end));
    }

    void write(Lines blocks, Lines change) {
        copy({blocks.first, change.first});
        m_row = m_old[change.first].row;
        add(std::exchange(m_old[change.first].label, {}), hold);
        const Index next = instructionAt(change.end);
        const QString behind = newLabel();
        QStringList exits, ways; ///< a label of ours for each place where a branch leaves
        for (Index i = change.first; i < change.end; ++i) {
            CodeLine line = m_old[i];
            if (line.target && !isWithin(change, *line.target)) {
                const AssemblyLine branch = line.instruction();
                const qsizetype start = branch.operand.lastIndexOf(u',') + 1;
                QString way = behind;
                if (instructionAt(*line.target) != next) {
                    exits += branch.operand.sliced(start).toString();
                    ways += way = newLabel();
                }
                line.rest = branch.withOperand(branch.operand.first(start).toString() + way);
            }
            m_code.lines.push_back(line);
        }
        add(behind + u':', release);
        if (!exits.isEmpty()) {
            const QString past = newLabel();
            add({}, u"BRA "_s + past);
            for (qsizetype i = 0; i < exits.size(); ++i)
                add(ways[i] + u':', release + u"; BRA "_s + exits[i]);
            add(past + u':', {});
        }
        copy({change.end, blocks.end});
    }

    Index instructionAt(Index i) const {
        while (i < m_old.size() && m_old[i].rest.isEmpty())
            ++i;
        return i;
    }

    /// Like all labels within a block it begins with "LI" and the row.
    QString newLabel() { return u"LI%1S%2_"_s.arg(zeroPadded(m_row, 4), decimal(++m_labels)); }

    void add(const QString &label, const QString &brief) {
        const QString code = brief.isEmpty() ? QString() : instructions(brief);
        if (!label.isEmpty())
            m_code.lines.push_back({.label = label, .rest = {}, .row = m_row});
        for (const QStringView text : QStringView(code).tokenize(lineEnd, Qt::SkipEmptyParts))
            m_code.lines.push_back({.label = {},
                                    .rest = text.toString(),
                                    .row = m_row,
                                    .effects = effectsOf(AssemblyLine::parse(text))});
    }

    SegmentCode &m_code;
    std::vector<CodeLine> m_old;
    const QStringList m_shared;
    const SecondBytes &m_secondBytes;
    int m_row = 0, m_labels = 0;
};

} // namespace

void keepChangesWhole(SegmentCode &code, const QStringList &shared,
                      const SecondBytes &secondBytes) {
    if (!shared.isEmpty())
        WholeChanges(code, shared, secondBytes).run();
}
