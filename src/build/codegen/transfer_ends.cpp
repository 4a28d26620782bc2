#include "build/codegen/transfer_ends.h"

#include "build/codegen/end_bits.h"
#include "build/codegen/transfer_requests.h"
#include "platform/numbers.h"

#include <algorithm>
#include <array>
#include <optional>
#include <ranges>

namespace {

/// The operand behind those that a transfer has, counted as if it had an enabler.
int placeOfEnd(const Programa61 &programa, int row) {
    return Programa61::operandCount - (senseOfTransfer(programa, row).isNull() ? 2 : 1);
}

QSet<int> setOf(const QList<int> &rows) {
    return {rows.cbegin(), rows.cend()};
}

/// Finds the transfers whose end a block means.
class MeantTransfers {
public:
    /// The condition "untilEnd" lets a transfer work until the flag says that it has ended.
    MeantTransfers(const FlagLook &look, const TransferSheet &sheet, const QString &untilEnd)
        : m_look(look), m_sheet(sheet), m_untilEnd(untilEnd) {
        for (const bool above : {true, false})
            for (const TransferRequest &request : sheet.requests | std::views::reverse)
                if (isAbove(request) == above)
                    m_fromLast += request;
        for (const TransferRequest &request : std::as_const(m_fromLast))
            if (!m_nearest && isAbove(request) && !m_look.isOnOtherSide(request))
                m_nearest = request;
        // What an expander shows goes on. A branch may be wanted for the last save in it.
        if (!m_nearest || m_nearest->goesOn())
            for (const TransferRequest &request : std::as_const(m_fromLast))
                if (request.saves && isAllowedUntilLook(request)) {
                    m_nearest = request;
                    break;
                }
    }

    /// None: it may be any.
    QList<int> find() const {
        for (const QList<TransferRequest> &meant : {workingUntilEnd(), noLongerWanted()})
            if (!meant.isEmpty())
                return lastOf(meant);
        if (m_nearest)
            return lastOf(nearestOnes());
        // Below, one may wait until the flag is cleared here.
        return m_sheet.requests.size() == 1
                       && m_sheet.requests.first().conditions.contains(m_untilEnd)
                   ? m_sheet.requests.first().transfers
                   : QList<int>();
    }

private:
    bool isAbove(const TransferRequest &request) const { return request.row < m_look.row; }

    bool isAllowedUntilLook(const TransferRequest &request) const {
        return std::ranges::any_of(request.wishes, [&](const QStringList &wishes) {
            return haveCommon(wishes, m_look.ends);
        });
    }

    /// No block between the two looks at its end.
    bool isUnseen(const TransferRequest &request) const {
        return std::ranges::none_of(m_sheet.looks,
                                    [&](const FlagLook &look) { return isBetween(look, request); });
    }
    /// Or both stand in a branch that ends above this one.
    bool isOpen(const TransferRequest &request) const {
        return (m_nearest && request.row == m_nearest->row)
               || std::ranges::none_of(m_sheet.looks, [&](const FlagLook &look) {
                      return isBetween(look, request)
                             && (isAtLevel(look) || !isInBranch(request) || !m_nearest
                                 || !isInClosedBranch(*m_nearest));
                  });
    }
    bool isInClosedBranch(const TransferRequest &request) const {
        return !request.openers.isEmpty() && !m_look.openers.contains(request.openers.last());
    }
    bool isSeenInBranch(const TransferRequest &request) const {
        return request.endsItself || std::ranges::any_of(m_sheet.looks, [&](const FlagLook &look) {
                   return isRightBelow(look, request) && !isAtLevel(look);
               });
    }
    bool isBetween(const FlagLook &look, const TransferRequest &request) const {
        return look.row > request.row && (look.row < m_look.row || !isAbove(request))
               && !isBelowTheSame(look);
    }

    QList<TransferRequest> workingUntilEnd() const {
        QList<TransferRequest> working = m_fromLast;
        working.removeIf([&](const TransferRequest &request) {
            return !request.conditions.contains(m_untilEnd)
                   || (request.row != m_look.row && !request.openers.contains(m_look.row));
        });
        return working;
    }

    /// No transfer stands between that block and this one.
    bool isBelowTheSame(const FlagLook &look) const {
        return std::ranges::none_of(m_sheet.requests, [&](const TransferRequest &request) {
            return (request.row < look.row) != isAbove(request);
        });
    }
    bool isRightBelow(const FlagLook &look, const TransferRequest &request) const {
        return look.row > request.row
               && std::ranges::none_of(m_sheet.requests, [&](const TransferRequest &other) {
                      return other.row > request.row && other.row < look.row;
                  });
    }
    /// It stands in no branch that ends above this one, but for those that the flag opens.
    bool isAtLevel(const FlagLook &look) const {
        return std::ranges::all_of(look.openers, [&](int opener) {
            return m_look.openers.contains(opener) || m_sheet.isOpenedByFlag(opener);
        });
    }

    /// Others see to it that the transfer works no longer.
    bool isEndedElsewhere(const TransferRequest &request) const {
        const auto ends = [&](const FlagLook &look) {
            return haveCommon(request.asks, look.ends) || haveCommon(request.conditions, look.ends)
                   || std::ranges::any_of(look.changes, [&](const QString &name) {
                          return name[0] == u'N' && isRightBelow(look, request)
                                 && std::ranges::any_of(request.sources,
                                                        [&](const QStringList &names) {
                                                            return names.contains(name);
                                                        });
                      });
        };
        return request.endsItself || std::ranges::any_of(m_sheet.looks, [&](const FlagLook &look) {
                   return !(isBelowTheSame(look) && isAtLevel(look)) && ends(look);
               });
    }
    bool isLeftToOthers(const TransferRequest &request) const {
        return !isOpen(request) && isEndedElsewhere(request);
    }

    /// Those that the block ends. One below it must be asked for by that alone.
    QList<TransferRequest> noLongerWanted() const {
        QList<TransferRequest> wanted;
        for (const TransferRequest &request : m_fromLast)
            if (haveCommon(request.asks, m_look.ends)
                && (!m_nearest
                    || (!m_look.isOnOtherSide(request)
                        && (isAbove(request) || request.hasPlainWish))))
                wanted += request;
        const auto isLeft = [&](const TransferRequest &request) { return isLeftToOthers(request); };
        if (!std::ranges::all_of(wanted, isLeft))
            wanted.removeIf(isLeft);
        return wanted;
    }

    /// The one above it, in whatever branch, and those that may have worked in its place, or that a
    /// state also waits for. The time is shown as long as somebody wants it.
    QList<TransferRequest> nearestOnes() const {
        QList<TransferRequest> meant, sides{*m_nearest};
        for (const TransferRequest &request : m_fromLast) {
            if (request.row == m_nearest->row)
                meant += request;
            if (!isAbove(request) || m_look.isOnOtherSide(request))
                continue;
            const bool isSide = std::ranges::all_of(
                sides, [&](const TransferRequest &side) { return request.neverWorksWith(side); });
            if (isSide)
                sides += request;
            const bool isSameWanted = haveCommon(request.asks, m_nearest->asks);
            if (isSameWanted
                    ? !isLeftToOthers(request)
                    : isLikeNearest(request)
                          && (isAwaited(request) || isChoice(request)
                              || ((isSide || workByOneCondition(request)) && isAsOpen(request))))
                meant += request;
        }
        return meant;
    }

    /// As far as other blocks look at their ends, this one may speak of either.
    bool isAsOpen(const TransferRequest &request) const {
        return isOpen(request) && isEndedElsewhere(request) == isEndedElsewhere(*m_nearest)
               && (m_look.endsState || isSeenInBranch(request) == isSeenInBranch(*m_nearest));
    }

    bool isLikeNearest(const TransferRequest &request) const {
        return isInBranch(request) && request.hasPlaces == m_nearest->hasPlaces
               && (!request.readsTime || m_nearest->readsTime);
    }

    bool isAwaited(const TransferRequest &request) const {
        return m_look.endsState && request.saves && request.isOlder && !request.isPulsed
               && isUnseen(request);
    }

    /// Each of the two works by one condition that no end changes.
    bool workByOneCondition(const TransferRequest &request) const {
        const auto isAround = [this](int opener) { return m_look.openers.contains(opener); };
        return std::ranges::all_of(std::array{&request, &*m_nearest}, [&](const auto *each) {
            return !each->isPulsed && each->asks.isEmpty()
                   && each->conditions.size() == std::ranges::count_if(each->openers, isAround) + 1;
        });
    }

    /// With the block, and not on the other side.
    bool isInBranch(const TransferRequest &request) const {
        return std::ranges::all_of(m_look.openers,
                                   [&](int opener) {
                                       return opener == m_look.row
                                              || request.openers.contains(opener);
                                   })
               && !m_look.isOnOtherSide(request);
    }

    /// A number decides between that one and the nearest, and the block lets it decide anew.
    bool isChoice(const TransferRequest &request) const {
        const QStringList choice = request.choiceWith(*m_nearest);
        const auto isChanged = [&](const QString &name) {
            return !name[1].isLetter() || changesWithLook(name);
        };
        return isUnseen(request)
               && std::ranges::any_of(choice, [](const auto &name) { return name[0] == u'N'; })
               && (std::ranges::any_of(choice, isChanged) || isAllowedUntilLook(request));
    }

    /// With the block, or with one beside it.
    bool changesWithLook(const QString &name) const {
        return std::ranges::any_of(m_sheet.looks, [&](const FlagLook &look) {
            return isBelowTheSame(look) && (look.endsState || look.changes.contains(name));
        });
    }

    const FlagLook &m_look;
    const TransferSheet &m_sheet;
    const QString &m_untilEnd;
    QList<TransferRequest> m_fromLast; ///< as one comes to them who goes back through the last turn
    std::optional<TransferRequest> m_nearest; ///< above the block
};

/// The blocks that look at a flag, with the rows of the transfers that they mean.
using Meanings = QList<std::pair<FlagLook, QList<int>>>;

/// Where blocks below one transfer also speak of others, only those are sure that end what a
/// transfer is asked for by. Answers the rows of the rest.
QList<int> doubtfulLooks(const TransferSheet &sheet, const Meanings &meanings) {
    const auto above = [&](const FlagLook &look) {
        const TransferRequest *nearest = nullptr;
        for (const TransferRequest &request : sheet.requests)
            if (request.row < look.row && !look.isOnOtherSide(request))
                nearest = &request;
        return nearest && !nearest->goesOn() ? nearest : nullptr;
    };
    QSet<int> mixed; // the rows of those transfers
    for (const auto &[look, meant] : meanings)
        if (const TransferRequest *nearest = above(look);
            nearest && !meant.isEmpty() && !meant.contains(nearest->transfers.first()))
            mixed += nearest->row;
    QList<int> rows;
    for (const auto &[look, meant] : meanings) {
        const TransferRequest *nearest = above(look);
        const auto isSure = [&look, &meant](const TransferRequest &request) {
            return meant.contains(request.transfers.first()) && haveCommon(request.asks, look.ends);
        };
        if (nearest && mixed.contains(nearest->row) && std::ranges::none_of(sheet.requests, isSure))
            rows += look.row;
    }
    return rows;
}

/// What the whole program does with one flag.
struct FlagUse {
    QString flag;
    Meanings meanings;
    int transfers = 0;
    QSet<int> users; ///< transfers, but one for all states of a sequence
    QStringList wishes;
    QSet<int> all, workUntilEnd; ///< transfers that run
    QSet<int> wishEnds;          ///< the looks that end what a transfer is asked for by
    bool isWrittenElsewhere = false;
    QList<TransferRequest> lasting, brief; ///< those that go on, and those that ask once

    /// The flag of a single one stays on until it begins again: somebody may go by that.
    bool needsOwnEnd(const FlagLook &look) const {
        return transfers > 1 || wishEnds.contains(look.row) || (!look.lasts && !look.writes);
    }
};

/// Reads what the whole program does with one flag, and what is to be told of that.
class FlagReader {
public:
    FlagReader(const BuildContext &context, const QString &flag, TransferFaults &faults)
        : m_context(context), m_flag(flag), m_untilEnd(u'C' + flag), m_faults(faults) {}

    FlagUse read(const ProgramFlow &flow) {
        m_use.flag = m_flag;
        const TransferReader reader(m_context, m_flag);
        for (int row = 1; row <= m_context.programa.Cantidadmain(); ++row)
            m_use.transfers += reader.isTransfer(row);
        for (int segment = 0; segment < segment::count; ++segment)
            if (const Runners runners = flow[std::size_t(segment)]; runners != 0) {
                const TransferSheet sheet = reader.read(segment);
                for (const TransferRequest &request : sheet.requests)
                    add(request, segment);
                addLooks(sheet, runners);
            }
        m_use.meanings.removeIf(
            [this](const auto &each) { return !m_use.needsOwnEnd(each.first); });
        return m_use;
    }

private:
    void add(const TransferRequest &request, int segment) {
        // In the first turn the bus is free for the first one. The time is read again anyway.
        const QString atStart = u"B[%1]"_s.arg(m_context.sistema[cell::coldStartFlag]);
        if (request.isPulsed && request.hasPlaces && !request.readsTime && !request.waitsForBus
            && !request.allOf.contains(atStart))
            m_use.brief += request;
        else if (isScanTask(segment) && !request.isPulsed && !request.isAskedInside
                 && (request.conditions.isEmpty() || (request.goesOn() && !request.isSeen)))
            m_use.lasting += request;
        const int sequence = segment::sequenceOf(segment);
        m_use.users += sequence < 0 ? request.row : -1 - sequence;
        for (const QStringList &wishes : request.wishes)
            m_use.wishes += wishes;
        m_use.all += setOf(request.transfers);
        if (request.conditions.contains(m_untilEnd))
            m_use.workUntilEnd += setOf(request.transfers);
        if (request.waitsForBus && request.hasPlaces && !request.asks.isEmpty())
            m_faults.doubledWishes.insert(request.row, request.asks.first().sliced(1));
    }

    void addLooks(const TransferSheet &sheet, Runners runners) {
        const bool alwaysBegins = std::ranges::any_of(sheet.requests, &QStringList::isEmpty,
                                                      &TransferRequest::conditions);
        Meanings meanings;
        for (const FlagLook &look : sheet.looks) {
            // A turn of the blocks may pass before an interrupt looks.
            QList<int> meant = someAreInterrupts(runners)
                                   ? QList<int>()
                                   : MeantTransfers(look, sheet, m_untilEnd).find();
            if (look.writes) // what it works by
                for (const auto &[other, ofOther] : std::as_const(meanings))
                    if (look.openers.contains(other.row))
                        meant = ofOther;
            meanings += {look, meant};
            m_use.isWrittenElsewhere |= look.writes && meant.isEmpty();
            const bool endsWish =
                std::ranges::any_of(sheet.requests, [&](const TransferRequest &request) {
                    return haveCommon(request.asks, look.ends);
                });
            if (endsWish)
                m_use.wishEnds += look.row;
            if (look.isPulsed && !meant.isEmpty()
                && (m_use.transfers > 1 || endsWish || alwaysBegins))
                m_faults.missedEnds.insert(look.row, m_flag);
        }
        for (const int row : doubtfulLooks(sheet, meanings))
            m_faults.doubtfulEnds.insert(row, m_flag);
        m_use.meanings += meanings;
    }

    const BuildContext &m_context;
    const QString &m_flag;
    const QString m_untilEnd;
    TransferFaults &m_faults;
    FlagUse m_use;
};

void markEnds(BuildContext &context, const FlagUse &use, EndBits &bits) {
    for (const auto &[look, meant] : use.meanings) {
        const bool stays = use.workUntilEnd.intersects(setOf(meant));
        // Somebody may let them work by the flag itself.
        const QString bit = meant.isEmpty() || (stays && use.isWrittenElsewhere)
                                ? QString()
                                : bits.of(meant, stays);
        const bool mayBeAnother = meant.isEmpty() ? use.users.size() > 1 : setOf(meant) != use.all;
        const bool isLeftOver = !meant.isEmpty() && !stays;
        if (use.transfers > 1 && bit.isEmpty() && mayBeAnother
            && (isLeftOver || look.endsState || haveCommon(look.ends, use.wishes)))
            context.prepared.transferFaults.sharedEnds.insert(look.row, use.flag);
        for (int index = 0; index < Programa61::operandCount && !bit.isEmpty(); ++index)
            if (context.programa.Main(Programa61::OperandValue + index, look.row) == use.flag)
                context.prepared.ownEnds.insert({look.row, index}, bit);
    }
}

/// Who asks once finds the bus taken by those that go on, and nobody remembers it.
QList<int> lostWishes(const QList<FlagUse> &uses) {
    QList<int> rows;
    for (const FlagUse &use : uses)
        for (const TransferRequest &request : use.brief)
            if (std::ranges::any_of(uses, [&](const FlagUse &other) {
                    return std::ranges::any_of(other.lasting, [&](const TransferRequest &owner) {
                        return !owner.neverWorksWith(request);
                    });
                }))
                rows += request.row;
    return rows;
}

} // namespace

bool endStays(const QString &bit) {
    return bit.isEmpty() || bit.startsWith(decimal(EndBits::staying) + u',');
}

void markTransferEnds(BuildContext &context, const ProgramFlow &flow) {
    const QString &writing = context.sistema[cell::softwareI2cWrite],
                  &reading = context.sistema[cell::softwareI2cRead];
    context.prepared.ownEnds.clear();
    context.prepared.transferFaults = {};
    QList<FlagUse> uses;
    for (const QString &flag : {writing, reading == writing ? QString() : reading})
        if (!flag.isEmpty())
            uses += FlagReader(context, flag, context.prepared.transferFaults).read(flow);
    QList<QList<int>> groups;
    for (const FlagUse &use : std::as_const(uses))
        for (const auto &[look, meant] : use.meanings)
            if (meant.size() > 1 && !groups.contains(meant))
                groups += meant;
    EndBits bits(groups);
    for (const FlagUse &use : std::as_const(uses))
        markEnds(context, use, bits);
    context.prepared.transferFaults.lostWishes = lostWishes(uses);
    for (const auto &[row, bit] : bits.all().asKeyValueRange())
        context.prepared.ownEnds.insert({row, placeOfEnd(context.programa, row)}, bit);
    context.prepared.figures.insert(u"i2cOwnEnds"_s, decimal(bits.ownByteCount()));
    context.prepared.figures.insert(u"i2cEndGroups"_s, decimal(bits.groupByteCount()));
}
