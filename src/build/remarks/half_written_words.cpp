#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "model/configuration/name_marks.h"
#include "model/program/name_uses.h"

#include <algorithm>
#include <map>

namespace {

struct WordUse {
    int highByteWritten = 0; ///< the row of the first block that does so
    int readWhole = 0;       ///< the row of the first one that reads both bytes
    bool mayBeWhole = false; ///< something else writes it, or gets its address
};

/// A fraction counts 1/256, so its high byte is the whole part.
bool readsFraction(const Programa61 &programa, int row) {
    return QStringView(u"FA FM FS FQ IT")
        .contains(left(programa.Main(Programa61::Instruction, row), 2));
}

/// The byte of a word that an operand means. A new variable of two bytes stands as TOTAL and
/// TOTAL_BAJO.
std::optional<OperandPart> partOfWord(const BuildContext &context, const QString &operand) {
    OperandPart part = OperandPart::of(operand);
    const auto isWord = [&](const QString &name) {
        const NamedThing named = thingNamed(context.prepared, name);
        return named.thing == Thing::Variable && named.room == 2;
    };
    const QString word = part.name.section(u'_', 0, -2);
    if (part.name == Longvariables::separadas(word, 2).last() && isWord(word)) {
        part.name = word;
        ++part.first;
    }
    return isWord(part.name) ? std::optional(part) : std::nullopt;
}

/// Settings, or the user's assembly.
bool isKnownElsewhere(const BuildContext &context, const QString &word) {
    const Programa61 &programa = context.programa;
    return std::ranges::any_of(Longvariables::separadas(word, 2), [&](const QString &name) {
        const AliasTable &aliases = context.prepared.aliases;
        return aliases.find(name)
               && (isUsedInSettings(context.sistema, name)
                   || (programa.Rutinas + programa.Devices)
                          .contains(Aliastoreal(aliases, name).text, Qt::CaseInsensitive));
    });
}

/// It empties both bytes, and the next block of bytes goes on in the high one.
bool writesZero(const Programa61 &programa, int row, int index) {
    return index > 0 && programa.Main(Programa61::Instruction, row).startsWith(u"MK")
           && programa.Main(Programa61::OperandValue + index - 1, row) == u"0";
}

void addUse(WordUse &word, const BuildContext &context, int row, int index,
            const OperandPart &part) {
    const Programa61 &programa = context.programa;
    const OperandUse use = OperandUse::of(programa, row, index);
    const bool isWritten = use.writes || index == memoryOperand(programa, row);
    const bool isWhole = bytesUsed(programa, context.prepared.aliases, row, index) > 1;
    if (!QStringView(u"FW").contains(use.kind) || use.isIndirect || part.isIndexed
        || readsFraction(programa, row))
        word.mayBeWhole = true;
    else if (!isWritten)
        word.readWhole = word.readWhole == 0 && isWhole ? row : word.readWhole;
    else if (isWhole || part.first > 0)
        word.mayBeWhole = word.mayBeWhole || !writesZero(programa, row, index);
    else if (word.highByteWritten == 0)
        word.highByteWritten = row;
}

} // namespace

std::optional<BuildRemark> findHalfWrittenWord(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    std::map<QString, WordUse> words;
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            for (int index = 0; index < Programa61::operandCount; ++index)
                if (const auto part =
                        partOfWord(context, programa.Main(Programa61::OperandValue + index, row)))
                    addUse(words[part->name], context, row, index, *part);
    for (const auto &[name, word] : words)
        if (word.highByteWritten > 0 && word.readWhole > 0 && !word.mayBeWhole
            && !isKnownElsewhere(context, name))
            return BuildRemark{
                u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto: los que Leen el "
                "Entero Encuentran 256 Veces el Valor. Páselo con la COPIA de un Byte en un "
                "Entero, o Use un Dispositivo de Enteros"_s.arg(name),
                word.highByteWritten};
    if (someGroupServes(context.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number) {
            const ConverterChannel channel = converterChannel(context.sistema, number);
            const WordUse word = words[channel.variable];
            if (word.readWhole > 0 && !word.mayBeWhole
                && !ConverterFormat::of(channel.format).value_or(ConverterFormat()).isWord())
                return BuildRemark{
                    u"%1 Tiene Dos Bytes, y el Canal ADC-%2 Solo Escribe el Alto: Este "
                    "Dispositivo Lee 256 Veces el Valor. Elija para el Canal un Formato de 16 "
                    "Bits"_s.arg(channel.variable)
                        .arg(number),
                    word.readWhole};
        }
    return {};
}
