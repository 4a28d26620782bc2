#include "build/codegen/extended_instruction.h"

#include "build/codegen/instructions.h"
#include "build/resources/alias_table.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// What stands for an instruction whose operand, %1, lies beyond the direct page. %2 is the operand
/// behind it, %3 the mask of a bit and %4 the label of the next line.
const struct {
    const char *instruction, *code;
} rewritings[] = {
    {"MOV", "LDA %1; STA %2"},
    {"MOV from X+", "LDA ,X; AIX #1; STA %2"},
    {"MOV to X+", "LDA %1; STA ,X; AIX #1"},
    {"CLR", "CLRA; STA %1"},
    {"INC", "LDA %1; INCA; STA %1"},
    {"DEC", "LDA %1; DECA; STA %1"},
    {"COM", "LDA %1; COMA; STA %1"},
    {"NEG", "LDA %1; NEGA; STA %1"},
    {"ASL", "LDA %1; ASLA; STA %1"},
    {"ASR", "LDA %1; ASRA; STA %1"},
    {"LSL", "LDA %1; LSLA; STA %1"},
    {"LSR", "LDA %1; LSRA; STA %1"},
    {"ROL", "LDA %1; ROLA; STA %1"},
    {"ROR", "LDA %1; RORA; STA %1"},
    {"TST", "LDA %1"},
    {"CBEQ", "CMP %1; BEQ %2"},
    {"CBEQ to X+", "CMP %1,X; AIX #1; BEQ %2"},
    {"DBNZ", "LDA %1; DECA; STA %1; BNE %2"},
    {"LDHX", "LDX %1; PSHX; PULH; LDX %1 + 1"},
    {"STHX", "STX %1 + 1; PSHH; PULA; STA %1"},
    {"CPHX", "PSHH; PULA; CMP %1; BNE %4; CPX %1 + 1"},
    // Work on a bit leaves A alone: a block may have handed its result on there.
    {"BCLR", "PSHA; LDA %1; AND #%3; STA %1; PULA"},
    {"BSET", "PSHA; LDA %1; ORA #%3; STA %1; PULA"},
    // An interrupt that changed another flag of the byte meanwhile would be undone.
    {"BCLR at once", "PSHA; TPA; PSHA; SEI; LDA %1; AND #%3; STA %1; PULA; TAP; PULA"},
    {"BSET at once", "PSHA; TPA; PSHA; SEI; LDA %1; ORA #%3; STA %1; PULA; TAP; PULA"},
    {"BRCLR", "PSHA; LDA %1; BIT #%3; PULA; BEQ %2"},
    {"BRSET", "PSHA; LDA %1; BIT #%3; PULA; BNE %2"},
    // A branch to the next instruction copies the bit into the carry.
    {"bit to carry", "PSHA; LDA %1; AND #%3; ADD #255; PULA"},
};

/// Marks within quotes are a text of the user's.
QString withoutMarks(QStringView operand) {
    QStringList parts = operand.toString().split(u'"');
    for (qsizetype i = 0; i < parts.size(); i += 2)
        parts[i].remove(extendedMark.toString());
    return parts.join(u'"');
}

QString bitMask(const QString &bit, bool inverted) {
    if (isNumeric(bit)) {
        const int mask = 1 << (wholeNumber(bit) & 7);
        return decimal(inverted ? 255 - mask : mask);
    }
    return (inverted ? u"{255 - (1 << (%1))}"_s : u"{1 << (%1)}"_s).arg(bit);
}

} // namespace

bool reachesBeyond(const AssemblyLine &line) {
    if (!line.operand.contains(extendedMark))
        return false;
    const auto parts = line.operand.split(u',');
    return std::any_of(parts.cbegin(), parts.cend(), [](QStringView part) {
        return part.contains(extendedMark) && !part.trimmed().startsWith(u'#');
    });
}

bool copiesBit(const AssemblyLine &line) {
    const QString instruction = upper(line.mnemonic);
    return (instruction == u"BRCLR" || instruction == u"BRSET")
           && line.relativeTarget() == line.size();
}

QString rewritten(const AssemblyLine &line, const QString &target, Interrupts interrupts) {
    QString operand = withoutMarks(line.operand);
    if (line.relativeTarget() && !target.isEmpty())
        operand = left(operand, operand.lastIndexOf(u',') + 1) + target;
    if (!reachesBeyond(line))
        return line.withOperand(operand);

    QString instruction = upper(line.mnemonic);
    QStringList operands = operand.split(u',');
    for (QString &one : operands)
        one = trim(one);
    QString mask;
    if (instruction.startsWith(u'B') && operands.size() > 1)
        mask = bitMask(operands.takeFirst(), instruction == u"BCLR");

    const QString second = operands.value(1);
    if (copiesBit(line)) {
        instruction = u"bit to carry"_s;
    } else if (instruction == u"BCLR" || instruction == u"BSET") {
        if (interrupts == Interrupts::Served)
            instruction += u" at once"_s;
    } else if (second == u"X+") {
        instruction += u" to X+"_s;
        operands.removeAt(1);
    } else if (operands[0] == u"X+") {
        instruction += u" from X+"_s;
    } else if (second == u"X") {
        operands[0] += u",X"_s;
        operands.removeAt(1);
    }

    for (const auto &rewriting : rewritings) {
        if (instruction != QLatin1StringView(rewriting.instruction))
            continue;
        QString code = instructions(QString::fromLatin1(rewriting.code),
                                    {operands[0], operands.value(1), mask, target});
        if (!line.label.isEmpty())
            code = line.label.toString() + code.sliced(1);
        if (!line.comment.isEmpty()) {
            const qsizetype end = code.indexOf(u'\r');
            code.insert(end < 0 ? code.size() : end, u'\t' + line.comment.toString());
        }
        return code;
    }
    return line.withOperand(operand);
}
