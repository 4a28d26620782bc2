#include "build/remarks/brief_bits.h"

#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/packed_digits.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/keypad.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "model/program/pin_options.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"
#include "tasks/tareabarrido.h"

#include <QSet>

#include <algorithm>

namespace {

/// As blocks name them, "PULSA_N".
void addEdgesOfInputs(BriefBits &bits, const Sistema61 &sistema) {
    const QList<ReadingGroup> groups = readingGroups(sistema);
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            for (const int names : {row::inputRises, row::inputFalls})
                for (int group = 0; group < groups.size(); ++group)
                    if (const QString &name = sistema.Interfaz(pin.number, names);
                        !name.isEmpty() && groups[group].reads(pin)) {
                        const QString suffix = u'_' + groups[group].letter;
                        bits.insert(
                            name + suffix,
                            {.group = group,
                             .input = sistema.Interfaz(pin.number, row::inputLevels) + suffix});
                    }
}

int groupOfKeypad(const Sistema61 &sistema) {
    return Tareabarrido::buscar(sistema, group::keypad) - fastGroup;
}

void addEdgesOfKeys(BriefBits &bits, const Sistema61 &sistema) {
    if (const int keypad = groupOfKeypad(sistema); keypad >= 0)
        for (const QString &flag : flagsOfKeyEdges(sistema))
            bits.insert(flag, {.group = keypad, .isOwn = true, .isKey = true});
}

void addFlagsOfStates(BriefBits &bits, const ProgramSurvey &survey) {
    for (const auto &[flag, sequence] : survey.sequencesByFlag.asKeyValueRange())
        for (int group = 0; group < scanGroupCount; ++group)
            if (survey.flow[std::size_t(segment::firstState(sequence))] == groupBit(group))
                bits.insert(flag, {group});
}

/// Each group has a clock's tick for one of its own turns.
void addClocks(BriefBits &bits, const ProgramSurvey &survey) {
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (const QString &operand : block.operands)
                if (survey.real(operand).endsWith(u",CLOCK_"))
                    bits.insert(operand, {.group = scanGroupCount});
}

bool copiesEdge(const Programa61 &programa, const ProgramSurvey::Block &block,
                const BriefBits &bits) {
    return block.operation == u"MB" && bits.contains(block.operands.first())
           && !isNegated(programa, block.row, 0) && !isNegated(programa, block.row, 1);
}

/// Whose edge the block leaves in a flag; empty: it depends on more.
QString inputOf(const ProgramSurvey::Block &block, const BriefBits &bits) {
    const QString &first = block.operands.first();
    return block.operation == u"AN" ? QString()
                                    : bits.value(first, {.group = 0, .input = first}).input;
}

/// In whose turns the result changes: a copy lasts as long as its edge. What is joined with
/// something else may go with that; then it is scanGroupCount.
int groupOfResult(const ProgramSurvey::Block &block, const BriefBits &bits, int writer) {
    int slowest = writer;
    for (const QString &input : block.operands.first(outputOfJoint(block)))
        if (const BriefBit bit = bits.value(input, {writer});
            bit.isOwn || bit.group != scanGroupCount) // a clock ticks for each group
            slowest = std::max(slowest, bit.group);
    return slowest != writer && block.operation == u"AN" ? scanGroupCount : slowest;
}

bool joinsKey(const ProgramSurvey::Block &block, const BriefBits &bits) {
    return std::ranges::any_of(block.operands,
                               [&bits](const QString &name) { return bits.value(name).isKey; });
}

/// The user's own flags, if only blocks write them that leave an edge there.
void addOwnFlags(BriefBits &bits, const ProgramSurvey &survey, Pulses pulses) {
    const Programa61 &programa = survey.programa;
    const int keypad = groupOfKeypad(survey.sistema);
    QSet<QString> others;
    for (const auto &sheet : survey.sheets) {
        int group = 0;
        while (group < scanGroupCount && sheet.runners != groupBit(group))
            ++group;
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(programa, block.row);
            // Who does not work in every turn leaves the flag as it is.
            const bool isKey = group == keypad && findsKey(survey, block);
            const bool isEdge =
                isScanTask(sheet.segment) && nesting.branches.isEmpty()
                && (isKey || copiesEdge(programa, block, bits) || makesEdge(programa, block, bits)
                    || (pulses == Pulses::AndRepeated && givesPulses(programa, block)));
            for (int index = 0; index < block.operands.size(); ++index) {
                const QString &name = block.operands[index];
                if (name.isEmpty() || index == memoryOperand(programa, block.row)
                    || !OperandUse::of(programa, block.row, index).writes)
                    continue;
                if (name == lastBitName && !isEdge)
                    bits.remove(lastBitName);
                else if (isEdge && !bits.contains(name))
                    bits.insert(name, {.group = name.startsWith(u'[') && name != lastBitName
                                                    ? scanGroupCount
                                                    : groupOfResult(block, bits, group),
                                       .isOwn = true,
                                       .input = inputOf(block, bits),
                                       .isKey = isKey || joinsKey(block, bits)});
                else if (name != lastBitName)
                    others += name;
            }
        }
        bits.remove(lastBitName); // it is of its line
    }
    bits.removeIf([&others](const auto &bit) { return bit->isOwn && others.contains(bit.key()); });
}

} // namespace

BriefBits briefBits(const ProgramSurvey &survey, Pulses pulses) {
    BriefBits bits;
    addEdgesOfInputs(bits, survey.sistema);
    addEdgesOfKeys(bits, survey.sistema);
    addFlagsOfStates(bits, survey);
    if (pulses == Pulses::AndRepeated)
        addClocks(bits, survey);
    addOwnFlags(bits, survey, pulses);
    return bits;
}

bool givesPulses(const Programa61 &programa, const ProgramSurvey::Block &block) {
    for (int operand = 1; operand < Programa61::operandCount; ++operand)
        if (isNegated(programa, block.row, operand))
            return false;
    return block.operation == u"RT" || block.operation == u"PL";
}

std::optional<int> comparedKey(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                               Cell codeRegister) {
    const QString &name = survey.sistema[codeRegister];
    const bool asksForKey = block.operation == u"EQ" && !name.isEmpty()
                            && std::ranges::any_of(block.operands, [&](const QString &operand) {
                                   return survey.real(operand) == survey.real(name);
                               });
    const std::optional<int> code = asksForKey ? constantIn(survey, block) : std::nullopt;
    return code == noKeyCode ? std::nullopt : code;
}

bool findsKey(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    constexpr int output = 2;
    const auto asksFor = [&](Cell first, Cell behind) {
        for (Cell place = first; place.cell < behind.cell; ++place.cell)
            if (const QString &name = survey.sistema[place];
                !name.isEmpty() && survey.real(block.operands.first()) == survey.real(name))
                return true;
        return false;
    };
    if (groupOfKeypad(survey.sistema) < 0 // it was taken away, and its variables serve others
        || isNegated(survey.programa, block.row, 0)
        || isNegated(survey.programa, block.row, output))
        return false;
    return comparedKey(survey, block, cell::keyCodeRising)
           || comparedKey(survey, block, cell::keyCodeFalling)
           || (block.operation == u"LT" && asksFor(cell::keyCodeRising, cell::keyCodes))
           || (block.operation == u"AB" && asksFor(cell::keyPresses, cell::keyCode));
}

bool makesEdge(const Programa61 &programa, const ProgramSurvey::Block &block,
               const BriefBits &bits) {
    constexpr int output = 2; // of both, unless they have an enabler
    if (isNegated(programa, block.row, output))
        return false;
    bool joinsEdge = false;
    for (int operand = 0; operand < output; ++operand)
        joinsEdge |=
            bits.contains(block.operands[operand]) && !isNegated(programa, block.row, operand);
    return block.operation == u"FL" || block.operation == u"FC"
           || (block.operation == u"AN" && joinsEdge);
}
