#include "build/codegen/extended_instruction.h"

#include "build/codegen/instructions.h"
#include "build/resources/alias_table.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// What stands for an instruction whose operand, %1, lies beyond the direct page. %2 is the operand
/// behind it, %3 the mask of a bit and %4 the label of the next line.
struct Rewriting {
    const char *instruction, *code;
};

const Rewriting rewritings[] = {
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
    {"BRCLR", "PSHA; LDA %1; BIT #%3; PULA; BEQ %2"},
    {"BRSET", "PSHA; LDA %1; BIT #%3; PULA; BNE %2"},
    // A branch to the next instruction copies the bit into the carry.
    {"bit to carry", "PSHA; LDA %1; AND #%3; ADD #255; PULA"},
};

/// The same as one step for interrupts. One that came in between would find half a word or leave
/// one, and see its change of another flag of the byte undone.
const Rewriting wholeRewritings[] = {
    {"LDHX", "PSHA; TPA; PSHA; SEI; LDX %1; PSHX; PULH; LDX %1 + 1; PULA; TAP; PULA"},
    {"STHX", "TPA; PSHA; SEI; STX %1 + 1; PSHH; PULA; STA %1; PULA; TAP"},
    {"CPHX", "AIS #-2; TPA; PSHA; SEI; LDA %1; STA 2,SP; LDA %1 + 1; STA 3,SP; PULA; TAP; "
             "PSHH; PULA; CMP 1,SP; BNE * + 5; CPX 2,SP; AIS #2"},
    {"BCLR", "PSHA; TPA; PSHA; SEI; LDA %1; AND #%3; STA %1; PULA; TAP; PULA"},
    {"BSET", "PSHA; TPA; PSHA; SEI; LDA %1; ORA #%3; STA %1; PULA; TAP; PULA"},
};

/// Null for an instruction that reaches everywhere.
const char *codeFor(const QString &instruction, Interrupts interrupts) {
    if (interrupts == Interrupts::Served)
        for (const Rewriting &rewriting : wholeRewritings)
            if (instruction == QLatin1StringView(rewriting.instruction))
                return rewriting.code;
    for (const Rewriting &rewriting : rewritings)
        if (instruction == QLatin1StringView(rewriting.instruction))
            return rewriting.code;
    return nullptr;
}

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
    } else if (second == u"X+") {
        instruction += u" to X+"_s;
        operands.removeAt(1);
    } else if (operands[0] == u"X+") {
        instruction += u" from X+"_s;
    } else if (second == u"X") {
        operands[0] += u",X"_s;
        operands.removeAt(1);
    }

    const char *brief = codeFor(instruction, interrupts);
    if (!brief)
        return line.withOperand(operand);
    QString code =
        instructions(QString::fromLatin1(brief), {operands[0], operands.value(1), mask, target});
    if (!line.label.isEmpty())
        code = line.label.toString() + code.sliced(1);
    if (!line.comment.isEmpty()) {
        const qsizetype end = code.indexOf(u'\r');
        code.insert(end < 0 ? code.size() : end, u'\t' + line.comment.toString());
    }
    return code;
}
