#include "build/codegen/extended_addresses.h"

#include "build/codegen/assembly_line.h"
#include "platform/numbers.h"

#include <QHash>

#include <algorithm>

void Marcaextendidas(BuildContext &context, const QString &block) {
    if (context.sistema[cell::unifiedMemory] != u"1")
        return;
    constexpr int directPageEnd = 0x100, wholeMemory = 0x10000;
    QStringList beyond;
    int end = 0;
    for (const QStringView text : QStringView(block).split(u"\r\n")) {
        const AssemblyLine line = AssemblyLine::parse(text);
        if (line.mnemonic == u"ORG") { // only what the last one places are variables
            end = hexadecimalNumber(mid(line.operand, 2, 4));
            beyond.clear();
        } else if (line.mnemonic == u"EQU" && beyond.contains(line.operand)) {
            beyond += line.label.chopped(1).toString(); // another name for the same place
        } else if (line.mnemonic == u"DS.B") {
            const QStringView length =
                line.operand.startsWith(u'!') ? line.operand.sliced(1) : line.operand;
            end += std::clamp(wholeNumber(length), 0, wholeMemory); // whatever the user typed
            if (end > directPageEnd)
                beyond += line.label.chopped(line.label.endsWith(u':') ? 1 : 0).toString();
        }
    }
    for (const QString &label : beyond)
        context.prepared.aliases.Modificanombres(label);
}

namespace {

class Rewriter {
public:
    explicit Rewriter(const QString &code) {
        for (const QStringView line : QStringView(code).split(u"\r\n"))
            m_lines += AssemblyLine::parse(line);
        for (qsizetype i = 0; i < m_lines.size(); ++i)
            labelTarget(i);
    }
    QString text(Interrupts interrupts) const;

private:
    void labelTarget(qsizetype at);
    /// Like all labels within a block it begins with "LI".
    QString newLabel() { return u"LIX"_s + zeroPadded(++m_labelCount, 5) + u'_'; }
    QString labelOf(qsizetype line);

    QList<AssemblyLine> m_lines;
    QHash<qsizetype, QString> m_labels;  ///< new ones, by the line that they stand before
    QHash<qsizetype, QString> m_targets; ///< by the line that refers to a new label
    int m_labelCount = 0;
};

QString Rewriter::labelOf(qsizetype line) {
    QString &label = m_labels[line];
    if (label.isEmpty())
        label = newLabel();
    return label;
}

/// "* + 4" leads astray when an instruction on the way grows: such a jump gets a label. One that
/// ends within an instruction gets a label that is nowhere, so that the assembler names the line.
void Rewriter::labelTarget(qsizetype at) {
    bool grows = reachesBeyond(m_lines[at]);
    if (grows && upper(m_lines[at].mnemonic) == u"CPHX")
        m_targets[at] = labelOf(at + 1);

    const std::optional<int> distance = m_lines[at].relativeTarget();
    if (!distance || (grows && copiesBit(m_lines[at])))
        return;
    qsizetype target = at;
    int way = *distance;
    for (; way > 0 && target < m_lines.size() && m_lines[target].size() >= 0; ++target) {
        grows |= reachesBeyond(m_lines[target]);
        way -= m_lines[target].size();
    }
    for (; way < 0 && target > 0 && m_lines[target - 1].size() >= 0; --target) {
        grows |= reachesBeyond(m_lines[target - 1]);
        way += m_lines[target - 1].size();
    }
    if (grows)
        m_targets[at] = way == 0 ? labelOf(target) : newLabel();
}

QString Rewriter::text(Interrupts interrupts) const {
    QString text;
    const auto define = [&](qsizetype line) {
        if (const auto label = m_labels.constFind(line); label != m_labels.cend())
            text += *label + u":\r\n"_s;
    };
    for (qsizetype i = 0; i < m_lines.size(); ++i) {
        const AssemblyLine &line = m_lines[i];
        define(i);
        if (line.operand.contains(extendedMark) || m_targets.contains(i))
            text += rewritten(line, m_targets.value(i), interrupts);
        else
            text += line.text;
        text += u"\r\n";
    }
    define(m_lines.size());
    text.chop(2);
    return text;
}

} // namespace

QString Reemplazaextendidos(const QString &code, Interrupts interrupts) {
    return code.contains(extendedMark) ? Rewriter(code).text(interrupts) : code;
}
