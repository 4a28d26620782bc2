#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/packed_digits.h"
#include "build/resources/converter_channel.h"
#include "build/resources/scan_groups.h"
#include "model/program/pin_options.h"
#include "platform/numbers.h"

#include <QSet>

namespace {

/// What is measured or counted in binary.
struct Quantities {
    QSet<QString> measured;
    QSet<QString> summed; ///< that may be what becomes of digits, too

    bool contains(const QString &name) const {
        return measured.contains(name) || summed.contains(name);
    }
};

Quantities quantitiesIn(const ProgramSurvey &survey, const PackedVariables &digits) {
    Quantities quantities;
    if (someGroupServes(survey.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number)
            quantities.measured += converterChannel(survey.sistema, number).variable;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const bool sums =
                QStringView(u"AD SB").contains(block.operation) && !sumsDigits(survey, block);
            const bool hasConstant = constantIn(survey, block).has_value();
            for (int index = 0; index < block.operands.size(); ++index) {
                const QString &name = block.operands[index];
                const bool isSum = sums && OperandUse::of(survey.programa, block.row, index).writes
                                   && !digits.at(name);
                const bool isCount = isSum && hasConstant && block.operands.count(name) > 1;
                if (isCount || changesInput(survey.programa, block.row, index))
                    quantities.measured += name;
                else if (isSum)
                    quantities.summed += name;
            }
        }
    quantities.measured.remove({});
    quantities.measured = digits.copiesOf(quantities.measured);
    quantities.measured.removeIf([&digits](const QString &name) { return digits.at(name); });
    return quantities;
}

/// The block looks at the variable before it writes there.
bool reads(const ProgramSurvey &survey, const ProgramSurvey::Block &block, const QString &name) {
    return block.operands.count(name) > 1 || !survey.writes(block, name);
}

/// The block calculates with digits as if they were a quantity. Who makes one of them divides them
/// by 16, or takes multiples of 6 from them. One less than a single digit may be meant.
bool miscalculates(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                   const QString &name, bool isOfClock, const Quantities &quantities) {
    const std::optional<int> constant = constantIn(survey, block);
    if (QStringView(u"MU DI DV").contains(block.operation))
        return constant && *constant % 16 != 0;
    if (!QStringView(u"AD SB").contains(block.operation) || sumsDigits(survey, block))
        return false;
    if (constant)
        return !convertsDigits(*constant) && (isOfClock || survey.writes(block, name));
    return std::ranges::any_of(block.operands, [&](const QString &other) {
        return quantities.measured.contains(other) && reads(survey, block, other);
    });
}

/// The block compares digits with a number that was typed in decimal, such as 14, which is $0E.
std::optional<int> decimalConstant(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                                   const PackedDigits &digits) {
    const std::optional<int> constant = constantIn(survey, block);
    if (!constant || *constant > digits.highest || !isComparison(block.operation))
        return {};
    const QString digitsOfConstant = hexadecimal(*constant);
    if (std::ranges::all_of(digitsOfConstant, [](QChar digit) { return digit.isDigit(); }))
        return {};
    // "Menor que 10" is as true of digits as of a quantity.
    return block.operation == u"LT" && *constant == 10 ? std::nullopt : constant;
}

/// What a block makes of digits; empty: nothing wrong.
QString misuseOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                 const QString &name, const PackedDigits &digits, const Quantities &quantities) {
    const QString origin = digits.isOfClock ? u"del Reloj"_s : u"Digitadas"_s;
    if (const std::optional<int> constant = decimalConstant(survey, block, digits))
        return u"%1 Tiene Cifras %2: para Ellas, el %3 de Este Dispositivo es $%4. Digite $%3"_s
            .arg(name, origin, decimal(*constant),
                 hexadecimal(*constant, *constant > 0xFF ? 4 : 2));
    const int field = int(block.operands.indexOf(name)) + 1;
    if (block.operation == u"VS" && !isNegated(survey.programa, block.row, field))
        return u"%1 Tiene Cifras %2, y Este Dispositivo Muestra 50 como 80. Marque \"Presenta "
               "Hexadecimal\" en sus Propiedades"_s.arg(name, origin);
    const bool compares = isComparison(block.operation) || block.operation == u"BN";
    const auto countsByIt = [&](const QString &other) {
        return (compares && quantities.contains(other)) || survey.isPulseWidth(other);
    };
    if (block.operation == u"RT" || memoryOperand(survey.programa, block.row) > 1
        || std::ranges::any_of(block.operands, countsByIt)
        || miscalculates(survey, block, name, digits.isOfClock, quantities))
        return u"%1 Tiene Cifras %2, que Todavía No Son una Cantidad: 50 es 80 para Este "
               "Dispositivo. La Ayuda del Teclado Dice Cómo Convertirlas"_s.arg(name, origin);
    return {};
}

/// What is copied for a moment often shares one variable.
void noteCopy(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
              const PackedVariables &packed, QSet<QString> &replaced) {
    if (QStringView(u"LP LE").contains(block.operation)) // Not every way through the sheet copied.
        replaced.clear();
    if (!QStringView(u"MV MX").contains(block.operation) || hasEnabler(survey.programa, block.row))
        return;
    for (int index = 1; index < block.operands.size(); ++index) {
        const QString &source = block.operands[index - 1], &name = block.operands[index];
        if (!OperandUse::of(survey.programa, block.row, index).writes)
            continue;
        if (packed.at(source) && !replaced.contains(source))
            replaced.remove(name);
        else
            replaced.insert(name);
    }
}

} // namespace

std::optional<BuildRemark> findTypedDigits(const ProgramSurvey &survey) {
    const PackedVariables packed(survey);
    const Quantities quantities = quantitiesIn(survey, packed);
    for (const auto &sheet : survey.sheets) {
        QSet<QString> replaced; // since the digits were there
        for (const auto &block : sheet.blocks) {
            for (const QString &name : block.operands) {
                const std::optional<PackedDigits> digits = packed.at(name);
                if (!digits || sheet.runners == 0 || quantities.contains(name)
                    || replaced.contains(name) || !reads(survey, block, name))
                    continue;
                if (const QString misuse = misuseOf(survey, block, name, *digits, quantities);
                    !misuse.isEmpty())
                    return BuildRemark{misuse, block.row};
            }
            noteCopy(survey, block, packed, replaced);
        }
    }
    return {};
}
