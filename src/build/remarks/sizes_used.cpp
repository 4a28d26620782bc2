#include "build/remarks/sizes_used.h"

#include "build/codegen/operand_use.h"
#include "build/resources/converter_channel.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "model/program/pin_options.h"

#include <QRegularExpression>

namespace {

/// A zero fits any size, unless it clears only half of a word.
bool clearsAll(const ProgramSurvey &survey, const ProgramSurvey::Block &block, int index,
               const QString &variable, int bytes) {
    if (index == 0 || block.operation != u"MK" || block.operands[index - 1] != u"0")
        return false;
    const int room = thingNamed(survey.prepared, variable).room;
    return bytes == room
           || (bytes > room
               && thingNamed(survey.prepared, variableBehind(survey.sistema, variable)).room < 2);
}

/// A sum that goes on with what did not fit the low byte: "ADGK", or "ADBF [REBOSE]".
bool takesCarry(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    constexpr qsizetype firstKind = 3, kinds = 2; // behind an enabler it is the second one
    return mid(survey.programa.Main(Programa61::Instruction, block.row), firstKind, kinds)
               .contains(u'G')
           || block.operands[0] == u'[' + survey.sistema[cell::overflowBit] + u']';
}

/// The low byte of a word may be a variable of its own.
OperandPart asPartOfWord(const Prepared &prepared, OperandPart part) {
    const QString low = u"_BAJO"_s;
    if (!part.name.endsWith(low))
        return part;
    const QString word = part.name.chopped(low.size());
    const NamedThing named = thingNamed(prepared, word);
    const bool isOther = thingNamed(prepared, part.name).thing == Thing::Bit
                         || (named.bytes == 2 && prepared.things.contains(part.name));
    return named.room == 2 && !isOther ? OperandPart{word, part.first + 1, part.isIndexed} : part;
}

void addUse(SizesUsed &variable, const ProgramSurvey &survey, const ProgramSurvey::Block &block,
            int index, const OperandPart &part) {
    const Programa61 &programa = survey.programa;
    const auto &[row, operation, operands] = block;
    const OperandUse use = OperandUse::of(programa, row, index);
    const bool isMemory = index == memoryOperand(programa, row);
    const bool isOutput = use.writes || isMemory || changesInput(programa, row, index);
    variable.countsTime |= isMemory;
    const int bytes = bytesUsed(programa, survey.prepared.aliases, row, index);
    const int room = thingNamed(survey.prepared, part.name).room;
    if (!isOutput && part.first == 0 && room == 2 && bytes >= room
        && QStringView(u"MQ WR").contains(operation))
        return; // the whole word is sent or kept as it is
    const auto keep = [&block](int &first) { first = first == 0 ? block.row : first; };
    const bool isInteger = operation == u"IT" && isOutput; // the whole part of a fraction
    if (isOutput && operands[index] == part.name && room == 1 && bytes == 2
        && QStringView(u"FA FM FS FQ HA").contains(operation))
        keep(variable.wordWritten);
    // Copies, queues and devices go through as many variables as they are told to, and two
    // characters are no number. Of a fraction the high byte is the whole part, and
    // "{{:TOTAL:} + !0}" says that it is meant.
    if (!QStringView(u"FW").contains(use.kind) || use.isIndirect || bytes > 2
        || (QStringView(u"MQ DS DC RD WR FA FM FS FQ IT HA AH").contains(operation) && !isInteger)
        || operands[index].startsWith(u'{')) {
        static const QRegularExpression memoryCode(u"^(RD[BC]?M|WR[BC]?[FW])K"_s);
        if (bytes == 1 && operands[index] == part.name
            && programa.Main(Programa61::Instruction, row).contains(memoryCode))
            keep(variable.byteKept);
        variable.isElsewhere = true;
        variable.isFilled |= isOutput && part.first == 0;
        if (isOutput && part.first > 0 && !use.isIndirect && !operands[index].startsWith(u'{'))
            keep(variable.lowWritten);
    } else if (isOutput && clearsAll(survey, block, index, part.name, bytes))
        return;
    else if (part.first > 0 && isOutput)
        keep(variable.lowWritten);
    else if (part.first > 0)
        variable.isLowRead = true;
    else if (isOutput) {
        keep(bytes == 1 ? variable.byteWritten : variable.wordWritten);
        variable.isWidened |= bytes == 2 && operation == u"MV"
                              && OperandUse::of(programa, row, index - 1).kind == u'F';
        if (bytes == 1 && QStringView(u"AD SB RT JP").contains(operation)
            && !takesCarry(survey, block) && !isNegated(programa, row, index)) // in BCD
            keep(variable.byteCounted);
    } else if (bytes == 2) {
        keep(variable.wordRead);
        if (QStringView(u"AD SB DI DV RN VS").contains(operation))
            keep(variable.wordCalculated);
    } else if (!QStringView(u"AL OL XL AB").contains(operation)) // a mask may mean it
        keep(variable.byteRead);
}

} // namespace

SizesByVariable sizesUsed(const ProgramSurvey &survey) {
    SizesByVariable variables;
    if (someGroupServes(survey.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number) {
            const ConverterChannel channel = converterChannel(survey.sistema, number);
            const auto format = ConverterFormat::of(channel.format);
            SizesUsed &variable = variables[channel.variable];
            (format && format->isWord() ? variable.wordWritten : variable.byteWritten) =
                SizesUsed::converter;
            variable.channel = number;
        }
    for (const auto &[resource, place] : {std::pair(group::keypad, cell::keyCode),
                                          {group::keypad, cell::keyCodeRising},
                                          {group::keypad, cell::keyCodeFalling},
                                          {group::serialPort, cell::serialPolledStation},
                                          {group::serialPort, cell::serialIdentityRegister},
                                          {group::display, cell::displayCursor}})
        if (someGroupServes(survey.sistema, resource))
            variables[survey.sistema[place]].isByteOfDevice = true;
    variables.erase(QString()); // of what is off
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                const auto part =
                    asPartOfWord(survey.prepared, OperandPart::of(block.operands[index]));
                if (thingNamed(survey.prepared, part.name).thing == Thing::Variable)
                    addUse(variables[part.name], survey, block, index, part);
            }
    return variables;
}

QString variableBehind(const Sistema61 &sistema, const QString &variable) {
    const int last = Capacidadsimbolos(SymbolArea::Variables) - 1;
    const int entry = findSymbol(sistema, SymbolArea::Variables, variable).value_or(last);
    return entry < last
               ? Longvariables::presenta(symbolAt(sistema, SymbolArea::Variables, entry + 1).name)
               : QString();
}
