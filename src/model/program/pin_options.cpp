#include "model/program/pin_options.h"

#include "model/configuration/sistema61.h"
#include "model/program/instruction_codes.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

constexpr QStringView plainLetters = u"BFWOUKAbfwou", negatedLetters = u"CGVRZÑJcgvrz";
constexpr QStringView indirectLetters = u"fgwvyluzm";
constexpr int operationLetters = 2; ///< before the first operand's
constexpr int timeBaseOperand = 2;

/// The operands that an option is offered for, by a letter of the block's property class.
struct PinOffer {
    QStringView letters;
    QStringView operands; ///< digits; they count from behind an enabler
};
constexpr PinOffer negationOffers[] = {
    {u"A", u"012"}, {u"B", u"04"},       {u"H", u"4"},   {u"CXL", u"0"},  {u"E6NV", u"1"},
    {u"3", u"03"},  {u"GRTJ2PW", u"02"}, {u"I@1", u"2"}, {u"ZU7", u"01"},
};
constexpr PinOffer indirectionOffers[] = {
    {u"B", u"03"}, {u"C", u"0"}, {u"DU", u"01"}, {u"E", u"1"}, {u"G", u"02"},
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

bool hasEnabler(const Programa61 &programa, int row) {
    return programa.Main(Programa61::OperandType, row) == u"0BH";
}

template<std::size_t count>
bool isOffered(const PinOffer (&offers)[count], const Programa61 &programa, int row,
               int classPosition, int operand) {
    const QString letter = mid(programa.Main(Programa61::PropertyClass, row), classPosition, 1);
    const QString own = decimal(operand - hasEnabler(programa, row));
    return !letter.isEmpty() && std::ranges::any_of(offers, [&](const PinOffer &offer) {
        return offer.letters.contains(letter) && offer.operands.contains(own);
    });
}

bool isAnotherKnownCode(const Programa61 &programa, int row, const QString &code) {
    return code != programa.Main(Programa61::Instruction, row)
           && Buscadevice(code, programa.Main(Programa61::Position, row)) != 0;
}

} // namespace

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
        type[1] = pinLetter(code, operand);
        programa.Main(Programa61::OperandType + operand, row, type);
    }
}

bool maySwitchNegated(const Programa61 &programa, int row, int operand) {
    constexpr int classLetter = 2;
    const bool isEnabler = operand == 0 && hasEnabler(programa, row);
    return (isEnabler || isOffered(negationOffers, programa, row, classLetter, operand))
           && isAnotherKnownCode(programa, row,
                                 negatedCode(programa.Main(Programa61::Instruction, row), operand,
                                             !isNegated(programa, row, operand)));
}

bool maySwitchIndirect(const Programa61 &programa, int row, int operand) {
    constexpr int variantLetter = 3;
    return isOffered(indirectionOffers, programa, row, variantLetter, operand)
           && isAnotherKnownCode(programa, row,
                                 indirectCode(programa.Main(Programa61::Instruction, row), operand,
                                              !isIndirect(programa, row, operand)));
}

QChar plainKind(QChar letter) {
    return swappedLetter(letter.toUpper(), negatedLetters, plainLetters);
}

bool hasClock(const Programa61 &programa, int row) {
    return programa.Main(Programa61::OperandType + timeBaseOperand, row) == u"2KT";
}

int clockOf(const Programa61 &programa, int row) {
    return wholeNumber(left(programa.Main(Programa61::OperandValue + timeBaseOperand, row), 1));
}

void setClock(Programa61 &programa, int row, int clock) {
    programa.Main(Programa61::OperandValue + timeBaseOperand, row, decimal(clock) + u",CLOCK_"_s);
}

QString Nombrereloj(const Sistema61 &sistema, int clock) {
    if (clock < 1 || clock > clockCount)
        return {};
    QString name = sistema.Interfaz(cell::firstClock.cell + clock - 1, cell::firstClock.row);
    if (name.isEmpty() && clock == 1) // every program has it, from its first build on by name
        name = u"PERIODO_TAREA"_s;
    return name.isEmpty() ? name : u'[' + name + u']';
}
