#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_scale.h"
#include "build/resources/data_sheets.h"
#include "build/resources/tables.h"
#include "model/program/pin_options.h"
#include "platform/numbers.h"

#include <QSet>

#include <algorithm>
#include <functional>

namespace {

/// The lowest value below zero that a channel presents; 0: there is none. A scale that falls needs
/// a format with a sign, and may still end there.
double lowestValue(const ConverterChannel &channel, int largestReading) {
    const std::optional<ConverterFormat> format = ConverterFormat::of(channel.format);
    if (!format || !format->isSigned())
        return 0;
    const auto scale = ConverterScale::of(channel, largestReading);
    // The firmware may change the points that it keeps in flash.
    const double atMost = channel.flashField.isEmpty() ? 0 : -1;
    return std::min({atMost, scale.presentedFor(0), scale.presentedFor(largestReading)});
}

/// A lone -1 marks the end, or is a limit that nothing reaches.
bool hasNegatives(const Sistema61 &sistema, const QString &table) {
    const std::optional<int> row = user_table::rowNamed(sistema, table);
    for (int value = 0; row && value < user_table::valueCount; ++value)
        if (const QString text = sistema.Interfaz(user_table::firstValue + value, *row);
            text.startsWith(u'-') && number(text) < -1)
            return true;
    return false;
}

/// Goes down a sheet with its blocks, and knows which may work only while a variable is positive.
class SignGuard {
public:
    void goOn(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
        m_nesting.goOn(survey.programa, block.row);
        m_isGuarded = !m_nesting.branches.isEmpty() || mayBeDisabled(survey.programa, block.row);
        if (block.operation == u"BN")
            m_examined += block.operands;
    }
    bool covers(const QString &variable) const {
        return m_isGuarded && m_examined.contains(variable);
    }

private:
    Nesting m_nesting;
    QStringList m_examined; ///< for their sign, further up
    bool m_isGuarded = false;
};

/// Below zero, by the names of the measures.
using LowestValues = QHash<QString, double>;

LowestValues measuredWithSign(const Sistema61 &sistema) {
    LowestValues measures;
    if (someGroupServes(sistema, group::converter))
        for (int number = 0; number < converterChannelCount; ++number) {
            const ConverterChannel channel = converterChannel(sistema, number);
            const double lowest = lowestValue(channel, wholeNumber(sistema[cell::largestReading]));
            if (lowest < 0 && !channel.variable.isEmpty())
                measures[channel.variable] = lowest;
        }
    return measures;
}

/// What the block makes of a number with a constant, with regard to the sign; empty: it does not.
std::optional<double> calculated(const QString &operation, double value, double constant) {
    constexpr double one = 256; // of a fraction
    if (operation == u"AD")
        return value + constant;
    if (operation == u"SB")
        return value - constant;
    if (operation == u"FM")
        return value * constant / one;
    if (operation == u"FQ" && constant != 0)
        return value * one / constant;
    return {};
}

/// The block calculates with a measure and a constant, and the lowest result is still negative.
bool calculatesWithSign(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                        const LowestValues &measures, const SignGuard &guard) {
    const int first = hasEnabler(survey.programa, block.row) ? 1 : 0;
    const QString measure = block.operands.value(first),
                  constant = survey.real(block.operands.value(first + 1));
    return measures.contains(measure) && !guard.covers(measure) && isNumber(constant)
           && calculated(block.operation, measures[measure], number(constant)).value_or(0) <= -1;
}

/// Variables that are there for values of such a table, or for such results, and not now for this
/// and now for that.
QSet<QString> foundWithSign(const ProgramSurvey &survey, const LowestValues &measures) {
    QSet<QString> variables, others;
    for (const auto &sheet : survey.sheets) {
        SignGuard guard;
        for (const auto &block : sheet.blocks) {
            guard.goOn(survey, block);
            const int table = hasEnabler(survey.programa, block.row) ? 2 : 1;
            const bool finds = block.operation == u"MT"
                                   ? hasNegatives(survey.sistema, block.operands[table])
                                   : calculatesWithSign(survey, block, measures, guard);
            for (const QString &name : block.operands)
                if (!name.isEmpty() && survey.writes(block, name)) {
                    if (finds && !name.startsWith(u'['))
                        variables += name;
                    else if (block.operation != u"MK")
                        others += name;
                }
        }
    }
    return variables.subtract(others);
}

/// The block makes a word of a byte, whose sign does not come along.
bool widens(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const int first = hasEnabler(survey.programa, block.row) ? 1 : 0;
    const auto isOfKind = [&](int operand, QChar kind) {
        return OperandUse::of(survey.programa, block.row, operand).kind == kind;
    };
    return block.operation == u"MU"
           || (block.operation == u"MV" && isOfKind(first, u'F') && isOfKind(first + 1, u'W'));
}

/// The block asks whether a value is negative: whoever does that knows about the sign.
bool asksForSign(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const auto isZero = [&survey](const QString &operand) {
        const QString real = survey.real(operand);
        return isNumber(real) && number(real) == 0;
    };
    return (block.operation == u"BN" && std::ranges::any_of(block.operands, isZero))
           || (block.operation == u"EI" && block.operands.contains(u"15"_s))
           || block.operation == u"MD";
}

/// What the block divides, or shifts to the right, without a sign; empty: it does no such thing.
QString dividendOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const int first = hasEnabler(survey.programa, block.row) ? 1 : 0;
    if (block.operation == u"DI" || block.operation == u"DV")
        return block.operands[first];
    return block.operation == u"VR" ? block.operands[first + 1] : QString();
}

enum class Results { Copies, Sums };

/// What a block reads and what it writes, without its enabler and lengths.
struct SignPath {
    QStringList from, to;
    QString dividend;
    bool isWanted = false; ///< as a result that has the sign of all that it comes from

    bool isFrom(const QSet<QString> &variables) const {
        return !from.isEmpty() && std::ranges::all_of(from, [&variables](const QString &name) {
            return variables.contains(name);
        });
    }
};

QList<SignPath> signPathsIn(const ProgramSurvey &survey, Results wanted) {
    const QStringView operations =
        wanted == Results::Copies ? u"MV MX WR RD" : u"AD SB MV MX WR RD";
    QList<SignPath> paths;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const auto &[row, operation, operands] = block;
            if (operation == u"MK")
                continue;
            SignPath path;
            path.isWanted = operations.contains(operation) && !widens(survey, block);
            if (wanted == Results::Sums)
                path.dividend = dividendOf(survey, block);
            const int first = hasEnabler(survey.programa, row) ? 1 : 0;
            for (int i = first; i < operands.size(); ++i)
                if (OperandUse::of(survey.programa, row, i).writes)
                    path.to += operands[i];
                else if (const bool isLength = i > first && u"WR RD"_s.contains(operation);
                         !isLength && !operands[i].isEmpty())
                    path.from += operands[i];
            paths += path;
        }
    return paths;
}

/// With their sums, differences and copies, also by way of a memory; or just with those copies.
/// What anywhere gets something else is left out, and so is what follows from that.
QSet<QString> withResultsOf(const ProgramSurvey &survey, const QSet<QString> &first, Results wanted,
                            QSet<QString> others) {
    const QList<SignPath> paths = signPathsIn(survey, wanted);
    others += QString();
    for (;;) {
        QSet<QString> variables = first;
        for (qsizetype before = 0; before != variables.size();) {
            before = variables.size();
            for (const SignPath &path : paths)
                if (path.isWanted && path.isFrom(variables))
                    variables += QSet(path.to.begin(), path.to.end()).subtract(others);
        }
        const qsizetype before = others.size();
        for (const SignPath &path : paths)
            if (const bool hasSign = path.isWanted && path.isFrom(variables);
                !hasSign && !variables.contains(path.dividend)) // which is told
                others += QSet(path.to.begin(), path.to.end());
        if (others.size() == before)
            return variables;
    }
}

const QString shownWithoutSign =
    u"el Display No Muestra el Signo: -6 Sale Como 530. Pase Antes el VALOR ABSOLUTO a Otra "
    "Variable, y Muestre el Signo Aparte"_s;

/// What a block makes of a variable below zero, whose sign its result may keep, and what to do
/// about it; empty: nothing wrong.
QString misreading(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                   const QString &variable, bool isKept) {
    if (block.operation == u"GT" || block.operation == u"LT")
        return u"para Este Dispositivo eso es más que Cualquier Positivo. Use la COMPARACION con "
               "Signo del Grupo FRACCIONES, con el Formato de 16 Bits"_s;
    if (block.operation == u"VS")
        return shownWithoutSign;
    // Of a variable with two bytes, it finds only the high one, which is told anyway.
    const bool isByte =
        thingNamed(survey.prepared, variable).room == 1 || !block.operands.contains(variable);
    if (widens(survey, block) && isByte)
        return u"para Este Dispositivo -6 es 250. Use %1el Formato de 16 Bits"_s.arg(
            block.operation == u"MU" ? u"la MULTIPLICACION con Signo del Grupo FRACCIONES, con 256 "
                                       "Veces el Factor y "_s
                                     : QString());
    if (isKept
        && std::ranges::any_of(block.operands,
                               std::bind_front(&ProgramSurvey::isPulseWidth, &survey)))
        return u"en un PWM eso es Toda la Potencia. Compárelo Antes con 0, con la COMPARACION con "
               "Signo del Grupo FRACCIONES"_s;
    return {};
}

} // namespace

QList<BuildRemark> findIgnoredSign(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    QSet<QString> knownOnes; // to somebody who has thought of their sign
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (asksForSign(survey, block))
                knownOnes += QSet(block.operands.begin(), block.operands.end());
    LowestValues measures = measuredWithSign(survey.sistema);
    measures.removeIf([&](const auto &measure) { return knownOnes.contains(measure.key()); });
    const QSet<QString> measured(measures.keyBegin(), measures.keyEnd()),
        found = foundWithSign(survey, measures).subtract(knownOnes), withSign = measured + found;
    if (withSign.isEmpty())
        return remarks;
    // Of two values from a table that rises, the difference is positive.
    const QSet<QString> results = withResultsOf(survey, measured, Results::Sums, knownOnes) + found,
                        copies = withResultsOf(survey, withSign, Results::Copies, knownOnes);
    for (const auto &[name, isWord, isHexadecimal] : shownItems(survey.sistema))
        if (copies.contains(name))
            remarks +=
                BuildRemark{u"%1 Puede Ser Negativo, y "_s.arg(name) + shownWithoutSign, 0, {name}};
    for (const auto &sheet : survey.sheets) {
        SignGuard guard;
        for (const auto &block : sheet.blocks) {
            const auto &[row, operation, operands] = block;
            guard.goOn(survey, block);
            if (sheet.runners == 0)
                continue;
            if (const QString dividend = dividendOf(survey, block); results.contains(dividend)) {
                remarks += BuildRemark{
                    u"%1 Puede Ser Negativo, y Este Dispositivo lo Divide como un Positivo Muy "
                    "Grande. Use la DIVISION con Signo del Grupo FRACCIONES, con 256 Veces el "
                    "Divisor, que Llega Así a 127"_s.arg(dividend),
                    row};
                continue;
            }
            const bool isKept =
                operation == u"MV" || calculatesWithSign(survey, block, measures, guard);
            for (const QString &operand : operands)
                if (const QString name = OperandPart::of(operand).name;
                    copies.contains(name) && !guard.covers(name) && survey.reads(block, operand))
                    if (const QString misread = misreading(survey, block, name, isKept);
                        !misread.isEmpty())
                        remarks +=
                            BuildRemark{u"%1 Puede Ser Negativo, y "_s.arg(name) + misread, row};
        }
    }
    return remarks;
}
