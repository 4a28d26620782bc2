#include "libraries/hmi/hmi_program.h"

#include "build/resources/display.h"
#include "libraries/drawing.h"

HmiProgram::HmiProgram(const QString &cells, const QStringList &formats) {
    for (const auto &[name, bytes] : {std::pair{"W", 2},
                                      {"F", 1},
                                      {"G", 1},
                                      {"COPIA", 1},
                                      {"T", 8},
                                      {"BITS", 1},
                                      {"RELLENO", 64}})
        variable(QString::fromLatin1(name), bytes);
    for (int entry = 0; const QString &name : u"BITS B0 B1 B2 B3"_s.split(u' '))
        set(entry++, row::flags, name);
    set(0, row::ramVectors, u"LEJOS"_s);
    set(0, row::ramVectors + 1, u"4"_s);
    set(0, row::normalTasks, u"TAREA"_s);
    set(routineName(0).cell, routineName(0).row, u"RUTINA"_s);
    for (QString setting : cells.split(u' ', Qt::SkipEmptyParts))
        set(wholeNumber(setting), wholeNumber(setting.section(u',', 1)),
            setting.replace(u'~', u' ').section(u'=', 1));
    for (int number = 0; number < formats.size(); ++number)
        sistema.set(formatCell(number), formats[number]);
}

void HmiProgram::draw(const QString &blocks, int segment) {
    for (const DrawnBlock &block : drawingOf(blocks)) {
        if (block.code == u"MBBB") {
            add(segment, {copyBit(block.operands[0], block.operands[1])});
            continue;
        }
        const QString kinds = block.code.sliced(2);
        const bool enabled = kinds[0] == u'B' || kinds[0] == u'C';
        const bool hasEnabler =
            enabled && QStringView(u"ST RS MK CE").contains(block.code.first(2));
        QStringList operands;
        for (int at = 0; at < block.operands.size(); ++at) {
            const bool isLast = at > 0 && at == block.operands.size() - 1;
            const QChar role = isLast ? u'Q' : at == 0 && hasEnabler ? u'H' : u'E';
            operands += u"%1%2 %3"_s.arg(kinds[at]).arg(role).arg(block.operands[at]);
        }
        add(segment, {{block.code.leftJustified(8, u'N') + u'_', operands, block.level,
                       enabled || block.code.startsWith(u"LP") ? u"HO___"_s : u"hO___"_s}});
    }
}

QString HmiProgram::label(const QString &name) const {
    return Aliastoreal(bench.workbench.build.prepared.aliases, name).text.remove(u'\\');
}

std::pair<int, int> HmiProgram::size() {
    const TestChip built = chip();
    return {built.address(u"FINROM_"_s) - built.address(u"INICIO_"_s),
            built.address(u"FINRAM_"_s) - built.address(u"INIRAM_"_s)};
}

void tap(TestChip &chip, gp32::Keys &keys, int key) {
    keys.press(key);
    chip.run(50ms);
    keys.release(key);
    chip.run(50ms);
}

qint64 longestStep(TestChip &chip, const QString &routine, int turns) {
    qint64 longest = 0;
    for (int turn = 0; turn < turns && chip.runTo(routine); ++turn) {
        const qint64 start = chip.cycles();
        chip.runTo(chip.word(chip.registers().sp + 1));
        longest = std::max(longest, chip.cycles() - start);
    }
    return longest;
}
