#pragma once

#include "libraries/drawing.h"

#include <QHash>
#include <QMap>

#include <array>
#include <functional>
#include <optional>

namespace meaning {

/// The program reaches outside its variables, or asks for a register that blocks say nothing of.
struct Undefined {};
/// The program reads a result that no block has made.
struct NoResult {};

/// The state of a sequence. Changes count from its next turn; until then, it starts as it did.
struct Sequence {
    int state = 0, previous = state;
    bool changed = false, starts = false;
    bool previousIsKnown = false; ///< a call has kept it
};

/// What blocks work on.
struct Machine {
    QHash<QString, int> addresses; ///< of the variables
    QMap<int, int> memory;         ///< their bytes
    bool tick = false;
    QHash<QString, bool> inputs; ///< bits that the system has read, by their names

    std::optional<int> data, bit;      ///< the last results
    std::optional<int> a, index, high; ///< A, H:X, and what stands in H alone
    QHash<QString, int> conditions;    ///< of the processor, that blocks have set
    QList<int> stack;
    /// PROCESO and CICLO. One of two parts has other names, and is the first.
    std::array<Sequence, 2> sequences{Sequence{0}, Sequence{3}};
    QList<int> stateValues;         ///< what the register holds in each state, without flags
    std::function<int(int)> module; ///< what M_AAN makes of a byte

    void forgetRegisters();
    int &byte(int address);
    int word(int address) { return byte(address) << 8 | byte(address + 1); }
    /// By its name, or by that of something that the system has for it.
    Sequence &sequence(const QString &name) { return sequences[name.contains(u"CICLO")]; }
};

/// The operands of a block, counted from 0 behind its enabler.
class Operands {
public:
    Operands(Machine &machine, const DrawnBlock &block);

    bool isEnabled();
    int count() const { return int(m_kinds.size()); }
    QChar kind(int i) const { return m_kinds[i]; }
    QString name(int i) const { return m_names.value(i); }
    bool isNegated(int i) const { return QStringView(u"CGVgv").contains(kind(i)); }
    bool isWord(int i) const { return QStringView(u"WVDwv").contains(kind(i)); }
    bool isBit(int i) const { return kind(i) == u'B' || kind(i) == u'C'; }
    /// All bits that an operand of its kind has.
    int ones(int i) const { return isBit(i) ? 1 : isWord(i) ? 0xFFFF : 0xFF; }

    int value(int i);
    int in(int i) { return value(i) ^ (isNegated(i) ? ones(i) : 0); }
    int withSign(int i) { return qint16(value(i)); }
    /// Of an array, or what a pointer holds.
    int address(int i);

    /// Changes the operand and nothing else.
    void store(int i, int value);
    /// The same, and it is the last result now.
    void leave(int i, int value);
    void leaveData(int value, bool isWord);
    /// The same for the last operand; a block that has data also enables the next one.
    void result(int value);
    /// The same through a pin that may be negated.
    void out(int value) { result(isNegated(count() - 1) ? ~value : value); }
    void overflow(bool set);
    bool overflow();

    Machine &machine;

private:
    int readBit(const QString &name);
    void writeBit(const QString &name, int value);

    QString m_kinds;
    QStringList m_names;
    std::optional<std::pair<QChar, QString>> m_enabler;
};

/// The block has an enabler as its first operand.
bool hasEnabler(const QString &code);

/// What the system has for a sequence, as in "[INICIO_CICLO]".
inline const QString startsPrefix = u"[INICIO_"_s, endsPrefix = u"[FINAL_"_s,
                     statePrefix = u"[ESTADO_"_s, returnPrefix = u"[<ESTD_ANTERIOR_"_s;
inline const QString lampName = u"LUZ"_s; ///< the output B0
inline const QString zeroName = u"[[Z]] [_CERO, IGUAL_]"_s;
inline const QString tableName = u"TABLA"_s; ///< in the flash
inline constexpr int tableLength = 4;
inline const QString overflowName = u"[SOBREFLUJO]"_s, remainderName = u"[REG_A_INTERNO]"_s;

/// What X chooses, as in "{{:A1:},X}".
inline bool isIndexed(const QString &name) {
    return name.endsWith(u",X}");
}
/// Bytes within words and arrays, each with the variable and its place there.
const QMap<QString, std::pair<QString, int>> &parts();
/// The user's constants, as blocks name them.
const QMap<QString, int> &constants();
/// What the user has for a moment, with the labels.
const QMap<QString, QString> &temporaries();

} // namespace meaning
