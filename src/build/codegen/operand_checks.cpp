#include "build/codegen/operand_checks.h"

#include "build/codegen/constant_range.h"
#include "build/codegen/generator_state.h"
#include "build/codegen/interrupt_checks.h"
#include "build/codegen/operand_use.h"
#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

constexpr struct {
    Thing thing;
    QStringView words;
} thingWords[] = {
    {Thing::Bit, u"UN BOOLEANO"},   {Thing::Number, u"UNA CONSTANTE"},
    {Thing::Byte, u"UN BYTE"},      {Thing::Variable, u"UNA VARIABLE"},
    {Thing::Vector, u"UN VECTOR"},  {Thing::Array, u"UN ARREGLO DE FLASH"},
    {Thing::Table, u"UNA TABLA"},   {Thing::Routine, u"UNA RUTINA"},
    {Thing::Module, u"UNA RUTINA"}, {Thing::Sequence, u"UN PROCESO"},
    {Thing::State, u"UN ESTADO"},
};

QStringView wordsFor(Thing thing) {
    return std::ranges::find(thingWords, thing, [](const auto &entry) { return entry.thing; })
        ->words;
}

constexpr bool isMemory(Thing thing) {
    return isInRam(thing) || isInFlash(thing);
}

/// What a kind of operand needs. The plans and the sequences have their own rules for the rest.
struct Need {
    QStringView operations; ///< empty: in all blocks
    QStringView kinds;
    Thing thing;
    bool (*takes)(Thing);
};

constexpr Need needs[] = {
    {u"", u"B", Thing::Bit, [](Thing thing) { return thing == Thing::Bit; }},
    {u"", u"FW", Thing::Variable,
     [](Thing thing) { return isMemory(thing) || thing == Thing::Number; }},
    // Of a variable or of a routine it is the address, of a state its number.
    {u"", u"KÑD", Thing::Number,
     [](Thing thing) { return thing != Thing::Bit && thing != Thing::Sequence; }},
    {u"LL", u"M", Thing::Routine,
     [](Thing thing) {
         return thing == Thing::Routine || thing == Thing::Module || thing == Thing::Number;
     }},
    {u"MT CF", u"M", Thing::Variable,
     [](Thing thing) { return isMemory(thing) || thing == Thing::Number; }},
};

/// A name can stand for nothing.
QString checkMeaning(const BuildContext &context, const QString &name) {
    const QString *real = context.prepared.aliases.find(name);
    if (!real || name.isEmpty())
        return {};
    if (real->isEmpty())
        return name + u" NO TIENE VALOR"_s;
    if (name.startsWith(u'(') && real->contains(u',')) // no bit, but perhaps a fraction
        if (const QString problem = checkRange(*real, u'D'); !problem.isEmpty())
            return problem;
    if (name.startsWith(u'(') && isMiswrittenNumber(*real))
        return u"EL VALOR DE %1 NO ES UN NUMERO: %2"_s.arg(name, *real);
    // Only the user's assembly can have a byte whose label does not end like those of the program.
    // It may be one of several: "3,{BUF00_+!2}".
    const QString byte = QString(*real)
                             .remove(extendedMark.toString())
                             .section(u',', 1)
                             .remove(u'{')
                             .section(u'+', 0, 0)
                             .trimmed();
    const bool isStateOrFraction = byte.size() == 1 && QStringView(u"[(<").contains(name.front());
    if (!real->front().isDigit() || byte.isEmpty() || isStateOrFraction || byte.endsWith(u'_')
        || context.programa.Rutinas.contains(byte))
        return {};
    return u"FALTA EL BYTE DE LA BANDERA %1: %2 NO EXISTE"_s.arg(name, byte);
}

QString checkKind(const BuildContext &context, const QString &operation, const OperandUse &use,
                  const QString &name, Thing thing) {
    for (const Need &need : needs)
        if (need.kinds.contains(use.kind)
            && (need.operations.isEmpty() || need.operations.contains(operation))
            && !need.takes(thing))
            return u"%1 ES %2, Y ESTE DISPOSITIVO NECESITA %3"_s.arg(name, wordsFor(thing),
                                                                     wordsFor(need.thing));
    if (use.writes && isInFlash(thing) && QStringView(u"FW").contains(use.kind))
        return flashIsReadOnly.toString();
    return use.kind == u'M' && operation == u"LL" ? checkCalledRoutine(context, name) : QString();
}

/// In the place of a variable a constant would be the address of a byte, perhaps that of a port. An
/// expression or a definition can be meant so, and an editable device does with it what it likes.
QString checkConstant(const QString &operation, const OperandUse &use, const QString &operand,
                      Thing thing) {
    const bool isName = !operand.startsWith(u'{') && !operand.startsWith(u'<');
    if (thing != Thing::Number || !isName || !QStringView(u"FWfgwv").contains(use.kind)
        || operation == u"ME")
        return {};
    return u"%1 NO ES UNA VARIABLE. ELIJA UNA, O EL DISPOSITIVO QUE TRABAJA CON UNA CONSTANTE"_s
        .arg(operand);
}

/// The items of a plain variable go on in those behind it, as the user wants it.
QString checkSize(const BuildContext &context, int row, int index, const OperandPart &part,
                  const NamedThing &named) {
    const bool isLimited =
        named.thing == Thing::Vector || isInFlash(named.thing) || named.thing == Thing::Byte;
    if (!isLimited || (named.bytes == 0 && named.thing != Thing::Array)) // an array can be empty
        return {};
    const int bytes =
        part.isIndexed ? 1 : bytesUsed(context.programa, context.prepared.aliases, row, index);
    if (part.first + bytes <= named.bytes)
        return {};
    const QString size = named.bytes == 1 ? u"1 BYTE"_s : decimal(named.bytes) + u" BYTES"_s;
    return u"%1 TIENE %2, Y ESTE DISPOSITIVO LLEGA HASTA EL %3"_s.arg(part.name, size,
                                                                      decimal(part.first + bytes));
}

/// From a variable to the end of the last one. They stand in the RAM as they do in their list.
int bytesUpToLast(const Sistema61 &sistema, const QString &variable) {
    const int entries = Capacidadsimbolos(SymbolArea::Variables);
    int bytes = 0;
    for (int entry = findSymbol(sistema, SymbolArea::Variables, variable).value_or(entries);
         entry < entries; ++entry)
        if (const QString stored = symbolAt(sistema, SymbolArea::Variables, entry).name;
            !stored.isEmpty())
            bytes += std::max(1, wholeNumber(stored));
    return bytes;
}

} // namespace

QString checkOperands(const BuildContext &context, int row) {
    const Programa61 &programa = context.programa;
    const QString operation = left(programa.Main(Programa61::Instruction, row), 2);
    for (int index = 0; index < Programa61::operandCount; ++index) {
        const OperandUse use = OperandUse::of(programa, row, index);
        const QString &operand = programa.Main(Programa61::OperandValue + index, row);
        const auto part = OperandPart::of(operand);
        const NamedThing named = thingNamed(context.prepared, part.name);
        if (const QString refusal = checkConstant(operation, use, operand, named.thing);
            !refusal.isEmpty())
            return refusal;
        if (use.isClock || !QStringView(u"BFWKÑDM").contains(use.kind))
            continue;
        if (const QString refusal = checkMeaning(context, part.name); !refusal.isEmpty())
            return refusal;
        if (named.thing == Thing::Unknown)
            continue;
        if (const QString refusal = checkKind(context, operation, use, part.name, named.thing);
            !refusal.isEmpty())
            return refusal;
        if (QStringView(u"FWM").contains(use.kind))
            if (const QString refusal = checkSize(context, row, index, part, named);
                !refusal.isEmpty())
                return refusal;
    }
    return {};
}

QString checkBehindVariables(const BuildContext &context, int row) {
    const Programa61 &programa = context.programa;
    for (int index = 0; index < Programa61::operandCount; ++index) {
        const auto part = OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
        const NamedThing named = thingNamed(context.prepared, part.name);
        if (named.thing != Thing::Variable || part.isIndexed)
            continue;
        const int end = part.first + bytesUsed(programa, context.prepared.aliases, row, index);
        if (end <= named.bytes || end <= bytesUpToLast(context.sistema, part.name))
            continue;
        const QString refusal = u"%1 ES MUY CORTA, O FALTA LA VARIABLE QUE VA DETRAS DE ELLA: ESTE "
                                "DISPOSITIVO LLEGA MAS ALLA DE LA ULTIMA"_s.arg(part.name);
        return u"\t\tDS.B\t{(FINDATOS_ - FINRAM_) >> 16}\t; "_s + refusal + lineEnd;
    }
    return {};
}

bool changesVariable(const BuildContext &context, int row, const QString &variable) {
    const Programa61 &programa = context.programa;
    const AliasTable &aliases = context.prepared.aliases;
    const auto meant = OperandPart::of(variable);
    const int bytesFromThere = bytesUpToLast(context.sistema, meant.name) - meant.first;
    for (int index = 0; index < Programa61::operandCount; ++index) {
        if (!changesOperand(programa, row, index) && memoryOperand(programa, row) != index)
            continue;
        const QString &operand = programa.Main(Programa61::OperandValue + index, row);
        const auto part = OperandPart::of(operand);
        const int before = bytesUpToLast(context.sistema, part.name) - part.first - bytesFromThere;
        const bool isWithin = bytesFromThere > 0 && !part.isIndexed && before >= 0
                              && before < bytesUsed(programa, aliases, row, index);
        if (isWithin || Aliastoreal(aliases, operand).text == Aliastoreal(aliases, variable).text)
            return true;
    }
    return false;
}
