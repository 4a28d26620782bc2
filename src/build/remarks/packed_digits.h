#pragma once

#include "build/remarks/program_survey.h"

#include <QSet>

/// Two decimal digits in each byte, as a keypad and a clock chip have them: 50 is $50.
struct PackedDigits {
    int highest = 0; ///< number that they show
    bool isOfClock = false;
};

/// Where such digits stand, wherever they were copied, or kept in a memory and read again, and
/// where quantities do. A variable that anywhere gets something else, too, is left out.
class PackedVariables {
public:
    explicit PackedVariables(const ProgramSurvey &survey);

    /// Nothing: the operand is none of them, nor a byte of one.
    std::optional<PackedDigits> at(const QString &operand) const;

    /// These, which hold a quantity, and what is copied or calculated from such alone.
    QSet<QString> quantitiesFrom(const QSet<QString> &variables) const;
    /// What the block copies to where digits stand.
    QStringList broughtToDigits(const ProgramSurvey::Block &block) const;

private:
    using DigitsByPlace = QHash<QString, PackedDigits>; ///< by variable, or "MEMORIA:3", "160:3"
    using Sources = QHash<QString, QSet<QString>>;      ///< of each place that gets others
    struct Move {
        QStringList from, to; ///< byte by byte
    };

    void addSource(const QString &from, const QString &to);
    void addBlock(const ProgramSurvey::Block &block);
    QSet<QString> termsOf(const ProgramSurvey::Block &block, const QString &result) const;
    std::optional<Move> moveBy(const ProgramSurvey::Block &block) const;
    QStringList bytesAt(const QString &operand, int count) const;
    QStringList bytesIn(const QString &device, const QString &place, int count) const;
    static std::optional<PackedDigits> broughtBy(const QSet<QString> &sources,
                                                 const DigitsByPlace &digits);
    static bool getsOthers(const QString &place, const DigitsByPlace &digits,
                           const Sources &sources);
    DigitsByPlace carried(DigitsByPlace first, const Sources &sources) const;

    const ProgramSurvey &m_survey;
    DigitsByPlace m_digits;
    Sources m_ofDigits;     ///< copies
    Sources m_ofQuantities; ///< and what is calculated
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
