#include "burning_section.h"

#include "ahc08/assembler.h"

namespace {

/// `source` begins with the line that opens the block.
QStringList assembledBlock(const PlacedLines &source, Faults &faults) {
    QString text = u"\tORG\t$"_s + source.first().text.section(u' ', -1);
    for (const PlacedLine &line : source.sliced(1))
        text += u'\n' + line.text;
    const std::string assembly = text.toStdString();
    const ahc08::Program program = ahc08::assemble(assembly);
    for (const ahc08::Problem &problem : program.problems)
        faults.add(source[qsizetype(problem.line)].place, QString::fromStdString(problem.text));
    if (ahc08::areasOf(program).size() != 1)
        faults.add(source.first().place, u"a block of code must be of one piece"_s);

    QByteArray bytes;
    for (const std::size_t line : program.linesByAddress())
        for (const auto byte : program.placed[line].code)
            bytes += char(byte);
    constexpr qsizetype bytesInLine = 16;
    QStringList lines;
    for (qsizetype first = 0; first < bytes.size(); first += bytesInLine)
        lines += QString::fromLatin1(bytes.mid(first, bytesInLine).toHex(' ').toUpper());
    return lines;
}

} // namespace

QStringList writeOutBurningScript(const PlacedLines &lines, Faults &faults) {
    QStringList script;
    PlacedLines block;
    for (const PlacedLine &line : lines) {
        if (!block.isEmpty() && line.text == u"FIN")
            script += assembledBlock(std::exchange(block, {}), faults);
        if (block.isEmpty())
            script += line.text;
        if (!block.isEmpty() || line.text.startsWith(u"CODIGO "))
            block += line;
    }
    if (!block.isEmpty())
        faults.add(block.first().place, u"FIN is missing"_s);
    return script;
}
