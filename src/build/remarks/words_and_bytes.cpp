#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "names/flags.h"

#include <algorithm>
#include <map>

namespace {

struct WordUse {
    int highByteWritten = 0; ///< the row of the first block that does so
    int highByteRead = 0;
    int readWhole = 0; ///< the row of the first one that reads both bytes
    bool isWrittenWhole = false;
    bool mayBeWhole = false;   ///< something else writes it, or gets its address
    bool isTakenApart = false; ///< blocks work on its low byte, its bits or its whole part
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

bool isWritten(const Programa61 &programa, int row, int index) {
    return OperandUse::of(programa, row, index).writes || index == memoryOperand(programa, row);
}

bool isInAssembly(const BuildContext &context, const QString &variable) {
    const QString label = Aliastoreal(context.prepared.aliases, variable).text;
    return !label.isEmpty()
           && (context.programa.Rutinas + context.programa.Devices)
                  .contains(label, Qt::CaseInsensitive);
}

/// Settings, or the user's assembly.
bool isKnownElsewhere(const BuildContext &context, const QString &word) {
    return std::ranges::any_of(Longvariables::separadas(word, 2), [&](const QString &name) {
        return context.prepared.aliases.find(name)
               && (isUsedInSettings(context.sistema, name) || isInAssembly(context, name));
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
    const bool isOutput = isWritten(programa, row, index);
    const bool isWhole = bytesUsed(programa, context.prepared.aliases, row, index) > 1;
    const bool isSpelledOut = programa.Main(Programa61::OperandValue + index, row).startsWith(u'{');
    if (!QStringView(u"FW").contains(use.kind) || use.isIndirect || isSpelledOut
        || readsFraction(programa, row)) {
        word.mayBeWhole = word.isTakenApart = true;
        return;
    }
    word.isTakenApart |= part.first > 0;
    if (isOutput && (isWhole || part.first > 0)) {
        word.mayBeWhole |= !writesZero(programa, row, index);
        word.isWrittenWhole |= isWhole;
    } else if (int &first = isOutput  ? word.highByteWritten
                            : isWhole ? word.readWhole
                                      : word.highByteRead;
               first == 0 && (isOutput || part.first == 0)) {
        first = row;
    }
}

/// How blocks use a variable of one byte.
struct ByteUse {
    int wordWritten = 0, wordRead = 0; ///< the rows of the first blocks that take two bytes
    bool isWritten = false;            ///< as long as it is
};

/// Copies, queues and devices go through as many variables as they are told to.
bool usesArray(const Programa61 &programa, int row) {
    return QStringView(u"MQ DS DC RD WR")
        .contains(left(programa.Main(Programa61::Instruction, row), 2));
}

QString variableBehind(const Sistema61 &sistema, const QString &variable) {
    const int last = Capacidadsimbolos(SymbolArea::Variables) - 1;
    const int entry = findSymbol(sistema, SymbolArea::Variables, variable).value_or(last);
    return entry < last
               ? Longvariables::presenta(symbolAt(sistema, SymbolArea::Variables, entry + 1).name)
               : QString();
}

} // namespace

std::optional<BuildRemark> findHalfUsedWord(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    std::map<QString, WordUse> words;
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            for (int index = 0; index < Programa61::operandCount; ++index) {
                const QString &operand = programa.Main(Programa61::OperandValue + index, row);
                if (const auto part = partOfWord(context, operand))
                    addUse(words[part->name], context, row, index, *part);
            }
    for (const auto &[name, word] : words)
        if (word.highByteWritten > 0 && word.readWhole > 0 && !word.mayBeWhole
            && !isKnownElsewhere(context, name))
            return BuildRemark{
                u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto: los que Leen el "
                "Entero Encuentran 256 Veces el Valor. Páselo con la COPIA de un Byte en un "
                "Entero, o Use un Dispositivo de Enteros"_s.arg(name),
                word.highByteWritten};
    for (const auto &[name, word] : words)
        if (word.highByteRead > 0 && word.isWrittenWhole && word.highByteWritten == 0
            && !word.isTakenApart && !isKnownElsewhere(context, name))
            return BuildRemark{
                u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Lee el Alto, que Cambia Cada 256. "
                u"Use "
                "un Dispositivo de Enteros, o Páselo Antes a un Byte con la COPIA de un Entero en "
                "un Byte"_s.arg(name),
                word.highByteRead};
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

std::optional<BuildRemark> findExceededByte(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    const Sistema61 &sistema = context.sistema;
    std::map<QString, ByteUse> variables;
    if (someGroupServes(sistema, group::converter))
        for (int channel = 0; channel < converterChannelCount; ++channel)
            variables[converterChannel(sistema, channel).variable].isWritten = true;
    variables.erase(QString()); // of the channels that are off
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            for (int index = 0; index < Programa61::operandCount; ++index) {
                const auto part =
                    OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
                const NamedThing named = thingNamed(context.prepared, part.name);
                if (named.thing != Thing::Variable || part.isIndexed || usesArray(programa, row)
                    || writesZero(programa, row, index))
                    continue;
                ByteUse &use = variables[part.name];
                const bool isOutput = isWritten(programa, row, index);
                if (bytesUsed(programa, context.prepared.aliases, row, index) <= named.room)
                    use.isWritten = use.isWritten || isOutput;
                else if (int &first = isOutput ? use.wordWritten : use.wordRead;
                         named.room == 1 && first == 0)
                    first = row;
            }
    for (const auto &[name, use] : variables) {
        const QString next = variableBehind(sistema, name);
        const auto found = variables.find(next);
        const bool isOther = isUsedInSettings(sistema, next)
                             || (found != variables.end()
                                 && (found->second.isWritten || found->second.wordWritten > 0));
        if (use.wordWritten > 0 && !use.isWritten && isOther && !next.isEmpty())
            return BuildRemark{
                u"%1 Tiene un Byte, y Este Dispositivo Escribe Dos: También Cambia "
                "%2. Use un Dispositivo de Bytes, o una Variable de Dos Bytes"_s.arg(name, next),
                use.wordWritten};
        if (use.wordRead > 0 && use.wordWritten == 0 && use.isWritten
            && (next.isEmpty() || flagBytes(sistema).contains(next)
                || (!isOther && !isInAssembly(context, next))))
            return BuildRemark{u"%1 Tiene un Byte, y Este Dispositivo Lee Dos: Encuentra 256 Veces "
                               "el Valor. Use un Dispositivo de Bytes, o Páselo Antes a un Entero "
                               "con la COPIA de un Byte en un Entero"_s.arg(name),
                               use.wordRead};
    }
    return {};
}
