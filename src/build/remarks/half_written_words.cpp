#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "model/program/name_uses.h"

#include <map>

namespace {

struct WordUse {
    int highByteWritten = 0; ///< the row of the first block that does so
    bool isReadWhole = false;
    bool mayBeWhole = false; ///< something else writes it, or gets its address
};

/// A fraction counts 1/256, so its high byte is the whole part.
bool readsFraction(const Programa61 &programa, int row) {
    return QStringView(u"FA FM FS FQ IT")
        .contains(left(programa.Main(Programa61::Instruction, row), 2));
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
        word.isReadWhole = word.isReadWhole || isWhole;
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
            for (int index = 0; index < Programa61::operandCount; ++index) {
                const auto part =
                    OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
                const NamedThing named = thingNamed(context.prepared, part.name);
                if (named.thing == Thing::Variable && named.bytes == 2)
                    addUse(words[part.name], context, row, index, part);
            }
    for (const auto &[name, word] : words) {
        const QString label = Aliastoreal(context.prepared.aliases, name).text;
        if (word.highByteWritten > 0 && word.isReadWhole && !word.mayBeWhole
            && !isUsedInSettings(context.sistema, name)
            && !(programa.Rutinas + programa.Devices).contains(label, Qt::CaseInsensitive))
            return BuildRemark{
                u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto: los que Leen el "
                "Entero Encuentran 256 Veces el Valor. Páselo con la COPIA de un Byte en un "
                "Entero, o Use un Dispositivo de Enteros"_s.arg(name),
                word.highByteWritten};
    }
    return {};
}
