#include "build/codegen/transfer_requests.h"

#include "build/codegen/linked_conditions.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

QString oppositeCondition(const QString &condition) {
    return (condition.startsWith(u'B') ? u'C' : u'B') + condition.sliced(1);
}

} // namespace

struct TransferReader::Branch {
    int opener; ///< its row
    QString condition;
    QStringList wishes;
    int firstItem = 0; ///< of a selector, which has the operand that all items share

    void turnOver() {
        condition = oppositeCondition(condition);
        for (QString &wish : wishes)
            wish = oppositeCondition(wish);
    }
};

bool TransferRequest::worksWhenever(const TransferRequest &other) const {
    return std::ranges::all_of(
        conditions, [&](const QString &condition) { return other.conditions.contains(condition); });
}

bool TransferRequest::neverWorksWith(const TransferRequest &other) const {
    return std::ranges::any_of(conditions, [&](const QString &condition) {
        return other.conditions.contains(oppositeCondition(condition));
    });
}

bool TransferRequest::isChosenWith(const TransferRequest &other) const {
    const auto comesFrom = [&](const QString &source) {
        for (const auto &[wish, sources] : other.sources.asKeyValueRange())
            if (!this->sources.contains(wish) && sources.contains(source))
                return true;
        return false;
    };
    for (const auto &[wish, own] : sources.asKeyValueRange())
        if (!other.sources.contains(wish) && std::ranges::any_of(own, comesFrom))
            return true;
    return false;
}

QList<int> lastOf(const QList<TransferRequest> &fromLast) {
    QList<TransferRequest> last;
    for (const TransferRequest &request : fromLast)
        if (last.isEmpty()
            || (!request.conditions.isEmpty()
                && std::ranges::none_of(last, [&](const TransferRequest &later) {
                       return later.worksWhenever(request);
                   })))
            last += request;
    QList<int> transfers;
    for (const TransferRequest &request : std::as_const(last))
        transfers += request.transfers;
    return transfers;
}

TransferReader::TransferReader(const BuildContext &context, const QString &flag)
    : m_context(context),
      m_programa(context.programa),
      m_flag(flag),
      m_calls(callsOf(context.sistema, context.programa, context.prepared.aliases)) {
    for (int row = 1; row <= m_programa.Cantidadmain(); ++row) {
        QStringList read, written;
        for (int index = 0; index < Programa61::operandCount; ++index)
            (OperandUse::of(m_programa, row, index).writes ? written : read) += operand(row, index);
        // Numbers, wires, the flag and what the system gives are common to many.
        read.removeIf([&](const QString &name) {
            return name.isEmpty() || !name[0].isLetter() || name == flag;
        });
        for (const QString &name : std::as_const(written))
            if (!isWire(name))
                m_sources[name] += read;
    }
}

bool TransferReader::isTransfer(int row) const {
    const bool reads = operationOf(m_programa, row) == u"RD";
    return usesI2cBus(m_programa, row)
           && m_context.sistema[reads ? cell::softwareI2cRead : cell::softwareI2cWrite] == m_flag;
}

TransferSheet TransferReader::read(int segment, int depth) const {
    TransferSheet sheet;
    QList<Branch> branches;
    Nesting nesting;
    for (const int row : blocksIn(m_programa, segment)) {
        const qsizetype depthBefore = nesting.branches.size();
        nesting.goOn(m_programa, row);
        branches.resize(nesting.branches.size());
        if (nesting.branches.size() > depthBefore)
            branches.last() = {row, conditionOf(row), wishesOf(row)};
        else if (structureOf(m_programa, row) == Structure::Alternative && !branches.isEmpty())
            branches.last().turnOver();
        else if (nesting.branches.endsWith(row)) { // an item of a selector
            branches.last().condition = u'B' + decimal(row);
            if (branches.last().firstItem == 0)
                branches.last().firstItem = row;
        }
        const qsizetype looksBefore = sheet.looks.size();
        readLook(row, branches, sheet.looks);
        if (sheet.looks.size() > looksBefore && !sheet.requests.isEmpty())
            sheet.requests.last().isSeen = true;

        TransferRequest request = requestOf(row, depth);
        const QList<int> &transfers = request.transfers;
        if (transfers.isEmpty())
            continue;
        for (const Branch &branch : std::as_const(branches)) {
            request.openers += branch.opener;
            request.conditions += branch.condition;
            request.aroundWishes += branch.wishes;
        }
        const int asking = isItemPlaceholder(operand(row, 0)) && !branches.isEmpty()
                               ? branches.last().firstItem
                               : row;
        if (!senseOfTransfer(m_programa, asking).isNull() && operand(asking, 0) != u"[VERDADERO]") {
            request.conditions += conditionOf(asking);
            (needsAll(asking) ? request.needs : request.wishes) = wishesOf(asking);
        }
        for (const QString &wish : request.wishes + request.needs + request.aroundWishes)
            request.sources.insert(wish, m_sources.value(wish.sliced(1)));
        request.hasPlaces =
            !m_programa.Main(Programa61::Instruction, transfers.last()).contains(u'Ñ');
        request.saves = request.hasPlaces && operationOf(m_programa, transfers.last()) == u"WR";
        request.readsTime = readsTime(transfers.last());
        for (const Branch &branch : std::as_const(branches))
            if (structureOf(m_programa, branch.opener) == Structure::Selector)
                request.sources.insert(branch.condition, {decimal(branch.opener)});
        sheet.requests += request;
    }
    return sheet;
}

QString TransferReader::conditionOf(int row) const {
    const QChar sense = senseOfTransfer(m_programa, row);
    return sense.isNull() || isLinked(m_programa, row) || isWire(operand(row, 0))
               ? u'B' + decimal(row)
               : sense + operand(row, 0);
}

QStringList TransferReader::wishesOf(int row) const {
    if (!senseOfTransfer(m_programa, row).isNull() && !isLinked(m_programa, row)
        && !isWire(operand(row, 0)))
        return {conditionOf(row)};
    QStringList wishes;
    for (int other = lineOf(row); other <= row; ++other)
        for (const int index : {0, 1}) {
            constexpr int firstKind = 3; // "ANBC"
            const QString kind =
                mid(m_programa.Main(Programa61::Instruction, other), firstKind + index, 1);
            if ((kind == u"B" || kind == u"C") && !OperandUse::of(m_programa, other, index).writes)
                wishes += kind + operand(other, index);
        }
    return wishes;
}

QStringList TransferReader::endedBy(int row) const {
    const QString operation = operationOf(m_programa, row);
    constexpr int output = 2; // of a block that joins two booleans
    if (operation == u"RS" || operation == u"ST")
        return {(operation == u"RS" ? u'B' : u'C') + operand(row, 1)};
    if (operation == u"AN"
        && (operand(row, output) == operand(row, 0) || operand(row, output) == operand(row, 1)))
        return {u'B' + operand(row, output)};
    return {};
}

void TransferReader::readLook(int row, const QList<Branch> &branches,
                              QList<FlagLook> &looks) const {
    QList<int> whileTrue; // the branches that run while their condition says so
    for (const Branch &branch : branches)
        if (branch.condition.startsWith(u'B'))
            whileTrue += branch.opener;
    FlagLook own{row, whileTrue, false, operationOf(m_programa, row) == u"CE", endedBy(row)};
    bool names = false;
    for (int index = 0; index < Programa61::operandCount; ++index) {
        const bool isFlag = operand(row, index) == m_flag;
        names |= isFlag;
        own.writes |= isFlag && OperandUse::of(m_programa, row, index).writes;
    }
    const bool isWired = isWire(operand(row, 0));
    for (FlagLook &look : looks)
        if (whileTrue.contains(look.row) || (isWired && lineOf(row) == lineOf(look.row))) {
            look.ends += own.ends;
            look.endsState |= own.endsState;
        }
    if (names)
        looks += own;
}

bool TransferReader::needsAll(int row) const {
    for (int other = lineOf(row); other < row; ++other)
        if (operationOf(m_programa, other) == u"AN")
            return true;
    return false;
}

TransferRequest TransferReader::requestOf(int row, int depth) const {
    constexpr int deepest = 8;
    if (isTransfer(row))
        return {row, {row}};
    for (const SegmentCall &call : m_calls)
        if (call.row == row && depth < deepest
            && (segment::isRoutine(call.to) || segment::moduleOf(call.to) >= 0)) {
            TransferSheet called = read(call.to, depth + 1);
            std::ranges::reverse(called.requests);
            return {.row = row,
                    .transfers = lastOf(called.requests),
                    .isSeen = !called.looks.isEmpty()};
        }
    return {row, {}};
}

bool TransferReader::readsTime(int transfer) const {
    const int device = senseOfTransfer(m_programa, transfer).isNull() ? 2 : 3;
    const auto real = [&](const QString &name) {
        return Aliastoreal(m_context.prepared.aliases, name).text;
    };
    return operationOf(m_programa, transfer) == u"RD"
           && real(operand(transfer, device)) == real(u"[RTC_DSXX]"_s);
}

QChar senseOfTransfer(const Programa61 &programa, int row) {
    constexpr qsizetype place = 2; // "WRB", "LLC"
    const QString &code = programa.Main(Programa61::Instruction, row);
    return code.size() > place && QStringView(u"BC").contains(code[place]) ? code[place] : QChar();
}
