#include "model/program/pin_options.h"

#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/instruction_codes.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"

#include <algorithm>
#include <span>

namespace {

constexpr QStringView plainLetters = u"BFWOUKAbfwou", negatedLetters = u"CGVRZÑJcgvrz";
constexpr QStringView indirectLetters = u"fgwvyluzm";
constexpr int operationLetters = 2; ///< before the first operand's
constexpr int timeOperand = 1, timeBaseOperand = 2;
constexpr int negationClass = 2, indirectionClass = 3; ///< positions in the property class

/// A box, and the letters of a block's property class that offer it. Its operand counts from behind
/// an enabler.
struct PinOffer {
    QStringView letters;
    PinBox box;
};
constexpr bool atOutput = true;
constexpr PinBox enablerBox{0, u"Habilitador Negado", 0};
constexpr PinOffer negationOffers[] = {
    {u"AU", {1, u"Entrada 1 Negada", 0}},
    {u"BCGDK", {1, u"Entrada Negada", 0}},
    {u"J23", {1, u"Entrada  Negada", 0}},
    {u"R", {1, u"Compara Estados", 0}},
    {u"TX", {1, u"Nibble Alto", 0}},
    {u"P", {1, u"Operar con Acarreo", 0}},
    {u"W", {1, u"Valor Inicial = 1", 0}},
    {u"Z", {1, u"Entra Extendido", 0}},
    {u"N", {1, u"Presenta Hexadecimal", 1}},
    {u"7", {1, u"Borar Booleano Habilitador", 0, atOutput}},
    {u"Q", {1, u"CARRY", 0}},
    {u"5", {1, u"CMP ESTADOS", 0}},
    {u"AUV", {2, u"Entrada 2 Negada", 1}},
    {u"EDF", {3, u"Salida Negada", 1, atOutput}},
    {u"AGRTIY", {3, u"Salida Negada", 2, atOutput}},
    {u"4", {3, u"Salida Negada", 3, atOutput}},
    {u"J2", {3, u"Salida  Negada", 2, atOutput}},
    {u"3", {3, u"Salida  Negada", 3, atOutput}},
    {u"6", {3, u"Item 0 x Defecto", 1, atOutput}},
    {u"P", {3, u"Resultado en BCD", 2, atOutput}},
    {u"W", {3, u"Ajuste BCD", 2, atOutput}},
    {u"Z", {3, u"Sale Extendido", 1, atOutput}},
    {u"@", {3, u"Sin Residuo", 2}},
    {u"1", {3, u"Bus Extendido", 2}},
    {u"M", {3, u"DIRECTO", 1, atOutput}},
    {u"S", {3, u"PLANT_HEX", 2, atOutput}},
    {u"BH", {5, u"Salida Negada", 4, atOutput}},
};
constexpr PinOffer indirectionOffers[] = {
    {u"BCDG", {4, u"Entrada Indirecta", 0}},
    {u"UAJ", {4, u"Entrada_1 Indirecta", 0}},
    {u"UAV", {5, u"Entrada_2 Indirecta", 1}},
    {u"DE", {5, u"Salida Indirecta", 1, atOutput}},
    {u"G", {5, u"Salida Indirecta", 2, atOutput}},
    {u"B", {5, u"Salida Indirecta", 3, atOutput}},
    {u"AIJY", {6, u"Salida Indirecta", 2, atOutput}},
    {u"H", {6, u"Salida Indirecta", 4, atOutput}},
};

QChar pinLetter(const QString &instruction, int operand) {
    const QString letter = mid(instruction, operationLetters + operand + 1, 1);
    return letter.isEmpty() ? QChar() : letter.front();
}

QString withPinLetter(QString instruction, int operand, QChar letter) {
    if (!pinLetter(instruction, operand).isNull())
        instruction[operationLetters + operand] = letter;
    return instruction;
}

QChar swappedLetter(QChar letter, QStringView from, QStringView to) {
    const qsizetype place = from.indexOf(letter);
    return place < 0 ? letter : to[place];
}

QString negatedCode(const QString &instruction, int operand, bool negated) {
    const QChar letter = pinLetter(instruction, operand);
    return withPinLetter(instruction, operand,
                         negated ? swappedLetter(letter, plainLetters, negatedLetters)
                                 : swappedLetter(letter, negatedLetters, plainLetters));
}

QString indirectCode(const QString &instruction, int operand, bool indirect) {
    const QChar letter = pinLetter(instruction, operand);
    return withPinLetter(instruction, operand, indirect ? letter.toLower() : letter.toUpper());
}

QChar propertyLetter(const Programa61 &programa, int row, int position) {
    const QString letter = mid(programa.Main(Programa61::PropertyClass, row), position, 1);
    return letter.isEmpty() ? QChar() : letter.front();
}

QList<PinBox> offeredBoxes(std::span<const PinOffer> offers, QChar letter, bool behindEnabler) {
    QList<PinBox> boxes;
    for (const PinOffer &offer : offers)
        if (offer.letters.contains(letter))
            boxes.emplace_back(offer.box).operand += behindEnabler;
    return boxes;
}

bool isAnotherKnownCode(const Programa61 &programa, int row, const QString &code) {
    return code != programa.Main(Programa61::Instruction, row)
           && Buscadevice(code, programa.Main(Programa61::Position, row)) != 0;
}

} // namespace

bool hasEnabler(const Programa61 &programa, int row) {
    return programa.Main(Programa61::OperandType, row) == u"0BH";
}

bool isNegated(const Programa61 &programa, int row, int operand) {
    const QChar letter = pinLetter(programa.Main(Programa61::Instruction, row), operand);
    return negatedLetters.contains(letter) || letter == u'ñ';
}

void setNegated(Programa61 &programa, int row, int operand, bool negated) {
    programa.Main(Programa61::Instruction, row,
                  negatedCode(programa.Main(Programa61::Instruction, row), operand, negated));
}

bool isIndirect(const Programa61 &programa, int row, int operand) {
    return indirectLetters.contains(
        pinLetter(programa.Main(Programa61::Instruction, row), operand));
}

void setIndirect(Programa61 &programa, int row, int operand, bool indirect) {
    const QString code =
        indirectCode(programa.Main(Programa61::Instruction, row), operand, indirect);
    programa.Main(Programa61::Instruction, row, code);
    if (QString type = programa.Main(Programa61::OperandType + operand, row); type.size() > 1) {
        // The type chooses the operand's menu, and there "G" and "V" are no byte and no integer.
        const QChar letter = pinLetter(code, operand);
        type[1] = indirect ? letter : plainKind(letter);
        programa.Main(Programa61::OperandType + operand, row, type);
    }
}

QList<PinBox> negationBoxes(const Programa61 &programa, int row) {
    constexpr QStringView alwaysEnabled = u"L7"; // by their first operand, whatever its role
    const QChar letter = propertyLetter(programa, row, negationClass);
    const bool enabler = hasEnabler(programa, row) || alwaysEnabled.contains(letter);
    QList<PinBox> boxes = offeredBoxes(negationOffers, letter, enabler);
    if (enabler)
        boxes.prepend(enablerBox);
    const QString code = programa.Main(Programa61::Instruction, row);
    boxes.removeIf([&](const PinBox &box) {
        const bool other = !isNegated(programa, row, box.operand);
        return !isAnotherKnownCode(programa, row, negatedCode(code, box.operand, other));
    });
    return boxes;
}

QList<PinBox> indirectionBoxes(const Programa61 &programa, int row) {
    QList<PinBox> boxes =
        offeredBoxes(indirectionOffers, propertyLetter(programa, row, indirectionClass),
                     hasEnabler(programa, row));
    const QString code = programa.Main(Programa61::Instruction, row);
    boxes.removeIf([&](const PinBox &box) {
        const bool other = !isIndirect(programa, row, box.operand);
        return !isAnotherKnownCode(programa, row, indirectCode(code, box.operand, other));
    });
    return boxes;
}

bool maySwitchNegated(const Programa61 &programa, int row, int operand) {
    return std::ranges::count(negationBoxes(programa, row), operand, &PinBox::operand) > 0;
}

bool maySwitchIndirect(const Programa61 &programa, int row, int operand) {
    return std::ranges::count(indirectionBoxes(programa, row), operand, &PinBox::operand) > 0;
}

QChar plainKind(QChar letter) {
    return swappedLetter(letter.toUpper(), negatedLetters, plainLetters);
}

bool hasClock(const Programa61 &programa, int row) {
    return programa.Main(Programa61::OperandType + timeBaseOperand, row) == u"2KT";
}

bool isDelay(QStringView instruction) {
    return instruction.startsWith(u"ND") || instruction.startsWith(u"NL");
}

bool isComparison(QStringView instruction) {
    return instruction.startsWith(u"GT") || instruction.startsWith(u"LT")
           || instruction.startsWith(u"EQ");
}

namespace {

/// 0: the block counts by the clock that was chosen for it.
int clockOfConstant(const Sistema61 &sistema, const Programa61 &programa, int row) {
    const QString time = programa.Main(Programa61::OperandValue + timeOperand, row);
    const auto constant = time.startsWith(u'(')
                              ? findSymbol(sistema, SymbolArea::Constants, Quitamarca(time, u'('))
                              : std::nullopt;
    const QString value =
        constant ? symbolAt(sistema, SymbolArea::Constants, *constant).companion : QString();
    return value.contains(u"....") ? wholeNumber(value.last(1)) : 0;
}

} // namespace

bool hasClockOfConstant(const Sistema61 &sistema, const Programa61 &programa, int row) {
    return clockOfConstant(sistema, programa, row) > 0;
}

int clockOf(const Sistema61 &sistema, const Programa61 &programa, int row) {
    if (const int clock = clockOfConstant(sistema, programa, row))
        return clock;
    return wholeNumber(left(programa.Main(Programa61::OperandValue + timeBaseOperand, row), 1));
}

void setClock(Programa61 &programa, int row, int clock) {
    programa.Main(Programa61::OperandValue + timeBaseOperand, row, decimal(clock) + u",CLOCK_"_s);
}

QString Nombrereloj(const Sistema61 &sistema, int clock) {
    if (clock < 1 || clock > clockCount)
        return {};
    const Cell place = inRows(cell::firstClock, clock - 1);
    QString name = sistema[place];
    const QString given = u"PERIODO_TAREA"_s; // by the first build, as every program has this clock
    if (name.isEmpty() && clock == 1 && !isTakenFor(sistema, place, given))
        name = given;
    return name.isEmpty() ? name : u'[' + name + u']';
}
