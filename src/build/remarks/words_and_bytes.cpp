#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "names/flags.h"
#include "platform/numbers.h"

#include <map>

namespace {

/// Who uses a variable as a byte, which is the high one of a word, and who as a word.
struct SizesUsed {
    static constexpr int converter = -1; ///< no block, but it writes, too

    int byteWritten = 0, byteRead = 0, wordWritten = 0, wordRead = 0; ///< rows of the first blocks
    int byteCounted = 0;    ///< by a sum or a counter: nobody means the high byte of a word there
    int wordCalculated = 0; ///< it is read to calculate with it, or to show it
    bool isLowWritten = false, isLowRead = false; ///< the low byte by itself
    int channel = 0;                              ///< of the converter
    bool isWidened = false;   ///< a byte is copied into the word; another may be its high one
    bool isElsewhere = false; ///< something gets its address, or goes on from it
    bool isFilled = false;    ///< with an array, a queue or what a device answers
    bool countsTime = false;  ///< of a timer: it belongs to no word
    bool isWritten() const {
        return byteWritten != 0 || wordWritten != 0 || isLowWritten || isFilled;
    }
};
using Variables = std::map<QString, SizesUsed>;

QString variableBehind(const Sistema61 &sistema, const QString &variable) {
    const int last = Capacidadsimbolos(SymbolArea::Variables) - 1;
    const int entry = findSymbol(sistema, SymbolArea::Variables, variable).value_or(last);
    return entry < last
               ? Longvariables::presenta(symbolAt(sistema, SymbolArea::Variables, entry + 1).name)
               : QString();
}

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
    if (part.name.endsWith(low))
        if (const QString word = part.name.chopped(low.size());
            thingNamed(prepared, word).room == 2)
            return {word, part.first + 1, part.isIndexed};
    return part;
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
    const auto keep = [&block](int &first) { first = first == 0 ? block.row : first; };
    // Copies, queues and devices go through as many variables as they are told to, and two
    // characters are no number. Of a fraction the high byte is the whole part, and
    // "{{:TOTAL:} + !0}" says that it is meant.
    if (!QStringView(u"FW").contains(use.kind) || use.isIndirect || bytes > 2
        || QStringView(u"MQ DS DC RD WR FA FM FS FQ IT HA AH").contains(operation)
        || operands[index].startsWith(u'{')) {
        variable.isElsewhere = true;
        variable.isFilled |= isOutput && part.first == 0;
    } else if (isOutput && clearsAll(survey, block, index, part.name, bytes))
        return;
    else if (part.first > 0)
        (isOutput ? variable.isLowWritten : variable.isLowRead) = true;
    else if (isOutput) {
        keep(bytes == 1 ? variable.byteWritten : variable.wordWritten);
        variable.isWidened |= bytes == 2 && operation == u"MV"
                              && OperandUse::of(programa, row, index - 1).kind == u'F';
        if (bytes == 1 && QStringView(u"AD SB RT JP").contains(operation)
            && !takesCarry(survey, block))
            keep(variable.byteCounted);
    } else if (bytes == 2) {
        keep(variable.wordRead);
        if (QStringView(u"AD SB DI DV RN VS").contains(operation))
            keep(variable.wordCalculated);
    } else if (!QStringView(u"AL OL XL AB").contains(operation)) // a mask may mean it
        keep(variable.byteRead);
}

Variables sizesUsed(const ProgramSurvey &survey) {
    Variables variables;
    if (someGroupServes(survey.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number) {
            const ConverterChannel channel = converterChannel(survey.sistema, number);
            const auto format = ConverterFormat::of(channel.format);
            SizesUsed &variable = variables[channel.variable];
            (format && format->isWord() ? variable.wordWritten : variable.byteWritten) =
                SizesUsed::converter;
            variable.channel = number;
        }
    variables.erase(QString()); // of the channels that are off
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

std::optional<BuildRemark> remarkOnWord(const ProgramSurvey &survey, const QString &name,
                                        const SizesUsed &word) {
    if (word.isElsewhere || word.isLowWritten)
        return {};
    const int halfWriter = word.isWidened                               ? word.byteCounted
                           : word.wordWritten != 0 || word.wordRead > 0 ? word.byteWritten
                                                                        : 0;
    if (halfWriter > 0 && !isUsedInSettings(survey.sistema, name)
        && !survey.isInAssembly(survey.real(name)))
        return BuildRemark{
            u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto: el Bajo Queda Como "
            "Estaba. Use un Dispositivo de Enteros, o Páselo con la COPIA de un Byte en un "
            "Entero"_s.arg(name),
            halfWriter};
    if (word.byteWritten == SizesUsed::converter && word.wordRead > 0 && word.wordWritten == 0
        && !survey.isInAssembly(survey.real(name)))
        return BuildRemark{
            u"%1 Tiene Dos Bytes, y el Canal ADC-%2 Solo Escribe el Alto: Este Dispositivo Lee 256 "
            "Veces el Valor. Elija para el Canal un Formato de 16 Bits"_s.arg(name)
                .arg(word.channel),
            word.wordRead};
    if (word.byteRead > 0 && word.wordWritten != 0 && word.byteWritten == 0 && !word.isLowRead)
        return BuildRemark{
            u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Lee el Alto: Hasta 255 Encuentra "
            "Cero. Use un Dispositivo de Enteros, o la COPIA de un Entero en un Byte Bajo"_s.arg(
                name),
            word.byteRead};
    return {};
}

std::optional<BuildRemark> remarkOnByte(const ProgramSurvey &survey, const QString &name,
                                        const SizesUsed &byte, const Variables &variables) {
    const QString next = variableBehind(survey.sistema, name);
    const auto found = variables.find(next);
    const bool hasOwnUse = !next.isEmpty()
                           && (isUsedInSettings(survey.sistema, next)
                               || (found != variables.end() && found->second.isWritten()));
    const bool isAlone =
        byte.byteWritten == SizesUsed::converter || thingNamed(survey.prepared, next).room != 1;
    if (byte.wordWritten > 0 && (byte.byteWritten == 0 || isAlone) && hasOwnUse)
        return BuildRemark{
            u"%1 Tiene un Byte, y Este Dispositivo Escribe Dos: También Cambia %2. Use un "
            "Dispositivo de Bytes, o una Variable de Dos Bytes"_s.arg(name, next),
            byte.wordWritten};
    // Two bytes may be a word together, as hours and minutes are to a comparison.
    const bool isHighByte = !isAlone && (byte.byteCounted == 0 || byte.wordCalculated == 0);
    const bool isLowByte = hasOwnUse && !flagBytes(survey.sistema).contains(next)
                           && (found == variables.end() || !found->second.countsTime);
    if (byte.wordRead > 0 && byte.wordWritten == 0 && byte.byteWritten != 0
        && !(isHighByte && isLowByte)
        && (next.isEmpty() || !survey.isInAssembly(survey.real(next))))
        return BuildRemark{u"%1 Tiene un Byte, y Este Dispositivo Lee Dos: Encuentra 256 Veces el "
                           "Valor. Use un Dispositivo de Bytes, o Páselo Antes a un Entero con la "
                           "COPIA de un Byte en un Entero"_s.arg(name),
                           byte.wordCalculated > 0 ? byte.wordCalculated : byte.wordRead};
    return {};
}

/// A queue may lie in several variables, but not in those that hold something else.
std::optional<BuildRemark> remarkOnQueue(const ProgramSurvey &survey,
                                         const ProgramSurvey::Block &block, int index,
                                         const Variables &variables) {
    const auto part = OperandPart::of(block.operands[index]);
    const NamedThing named = thingNamed(survey.prepared, part.name);
    if (named.thing != Thing::Variable || !OperandUse::of(survey.programa, block.row, index).writes)
        return {};
    const int end =
        part.first + bytesUsed(survey.programa, survey.prepared.aliases, block.row, index);
    QString next = variableBehind(survey.sistema, part.name);
    for (int at = std::max(1, named.bytes); at < end && !next.isEmpty();
         at += std::max(1, thingNamed(survey.prepared, next).bytes),
             next = variableBehind(survey.sistema, next)) {
        const auto found = variables.find(next);
        const bool hasOwnUse = isUsedInSettings(survey.sistema, next)
                               || (found != variables.end() && found->second.isWritten());
        if (at >= named.room && hasOwnUse)
            return BuildRemark{
                u"La Cola %1 Ocupa %2 Bytes, y También Cambia %3. Déle un Vector de Esa Longitud, "
                "o Menos Capacidad"_s.arg(part.name, decimal(end), next),
                block.row};
    }
    return {};
}

} // namespace

std::optional<BuildRemark> findMixedSizes(const ProgramSurvey &survey) {
    const Variables variables = sizesUsed(survey);
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (block.operation == u"DS" || block.operation == u"DC")
                for (int index = 0; index < block.operands.size(); ++index)
                    if (const auto remark = remarkOnQueue(survey, block, index, variables))
                        return remark;
    for (const auto &[name, used] : variables) {
        const int room = thingNamed(survey.prepared, name).room;
        const std::optional<BuildRemark> remark = room == 1
                                                      ? remarkOnByte(survey, name, used, variables)
                                                  : room == 2 ? remarkOnWord(survey, name, used)
                                                              : std::nullopt;
        if (remark)
            return remark;
    }
    return {};
}
