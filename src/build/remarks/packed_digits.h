#pragma once

#include "build/remarks/program_survey.h"

#include <QSet>

/// Two decimal digits in each byte, as a keypad and a clock chip have them: 50 is $50.
struct PackedDigits {
    int highest = 0; ///< number that they show
    bool isOfClock = false;
};

/// Where such digits stand, wherever they were copied, or kept in a memory and read again. A
/// variable that anywhere gets something else, too, is left out.
class PackedVariables {
public:
    explicit PackedVariables(const ProgramSurvey &survey);

    /// Nothing: the operand is none of them, nor a byte of one.
    std::optional<PackedDigits> at(const QString &operand) const;

    /// These, and where they are copied to, of those that get nothing else.
    QSet<QString> copiesOf(const QSet<QString> &variables) const;

private:
    using DigitsByPlace = QHash<QString, PackedDigits>; ///< by variable, or "MEMORIA:3", "160:3"
    struct Move {
        QStringList from, to; ///< byte by byte
    };

    void addBlock(const ProgramSurvey::Block &block);
    std::optional<Move> moveBy(const ProgramSurvey::Block &block) const;
    QStringList bytesAt(const QString &operand, int count) const;
    QStringList bytesIn(const QString &device, const QString &place, int count) const;
    std::optional<PackedDigits> broughtTo(const QString &place, const DigitsByPlace &digits) const;
    bool getsOthers(const QString &place, const DigitsByPlace &digits) const;
    DigitsByPlace carried(DigitsByPlace first) const;

    const ProgramSurvey &m_survey;
    DigitsByPlace m_digits;
    QHash<QString, QSet<QString>> m_sources; ///< of each place that others are copied to
    QSet<QString> m_calculated;
    QSet<QString> m_shared; ///< that get something else for a moment, perhaps
};

/// The one behind the enabler, also when that is always on.
int firstOperand(const ProgramSurvey &survey, const ProgramSurvey::Block &block);
/// What a sum or a comparison has beside variables.
std::optional<int> constantIn(const ProgramSurvey &survey, const ProgramSurvey::Block &block);
/// $18, which is 24, and not 14, which is $0E.
bool areDigits(int number);
/// An "AD" or "SB" that leaves digits what they are: "Resultado en BCD".
bool sumsDigits(const ProgramSurvey &survey, const ProgramSurvey::Block &block);
/// Digits become a quantity by taking 6 for each ten, or 16. Who counts on in them adds 6 after 9.
bool convertsDigits(const ProgramSurvey::Block &block, int constant);
