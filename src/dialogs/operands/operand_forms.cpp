#include "dialogs/operands/operand_forms.h"

#include "build/resources/tables.h"
#include "dialogs/operands/symbol_edits.h"
#include "model/program/input_boxes.h"
#include "names/memory.h"
#include "names/values.h"
#include "platform/numbers.h"
#include "workbench/workbench.h"

namespace {

using OperandChoice = OperandChooser::Choice;

constexpr int highestByte = 255, highestWord = 65535;

std::optional<int> askUpTo(Workbench &workbench, const QString &prompt, int maximum) {
    const auto answer = Inputval(workbench.prompts, workbench.open.sistema, prompt, maximum, {});
    return answer ? std::optional(answer->value) : std::nullopt;
}

QString withOffset(const QString &name, int offset) {
    return offset == 0 ? name : u"{{:%1:} + !%2}"_s.arg(name, decimal(offset));
}

QString indexedAt(const QString &name, int offset) {
    return offset == 0 ? u"{{:%1:},X}"_s.arg(name)
                       : u"{{:%1:} + !%2,X}"_s.arg(name, decimal(offset));
}

/// How far the items of a variable reach.
enum class Reach { OwnBytes, LastVariable };

int bytesFrom(const Sistema61 &sistema, int entry, Reach reach) {
    const QList<Symbol> variables = symbolsOf(sistema, SymbolArea::Variables);
    int bytes = 0;
    for (const Symbol &variable : variables.mid(entry, reach == Reach::OwnBytes ? 1 : -1))
        bytes += wholeNumber(left(variable.name, 1));
    return bytes;
}

int declaredLength(const Sistema61 &sistema, const PickedName &name) {
    if (const auto symbol = entryOf(sistema, name))
        return wholeNumber(symbolAt(sistema, symbol->area, symbol->entry).companion);
    return systemVectors(sistema).value(name.index).length;
}

int askItem(Workbench &workbench, const PickedName &name, Reach reach) {
    const Sistema61 &sistema = workbench.open.sistema;
    const auto ask = [&](const QString &prompt, int items) {
        return items > 1 ? askUpTo(workbench, prompt, items - 1).value_or(0) : 0;
    };
    switch (name.key) {
    case Clavemenu::VAR:
        return ask(u"Seleccione el Item del la Variable Múltiple"_s,
                   bytesFrom(sistema, name.index, reach));
    case Clavemenu::VEC:
        return ask(u"Seleccione el Item del Vector de Datos"_s, declaredLength(sistema, name));
    case Clavemenu::FLS:
        return ask(u"Seleccione el Item del Vector de Flash"_s, declaredLength(sistema, name));
    case Clavemenu::TAB:
        return ask(u"Seleccione el Item de la Tabla en ROM"_s, user_table::valueCount);
    default:
        return 0;
    }
}

} // namespace

OperandChoice itemOf(Workbench &workbench, const PickedName &name) {
    if (name.key == Clavemenu::CTE || name.key == Clavemenu::VAL)
        return {.text = name.text, .editExpression = true};
    return {withOffset(name.text, askItem(workbench, name, Reach::LastVariable))};
}

OperandChoice indexedItemOf(Workbench &workbench, const PickedName &name) {
    if (name.key == Clavemenu::CTE)
        return {.text = name.text, .editExpression = true};
    return {indexedAt(name.text, askItem(workbench, name, Reach::OwnBytes))};
}

OperandChoice addressIn(Workbench &workbench, const PickedName &name) {
    const auto offset = askUpTo(
        workbench, u"Digite el Desplazamiento para la Dirección Seleccionada"_s, highestWord);
    return {withOffset(name.text, offset.value_or(0))};
}

bool hasLength(const Sistema61 &sistema, const PickedName &name) {
    if (name.key == Clavemenu::FLS)
        return Listamemoria(sistema, MemoryListed::FlashVectors).contains(name.text);
    return entryOf(sistema, name).has_value();
}

OperandChoice lengthOf(Workbench &, const PickedName &name) {
    return {u"LV["_s + name.text + u']'};
}

OperandChoice maskOf(Workbench &, const PickedName &name) {
    return {u"MK["_s + name.text + u']'};
}

std::optional<OperandChoice> askIndexedNumber(Workbench &workbench) {
    const auto start = askUpTo(workbench, u"Digite el Valor del Desplazamiento"_s, highestWord);
    if (!start)
        return {};
    return OperandChoice{indexedAt(decimal(*start), 0)};
}

std::optional<OperandChoice> askLiteral(Workbench &workbench) {
    constexpr int clockOperand = 2, wordBits = 16;
    const Sistema61 &sistema = workbench.open.sistema;
    const Ubicacion61 &cursor = workbench.cursor;
    const auto field = [&](int column) {
        return workbench.open.programa.Main(column, cursor.Puntero);
    };
    const int maximum = right(cursor.Tipovariable, 2).startsWith(u'D') ? highestWord : highestByte;
    const QString operand = field(Programa61::OperandValue + cursor.Indicevar);
    const QString constant = constantValue(sistema, operand);

    OperandChooser::Value present{
        twosComplement(writtenNumber(constant.isEmpty() ? operand : constant), wordBits)};
    QString prompt = u"Digite el Valor Numérico   (0 ... %1)"_s.arg(maximum);
    if (field(Programa61::OperandType + clockOperand) == u"2KT") {
        present.timeBase = wholeNumber(left(field(Programa61::OperandValue + clockOperand), 1));
        prompt = u"Digite el Valor y Seleccione la Base de Tiempo"_s;
    }
    const auto answer = Inputval(workbench.prompts, sistema, prompt, maximum, present);
    if (!answer)
        return {};
    return OperandChoice{decimal(answer->value),
                         answer->timeBase ? decimal(*answer->timeBase).front() : QChar()};
}
