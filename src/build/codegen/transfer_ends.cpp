#include "build/codegen/transfer_ends.h"

#include "build/codegen/transfer_requests.h"
#include "platform/numbers.h"

#include <algorithm>
#include <ranges>

namespace {

/// The operand behind those that a transfer has, counted as if it had an enabler.
int placeOfEnd(const Programa61 &programa, int row) {
    return Programa61::operandCount - (senseOfTransfer(programa, row).isNull() ? 2 : 1);
}

bool haveCommon(const QStringList &names, const QStringList &others) {
    return std::ranges::any_of(names, [&](const QString &name) { return others.contains(name); });
}

template<typename Predicate>
QList<int> lastOf(const QList<TransferRequest> &fromLast, Predicate isMeant) {
    QList<TransferRequest> meant;
    std::ranges::copy_if(fromLast, std::back_inserter(meant), isMeant);
    return lastOf(meant);
}

/// The transfers whose end a block means. None: it may be any.
QList<int> meantBy(const FlagLook &look, const TransferSheet &sheet, const QString &untilEnd) {
    QList<TransferRequest> fromLast; // as one comes to them who goes back through the last turn
    for (const bool isAbove : {true, false})
        for (const TransferRequest &request : sheet.requests | std::views::reverse)
            if ((request.row < look.row) == isAbove)
                fromLast += request;

    // A transfer that works until its own end.
    if (const QList<int> own =
            lastOf(fromLast,
                   [&](const TransferRequest &request) {
                       return request.conditions.contains(untilEnd)
                              && (request.row == look.row || request.openers.contains(look.row));
                   });
        !own.isEmpty())
        return own;

    // The ones that are no longer wanted then, or that the block right above it has meant so.
    const auto wishedIn = [&](const QStringList &ends) {
        return lastOf(fromLast, [&](const TransferRequest &request) {
            return haveCommon(request.wishes, ends);
        });
    };
    const auto isAlone = [&](int from) {
        return std::ranges::none_of(sheet.requests, [&](const TransferRequest &request) {
            return request.row > from && request.row < look.row;
        });
    };
    if (const QList<int> wished = wishedIn(look.ends); !wished.isEmpty())
        return wished;
    for (const FlagLook &above : sheet.looks | std::views::reverse)
        if (above.row < look.row && isAlone(above.row))
            if (const QList<int> wished = wishedIn(above.ends); !wished.isEmpty())
                return wished;
    // A branch may be wanted for a save in it. What else goes on there has no part in its end.
    const auto endsByItself = [&](const TransferRequest &request) {
        return std::ranges::any_of(sheet.looks, [&](const FlagLook &other) {
            return other.row < look.row && haveCommon(request.wishes, other.ends);
        });
    };
    if (const QList<int> wished = lastOf(fromLast,
                                         [&](const TransferRequest &request) {
                                             return haveCommon(request.aroundWishes, look.ends)
                                                    && request.saves && !endsByItself(request);
                                         });
        !wished.isEmpty())
        return wished;

    for (const FlagLook &around : sheet.looks)
        if (around.row < look.row && look.openers.contains(around.row) && isAlone(around.row))
            return meantBy(around, sheet, untilEnd);

    // The one above it, in whatever branch. If others stand above that, and nobody has looked at
    // the flag since, it may speak of them too: one of them was chosen, or a state waits for all.
    const TransferRequest *nearest = nullptr;
    int lastLook = 0;
    const QList<int> above = lastOf(fromLast, [&](const TransferRequest &request) {
        if (request.row >= look.row)
            return false;
        if (!nearest) {
            nearest = &request;
            for (const FlagLook &other : sheet.looks)
                if (other.row <= request.row)
                    lastLook = other.row;
        }
        if (nearest == &request)
            return true;
        const bool isPulse =
                       request.conditions.value(request.conditions.size() - 1).indexOf(u'[') == 1,
                   isInBranch = std::ranges::all_of(look.openers, [&](int opener) {
                       return opener == look.row || request.openers.contains(opener);
                   });
        const bool isChoice = request.neverWorksWith(*nearest) || request.isChosenWith(*nearest),
                   isAwaited = look.endsState && request.saves && !isPulse;
        return request.row >= lastLook && isInBranch && request.hasPlaces == nearest->hasPlaces
               && (isAwaited || isChoice);
    });
    if (nearest || sheet.requests.size() != 1)
        return above;
    return sheet.requests.first().transfers;
}

/// Gives bits to transfers. The last one of a byte tells the end of any of several; the one before
/// it stays until it is switched off.
class EndBits {
public:
    /// The bit that tells the ends of these, and of no others. Empty: there cannot be one.
    QString of(const QList<int> &transfers, bool stays) {
        const QString bit = m_bits.value(transfers.first());
        if (bit.isEmpty()
            && std::ranges::none_of(transfers, [&](int row) { return m_bits.contains(row); }))
            return give(transfers, stays);
        return std::ranges::is_permutation(m_bits.keys(bit), transfers) ? bit : QString();
    }

    const QHash<int, QString> &all() const { return m_bits; }
    int byteCount() const {
        return std::max({(m_single + staying - 1) / staying, m_staying, m_joined});
    }

private:
    static constexpr int staying = 6, joined = 7;

    QString give(const QList<int> &transfers, bool stays) {
        int bit = 0, byte = 0;
        if (transfers.size() > 1) {
            bit = joined;
            byte = m_joined++;
        } else if (stays) {
            bit = staying;
            byte = m_staying++;
        } else {
            bit = m_single % staying;
            byte = m_single++ / staying;
        }
        const QString name = u"%1,I2CFIN%2_"_s.arg(bit).arg(byte);
        for (const int row : transfers)
            m_bits.insert(row, name);
        return name;
    }

    int m_single = 0, m_staying = 0, m_joined = 0;
    QHash<int, QString> m_bits; ///< by the rows of the transfers
};

void markEnds(BuildContext &context, const ProgramFlow &flow, const QString &flag, EndBits &bits) {
    const Programa61 &programa = context.programa;
    const TransferReader reader(context, flag);
    int count = 0;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        count += reader.isTransfer(row);
    if (count == 0)
        return;

    const QString untilEnd = u'C' + flag;
    QList<std::pair<FlagLook, QList<int>>> meanings;
    QSet<int> users; // transfers, but one for all states of a sequence
    QStringList wishes;
    QSet<int> all, workUntilEnd;
    bool isWrittenElsewhere = false;
    for (int segment = 0; segment < segment::count; ++segment) {
        const Runners runners = flow[std::size_t(segment)];
        const TransferSheet sheet = runners == 0 ? TransferSheet() : reader.read(segment);
        for (const TransferRequest &request : sheet.requests) {
            const int sequence = segment::sequenceOf(segment);
            users += sequence < 0 ? request.row : -1 - sequence;
            wishes += request.wishes + request.aroundWishes;
            all += QSet(request.transfers.cbegin(), request.transfers.cend());
            if (request.conditions.contains(untilEnd))
                workUntilEnd += QSet(request.transfers.cbegin(), request.transfers.cend());
        }
        for (const FlagLook &look : sheet.looks) {
            // A turn of the blocks may pass before an interrupt looks.
            const QList<int> meant =
                someAreInterrupts(runners) ? QList<int>() : meantBy(look, sheet, untilEnd);
            isWrittenElsewhere |= look.writes && meant.isEmpty();
            meanings += {look, meant};
        }
    }
    if (count < 2 && !isWrittenElsewhere)
        return;

    // Who waits for a single one goes first.
    std::ranges::stable_sort(meanings, {}, [](const auto &each) { return each.second.size(); });
    for (const auto &[look, meant] : std::as_const(meanings)) {
        const bool stays = workUntilEnd.intersects(QSet(meant.cbegin(), meant.cend()));
        // Somebody may let them work by the flag itself.
        const QString bit =
            meant.isEmpty() || (stays && isWrittenElsewhere) ? QString() : bits.of(meant, stays);
        const bool mayBeAnother =
            meant.isEmpty() ? users.size() > 1 : QSet(meant.cbegin(), meant.cend()) != all;
        if (bit.isEmpty() && mayBeAnother && (look.endsState || haveCommon(look.ends, wishes)))
            context.prepared.sharedEnds.insert(look.row, flag);
        for (int index = 0; index < Programa61::operandCount && !bit.isEmpty(); ++index)
            if (programa.Main(Programa61::OperandValue + index, look.row) == flag)
                context.prepared.ownEnds.insert({look.row, index}, bit);
    }
}

} // namespace

bool hasOwnEnd(const Prepared &prepared, const Programa61 &programa, int transfer) {
    return prepared.ownEnds.contains({transfer, placeOfEnd(programa, transfer)});
}

void markTransferEnds(BuildContext &context, const ProgramFlow &flow) {
    const QString &writing = context.sistema[cell::softwareI2cWrite],
                  &reading = context.sistema[cell::softwareI2cRead];
    context.prepared.ownEnds.clear();
    context.prepared.sharedEnds.clear();
    EndBits bits;
    for (const QString &flag : QSet{writing, reading})
        if (!flag.isEmpty())
            markEnds(context, flow, flag, bits);
    for (const auto &[row, bit] : bits.all().asKeyValueRange())
        context.prepared.ownEnds.insert({row, placeOfEnd(context.programa, row)}, bit);
    context.prepared.figures.insert(u"i2cOwnEnds"_s, decimal(bits.byteCount()));
}
