#include "build/remarks/stack_depth.h"

#include "build/codegen/assembly_line.h"
#include "model/program/segments.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QHash>

#include <algorithm>
#include <map>
#include <optional>
#include <tuple>
#include <utility>
#include <vector>

namespace {

class StackWalk {
    using Index = std::size_t;

public:
    explicit StackWalk(const QString &assembly) {
        for (const QStringView text : QStringView(assembly).tokenize(lineEnd)) {
            const AssemblyLine line = AssemblyLine::parse(text);
            if (line.label.endsWith(u':'))
                m_labels.insert(line.label.chopped(1), m_lines.size());
            const bool isCheck = line.mnemonic == u"DS.B" && line.operand.startsWith(u'{');
            if (!line.mnemonic.isEmpty() && !isCheck)
                m_lines.push_back(line);
        }
        m_labels.insert(u"FSHRAM_", m_labels.value(u"FSCODIGO_")); // it runs as a copy
        for (Index i = 1; i < m_lines.size(); ++i)
            if (m_lines[i].mnemonic == u"STHX" && isAddressOfCode(m_lines[i - 1].operand))
                m_kept.insert(m_lines[i].operand, m_lines[i - 1].operand);
    }

    int deepest() {
        constexpr int frame = 5;
        int ofInterrupts = 0;
        for (const auto &[name, line] : m_labels.asKeyValueRange())
            if (name.startsWith(u"VECT") && line < m_lines.size()
                && m_lines[line].mnemonic == u"EQU")
                ofInterrupts =
                    std::max(ofInterrupts, frame + from(m_labels.value(m_lines[line].operand)));
        const auto letsThemIn = [](const AssemblyLine &line) { return line.mnemonic == u"CLI"; };
        if (std::ranges::any_of(m_lines, letsThemIn))
            m_ofInterrupts = ofInterrupts;
        m_depths.clear();
        return from(m_labels.value(u"INICIO_")) + m_ofInterrupts;
    }

private:
    static constexpr QStringView routinesOfSelector = u"TSL"; ///< a table: "TSL0012_,X"

    struct Way {
        Index line;
        int depth = 0;
        bool masked = false;
        QStringView index = {};  ///< where H:X leads: "#RUT130_", or what has it, "PASON_"
        bool isBackward = false; ///< it has just jumped there
        bool operator<(const Way &other) const {
            return std::tie(line, masked, index) < std::tie(other.line, other.masked, other.index);
        }
    };

    /// What the code that begins there puts on the stack, with all that it calls. While no
    /// interrupt may come, it has the room of the deepest one, too.
    int from(Index start) {
        constexpr int returnAddress = 2, allRam = 512;
        if (const auto known = m_depths.constFind(start); known != m_depths.cend())
            return *known;
        m_depths.insert(start, 0); // whoever calls himself does so while something holds
        int deepest = 0;
        std::map<Way, int> depths;
        for (std::vector<Way> open{{start}}; !open.empty();) {
            Way way = open.back();
            open.pop_back();
            for (; way.line < m_lines.size() && way.depth < allRam; ++way.line) {
                // No loop leaves anything on the stack. It only looks so where values come and go
                // under one condition.
                const auto [known, isNew] = depths.try_emplace(way, way.depth);
                const bool isRepeated = std::exchange(way.isBackward, false) && !isNew;
                if (isRepeated || (!isNew && way.depth <= known->second))
                    break;
                known->second = way.depth;
                const AssemblyLine &line = m_lines[way.line];
                const QString does = upper(line.mnemonic);
                work(line, does, way);
                const int depth = way.depth - (way.masked ? m_ofInterrupts : 0);
                deepest = std::max(deepest, depth);
                for (const Index target : targetsOf(line, way.index))
                    if (does == u"JSR" || does == u"BSR")
                        deepest = std::max(deepest, depth + returnAddress + from(target));
                    else
                        open.push_back(
                            {target, way.depth, way.masked, way.index, target <= way.line});
                const bool passesOneOver = line.operand.startsWith(u"* + ");
                if ((u" BRA JMP RTS RTI "_s.contains(u' ' + does + u' ') && !passesOneOver)
                    || isData(line))
                    break;
            }
        }
        return m_depths[start] = deepest;
    }

    static bool isData(const AssemblyLine &line) {
        return line.mnemonic.contains(u'.') || line.mnemonic == u"ORG";
    }
    std::optional<Index> codeAt(QStringView label) const {
        const auto found = m_labels.constFind(label);
        if (found == m_labels.cend() || *found >= m_lines.size() || isData(m_lines[*found])
            || m_lines[*found].mnemonic == u"EQU")
            return {};
        return *found;
    }
    bool isAddressOfCode(QStringView operand) const {
        return operand.startsWith(u'#') && codeAt(operand.sliced(1));
    }

    void work(const AssemblyLine &line, const QString &does, Way &way) const {
        way.depth += line.bytesPushed();
        if (does == u"SEI" || does == u"CLI" || does == u"TAP" || does == u"TXS")
            way.masked = does == u"SEI" || does == u"TXS"; // the start sets the stack up
        else if (line.operand.startsWith(u"ROMET") || line.operand.startsWith(routinesOfSelector)
                 || m_kept.contains(line.operand) || isAddressOfCode(line.operand))
            way.index = line.operand;
    }

    /// Where the instruction may lead. What others name is data.
    std::vector<Index> targetsOf(const AssemblyLine &line, QStringView index) const {
        QList<QStringView> names{line.operand.sliced(line.operand.lastIndexOf(u',') + 1)};
        if (line.mnemonic.startsWith(u'J') && line.operand.endsWith(u",X")) {
            const QStringView table = line.operand.size() > 2 ? line.operand : index;
            if (table.startsWith(u"ROME")) // ROMES0_, ROMET0_
                return statesOf(table.sliced(5, 1));
            if (table.startsWith(routinesOfSelector))
                return routinesIn(table.chopped(2));
            names = index.startsWith(u'#') ? QList{index} : m_kept.values(index);
            for (QStringView &name : names)
                name = name.sliced(1);
        }
        std::vector<Index> targets;
        for (const QStringView name : names)
            if (const std::optional<Index> target = codeAt(name))
                targets.push_back(*target);
        return targets;
    }

    std::vector<Index> routinesIn(QStringView table) const {
        std::vector<Index> routines;
        for (Index line = m_labels.value(table);
             line < m_lines.size() && m_lines[line].mnemonic == u"DC.W"; ++line)
            if (const std::optional<Index> routine = codeAt(m_lines[line].operand))
                routines.push_back(*routine);
        return routines;
    }

    /// A sequence that goes on in another one has the same register.
    std::vector<Index> statesOf(QStringView sequence) const {
        const auto registerOf = [this](const QString &number) {
            return m_labels.value(u"ESTD"_s + number + u'_');
        };
        std::vector<Index> states;
        for (const auto &[name, line] : m_labels.asKeyValueRange())
            if (name.startsWith(u"EST"))
                if (const int other = segment::sequenceOf(wholeNumber(name.sliced(3).toString()));
                    other >= 0 && registerOf(decimal(other)) == registerOf(sequence.toString()))
                    states.push_back(line);
        return states;
    }

    std::vector<AssemblyLine> m_lines;           ///< with an instruction or data
    QHash<QStringView, Index> m_labels;          ///< the line behind each
    QMultiHash<QStringView, QStringView> m_kept; ///< where a variable lets the program go on
    int m_ofInterrupts = 0;
    QHash<Index, int> m_depths; ///< by the line that a routine begins with
};

} // namespace

int deepestStack(const QString &assembly) {
    return StackWalk(assembly).deepest();
}
