#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/scan_groups.h"

#include <QSet>

namespace {

/// One of them, or the low byte of one.
bool isAmong(const QSet<QString> &variables, const QString &operand) {
    const QString low = u"_BAJO"_s, name = OperandPart::of(operand).name;
    return variables.contains(name)
           || (name.endsWith(low) && variables.contains(name.chopped(low.size())));
}

/// Variables that only a keypad's digits come to, and copies of them.
QSet<QString> digitsIn(const ProgramSurvey &survey) {
    QSet<QString> digits, converted;
    QList<std::pair<QString, QString>> copies; // from, to
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                if (!OperandUse::of(survey.programa, block.row, index).writes)
                    continue;
                const QString &name = block.operands[index];
                if (QStringView(u"DG DD DT").contains(block.operation))
                    digits += name;
                else if (block.operation == u"MV" && index > 0)
                    copies.append({block.operands[index - 1], name});
                else if (block.operation != u"MK") // clears them, or proposes some
                    converted += name;
            }
    digits.subtract(converted);
    for (qsizetype before = -1; before != digits.size();) {
        before = digits.size();
        for (const auto &[from, to] : copies)
            if (isAmong(digits, from) && !converted.contains(to))
                digits += to;
    }
    return digits;
}

/// What is measured or counted in binary.
QSet<QString> quantitiesIn(const ProgramSurvey &survey) {
    QSet<QString> quantities;
    if (someGroupServes(survey.sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number)
            quantities += converterChannel(survey.sistema, number).variable;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const QString code = survey.programa.Main(Programa61::Instruction, block.row);
            for (int index = 0; index < block.operands.size(); ++index) {
                const bool isDecimal = mid(code, index + 3, 1) == u"G"; // "Resultado en BCD"
                const bool sums = QStringView(u"AD SB").contains(block.operation) && !isDecimal
                                  && OperandUse::of(survey.programa, block.row, index).writes;
                if (sums || changesInput(survey.programa, block.row, index))
                    quantities += block.operands[index];
            }
        }
    return quantities.subtract({QString()});
}

} // namespace

std::optional<BuildRemark> findTypedDigits(const ProgramSurvey &survey) {
    const QSet<QString> digits = digitsIn(survey);
    if (digits.isEmpty())
        return {};
    const QSet<QString> quantities = quantitiesIn(survey);
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks) {
            const bool compares = QStringView(u"GT LT EQ").contains(operation);
            const bool counts = operation == u"RT" || memoryOperand(survey.programa, row) > 1;
            const bool meetsQuantity = std::ranges::any_of(
                operands, [&](const QString &name) { return quantities.contains(name); });
            if (sheet.runners == 0 || !(counts || (compares && meetsQuantity)))
                continue;
            for (const QString &name : operands)
                if (isAmong(digits, name) && !quantities.contains(name))
                    return BuildRemark{
                        u"%1 Tiene Cifras Digitadas, que Todavía No Son una Cantidad: 50 es 80 "
                        "para Este Dispositivo. La Ayuda del Teclado Dice Cómo Convertirlas"_s.arg(
                            name),
                        row};
        }
    return {};
}
