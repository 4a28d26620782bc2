#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/sizes_used.h"
#include "build/resources/data_sheets.h"
#include "model/configuration/name_marks.h"
#include "model/program/name_uses.h"
#include "names/flags.h"
#include "peripherals/converter_settings.h"
#include "platform/numbers.h"

namespace {

/// Something else is kept there.
bool isInUse(const ProgramSurvey &survey, const SizesByVariable &variables,
             const QString &variable) {
    const auto found = variables.find(variable);
    return !variable.isEmpty()
           && (isUsedInSettings(survey.sistema, variable)
               || (found != variables.end() && found->second.isWritten()));
}

bool isUsedWhole(const SizesUsed &word) {
    return word.wordRead != 0 || word.wordWritten != 0;
}

/// The block that writes one byte of a word which others use whole; 0: there is none.
int halfWriterOf(const SizesUsed &word) {
    if (word.isWidened)
        return word.byteCounted;
    return isUsedWhole(word) ? word.byteWritten : 0;
}

/// What calculates has already lost what does not fit a byte.
bool copiesByte(const Programa61 &programa, int row) {
    return programa.Main(Programa61::Instruction, row).startsWith(u"MV");
}

/// A memory, or another array, gets or gives only the high byte.
BuildRemark passesOneByte(const QString &word, int neededLength, int row) {
    return {u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Pasa Uno. Déle una Longitud de %2"_s.arg(
                word, decimal(neededLength)),
            row};
}

std::optional<BuildRemark> remarkOnWord(const ProgramSurvey &survey, const QString &name,
                                        const SizesUsed &word) {
    const bool isInAssembly = survey.isInAssembly(survey.real(name));
    if (word.byteWritten == SizesUsed::converter && word.wordRead != 0 && word.wordWritten == 0
        && word.lowWritten == 0 && !word.isFilled && !isInAssembly)
        return BuildRemark{
            u"%1 Tiene Dos Bytes, y el Canal ADC-%2 Solo Escribe el Alto: %3 Lee 256 Veces el "
            "Valor. Elija para el Canal un Formato de 16 Bits"_s.arg(name)
                .arg(word.channel)
                .arg(word.wordRead > 0 ? u"Este Dispositivo"_s : u"su Planilla"_s),
            std::max(word.wordRead, 0)};
    if (word.wordWritten == SizesUsed::converter && word.lowWritten > 0)
        return BuildRemark{
            u"%1_BAJO es el Segundo Byte de %1, que el Canal ADC-%2 Mide con 16 Bits: lo que Este "
            "Dispositivo Escribe Ahí se Pierde. Déle Otro Nombre, y Elija para el Canal un Formato "
            "de 8 Bits"_s.arg(name)
                .arg(word.channel),
            word.lowWritten};
    if (word.wordWritten == SizesUsed::converter && fillsLowByteApart(survey.sistema, name))
        return BuildRemark{
            u"%1_BAJO es el Segundo Byte de %1, que el Canal ADC-%2 Mide con 16 Bits: lo que Otro "
            "Canal o una Trama Escribe Ahí se Pierde. Déle Otro Nombre, y Elija para el Canal un "
            "Formato de 8 Bits"_s.arg(name)
                .arg(word.channel)};
    if (const int wholeUser = word.wordRead != 0 ? word.wordRead : word.wordWritten;
        word.isByteOfDevice && (wholeUser > 0 || wholeUser == SizesUsed::dataSheet)
        && word.lowWritten == 0)
        return BuildRemark{
            u"%1 Tiene Dos Bytes, y el Teclado, el Display o el Puerto que la Tiene en su "
            "Configuración Solo Usa el Alto. Déle una Variable de un Byte"_s.arg(name),
            std::max(wholeUser, 0)};
    if (word.byteKept > 0 && isUsedWhole(word))
        return passesOneByte(name, 2, word.byteKept);
    if ((word.isElsewhere && !word.isSum) || word.lowWritten != 0 || word.isLowFilled)
        return {};
    if (const int writer = halfWriterOf(word);
        writer > 0 && !isInAssembly && !isUsedInSettings(withoutDataSheets(survey.sistema), name))
        return BuildRemark{
            u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto: el Bajo Queda Como "
            "Estaba. Use %2"_s.arg(name, copiesByte(survey.programa, writer)
                                             ? u"la COPIA de un Byte en un Entero"_s
                                             : u"un Dispositivo de Enteros"_s),
            writer};
    // Who copies both bytes parts the word.
    const int highReader = word.isLowCopied ? word.byteJudged : word.byteRead;
    if (highReader > 0 && word.wordWritten != 0 && word.byteWritten == 0 && !word.isLowRead)
        return BuildRemark{
            u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Lee el Alto: Hasta 255 Encuentra "
            "Cero. Use un Dispositivo de Enteros, o, si Nunca Pasa de 255, la COPIA de un Entero "
            "en un Byte Bajo"_s.arg(name),
            highReader};
    return {};
}

/// Two bytes are no word when only one of them has booleans, or when a timer counts in the second.
bool mayBeWord(const ProgramSurvey &survey, const SizesByVariable &variables, const QString &name,
               const QString &next) {
    const QStringList flags = flagBytes(survey.sistema);
    const auto found = variables.find(next);
    return flags.contains(name) == flags.contains(next)
           && (found == variables.end() || !found->second.countsTime);
}

/// Who reads a word there finds 256 times the value. Two bytes may be a word together, as hours and
/// minutes are to a comparison.
bool isLoneByte(const ProgramSurvey &survey, const QString &name, const SizesUsed &byte,
                const SizesByVariable &variables) {
    if (byte.wordWritten != 0 || byte.byteWritten == 0)
        return false;
    const QString next = variableBehind(survey.sistema, name);
    const bool mayBePair =
        byte.byteWritten != SizesUsed::converter && thingNamed(survey.prepared, next).room == 1;
    const bool isCalculatedWith = byte.byteCounted != 0 && byte.wordCalculated != 0;
    const bool isNextNumber =
        isInUse(survey, variables, next) && mayBeWord(survey, variables, name, next);
    const bool isNextInAssembly = !next.isEmpty() && survey.isInAssembly(survey.real(next));
    return !(mayBePair && !isCalculatedWith && isNextNumber) && !isNextInAssembly;
}

std::optional<BuildRemark> remarkOnByte(const ProgramSurvey &survey, const QString &name,
                                        const SizesUsed &byte, const SizesByVariable &variables) {
    const QString next = variableBehind(survey.sistema, name);
    const bool isNextInUse = isInUse(survey, variables, next);
    const bool mayBePair = byte.byteWritten != SizesUsed::converter
                           && thingNamed(survey.prepared, next).room == 1
                           && mayBeWord(survey, variables, name, next);
    if (byte.wordWritten > 0 && (byte.byteWritten == 0 || !mayBePair) && isNextInUse)
        return BuildRemark{
            u"%1 Tiene un Byte, y Este Dispositivo Escribe Dos: También Cambia %2. Use un "
            "Dispositivo de Bytes, o una Variable de Dos Bytes"_s.arg(name, next),
            byte.wordWritten};
    const bool isNextInAssembly = !next.isEmpty() && survey.isInAssembly(survey.real(next));
    if (byte.wordWritten > 0 && byte.byteRead > 0 && !byte.isElsewhere && !isNextInUse
        && !isNextInAssembly && !variables.contains(next))
        return BuildRemark{
            u"%1 Tiene un Byte, y Este Dispositivo Escribe Dos: en %1 Queda el Alto, que Hasta 255 "
            "es Cero. Use un Dispositivo de Bytes"_s.arg(name),
            byte.wordWritten};

    if (byte.wordRead <= 0 || !isLoneByte(survey, name, byte, variables)) // or a data sheet does
        return {};
    const QString asWord =
        byte.byteWritten == SizesUsed::converter // it may have a sign, which a copy would lose
            ? u"Elija para el Canal ADC-%1 un Formato de 16 Bits"_s.arg(byte.channel)
            : u"Páselo Antes a un Entero con la COPIA de un Byte en un Entero"_s;
    return BuildRemark{u"%1 Tiene un Byte, y Este Dispositivo Lee Dos: Encuentra 256 Veces el "
                       "Valor. Use un Dispositivo de Bytes, o %2"_s.arg(name, asWord),
                       byte.wordCalculated > 0 ? byte.wordCalculated : byte.wordRead};
}

int lengthOf(const ProgramSurvey &survey, const QString &variable) {
    return std::max(1, thingNamed(survey.prepared, variable).bytes);
}

/// A queue may lie in several variables, but not in those that hold something else.
std::optional<BuildRemark> remarkOnQueue(const ProgramSurvey &survey,
                                         const ProgramSurvey::Block &block, int index,
                                         const SizesByVariable &variables) {
    const auto part = OperandPart::of(block.operands[index]);
    const NamedThing named = thingNamed(survey.prepared, part.name);
    if (named.thing != Thing::Variable || !OperandUse::of(survey.programa, block.row, index).writes)
        return {};
    const int end =
        part.first + bytesUsed(survey.programa, survey.prepared.aliases, block.row, index);
    QString next = variableBehind(survey.sistema, part.name);
    for (int at = lengthOf(survey, part.name); at < end && !next.isEmpty();
         at += lengthOf(survey, next), next = variableBehind(survey.sistema, next)) {
        if (at >= named.room && isInUse(survey, variables, next))
            return BuildRemark{
                u"La Cola %1 Ocupa %2 Bytes, y También Cambia %3. Déle un Vector de Esa Longitud, "
                "o Menos Capacidad"_s.arg(part.name, decimal(end), next),
                block.row};
    }
    return {};
}

/// Variables that a memory or an array has together: the last one may be longer than what is left.
std::optional<BuildRemark> remarkOnGroup(const ProgramSurvey &survey,
                                         const ProgramSurvey::Block &block, int index,
                                         const SizesByVariable &variables) {
    const auto part = OperandPart::of(block.operands[index]);
    if (thingNamed(survey.prepared, part.name).thing != Thing::Variable || part.isIndexed
        || !hasLength(survey.programa, block.row, index))
        return {};
    const int end =
        part.first + bytesUsed(survey.programa, survey.prepared.aliases, block.row, index);
    QString last = part.name;
    int start = 0; // of the last variable
    while (start + lengthOf(survey, last) < end && !last.isEmpty()) {
        start += lengthOf(survey, last);
        last = variableBehind(survey.sistema, last);
    }
    const auto word = variables.find(last);
    const bool isCut =
        last != part.name && thingNamed(survey.prepared, last).room == 2 && end - start == 1;
    return isCut && word != variables.end() && isUsedWhole(word->second)
               ? std::optional(passesOneByte(last, start + 2 - part.first, block.row))
               : std::nullopt;
}

QList<BuildRemark> remarksOnDataSheets(const ProgramSurvey &survey,
                                       const SizesByVariable &variables) {
    const QList<DataSheetItem> items = shownItems(survey.sistema);
    const auto isWord = [&](const QString &name) {
        const NamedThing named = thingNamed(survey.prepared, name);
        const auto used = variables.find(name);
        const bool isLowShown =
            std::ranges::find(items, name + Longvariables::lowByte, &DataSheetItem::variable)
            != items.end();
        const bool isPairInUse =
            used != variables.end() && isUsedWhole(used->second) && !isLowShown;
        return named.thing == Thing::Variable && named.room == 2
               && (named.bytes == 2 || isPairInUse);
    };
    QList<BuildRemark> remarks;
    for (DataSheetItem item : items) {
        const QString &name = item.variable;
        const auto used = variables.find(name);
        const bool isByte = used != variables.end() && thingNamed(survey.prepared, name).room == 1
                            && isLoneByte(survey, name, used->second, variables);
        if (item.isWord ? !isByte : !isWord(name))
            continue;
        const QString fault = item.isWord
                                  ? u"%1 Tiene un Byte, y su Planilla Presenta Dos: Muestra 256 "
                                    "Veces el Valor. Pulse su Casilla T. Hasta que Diga %2"_s
                                  : u"%1 Tiene Dos Bytes, y su Planilla Solo Presenta el Alto. "
                                    "Pulse su Casilla T. Hasta que Diga %2"_s;
        item.isWord = !item.isWord;
        remarks += BuildRemark{fault.arg(name, item.type()), 0, {name}};
    }
    return remarks;
}

/// Each of the temporary registers, "[REGTMP0]" and so on, has one byte.
QList<BuildRemark> remarksOnRegisters(const ProgramSurvey &survey) {
    const QString prefix = u'[' + survey.sistema[cell::temporaryRegisterPrefix];
    QList<BuildRemark> remarks;
    QStringList words;
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks)
            for (int index = 0; index < operands.size(); ++index) {
                const QString &name = operands[index];
                if (!name.startsWith(prefix)
                    || OperandUse::of(survey.programa, row, index).kind != u'W')
                    continue;
                const int number = wholeNumber(name.sliced(prefix.size()));
                for (const int next : {number - 1, number + 1})
                    if (const QString other = prefix + decimal(next) + u']'; words.contains(other))
                        remarks += BuildRemark{
                            u"%1 y %2 Tienen un Byte Cada Uno, y Aquí Guardan Enteros: el Segundo "
                            "Cambia al Primero. Deje Uno Libre Entre los Dos"_s.arg(other, name),
                            row};
                words += name;
            }
    return remarks;
}

} // namespace

QList<BuildRemark> findMixedSizes(const ProgramSurvey &survey) {
    const SizesByVariable variables = sizesUsed(survey);
    QList<BuildRemark> remarks =
        remarksOnRegisters(survey) + remarksOnDataSheets(survey, variables);
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                const auto remarkOn = block.operation == u"DS" ? remarkOnQueue : remarkOnGroup;
                if (const auto remark = remarkOn(survey, block, index, variables))
                    remarks += *remark;
            }
    for (const auto &[name, used] : variables) {
        const int room = thingNamed(survey.prepared, name).room;
        const std::optional<BuildRemark> remark = room == 1
                                                      ? remarkOnByte(survey, name, used, variables)
                                                  : room == 2 ? remarkOnWord(survey, name, used)
                                                              : std::nullopt;
        if (remark)
            remarks += *remark;
    }
    return remarks;
}
