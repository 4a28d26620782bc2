#pragma once

#include "build/codegen/segment_code.h"

#include <QHash>
#include <QMap>
#include <QSet>

/// The variable or the bit in memory that an instruction changes; none.
QString changedPlace(const AssemblyLine &instruction);
/// By the first byte of a word its second one, where that is a variable of its own.
using SecondBytes = QHash<QString, QString>;
/// Of the word that the instruction works on, "DAT00_", or whose second byte, "{DAT00_ + 1}"; none.
QString secondByte(const AssemblyLine &instruction, const SecondBytes &all);
/// Interrupts leave it as they find it.
bool isScratch(QStringView place);
/// Whether a text has this variable or bit in it.
bool speaksOf(QStringView text, QStringView place);

/// What is known at a line, if the program came there on one certain way.
///
/// A value is a text that says how it came about: "CMP(#!5 LDA(DAT01_))". So what is calculated
/// again from the same variables is the same, and so is the way of a test on it. What holds a text
/// with a variable in it is forgotten when the variable changes.
class KnownValues {
public:
    void work(const CodeLine &line, const AssemblyLine &instruction);
    void forget(const QString &place);
    /// What a subroutine may leave changed, whatever it does.
    void forgetScratch();

    /// What a branch depends on: a bit or a counter by its place, or else a text with blanks. None
    /// when it tells nothing of others.
    QString questionOf(const CodeLine &line, const AssemblyLine &instruction) const;
    /// Whether a branch is taken, where that is known.
    std::optional<bool> outcomeOf(const CodeLine &line, const AssemblyLine &instruction) const;
    void learnOutcome(const CodeLine &line, const AssemblyLine &instruction, bool taken);

    /// Keeps the registers and what is known of these questions.
    void keepAnswersTo(const QSet<QString> &questions);
    /// Keeps what the other one knows, too.
    void keepCommon(const KnownValues &other);
    qsizetype count() const { return m_values.size(); }

private:
    struct Test {
        QString text = {}; ///< none for one whose outcome tells nothing
        bool isOpposite = false;
    };
    QString valueOf(const QString &operand) const { return m_values.value(operand, operand); }
    int countIn(const QString &place) const;
    void learn(const QString &place, const QString &value);
    QString result(const CodeLine &line, const AssemblyLine &instruction) const;
    QString stored(const AssemblyLine &instruction) const;
    Test testOf(const CodeLine &line, const AssemblyLine &instruction) const;

    QMap<QString, QString> m_values; ///< of registers, variables and tests
};
