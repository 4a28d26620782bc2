#include "build/codegen/transfer_ends.h"

#include "build/codegen/linked_conditions.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>
#include <ranges>

namespace {

/// Of a transfer or a call: 'B' or 'C' when it only works while its first operand is on, or off.
QChar senseOf(const Programa61 &programa, int row) {
    constexpr qsizetype place = 2; // "WRB", "LLC"
    const QString &code = programa.Main(Programa61::Instruction, row);
    return code.size() > place && QStringView(u"BC").contains(code[place]) ? code[place] : QChar();
}

/// The operand behind those that a transfer has, counted as if it had an enabler.
int placeOfEnd(const Programa61 &programa, int row) {
    return Programa61::operandCount - (senseOf(programa, row).isNull() ? 2 : 1);
}

/// A transfer, or a call of a routine with some.
struct Request {
    int row;
    QList<int> transfers;   ///< with the end of which it is done: their rows
    QStringList conditions; ///< "BGUARDAR": it only works while GUARDAR is on; "C...": while off

    bool worksWhenever(const Request &other) const {
        return std::ranges::all_of(conditions, [&](const QString &condition) {
            return other.conditions.contains(condition);
        });
    }
    bool isAskedForBy(const QStringList &names) const {
        return std::ranges::any_of(conditions, [&](const QString &condition) {
            return names.contains(condition.sliced(1));
        });
    }
};

/// A block that looks at the flag, or switches it.
struct Look {
    int row;
    QList<int> branches;   ///< around it
    bool writes;           ///< the flag
    bool endsState;        ///< by it
    QStringList ends = {}; ///< the booleans that it switches by it
};

struct Sheet {
    QList<Request> requests;
    QList<Look> looks;
};

/// With the end of which all of these are done, the last one first. Those above it matter as far as
/// they may work while it does not; what always works does not belong to what somebody asks for.
QList<int> lastOf(const QList<Request> &fromLast) {
    QList<Request> last;
    for (const Request &request : fromLast)
        if (last.isEmpty()
            || (!request.conditions.isEmpty()
                && std::ranges::none_of(
                    last, [&](const Request &later) { return later.worksWhenever(request); })))
            last += request;
    QList<int> transfers;
    for (const Request &request : std::as_const(last))
        transfers += request.transfers;
    return transfers;
}

template<typename Predicate>
QList<int> lastOf(const QList<Request> &fromLast, Predicate isMeant) {
    QList<Request> meant;
    std::ranges::copy_if(fromLast, std::back_inserter(meant), isMeant);
    return lastOf(meant);
}

/// Reads what the sheets say about one flag.
class SheetReader {
public:
    SheetReader(const BuildContext &context, const QString &flag)
        : m_context(context),
          m_programa(context.programa),
          m_flag(flag),
          m_calls(callsOf(context.sistema, context.programa, context.prepared.aliases)) {}

    bool isTransfer(int row) const {
        const bool reads = operationOf(m_programa, row) == u"RD";
        return usesI2cBus(m_programa, row)
               && m_context.sistema[reads ? cell::softwareI2cRead : cell::softwareI2cWrite]
                      == m_flag;
    }

    Sheet read(int segment, int depth = 0) const {
        Sheet sheet;
        for (Nesting nesting; const int row : blocksIn(m_programa, segment)) {
            nesting.goOn(m_programa, row);
            readLook(row, nesting, sheet.looks);
            const QList<int> transfers = transfersOf(row, depth);
            if (!transfers.isEmpty())
                sheet.requests += Request{row, transfers, conditionsOf(row, nesting)};
        }
        return sheet;
    }

    /// What lets the blocks of a branch run.
    QString conditionOf(int branch) const {
        static const QRegularExpression plain(u"^JP([BC])A"_s);
        const auto code = plain.match(m_programa.Main(Programa61::Instruction, branch));
        return code.hasMatch() && !isLinked(m_programa, branch)
                   ? code.captured(1) + m_programa.Main(Programa61::OperandValue, branch)
                   : u'#' + decimal(branch);
    }

private:
    void readLook(int row, const Nesting &nesting, QList<Look> &looks) const {
        bool names = false, writes = false;
        QStringList switched;
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString &operand = m_programa.Main(Programa61::OperandValue + index, row);
            const bool isOutput = OperandUse::of(m_programa, row, index).writes;
            names |= operand == m_flag;
            writes |= operand == m_flag && isOutput;
            if (operand != m_flag && isOutput)
                switched += operand;
        }
        for (Look &look : looks)
            if (nesting.branches.contains(look.row))
                look.ends += switched;
        if (names)
            looks += Look{row, nesting.branches, writes, operationOf(m_programa, row) == u"CE",
                          switched};
    }

    QList<int> transfersOf(int row, int depth) const {
        constexpr int deepest = 8;
        if (isTransfer(row))
            return {row};
        for (const SegmentCall &call : m_calls)
            if (call.row == row && segment::isRoutine(call.to) && depth < deepest) {
                QList<Request> requests = read(call.to, depth + 1).requests;
                std::ranges::reverse(requests);
                return lastOf(requests);
            }
        return {};
    }

    QStringList conditionsOf(int row, const Nesting &nesting) const {
        QStringList conditions;
        for (const int branch : nesting.branches)
            conditions += conditionOf(branch);
        const QChar sense = senseOf(m_programa, row);
        if (const QString &enabler = m_programa.Main(Programa61::OperandValue, row);
            !sense.isNull() && enabler != u"[VERDADERO]")
            conditions += sense + enabler;
        return conditions;
    }

    const BuildContext &m_context;
    const Programa61 &m_programa;
    const QString m_flag;
    const QList<SegmentCall> m_calls;
};

/// The transfers whose end a block means. None: it may be any.
QList<int> meantBy(const Look &look, const Sheet &sheet, const SheetReader &reader,
                   const QString &untilEnd) {
    QList<Request> fromLast; // as one comes to them who goes back through the last turn
    for (const bool isAbove : {true, false})
        for (const Request &request : sheet.requests | std::views::reverse)
            if ((request.row < look.row) == isAbove)
                fromLast += request;

    // A transfer that works until its own end.
    const bool isCondition = reader.conditionOf(look.row) == untilEnd;
    if (const QList<int> own = lastOf(fromLast,
                                      [&](const Request &request) {
                                          return request.conditions.contains(untilEnd)
                                                 && (isCondition || request.row == look.row);
                                      });
        !own.isEmpty())
        return own;

    if (const QList<int> wished = lastOf(
            fromLast, [&](const Request &request) { return request.isAskedForBy(look.ends); });
        !wished.isEmpty())
        return wished;

    const auto isAlone = [&](int from) {
        return std::ranges::none_of(sheet.requests, [&](const Request &request) {
            return request.row > from && request.row < look.row;
        });
    };
    for (const Look &around : sheet.looks)
        if (look.branches.contains(around.row) && around.row < look.row && isAlone(around.row))
            return meantBy(around, sheet, reader, untilEnd);

    // Those above, down to the next block that looks at the flag.
    int top = -1;
    const QList<int> above = lastOf(fromLast, [&](const Request &request) {
        if (top < 0) {
            top = 0;
            for (const Look &other : sheet.looks)
                if (other.row <= request.row)
                    top = other.row;
        }
        return request.row < look.row && request.row >= top;
    });
    if (!above.isEmpty() || sheet.requests.size() != 1)
        return above;
    return sheet.requests.first().transfers;
}

/// Gives bits to transfers, of which several may share one.
class EndBits {
public:
    explicit EndBits(int &count) : m_count(count) {}

    /// The bit that tells the ends of these, and of no others. Empty: there cannot be one.
    QString of(const QList<int> &transfers) {
        const QString bit = m_bits.value(transfers.first());
        if (bit.isEmpty()
            && std::ranges::none_of(transfers, [&](int row) { return m_bits.contains(row); }))
            return give(transfers);
        const QList<int> sharing = m_bits.keys(bit);
        return std::ranges::is_permutation(sharing, transfers) ? bit : QString();
    }

    const QHash<int, QString> &all() const { return m_bits; }

private:
    QString give(const QList<int> &transfers) {
        constexpr int bitsInByte = 8;
        const QString bit = u"%1,I2CFIN%2_"_s.arg(m_count % bitsInByte).arg(m_count / bitsInByte);
        ++m_count;
        for (const int row : transfers)
            m_bits.insert(row, bit);
        return bit;
    }

    int &m_count;
    QHash<int, QString> m_bits; ///< by the rows of the transfers
};

void markEnds(BuildContext &context, const ProgramFlow &flow, const QString &flag, int &bitCount) {
    const Programa61 &programa = context.programa;
    const SheetReader reader(context, flag);
    int count = 0;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        count += reader.isTransfer(row);
    if (count < 2)
        return;

    const QString untilEnd = u'C' + flag;
    QList<std::pair<Look, QList<int>>> meanings;
    QSet<int> users; // transfers, but one for all states of a sequence
    QStringList wishes;
    QSet<int> workUntilEnd;
    bool isWrittenElsewhere = false;
    for (int segment = 0; segment < segment::count; ++segment) {
        const Runners runners = flow[std::size_t(segment)];
        const Sheet sheet = runners == 0 ? Sheet() : reader.read(segment);
        for (const Request &request : sheet.requests) {
            const int sequence = segment::sequenceOf(segment);
            users += sequence < 0 ? request.row : -1 - sequence;
            for (const QString &condition : request.conditions)
                wishes += condition.sliced(1);
            if (request.conditions.contains(untilEnd))
                workUntilEnd += QSet(request.transfers.cbegin(), request.transfers.cend());
        }
        for (const Look &look : sheet.looks) {
            // A turn of the blocks may pass before an interrupt looks.
            const QList<int> meant =
                someAreInterrupts(runners) ? QList<int>() : meantBy(look, sheet, reader, untilEnd);
            isWrittenElsewhere |= look.writes && meant.isEmpty();
            meanings += {look, meant};
        }
    }
    if (!isWrittenElsewhere) // or somebody lets them work by the flag itself
        workUntilEnd.clear();

    // Who waits for a single one goes first.
    std::ranges::stable_sort(meanings, {}, [](const auto &each) { return each.second.size(); });
    EndBits bits(bitCount);
    for (const auto &[look, meant] : std::as_const(meanings)) {
        const QString bit =
            meant.isEmpty() || workUntilEnd.intersects(QSet(meant.cbegin(), meant.cend()))
                ? QString()
                : bits.of(meant);
        const auto isWish = [&](const QString &name) { return wishes.contains(name); };
        if (bit.isEmpty() && users.size() > 1
            && (look.endsState || std::ranges::any_of(look.ends, isWish)))
            context.prepared.sharedEnds.insert(look.row, flag);
        for (int index = 0; index < Programa61::operandCount && !bit.isEmpty(); ++index)
            if (programa.Main(Programa61::OperandValue + index, look.row) == flag)
                context.prepared.ownEnds.insert({look.row, index}, bit);
    }
    for (const auto &[row, bit] : bits.all().asKeyValueRange())
        context.prepared.ownEnds.insert({row, placeOfEnd(programa, row)}, bit);
}

} // namespace

void markTransferEnds(BuildContext &context, const ProgramFlow &flow) {
    const QString &writing = context.sistema[cell::softwareI2cWrite],
                  &reading = context.sistema[cell::softwareI2cRead];
    context.prepared.ownEnds.clear();
    context.prepared.sharedEnds.clear();
    int bitCount = 0;
    for (const QString &flag : QSet{writing, reading})
        if (!flag.isEmpty())
            markEnds(context, flow, flag, bitCount);
    constexpr int bitsInByte = 8;
    context.prepared.figures.insert(u"i2cOwnEnds"_s,
                                    decimal((bitCount + bitsInByte - 1) / bitsInByte));
}
