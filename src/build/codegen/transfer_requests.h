#pragma once

#include "build/codegen/one_turn_bits.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/build_context.h"
#include "model/program/rows.h"

#include <algorithm>

/// "BGUARDAR" and "CGUARDAR": while GUARDAR is on, and while it is off.
QString oppositeCondition(const QString &condition);

bool haveCommon(const QStringList &names, const QStringList &others);

/// Of a transfer or a call: 'B' or 'C' when it only works while its first operand is on, or off.
QChar senseOfTransfer(const Programa61 &programa, int row);

/// A transfer, or a call of a routine with some.
struct TransferRequest {
    int row;
    QList<int> transfers; ///< with the end of which it is done: their rows
    /// "BGUARDAR": it only works while GUARDAR is on. "CGUARDAR": while it is off. A number stands
    /// for what joins several conditions.
    QStringList conditions = {};
    bool hasPlaces = true; ///< its device: a memory or a clock, and no port expander
    bool saves = false;    ///< in such a device
    bool readsTime = false;
    bool isOlder = false;       ///< its wish than the state: other sheets alone write that
    bool isPulsed = false;      ///< it works for one turn, whatever lets it work
    bool waitsForBus = false;   ///< until that is free
    bool hasPlainWish = false;  ///< a boolean, and nothing else that the flag changes
    bool isSeen = false;        ///< a block right below it, or in its routine, looks at the flag
    bool endsItself = false;    ///< a routine that looks at its own end
    bool isAskedInside = false; ///< a routine, in which something else lets it work
    QList<int> givers = {};     ///< all that have worked out what lets it work
    /// What lets it work: its own conditions, and those of the branches, the closest ones first.
    QList<QStringList> wishes = {};
    QStringList asks = {};  ///< those that end with it; the others only allow it
    QStringList allOf = {}; ///< what is on whenever it works, and what that is worked out from
    QHash<QString, QStringList> sources = {}; ///< what each of all these is worked out from
    QList<int> openers = {};                  ///< of the branches around it

    /// It shows something, or the time, as long as that is allowed: its end means little.
    bool goesOn() const { return (!hasPlaces || readsTime) && !isPulsed && asks.isEmpty(); }
    bool worksWhenever(const TransferRequest &other) const;
    bool neverWorksWith(const TransferRequest &other) const;
    /// What lets the one work, and not the other, is worked out from these.
    QStringList choiceWith(const TransferRequest &other) const;
};

/// A block that looks at the flag, or switches it.
struct FlagLook {
    int row;
    QList<int> openers = {};     ///< of the branches around it
    bool writes = false;         ///< the flag
    bool endsState = false;      ///< by it
    bool lasts = false;          ///< what it lets work may be meant to go on while the flag is on
    bool isPulsed = false;       ///< it works for one turn, in which no transfer has yet ended
    QStringList conditions = {}; ///< of all branches around it, but the flag
    QStringList changes = {};    ///< what blocks write when the flag says so
    QStringList ends = {};       ///< the conditions that no longer hold when the flag says so

    /// It never works with that transfer.
    bool isOnOtherSide(const TransferRequest &request) const;
};

/// A block that changes something whenever it works.
struct ChangingBlock {
    int row;
    QStringList conditions = {};
    QStringList changed = {}; ///< "BLISTO": it is off now; "NTOTAL": that has another value
};

struct TransferSheet {
    QList<TransferRequest> requests;
    QList<FlagLook> looks;
    QList<ChangingBlock> changes;

    bool isOpenedByFlag(int branch) const { ///< by the row of what opens it
        return std::ranges::any_of(looks, [=](const auto &look) { return look.row == branch; });
    }
};

/// With the end of which all of these are done, the last one first. Those above it matter as far as
/// they may work while it does not; what always works does not belong to what somebody asks for.
QList<int> lastOf(const QList<TransferRequest> &fromLast);

/// Reads what the sheets say about one flag of I2C transfers.
class TransferReader {
public:
    TransferReader(const BuildContext &context, const QString &flag);

    bool isTransfer(int row) const;
    TransferSheet read(int segment, int depthOfCall = 0) const;

private:
    struct Branch;

    QString operand(int row, int index) const {
        return m_programa.Main(Programa61::OperandValue + index, row);
    }
    int lineOf(int row) const { return lineStart(m_programa, row, segmentOfRow(m_programa, row)); }
    bool hasEnabler(int row) const {
        return !senseOfTransfer(m_programa, row).isNull() && operand(row, 0) != u"[VERDADERO]";
    }
    /// What lets a transfer, a call or a branch work.
    QString conditionOf(int row) const;
    /// The same, but one that a block has worked out has its row for a name, since another block
    /// may use the name for something else.
    QString sideOf(int row) const;
    /// What a block gives: its row, or "PAGINA#5=1" for a comparison with what row 5 has written.
    QString nameOfResult(int giver) const;
    /// The condition, or those that are joined in it.
    QStringList wishesOf(int row) const;
    bool needsAll(int row) const; ///< of them
    struct Causes {
        QStringList names;      ///< the conditions, and those that are on whenever they are
        QList<int> givers = {}; ///< the rows of the blocks that work them out
        QStringList sides = {}; ///< see sideOf()
        bool havePulse = false; ///< one of them is on for one turn
    };
    /// As the blocks above that row work the conditions out.
    Causes causesOf(const QStringList &names, int row) const;
    /// It works for one turn.
    bool waitsForPulse(int row) const;
    /// Whoever calls it does so for one turn.
    bool runsOnPulses(int segment, int depth = 0) const;
    /// What the block writes, or reads: "BLISTO" for a boolean, "NTOTAL" for a number.
    QStringList namesIn(int row, bool areWritten) const;
    /// The names, and those that they are worked out from.
    QStringList sourcesOf(QStringList names) const;
    /// Those of the blocks in front of it in its line, from which it has the condition.
    void addSources(int row, const QString &condition, QHash<QString, QStringList> &sources) const;
    bool switches(int row) const { ///< a boolean on, or off
        const QString operation = operationOf(m_programa, row);
        return operation == u"RS" || operation == u"ST";
    }
    /// The conditions that the block makes untrue.
    QStringList endedBy(int row) const;
    /// Nobody would want the block to work again and again: it counts, or switches something.
    bool isDoneOnce(int row) const;
    void readLook(int row, const QList<Branch> &branches, QList<FlagLook> &looks) const;
    TransferRequest requestOf(int row, int depthOfCall) const;
    Branch openedBy(int row) const;
    void readDevice(TransferRequest &request) const;
    void readWishes(TransferRequest &request, const QList<Branch> &branches) const;
    void readAsks(TransferSheet &sheet) const;
    /// The first ones with something that a block gives: an input alone asks for nothing, nor does
    /// what nobody takes back. What others go by too is a mode, which only allows the transfer that
    /// something else asks for.
    QStringList closestOf(const QList<QStringList> &wishes) const;
    /// The last block that writes it before that row; 0: none in its sheet.
    int writerAbove(const QString &wish, int row) const;
    /// What the block changes whenever it works, see ChangingBlock.
    QStringList changedBy(int row) const;
    /// Whenever the transfer works, the block changes what asks for it.
    bool takesBack(const ChangingBlock &change, const TransferRequest &request) const;
    /// Another block switches the wish on again, before that transfer, or as long as something
    /// else asks for it.
    bool isGivenAnew(const QString &wish, int change, int request) const;
    void readChange(int row, const QList<Branch> &branches, QList<ChangingBlock> &changes) const;

    const BuildContext &m_context;
    const Programa61 &m_programa;
    const QString m_flag;
    const QList<SegmentCall> m_calls;
    const OneTurnBits m_pulses;
    QHash<QString, QStringList> m_sources; ///< of what blocks write: the names that they read
    QHash<QString, int> m_readers;         ///< how many blocks read it
    QHash<QString, QList<int>> m_writers;  ///< the rows of those that write "NPAGINA"
};
