#include "routine_section.h"

#include "build/codegen/routine_index.h"
#include "build/codegen/routine_keys.h"
#include "linked_conditions.h"
#include "model/program/instruction_codes.h"

#include <QMap>
#include <QRegularExpression>
#include <QStringBuilder>

#include <algorithm>
#include <functional>
#include <map>

namespace {

constexpr qsizetype codeLength = 8;
constexpr QStringView endOfBlock = u"<_9_>:";
const QString separator = u'\'' + QString(42, u'*');

// --- Instruction codes ---

/// All codes that a pattern stands for: "AL?F[FG]" has four, two of them with an enabler.
QStringList codesOf(QString pattern) {
    QStringList codes{QString()};
    if (pattern.contains(u'?'))
        return codesOf(QString(pattern).remove(u'?'))
               + codesOf(QString(pattern).replace(u"?"_s, u"[BC]"_s));
    while (!pattern.isEmpty()) {
        const qsizetype length = pattern.startsWith(u'[') ? pattern.indexOf(u']') + 1 : 1;
        const QString letters = length > 1 ? pattern.sliced(1, length - 2) : pattern.first(1);
        pattern.remove(0, std::max<qsizetype>(length, 1));
        QStringList longer;
        for (const QString &code : std::as_const(codes))
            for (const QChar letter : letters)
                longer.append(code + letter);
        codes = longer;
    }
    for (QString &code : codes)
        code = code.leftJustified(codeLength, u'N') + u'_';
    return codes;
}

bool isCode(const QString &code) {
    return code.size() == codeLength + 1
           && std::all_of(code.begin(), code.end() - 1, [](QChar kind) { return kind.isLetter(); });
}

// --- The form that the code generator reads ---

/// "STB(3,G) COMA ;ELSE__ LDA 1": forms of the language in front, instructions with their TABs.
QString libraryLine(const QString &source) {
    static const QRegularExpression form(u"^([A-Z]{3}\\([^)]*\\):?) *(.*)$"_s);
    constexpr QStringView otherwise = u";ELSE__";
    constexpr QStringView call = u";DEVICE_FUNCTION=";

    const QString line = source.trimmed();
    if (const qsizetype at = line.indexOf(otherwise); at > 0)
        return libraryLine(line.first(at)) % otherwise
               % libraryLine(line.sliced(at + otherwise.size()));
    if (line.startsWith(call))
        return QString(line).replace(u' ', u'\t') + u'\t';
    if (line.isEmpty() || line.startsWith(u';') || line.startsWith(u'<')
        || line.startsWith(u"MESSAGE:") || line.endsWith(u"_:"))
        return line;
    if (const auto match = form.match(line); match.hasMatch())
        return match.captured(1) + libraryLine(match.captured(2));
    const qsizetype blank = line.indexOf(u' ');
    return blank < 0 ? u"\t\t"_s + line
                     : u"\t\t"_s + line.first(blank) + u'\t' + line.sliced(blank + 1).trimmed();
}

// --- Definitions ---

struct Definition {
    QStringList parameters;
    PlacedLines body;
};

class Definitions {
public:
    /// "def load n" and the lines behind it.
    void add(const PlacedLine &head, const PlacedLines &body, Faults &faults) {
        QStringList words = head.text.split(u' ', Qt::SkipEmptyParts).sliced(1);
        const QString name = words.isEmpty() ? QString() : words.takeFirst();
        if (name.isEmpty() || m_definitions.contains(name))
            faults.add(head.place, u"needs a name of its own: "_s + head.text);
        m_definitions.insert(name, {words, body});
    }

    /// The lines of a body, with those that ".name argument" stands for in its place.
    QStringList writtenOut(const PlacedLines &body, Faults &faults, int depth = 0) const {
        constexpr int deepest = 8;
        QStringList lines;
        for (const PlacedLine &line : body) {
            if (!line.text.startsWith(u'.')) {
                lines.append(line.text);
                continue;
            }
            QStringList arguments = line.text.sliced(1).split(u' ', Qt::SkipEmptyParts);
            const QString name = arguments.isEmpty() ? QString() : arguments.takeFirst();
            const auto found = m_definitions.constFind(name);
            if (found == m_definitions.constEnd() || found->parameters.size() != arguments.size()
                || depth == deepest) {
                faults.add(line.place, u"there is no such definition: "_s + line.text);
                continue;
            }
            lines += writtenOut(withArguments(*found, arguments), faults, depth + 1);
        }
        return lines;
    }

private:
    static PlacedLines withArguments(const Definition &definition, const QStringList &arguments) {
        std::map<QString, QString, std::greater<>> values; // "$name" before "$n"
        for (qsizetype i = 0; i < arguments.size(); ++i)
            values.emplace(u'$' + definition.parameters[i], arguments[i]);
        PlacedLines lines = definition.body;
        for (PlacedLine &line : lines)
            for (const auto &[parameter, argument] : values)
                line.text.replace(parameter, argument);
        return lines;
    }

    QMap<QString, Definition> m_definitions;
};

// --- The section ---

/// A line at the left margin and the indented ones that belong to it.
struct Item {
    PlacedLine head;
    PlacedLines body;
};

QList<Item> itemsOf(const PlacedLines &lines, Faults &faults) {
    QList<Item> items;
    for (const PlacedLine &line : lines) {
        const QString text = line.text.trimmed();
        if (text.isEmpty() || text.startsWith(u'\''))
            continue;
        if (!line.text[0].isSpace())
            items.append(Item{{text, line.place}, {}});
        else if (items.isEmpty())
            faults.add(line.place, u"belongs to nothing: "_s + text);
        else
            items.last().body.append({text, line.place});
    }
    return items;
}

class RoutineSection {
public:
    explicit RoutineSection(Faults &faults) : m_faults(faults) {}

    /// `places` is three letters for where the results are; the first two also place outputs.
    void add(const QString &places, const QStringList &patterns, const QStringList &body,
             const QString &source) {
        QString keys;
        for (const QString &pattern : patterns)
            for (const QString &code : codesOf(pattern)) {
                if (!isCode(code))
                    m_faults.add(source, u"no instruction code: "_s + code);
                else if (m_codes.contains(code))
                    m_faults.add(source, u"needs a code that no other routine has: "_s + code);
                m_codes.insert(code, source);
                keys += places.first(2) % u'[' % code % u']';
            }
        m_lines.append({keys, u";DEVICE_TRIM"_s});
        bool placed = false;
        for (const QString &line : body) {
            m_lines.append(libraryLine(line));
            placed = placed || line.contains(u";DEVICE_OUT=");
        }
        if (!placed)
            m_lines.append(u";DEVICE_OUT="_s + places);
        m_lines.append({endOfBlock.toString(), separator});
    }

    /// A subroutine comes into a program only when something calls it.
    void addShared(const QString &label, const QStringList &body) {
        m_shared.append({u";WHEN USED "_s + label, label + u':'});
        for (const QString &line : body)
            m_shared.append(libraryLine(line));
        m_shared.append(u";END USED"_s);
    }

    /// Every block of the catalogue must find its routine.
    void checkCompleteness() {
        QStringList missing;
        for (auto code = instructionCodes().cbegin(); code != instructionCodes().cend(); ++code)
            if (!serves(code.key(), {}) && !serves(code.key(), u"0BH"))
                missing.append(code.key());
        if (!missing.isEmpty())
            m_faults.add(
                u"[COMPILADORES PRESENTES]"_s,
                u"%1 blocks have no routine, such as %2"_s.arg(missing.size())
                    .arg(missing.first(std::min<qsizetype>(missing.size(), 10)).join(u' ')));
    }

    QStringList lines() const {
        if (m_shared.isEmpty())
            return m_lines;
        return m_lines + QStringList{u"MM"_s + RoutineIndex::sharedKey} + m_shared
               + QStringList{separator};
    }

private:
    /// Some operations share routines between their codes, by whether operand 1 is an enabler.
    bool serves(const QString &instruction, QStringView firstOperand) const {
        Argumentos arguments;
        fillKeys(arguments, instruction, firstOperand);
        return m_codes.contains(arguments[argument::key].sliced(1, codeLength + 1));
    }

    Faults &m_faults;
    QMap<QString, QString> m_codes; ///< and where their routines stand
    QStringList m_lines, m_shared;
};

} // namespace

QStringList writeOutRoutines(const PlacedLines &lines, Faults &faults) {
    static const QRegularExpression routine(u"^[A-Z]{3} "_s);
    const QList<Item> items = itemsOf(lines, faults);
    Definitions definitions;
    for (const Item &item : items)
        if (item.head.text.startsWith(u"def "))
            definitions.add(item.head, item.body, faults);

    RoutineSection section(faults);
    for (const Item &item : items) {
        if (item.head.text.startsWith(u"def "))
            continue;
        if (item.head.text == u"linked conditions") {
            for (const LinkedConditions &linked : linkedConditions())
                section.add(u"MMM"_s, {linked.codes}, linked.body, item.head.place);
            continue;
        }
        QStringList words = item.head.text.split(u' ', Qt::SkipEmptyParts);
        if (words.size() == 2 && words.first() == u"shared") {
            section.addShared(words.last(), definitions.writtenOut(item.body, faults));
            continue;
        }
        if (!item.head.text.contains(routine)) {
            faults.add(item.head.place, u"no routine: "_s + item.head.text);
            continue;
        }
        const QString places = words.takeFirst();
        section.add(places, words, definitions.writtenOut(item.body, faults), item.head.place);
    }
    section.checkCompleteness();
    return section.lines();
}
