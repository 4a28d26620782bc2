#pragma once

#include "model/program/programa61.h"

#include <QHash>
#include <QList>
#include <QString>

/// Stands behind a real operand that lies beyond the direct page.
inline constexpr QStringView extendedMark = uR"(\\\\)";
/// The real operand of an item's placeholder. Only a selector knows what it stands for.
inline constexpr QStringView itemVariable = u"_VAR_ITEM_";

/// A name that a block could not use without doubt: two things have it, or it reads as a number.
struct AmbiguousName {
    QString name;
    QStringView first, second; ///< what has it, in the user's words: "PIN"; no second: a number

    bool readsAsNumber() const { return second.isEmpty(); }
};

/// The real operand behind every name of the program and of the libraries. The first real that an
/// alias got is the one that counts; the build refuses a program that uses a name with a second.
class AliasTable {
public:
    void clear();
    /// What the user calls the things whose names are added from now on.
    void beginKind(QStringView words) { m_kind = words; }
    /// An alias with a colon in it, "ANN:PROMEDIO", is also known by what stands behind the colon.
    void add(const QString &alias, const QString &real);
    void addBracketed(const QString &name, const QString &real) { add(u'[' + name + u']', real); }
    const QString *find(const QString &alias) const; ///< nullptr: unknown
    QStringList names() const { return m_places.keys(); }
    /// In the order in which they were added.
    const QList<AmbiguousName> &ambiguousNames() const { return m_ambiguous; }
    /// The first name that stands for a label. Empty: none does.
    QString nameOf(const QString &label) const;

    /// Puts `extendedMark` behind a label, and behind the bits of the variable that it stands for.
    void Modificanombres(const QString &label);

private:
    QList<QString> m_reals; ///< in the order they were added
    QHash<QString, qsizetype> m_places;
    QStringView m_kind;
    QList<QStringView> m_kinds; ///< of the reals
    QList<AmbiguousName> m_ambiguous;
};

struct RealOperand {
    QString text; ///< as the assembler takes it; what is unknown or has no value stays as it is
    bool constantMissing = false; ///< the operand has to be a constant, and there is none
    QString culprit = {};         ///< the name within an expression that has no value, if known
    bool isCut = false; ///< a calculation in it gave more than the 16 bits that were taken
};

/// What a constant stands for begins as a number, and is none: "0x1F", "5 SEG" and "$1O", but not
/// "$10 + 1", which the assembler works out.
bool isMiswrittenNumber(const QString &real);

/// Turns an operand as users and libraries write it into the assembler's. A calculation that needs
/// no label, "{{:(TOPE):} * !2}", becomes its number.
RealOperand Aliastoreal(const AliasTable &aliases, const QString &operand);

/// The same for an operand of a block; a choice of clock is written into the block's next operand.
RealOperand Aliastoreal(const AliasTable &aliases, const QString &operand, Programa61 &programa,
                        int column, int row);
