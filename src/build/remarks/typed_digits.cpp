#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/packed_digits.h"
#include "build/resources/converter_channel.h"
#include "build/resources/data_sheets.h"
#include "build/resources/scan_groups.h"
#include "build/resources/tables.h"
#include "build/resources/whole_figures.h"
#include "model/program/pin_options.h"
#include "names/values.h"
#include "platform/numbers.h"

#include <QMap>
#include <QSet>

#include <utility>

namespace {

/// What is measured or counted in binary, and what follows from that.
QSet<QString> quantitiesIn(const ProgramSurvey &survey, const PackedVariables &digits) {
    QSet<QString> quantities;
    if (someGroupServes(survey.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number)
            quantities += converterChannel(survey.sistema, number).variable;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const bool counts = QStringView(u"AD SB").contains(block.operation)
                                && !sumsDigits(survey, block) && constantIn(survey, block);
            for (int index = 0; index < block.operands.size(); ++index)
                if (const QString &name = block.operands[index];
                    (counts && survey.writes(block, name) && block.operands.count(name) > 1)
                    || changesInput(survey.programa, block.row, index))
                    quantities += name;
        }
    quantities.removeIf([&](const QString &name) { return name.isEmpty() || digits.at(name); });
    return digits.quantitiesFrom(quantities);
}

/// Who holds digits, and who a quantity: a block that takes both together has to convert one.
struct Numbers {
    const PackedVariables &digits;
    QSet<QString> quantities;
};

/// What the block adds to, or takes from, time and again.
bool isTotal(const ProgramSurvey &survey, const ProgramSurvey::Block &block, const QString &name) {
    return survey.writes(block, name)
           && (block.operation == u"AD" || block.operands[firstOperand(survey, block)] == name);
}

/// The block calculates with digits as if they were a quantity. Who makes one of them divides them
/// by 16, or takes multiples of 6 from them: only what follows from digits goes with them. One less
/// than a single digit may be meant.
bool miscalculates(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                   const QString &name, bool isOfClock, const Numbers &numbers) {
    const std::optional<int> constant = constantIn(survey, block);
    const bool isProduct = QStringView(u"MU DI DV RN").contains(block.operation);
    if (isProduct && constant)
        return *constant % 16 != 0;
    if ((!isProduct && !QStringView(u"AD SB").contains(block.operation))
        || sumsDigits(survey, block))
        return false;
    if (constant)
        return !convertsDigits(block, *constant) && (isOfClock || survey.writes(block, name));
    return std::ranges::any_of(block.operands, [&](const QString &other) {
        return other != name && survey.reads(block, other)
               && (numbers.quantities.contains(other) || numbers.digits.at(other)
                   || (!isProduct && isTotal(survey, block, other)));
    });
}

/// The program shows that somebody meant 18, and not $12: it has a name, and its value no sign.
bool isTypedInDecimal(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    constexpr int highestPair = 99;
    return std::ranges::any_of(block.operands, [&](const QString &operand) {
        const QString value = constantValue(survey.sistema, operand);
        return operand.startsWith(u'(') && isWholeFigure(value) && wholeNumber(value) >= 10
               && wholeNumber(value) <= highestPair;
    });
}

/// The block compares digits with a number that was typed in decimal, such as 14, which is $0E.
std::optional<int> decimalConstant(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                                   const PackedDigits &digits) {
    const std::optional<int> constant = constantIn(survey, block);
    if (!constant || *constant > digits.highest || !isComparison(block.operation)
        || (areDigits(*constant) && !isTypedInDecimal(survey, block)))
        return {};
    // "Menor que 10" is as true of digits as of a quantity.
    return block.operation == u"LT" && *constant == 10 ? std::nullopt : constant;
}

/// No digits reach the eleventh value of a table: who has one there counts in binary.
bool findsInTable(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                  const QString &name) {
    constexpr int eleventh = user_table::firstValue + 10;
    const int index = firstOperand(survey, block);
    if (block.operation != u"MT" || block.operands[index] != name)
        return false;
    const std::optional<int> row = user_table::rowNamed(survey.sistema, block.operands[index + 1]);
    return row && wholeNumber(survey.sistema.Interfaz(eleventh, *row)) != 0;
}

/// The block takes digits for a quantity.
bool needsQuantity(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                   const QString &name, const PackedDigits &digits, const Numbers &numbers) {
    const bool compares = isComparison(block.operation) || block.operation == u"BN";
    const auto countsByIt = [&](const QString &other) {
        return (compares && numbers.quantities.contains(OperandPart::of(other).name))
               || survey.isPulseWidth(other);
    };
    return QStringView(u"RT JP WH").contains(block.operation)
           || memoryOperand(survey.programa, block.row) > 1
           || std::ranges::any_of(block.operands, countsByIt) || findsInTable(survey, block, name)
           || miscalculates(survey, block, name, digits.isOfClock, numbers);
}

bool showsInDecimal(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                    const QString &name) {
    const int field = int(block.operands.indexOf(name)) + 1;
    return block.operation == u"VS" && !isNegated(survey.programa, block.row, field);
}

/// Gathers what blocks make of digits.
class Misuses {
public:
    Misuses(const ProgramSurvey &survey, const Numbers &numbers)
        : m_survey(survey), m_numbers(numbers) {}

    void read(const ProgramSurvey::Block &block, const QString &name, const PackedDigits &digits) {
        const QString origin = originOf(digits);
        if (const std::optional<int> constant = decimalConstant(m_survey, block, digits)) {
            m_remarks += BuildRemark{
                u"%1 Tiene Cifras %2: para Ellas, el %3 de Este Dispositivo es $%4. Digite $%3"_s
                    .arg(name, origin, decimal(*constant),
                         hexadecimal(*constant, *constant > 0xFF ? 4 : 2)),
                block.row};
        } else if (showsInDecimal(m_survey, block, name)) {
            m_shown[name] += BuildRemark{
                u"%1 Tiene Cifras %2, y Este Dispositivo Muestra 50 como 80. Marque \"Presenta "
                "Hexadecimal\" en sus Propiedades"_s.arg(name, origin),
                block.row};
        } else if (needsQuantity(m_survey, block, name, digits, m_numbers)) {
            m_unconverted += name;
            m_remarks += BuildRemark{
                u"%1 Tiene Cifras %2, que Todavía No Son una Cantidad: 50 es 80 para Este "
                "Dispositivo. La Ayuda del Teclado Dice Cómo Convertirlas"_s.arg(name, origin),
                block.row};
        }
    }

    void bringToClock(const ProgramSurvey::Block &block, const QString &name) {
        if (m_numbers.quantities.contains(name))
            m_remarks += BuildRemark{
                u"%1 es una Cantidad, y el Reloj Lleva Cifras: de 18 Hace 12. Súmele Antes 6 Veces "
                "su Cociente entre 10, en Otra Variable"_s.arg(name),
                block.row};
    }

    void show(DataSheetItem item, const PackedDigits &digits) {
        if (std::exchange(item.isHexadecimal, true))
            return;
        m_shown[item.variable] +=
            BuildRemark{u"%1 Tiene Cifras %2, y su Planilla Muestra 50 como 80. Pulse su Casilla "
                        "T. Hasta que Diga %3"_s.arg(item.variable, originOf(digits), item.type()),
                        0,
                        {item.variable}};
    }

    /// Digits that have to be converted may be shown rightly then.
    QList<BuildRemark> remarks() const {
        QList<BuildRemark> remarks = m_remarks;
        for (const auto &[name, shown] : m_shown.asKeyValueRange())
            if (!m_unconverted.contains(name))
                remarks += shown;
        return remarks;
    }

private:
    static QString originOf(const PackedDigits &digits) {
        return digits.isOfClock ? u"del Reloj"_s : u"Digitadas"_s;
    }

    const ProgramSurvey &m_survey;
    const Numbers &m_numbers;
    QList<BuildRemark> m_remarks;
    QMap<QString, QList<BuildRemark>> m_shown; ///< in decimal, by the variable
    QSet<QString> m_unconverted;
};

} // namespace

QList<BuildRemark> findTypedDigits(const ProgramSurvey &survey) {
    const PackedVariables packed(survey);
    const Numbers numbers{packed, quantitiesIn(survey, packed)};
    Misuses misuses(survey, numbers);
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            if (sheet.runners == 0)
                continue;
            for (const QString &name : block.operands)
                if (const std::optional<PackedDigits> digits = packed.at(name);
                    digits && survey.reads(block, name))
                    misuses.read(block, name, *digits);
            for (const QString &name : packed.broughtToDigits(block))
                misuses.bringToClock(block, name);
        }
    for (const DataSheetItem &item : shownItems(survey.sistema))
        if (const std::optional<PackedDigits> digits = packed.at(item.variable))
            misuses.show(item, *digits);
    return misuses.remarks();
}
