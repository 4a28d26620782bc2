#include "files/macro_blocks.h"

#include "platform/text.h"

#include <QHash>
#include <QList>
#include <QSet>
#include <QStringView>

#include <algorithm>
#include <array>

namespace {

constexpr qsizetype none = -1;

/// Characters that all uses together may put in. Blocks that use others twice, which use others
/// twice, would let a short text fill the memory.
constexpr qsizetype mostUnfolded = 32 * 1024 * 1024;

enum class Kind { Definition, End, Use };

struct Marker {
    QStringView text;
    Kind kind;
};
constexpr std::array markers{Marker{u";SETMACRO:[[", Kind::Definition},
                             Marker{u";ENDMACRO:[[", Kind::End},
                             Marker{u";GETMACRO:[[", Kind::Use}};

/// A line that begins with a marker. It starts with the line end before it, as blocks do.
struct MacroLine {
    Kind kind;
    QStringView name;
    qsizetype start, end;
    qsizetype partner = none; ///< index of a definition's end, of a use's definition
    bool unfolding = false;   ///< a definition whose block is being copied
};

QList<MacroLine> findMacroLines(QStringView text) {
    QList<MacroLine> lines;
    qsizetype start = text.indexOf(lineEnd);
    while (start >= 0) {
        const qsizetype next = text.indexOf(lineEnd, start + lineEnd.size());
        const qsizetype end = next < 0 ? text.size() : next;
        const QStringView line = text.sliced(start, end - start).sliced(lineEnd.size());
        for (const Marker &marker : markers)
            if (line.startsWith(marker.text))
                lines.append({marker.kind, line.sliced(marker.text.size()), start, end});
        start = next;
    }
    return lines;
}

/// The definitions of a text by name, and the lengths that their names have.
struct Definitions {
    QHash<QStringView, qsizetype> byName;
    QSet<qsizetype> lengths;
};

/// A use takes the first definition whose name its own begins with. What follows that name on the
/// line stays behind the block.
void findDefinition(MacroLine &use, const Definitions &definitions) {
    qsizetype surplus = 0;
    for (const qsizetype length : definitions.lengths) {
        if (length > use.name.size())
            continue;
        const qsizetype found = definitions.byName.value(use.name.first(length), none);
        if (found == none || (use.partner != none && found > use.partner))
            continue;
        use.partner = found;
        surplus = use.name.size() - length;
    }
    use.end -= surplus;
}

void findPartners(QList<MacroLine> &lines) {
    QHash<QStringView, QList<qsizetype>> ends; // the nearest one last
    Definitions definitions;
    for (qsizetype i = lines.size() - 1; i >= 0; --i) {
        MacroLine &line = lines[i];
        if (line.kind == Kind::End)
            ends[line.name].append(i);
        if (line.kind != Kind::Definition)
            continue;
        const QList<qsizetype> &candidates = ends[line.name];
        const auto end = std::find_if(candidates.rbegin(), candidates.rend(), [&](qsizetype index) {
            return lines[index].start > line.end; // a block has a line at least
        });
        if (end == candidates.rend())
            continue;
        line.partner = *end;
        definitions.byName[line.name] = i;
        definitions.lengths.insert(line.name.size());
    }
    for (MacroLine &line : lines)
        if (line.kind == Kind::Use)
            findDefinition(line, definitions);
}

/// Copies a text with its blocks unfolded.
class Unfolding {
public:
    explicit Unfolding(QStringView text) : m_text(text), m_lines(findMacroLines(text)) {
        findPartners(m_lines);
    }

    std::optional<QString> run() {
        m_result.reserve(m_text.size());
        m_sources.append({.position = 0, .end = m_text.size(), .nextLine = 0});
        while (!m_sources.isEmpty() && m_unfolded <= mostUnfolded)
            step();
        return m_sources.isEmpty() ? std::optional(m_result) : std::nullopt;
    }

private:
    /// What is being copied: the whole text, or a block in the place of its use.
    struct Source {
        qsizetype position, end;
        qsizetype nextLine;          ///< index of the macro line that comes next
        qsizetype definition = none; ///< whose block this is
    };

    void step() {
        Source &source = m_sources.last();
        if (source.nextLine == m_lines.size() || m_lines[source.nextLine].start >= source.end) {
            copyTo(source.end);
            if (source.definition != none)
                m_lines[source.definition].unfolding = false;
            m_sources.removeLast();
            return;
        }
        const MacroLine &line = m_lines[source.nextLine++];
        if (line.kind == Kind::Definition)
            skipDefinition(line);
        else if (line.kind == Kind::Use)
            unfold(line);
    }

    void skipDefinition(const MacroLine &line) {
        Source &source = m_sources.last();
        if (line.partner == none || m_lines[line.partner].start >= source.end)
            return;
        copyTo(line.start);
        source.position = std::min(m_lines[line.partner].end + lineEnd.size(), source.end);
        source.nextLine = line.partner + 1;
    }

    void unfold(const MacroLine &use) {
        if (use.partner == none && use.end == m_text.size())
            return; // only a closed line can be taken out
        copyTo(use.start);
        m_sources.last().position = use.end;
        if (use.partner == none || m_lines[use.partner].unfolding)
            return;
        MacroLine &definition = m_lines[use.partner];
        definition.unfolding = true;
        const Source block{.position = definition.end,
                           .end = m_lines[definition.partner].start,
                           .nextLine = use.partner + 1,
                           .definition = use.partner};
        m_unfolded += block.end - block.position;
        m_sources.append(block);
    }

    void copyTo(qsizetype end) {
        const qsizetype position = m_sources.last().position;
        if (end > position)
            m_result += m_text.sliced(position, end - position);
    }

    QStringView m_text;
    QList<MacroLine> m_lines;
    QList<Source> m_sources;
    qsizetype m_unfolded = 0; ///< characters of all blocks put in so far
    QString m_result;
};

} // namespace

std::optional<QString> Extraebloques(const QString &text) {
    return Unfolding(text).run();
}
