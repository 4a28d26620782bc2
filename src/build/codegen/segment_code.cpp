#include "build/codegen/segment_code.h"

#include "build/codegen/extended_instruction.h"
#include "platform/text.h"

#include <QHash>

void SegmentCode::append(const Block &block, const Handover &handover) {
    const auto note = [&](const Handover &part) {
        lines.push_back({.label = {}, .rest = {}, .row = block.number, .handover = part});
    };
    Handover work = handover;
    work.needed = work.conditions = 0; // they are asked for before the code
    note({.needed = handover.needed, .conditions = handover.conditions});
    bool worksBehindBranch = block.skips;
    if (!worksBehindBranch)
        note(work);

    const std::size_t first = lines.size();
    bool countsBytes = false;
    for (const QStringView text : QStringView(block.code).tokenize(lineEnd)) {
        const AssemblyLine line = AssemblyLine::parse(text);
        lines.push_back({.label = line.label.toString(),
                         .rest = text.sliced(line.label.size()).toString(),
                         .row = block.number,
                         .effects = effectsOf(line)});
        countsBytes |= line.relativeTarget() && !copiesBit(line);
        if (worksBehindBranch && lines.back().effects.flow == Effects::Flow::Branch) {
            worksBehindBranch = false;
            note(work);
        }
    }
    for (std::size_t i = first; i < lines.size(); ++i)
        lines[i].trimmable = block.trimmable && !countsBytes;
}

void SegmentCode::findTargets() {
    QHash<QStringView, std::size_t> labels;
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (lines[i].label.endsWith(u':'))
            labels.insert(QStringView(lines[i].label).chopped(1), i);
    for (CodeLine &line : lines) {
        if (line.effects.flow != Effects::Flow::Branch && line.effects.flow != Effects::Flow::Jump)
            continue;
        const QStringView operand = line.instruction().operand;
        const auto found = labels.constFind(operand.sliced(operand.lastIndexOf(u',') + 1));
        if (found != labels.cend())
            line.target = *found;
        else
            line.trimmable = false;
    }
}

QString SegmentCode::text() const {
    QString text;
    for (const CodeLine &line : lines)
        if (!line.standsForBlock())
            text += line.label + line.rest + lineEnd;
    return text;
}
