#include "build/remarks/sizes_used.h"

#include "build/codegen/operand_use.h"
#include "build/resources/data_sheets.h"
#include "build/resources/service_variables.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "model/program/pin_options.h"

#include <QHash>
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
    if (!part.name.endsWith(Longvariables::lowByte))
        return part;
    const QString word = part.name.chopped(Longvariables::lowByte.size());
    const NamedThing named = thingNamed(prepared, word);
    const bool isOther = thingNamed(prepared, part.name).thing == Thing::Bit
                         || (named.bytes == 2 && prepared.things.contains(part.name));
    return named.room == 2 && !isOther ? OperandPart{word, part.first + 1, part.isIndexed} : part;
}

/// What the kinds of a block's operands do not tell.
enum BlockTrait : unsigned {
    GoesThrough = 1, ///< its array has as many bytes as it is told, or its pair is no number
    KeepsWhole = 2,  ///< it sends or stores the word as it is
    MakesPair = 4,
    Counts = 8, ///< nobody means the high byte of a word there
    Calculates = 16,
    Masks = 32
};

unsigned traitsOf(QStringView operation) {
    static const QHash<QStringView, unsigned> traits{{u"MQ", GoesThrough | KeepsWhole},
                                                     {u"WR", GoesThrough | KeepsWhole},
                                                     {u"DS", GoesThrough},
                                                     {u"RD", GoesThrough},
                                                     {u"FA", GoesThrough | MakesPair},
                                                     {u"FM", GoesThrough | MakesPair},
                                                     {u"FS", GoesThrough | MakesPair},
                                                     {u"FQ", GoesThrough | MakesPair},
                                                     {u"HA", GoesThrough | MakesPair},
                                                     {u"AH", GoesThrough},
                                                     {u"IT", GoesThrough},
                                                     {u"AD", Counts | Calculates},
                                                     {u"SB", Counts | Calculates},
                                                     {u"RT", Counts},
                                                     {u"JP", Counts},
                                                     {u"DI", Calculates},
                                                     {u"DV", Calculates},
                                                     {u"RN", Calculates},
                                                     {u"VS", Calculates},
                                                     {u"AL", Masks},
                                                     {u"OL", Masks},
                                                     {u"XL", Masks},
                                                     {u"AB", Masks}};
    return traits.value(operation);
}

void keepFirst(int &first, int row) {
    first = first == 0 ? row : first;
}

/// One operand of a block that is a variable, or a part of one.
struct VariableUse {
    VariableUse(const ProgramSurvey &survey, const ProgramSurvey::Block &block, int index,
                const OperandPart &part)
        : survey(survey),
          block(block),
          index(index),
          part(part),
          use(OperandUse::of(survey.programa, block.row, index)),
          isMemory(index == memoryOperand(survey.programa, block.row)),
          isOutput(use.writes || isMemory || changesInput(survey.programa, block.row, index)),
          isExpression(block.operands[index].startsWith(u'{')),
          bytes(bytesUsed(survey.programa, survey.prepared.aliases, block.row, index)),
          room(thingNamed(survey.prepared, part.name).room),
          traits(traitsOf(block.operation)) {}

    /// The block's operands say how many bytes are a number there. Of a fraction the high byte is
    /// the whole part, and "{{:TOTAL:} + !0}" says that it is meant.
    bool isNumber() const {
        const bool isWholePart = block.operation == u"IT" && isOutput;
        return QStringView(u"FW").contains(use.kind) && !use.isIndirect && bytes <= 2
               && !isExpression
               && ((traits & GoesThrough) == 0 || isWholePart || (use.kind == u'F' && !isArray()));
    }
    bool isArray() const {
        return hasLength(survey.programa, block.row, index)
               || isUnmeasured(survey.programa, block.row, index);
    }

    const ProgramSurvey &survey;
    const ProgramSurvey::Block &block;
    const int index;
    const OperandPart &part;
    const OperandUse use;
    const bool isMemory, isOutput, isExpression;
    const int bytes, room;
    const unsigned traits;
};

void addElsewhere(SizesUsed &variable, const VariableUse &used) {
    static const QRegularExpression memoryCode(u"^(RD[BC]?[Mm]|WR[BC]?[FWfw]|MQ[BC]?[Ww])K"_s);
    const auto &[row, operation, operands] = used.block;
    if (used.bytes == 1 && operands[used.index] == used.part.name
        && used.survey.programa.Main(Programa61::Instruction, row).contains(memoryCode))
        keepFirst(variable.byteKept, row);
    variable.isElsewhere = true;
    variable.isFilled |= used.isOutput && used.part.first == 0;
    variable.isLowRead |= !used.isOutput && used.part.first > 0;
    variable.isLowFilled |= used.isOutput && used.part.first > 0 && used.isExpression;
    if (used.isOutput && used.part.first > 0 && !used.use.isIndirect && !used.isExpression)
        keepFirst(variable.lowWritten, row);
}

void addWritten(SizesUsed &variable, const VariableUse &used) {
    const auto &[row, operation, operands] = used.block;
    const Programa61 &programa = used.survey.programa;
    if (clearsAll(used.survey, used.block, used.index, used.part.name, used.bytes))
        return;
    if (used.part.first > 0) {
        keepFirst(variable.lowWritten, row);
        return;
    }
    keepFirst(used.bytes == 1 ? variable.byteWritten : variable.wordWritten, row);
    variable.isSum |= used.bytes == 2 && (used.traits & Calculates) != 0;
    variable.isWidened |= used.bytes == 2 && operation == u"MV"
                          && OperandUse::of(programa, row, used.index - 1).kind == u'F';
    if (used.bytes == 1 && (used.traits & Counts) != 0 && !takesCarry(used.survey, used.block)
        && !isNegated(programa, row, used.index)) // in BCD
        keepFirst(variable.byteCounted, row);
}

/// Whether a number is odd, as devices ask that take turns.
bool looksAtUnits(const VariableUse &used) {
    return used.block.operation == u"AB" && used.block.operands.value(used.index + 1) == u"1";
}

void addRead(SizesUsed &variable, const VariableUse &used) {
    const int row = used.block.row;
    if (used.part.first > 0) {
        variable.isLowRead = true;
    } else if (used.bytes == 2) {
        keepFirst(variable.wordRead, row);
        // "COPIA de un entero en un byte bajo"
        static const QRegularExpression copyOfLowByte(u"^MV[BC]?WF"_s);
        variable.isLowCopied |=
            used.survey.programa.Main(Programa61::Instruction, row).contains(copyOfLowByte);
        if ((used.traits & Calculates) != 0)
            keepFirst(variable.wordCalculated, row);
    } else if ((used.traits & Masks) == 0 || looksAtUnits(used)) { // others may mean the high byte
        keepFirst(variable.byteRead, row);
        if (used.block.operation != u"MV")
            keepFirst(variable.byteJudged, row);
    }
}

void addUse(SizesUsed &variable, const VariableUse &used) {
    variable.countsTime |= used.isMemory;
    if (!used.isOutput && used.part.first == 0 && used.room == 2 && used.bytes >= used.room
        && (used.traits & KeepsWhole) != 0)
        return;
    if (used.isOutput && used.block.operands[used.index] == used.part.name && used.room == 1
        && used.bytes == 2 && (used.traits & MakesPair) != 0)
        keepFirst(variable.wordWritten, used.block.row);
    const auto add = !used.isNumber() ? addElsewhere : used.isOutput ? addWritten : addRead;
    add(variable, used);
}

} // namespace

SizesByVariable sizesUsed(const ProgramSurvey &survey) {
    SizesByVariable variables;
    for (const ServiceVariable &used : serviceVariables(survey.sistema)) {
        const auto part = asPartOfWord(survey.prepared, OperandPart::of(used.name));
        if (used.channel >= 0) {
            SizesUsed &variable = variables[used.name];
            (used.bytes == 2 ? variable.wordWritten : variable.byteWritten) = SizesUsed::converter;
            variable.channel = used.channel;
        } else if (used.bytes == 1 && part.first == 0)
            variables[used.name].isByteOfDevice = true;
        else if (used.bytes == 1)
            variables[part.name].lowWritten = SizesUsed::service;
    }
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                const auto part =
                    asPartOfWord(survey.prepared, OperandPart::of(block.operands[index]));
                if (thingNamed(survey.prepared, part.name).thing == Thing::Variable)
                    addUse(variables[part.name], {survey, block, index, part});
            }
    for (const DataSheetItem &item : shownItems(survey.sistema))
        if (item.isWord && thingNamed(survey.prepared, item.variable).thing == Thing::Variable)
            for (SizesUsed &variable = variables[item.variable];
                 int *row : {&variable.wordRead, &variable.wordCalculated})
                keepFirst(*row, SizesUsed::dataSheet);
    return variables;
}

QString variableBehind(const Sistema61 &sistema, const QString &variable) {
    const int last = Capacidadsimbolos(SymbolArea::Variables) - 1;
    const int entry = findSymbol(sistema, SymbolArea::Variables, variable).value_or(last);
    return entry < last
               ? Longvariables::presenta(symbolAt(sistema, SymbolArea::Variables, entry + 1).name)
               : QString();
}
