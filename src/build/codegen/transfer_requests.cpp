#include "build/codegen/transfer_requests.h"

#include "build/codegen/linked_conditions.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "platform/numbers.h"

#include <algorithm>
#include <ranges>

QString oppositeCondition(const QString &condition) {
    return (condition.startsWith(u'B') ? u'C' : u'B') + condition.sliced(1);
}

namespace {

template<typename List>
bool includes(const List &list, const List &others) {
    return std::ranges::all_of(others, [&](const auto &each) { return list.contains(each); });
}

QStringList commonOf(QStringList names, const QStringList &others) {
    names.removeIf([&](const QString &name) { return !others.contains(name); });
    return names;
}

} // namespace

bool haveCommon(const QStringList &names, const QStringList &others) {
    return std::ranges::any_of(names, [&](const QString &name) { return others.contains(name); });
}

struct TransferReader::Branch {
    int opener; ///< its row
    QString condition;
    QStringList wishes;
    QStringList decidedBy; ///< what the condition is worked out from
    int firstItem = 0;     ///< of a selector, which has the operand that all items share
    bool isPulsed = false;

    void turnOver() {
        condition = oppositeCondition(condition);
        isPulsed = false;
        for (QString &wish : wishes)
            wish = oppositeCondition(wish);
    }
};

bool TransferRequest::worksWhenever(const TransferRequest &other) const {
    return includes(other.conditions, conditions);
}

bool TransferRequest::neverWorksWith(const TransferRequest &other) const {
    // "BPAGINA#5=1" and "BPAGINA#5=2"
    const auto areOtherValues = [](const QString &one, const QString &two) {
        const qsizetype value = one.indexOf(u'=') + 1;
        return value > 0 && one != two && one.startsWith(u'B')
               && one.first(value) == two.first(std::min(value, two.size()));
    };
    return std::ranges::any_of(conditions, [&](const QString &condition) {
        return other.conditions.contains(oppositeCondition(condition))
               || std::ranges::any_of(other.conditions, [&](const QString &another) {
                      return areOtherValues(condition, another);
                  });
    });
}

bool FlagLook::isOnOtherSide(const TransferRequest &request) const {
    return std::ranges::any_of(conditions, [&](const QString &condition) {
        return request.conditions.first(request.openers.size())
            .contains(oppositeCondition(condition));
    });
}

QStringList TransferRequest::choiceWith(const TransferRequest &other) const {
    QStringList own, others;
    for (const auto &[wish, names] : sources.asKeyValueRange())
        if (!other.sources.contains(wish))
            own += names;
    for (const auto &[wish, names] : other.sources.asKeyValueRange())
        if (!sources.contains(wish))
            others += names;
    return commonOf(own, others);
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
    std::ranges::sort(transfers);
    const auto again = std::ranges::unique(transfers);
    transfers.erase(again.begin(), again.end());
    return transfers;
}

TransferReader::TransferReader(const BuildContext &context, const QString &flag)
    : m_context(context),
      m_programa(context.programa),
      m_flag(flag),
      m_calls(callsOf(context.sistema, context.programa, context.prepared.aliases)),
      m_pulses(context) {
    for (int row = 1; row <= m_programa.Cantidadmain(); ++row) {
        const QStringList read = namesIn(row, false);
        for (const QString &name : read)
            ++m_readers[name.sliced(1)];
        for (const QString &name : namesIn(row, true))
            if (!isWire(name.sliced(1))) {
                m_sources[name.sliced(1)] += read;
                m_writers[name] += row;
            }
    }
}

QStringList TransferReader::namesIn(int row, bool areWritten) const {
    QStringList names;
    for (int index = 0; index < Programa61::operandCount; ++index)
        if (const auto use = OperandUse::of(m_programa, row, index);
            use.writes == areWritten && !operand(row, index).isEmpty())
            names += (use.kind == u'B' ? u'B' : u'N') + operand(row, index);
    return names;
}

QStringList TransferReader::sourcesOf(QStringList names) const {
    for (qsizetype place = 0; place < names.size(); ++place)
        for (const QString &source : m_sources.value(names[place].sliced(1)))
            // Numbers, wires, the flag and what the system gives are common to many.
            if (source[1].isLetter() && source.sliced(1) != m_flag && !names.contains(source))
                names += source;
    return names;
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
    QStringList written, turned; // by the branches that they let work
    for (const int row : blocksIn(m_programa, segment)) {
        written += namesIn(row, true);
        const qsizetype depthBefore = nesting.branches.size();
        nesting.goOn(m_programa, row);
        branches.resize(nesting.branches.size());
        if (nesting.branches.size() > depthBefore)
            branches.last() = openedBy(row);
        else if (structureOf(m_programa, row) == Structure::Alternative && !branches.isEmpty()) {
            branches.last().turnOver();
            for (FlagLook &look : sheet.looks)
                look.lasts |= look.row == branches.last().opener;
        } else if (nesting.branches.endsWith(row)) { // an item of a selector
            branches.last().condition = u'B' + decimal(row);
            if (branches.last().firstItem == 0)
                branches.last().firstItem = row;
        }
        readChange(row, branches, sheet.changes);
        for (const Branch &branch : branches)
            if (haveCommon(branch.decidedBy, namesIn(row, true)))
                turned += branch.condition.sliced(1);
        const qsizetype looksBefore = sheet.looks.size();
        readLook(row, branches, sheet.looks);
        if (sheet.looks.size() > looksBefore && !sheet.requests.isEmpty())
            for (TransferRequest &request : sheet.requests)
                request.isSeen |= request.row == sheet.requests.last().row
                                  || request.neverWorksWith(sheet.requests.last());

        if (TransferRequest request = requestOf(row, depth); !request.transfers.isEmpty()) {
            readDevice(request);
            readWishes(request, branches);
            sheet.requests += request;
        }
    }
    for (TransferRequest &request : sheet.requests)
        request.isPulsed |= std::ranges::any_of(
            sheet.changes, [&](const auto &change) { return takesBack(change, request); });
    readAsks(sheet);
    for (FlagLook &look : sheet.looks)
        look.conditions.removeIf(
            [&](const QString &condition) { return turned.contains(condition.sliced(1)); });
    if (runsOnPulses(segment))
        for (FlagLook &look : sheet.looks)
            look.isPulsed = true;
    for (TransferRequest &request : sheet.requests)
        for (const QString &wish : closestOf(request.wishes))
            request.isOlder |=
                m_sources.contains(wish.sliced(1)) && !written.contains(u'B' + wish.sliced(1));
    return sheet;
}

TransferReader::Branch TransferReader::openedBy(int row) const {
    const Causes causes = causesOf(wishesOf(row), row);
    QStringList decidedBy;
    for (const QString &name : causes.names)
        decidedBy += u'B' + name.sliced(1);
    for (const int giver : causes.givers)
        decidedBy += namesIn(giver, false);
    for (int before = lineOf(row); before < row; ++before)
        decidedBy += namesIn(before, false);
    decidedBy.removeIf(
        [](const QString &name) { return isWire(name.sliced(1)) || name[1].isDigit(); });
    return {row, sideOf(row), causes.names, decidedBy, 0, waitsForPulse(row)};
}

void TransferReader::readDevice(TransferRequest &request) const {
    const int transfer = request.transfers.last();
    constexpr int device = 2; // behind its enabler, if it has one
    const int enablers = senseOfTransfer(m_programa, transfer).isNull() ? 0 : 1;
    const auto real = [&](const QString &name) {
        return Aliastoreal(m_context.prepared.aliases, name).text;
    };
    const bool writes = operationOf(m_programa, transfer) == u"WR";
    request.hasPlaces = !m_programa.Main(Programa61::Instruction, transfer).contains(u'Ñ');
    request.saves = request.hasPlaces && writes;
    request.readsTime =
        !writes && real(operand(transfer, enablers + device)) == real(u"[RTC_DSXX]"_s);
}

void TransferReader::readWishes(TransferRequest &request, const QList<Branch> &branches) const {
    for (const Branch &branch : branches) {
        request.openers += branch.opener;
        request.conditions += branch.condition;
        if (structureOf(m_programa, branch.opener) == Structure::Selector)
            request.sources.insert(branch.condition, {u'N' + decimal(branch.opener)});
        addSources(branch.opener, branch.condition, request.sources);
    }
    const int asking = isItemPlaceholder(operand(request.row, 0)) && !branches.isEmpty()
                           ? branches.last().firstItem
                           : request.row;
    const bool canAsk = !senseOfTransfer(m_programa, asking).isNull();
    if (hasEnabler(asking)) {
        request.conditions += sideOf(asking);
        request.wishes += causesOf(wishesOf(asking), asking).names;
    } else {
        request.wishes += QStringList();
    }
    for (const Branch &branch : branches | std::views::reverse)
        request.wishes += branch.wishes;
    if (canAsk && (needsAll(asking) || wishesOf(asking).size() == 1))
        request.allOf += wishesOf(asking);
    for (const Branch &branch : branches)
        request.allOf += needsAll(branch.opener) ? branch.wishes : branch.wishes.mid(0, 1);
    const Causes causes = causesOf(request.allOf, request.row);
    request.allOf = request.conditions + causes.names + causes.sides;
    request.givers = causes.givers;
    for (const int row : request.openers + QList{asking})
        if (isWire(operand(row, 0)) && isComparison(operationOf(m_programa, row - 1)))
            request.givers += row - 1;
    request.isPulsed |= causes.havePulse;
    const auto isBus = [&](const QString &name) {
        return Aliastoreal(m_context.prepared.aliases, name.sliced(1)).text == u"I2CCTL_";
    };
    for (const int giver : std::as_const(request.givers))
        request.waitsForBus |= std::ranges::any_of(namesIn(giver, false), isBus);
    request.isPulsed |=
        (canAsk && waitsForPulse(asking)) || std::ranges::any_of(branches, &Branch::isPulsed);

    for (const QString &wish : std::as_const(request.wishes) | std::views::join)
        request.sources.insert(wish, sourcesOf({wish}));
    if (canAsk)
        addSources(asking, conditionOf(asking), request.sources);
}

void TransferReader::addSources(int row, const QString &condition,
                                QHash<QString, QStringList> &sources) const {
    for (int before = lineOf(row); before < row; ++before)
        sources[condition] += sourcesOf(namesIn(before, false));
}

QString TransferReader::conditionOf(int row) const {
    const QChar sense = senseOfTransfer(m_programa, row);
    return sense.isNull() || isLinked(m_programa, row) || isWire(operand(row, 0))
               ? u'B' + decimal(row)
               : sense + operand(row, 0);
}

QString TransferReader::sideOf(int row) const {
    const QString condition = conditionOf(row);
    if (isWire(operand(row, 0)) && row - 1 == lineOf(row)
        && isComparison(operationOf(m_programa, row - 1)))
        return senseOfTransfer(m_programa, row) + nameOfResult(row - 1);
    if (const int giver = writerAbove(condition, row); giver > 0)
        return switches(giver) ? condition : condition.first(1) + nameOfResult(giver);
    const QList<int> writers = m_pulses.writersOf(condition.sliced(1));
    const QString given = writers.size() == 1 ? nameOfResult(writers.first()) : QString();
    return given.contains(u'=') ? condition.first(1) + given : condition; // by another sheet
}

QString TransferReader::nameOfResult(int giver) const {
    constexpr int output = 2;
    const QString &number = operand(giver, 0),
                  constant = Aliastoreal(m_context.prepared.aliases, operand(giver, 1)).text;
    if (operationOf(m_programa, giver) != u"EQ" || kindInCode(m_programa, giver, 1) != u"K"
        || kindInCode(m_programa, giver, output) != u"B")
        return decimal(giver);
    const QList<int> writers = m_writers.value(u'N' + number);
    const auto behind = std::ranges::lower_bound(writers, giver);
    return u"%1#%2=%3"_s.arg(number)
        .arg(behind == writers.begin() ? 0 : *std::prev(behind))
        .arg(constant);
}

QStringList TransferReader::wishesOf(int row) const {
    if (!senseOfTransfer(m_programa, row).isNull() && !isLinked(m_programa, row)
        && !isWire(operand(row, 0)))
        return {conditionOf(row)};
    QStringList wishes;
    for (int other = lineOf(row); other <= row; ++other)
        for (const int index : {0, 1}) {
            const QString kind = kindInCode(m_programa, other, index);
            if ((kind == u"B" || kind == u"C") && !OperandUse::of(m_programa, other, index).writes)
                wishes += kind + operand(other, index);
        }
    return wishes;
}

QStringList TransferReader::endedBy(int row) const {
    const QString operation = operationOf(m_programa, row);
    constexpr int output = 2; // of a block that joins two booleans
    if (switches(row))
        return {(operation == u"RS" ? u'B' : u'C') + operand(row, 1)};
    if (operation == u"AN"
        && (operand(row, output) == operand(row, 0) || operand(row, output) == operand(row, 1)))
        return {u'B' + operand(row, output)};
    return {};
}

bool TransferReader::isDoneOnce(int row) const {
    static const QStringList switches = u"RS ST CE MK"_s.split(u' ');
    const QStringList read = namesIn(row, false);
    return switches.contains(operationOf(m_programa, row))
           || std::ranges::any_of(namesIn(row, true), [&](const QString &name) {
                  return name.startsWith(u'N') && read.contains(name);
              });
}

void TransferReader::readLook(int row, const QList<Branch> &branches,
                              QList<FlagLook> &looks) const {
    QList<int> whileTrue; // the branches that run while their condition says so
    FlagLook own{
        .row = row, .endsState = operationOf(m_programa, row) == u"CE", .ends = endedBy(row)};
    const bool opens = !branches.isEmpty() && branches.last().opener == row;
    own.lasts = conditionOf(row) != u'B' + m_flag || (!opens && !isDoneOnce(row));
    own.changes = namesIn(row, true);
    own.writes = own.changes.contains(u'B' + m_flag);
    for (const Branch &branch : branches) {
        own.openers += branch.opener;
        if (branch.condition.startsWith(u'B'))
            whileTrue += branch.opener;
        if (branch.condition != u'B' + m_flag)
            own.conditions += branch.condition;
        const auto isOpener = [&](const FlagLook &look) { return look.row == branch.opener; };
        own.isPulsed |=
            branch.isPulsed && branch.opener != row && std::ranges::none_of(looks, isOpener);
    }
    const bool isWired = isWire(operand(row, 0));
    for (FlagLook &look : looks)
        if (whileTrue.contains(look.row) || (isWired && lineOf(row) == lineOf(look.row))) {
            look.ends += own.ends;
            look.changes += own.changes;
            look.endsState |= own.endsState;
            look.lasts |= hasEnabler(row) || !isDoneOnce(row);
        }
    for (int index = 0; index < Programa61::operandCount; ++index)
        if (operand(row, index) == m_flag) {
            looks += own;
            break;
        }
}

TransferReader::Causes TransferReader::causesOf(const QStringList &names, int row) const {
    constexpr qsizetype most = 16;
    Causes causes{.names = names};
    QList<int> writers;
    const auto follow = [&](const QString &name, int from) {
        const int writer = writerAbove(name, from);
        if (name.startsWith(u'B')) {
            writers += writer;
        } else if (writer > 0) {
            causes.givers += writer;
        }
    };
    for (const QString &name : names)
        follow(name, row);
    for (qsizetype place = 0; place < std::min(writers.size(), most); ++place) {
        const int writer = writers[place];
        if (writer == 0)
            continue;
        causes.givers += writer;
        causes.sides += u'B' + nameOfResult(writer);
        const QString operation = operationOf(m_programa, writer);
        causes.havePulse |= m_pulses.areMadeBy(writer);
        const int count = operation == u"AN" ? 2 : operation == u"MB" || operation == u"ND" ? 1 : 0;
        for (int index = 0; index < count; ++index) {
            const QString name = kindInCode(m_programa, writer, index) + operand(writer, index);
            if (!isWire(operand(writer, index))) {
                causes.names += name;
                follow(name, writer);
            } else if (writer > lineOf(writer)) {
                writers += writer - 1;
            }
        }
    }
    return causes;
}

int TransferReader::writerAbove(const QString &wish, int row) const {
    const QList<int> writers = m_pulses.writersOf(wish.sliced(1));
    const auto behind = std::ranges::lower_bound(writers, lineOf(row));
    if (wish.startsWith(u'N') || behind == writers.begin())
        return 0;
    const int writer = *std::prev(behind);
    if (!isInSegment(m_programa, writer, segmentOfRow(m_programa, row)))
        return 0;
    return operationOf(m_programa, writer) == u"MB" && isWire(operand(writer, 0))
               ? writer - 1 // in its line
               : writer;
}

QStringList TransferReader::changedBy(int row) const {
    if (switches(row))
        return endedBy(row);
    QStringList changed = usesI2cBus(m_programa, row) ? QStringList() : namesIn(row, true);
    changed.removeIf([](const QString &name) { return !name.startsWith(u'N'); });
    return changed;
}

void TransferReader::readChange(int row, const QList<Branch> &branches,
                                QList<ChangingBlock> &changes) const {
    ChangingBlock change{.row = row, .changed = changedBy(row)};
    for (const SegmentCall &call : m_calls)
        if (call.row == row)
            for (Nesting nesting; const int inside : blocksIn(m_programa, call.to)) {
                nesting.goOn(m_programa, inside);
                const QStringList written = namesIn(inside, true);
                change.changed.removeIf([&](const QString &name) { // and gives it anew
                    return written.contains(u'B' + name.sliced(1));
                });
                if (nesting.branches.isEmpty() && !hasEnabler(inside) && switches(inside))
                    change.changed += endedBy(inside);
            }
    for (const Branch &branch : branches)
        change.conditions += branch.condition;
    if (hasEnabler(row))
        change.conditions += sideOf(row);
    changes += change;
}

bool TransferReader::takesBack(const ChangingBlock &change, const TransferRequest &request) const {
    if (lineOf(change.row) != lineOf(request.row) && !includes(request.allOf, change.conditions))
        return false;
    QStringList numbersRead = namesIn(change.row, false);
    numbersRead.removeIf(
        [](const QString &name) { return name[0] != u'N' || !name[1].isLetter(); });
    return std::ranges::any_of(change.changed, [&](const QString &name) {
        if (!name.startsWith(u'N'))
            return request.allOf.contains(name) && !isGivenAnew(name, change.row, request.row);
        // What comes before a comparison, or from other numbers, only prepares it.
        return std::ranges::any_of(request.givers, [&](int giver) {
            const QStringList compared = namesIn(giver, false);
            return giver < change.row && compared.contains(name) && includes(compared, numbersRead)
                   && (!change.conditions.isEmpty() || !numbersRead.contains(name));
        });
    });
}

bool TransferReader::isGivenAnew(const QString &wish, int change, int request) const {
    const int segment = segmentOfRow(m_programa, change);
    return std::ranges::any_of(m_pulses.writersOf(wish.sliced(1)), [&](int writer) {
        const bool remembers =
            hasEnabler(writer) && !waitsForPulse(writer) && !endedBy(writer).contains(wish);
        return remembers
               || (writer > change
                   && (writer < request
                       || (change > request && isInSegment(m_programa, writer, segment))));
    });
}

QStringList TransferReader::closestOf(const QList<QStringList> &wishes) const {
    const auto isInput = [this](const QString &wish) {
        return !m_sources.contains(wish.sliced(1));
    };
    const auto isForGood = [this](const QString &wish) {
        return std::ranges::none_of(m_pulses.writersOf(wish.sliced(1)),
                                    [&](int row) { return endedBy(row).contains(wish); });
    };
    const auto isMode = [this](const QString &wish) { return m_readers[wish.sliced(1)] > 1; };
    for (QStringList each : wishes) {
        each.removeIf(isInput);
        if (!std::ranges::all_of(each, isForGood))
            each.removeIf(isForGood);
        if (!std::ranges::all_of(each, isMode))
            each.removeIf(isMode);
        if (!each.isEmpty())
            return each;
    }
    return {};
}

void TransferReader::readAsks(TransferSheet &sheet) const {
    const auto isOfSave = [&](const QString &wish) {
        return std::ranges::any_of(sheet.requests, [&](const TransferRequest &request) {
            return request.saves && std::ranges::any_of(request.wishes, [&](const auto &wishes) {
                       return wishes.contains(wish);
                   });
        });
    };
    QStringList changed, ended; // by any block
    QStringList askedBelow;     // what the transfers below are asked for by
    for (const FlagLook &look : std::as_const(sheet.looks)) {
        changed += look.changes;
        ended += look.ends;
    }
    for (TransferRequest &request : sheet.requests | std::views::reverse) {
        const auto &own = request.wishes.first();
        request.hasPlainWish = own.size() == 1;
        for (const auto &[condition, names] : request.sources.asKeyValueRange())
            request.hasPlainWish &= own.contains(condition) || !haveCommon(names, changed);
        // Up to the next transfer, or around it up to the next one that may work with it.
        QStringList endedBelow, endedAround;
        for (const FlagLook &look : std::as_const(sheet.looks)) {
            const auto isBetween = [&](const TransferRequest &other) {
                return other.row > request.row && other.row <= look.row && !other.goesOn();
            };
            const auto mayWorkBetween = [&](const TransferRequest &other) {
                return isBetween(other) && !other.neverWorksWith(request);
            };
            const auto isAround = [&](int opener) {
                return request.openers.contains(opener) || sheet.isOpenedByFlag(opener);
            };
            if (look.row < request.row)
                continue;
            if (std::ranges::none_of(sheet.requests, isBetween))
                endedBelow += look.ends;
            if (std::ranges::none_of(sheet.requests, mayWorkBetween)
                && std::ranges::all_of(look.openers, isAround))
                endedAround += look.ends;
        }
        if (!request.isPulsed && request.asks.isEmpty()) {
            const bool goesOn = request.goesOn();
            for (QStringList wishes : std::as_const(request.wishes)) {
                if (goesOn) // unless it has a wish of its own
                    wishes.removeIf(isOfSave);
                for (const QStringList &names : {endedBelow, endedAround})
                    if (request.asks.isEmpty())
                        request.asks = commonOf(wishes, names);
            }
            if (request.asks.isEmpty() && !goesOn) {
                // Whose end is seen below it has nothing to do with others.
                if (!request.isSeen || request.hasPlainWish)
                    request.asks = commonOf(closestOf(request.wishes), ended);
                for (const QStringList &wishes : std::as_const(request.wishes))
                    request.asks += commonOf(wishes, askedBelow);
            }
        }
        askedBelow += request.asks;
    }
}

bool TransferReader::needsAll(int row) const {
    if (!senseOfTransfer(m_programa, row).isNull() && !isLinked(m_programa, row)
        && !isWire(operand(row, 0)))
        return false;
    for (int other = lineOf(row); other <= row; ++other)
        if (const QString operation = operationOf(m_programa, other);
            operation == u"LA" || (operation == u"AN" && other < row))
            return true;
    return false;
}

bool TransferReader::waitsForPulse(int row) const {
    const QStringList wishes = wishesOf(row);
    const auto isPulse = [&](const QString &wish) {
        return wish.startsWith(u'B') && m_pulses.has(wish.sliced(1));
    };
    if (isWire(operand(row, 0)) && m_pulses.areMadeBy(std::max(lineOf(row), row - 1)))
        return true;
    return needsAll(row) ? std::ranges::any_of(wishes, isPulse)
                         : !wishes.isEmpty() && std::ranges::all_of(wishes, isPulse);
}

bool TransferReader::runsOnPulses(int segment, int depth) const {
    constexpr int deepest = 8;
    bool isCalled = false;
    for (const SegmentCall &call : m_calls)
        if (call.to == segment) {
            isCalled = true;
            const int caller = segmentOfRow(m_programa, call.row);
            Nesting nesting;
            for (const int row : blocksIn(m_programa, caller))
                if (row < call.row)
                    nesting.goOn(m_programa, row);
            const auto waits = [this](int row) { return waitsForPulse(row); };
            if (!waits(call.row) && std::ranges::none_of(nesting.branches, waits)
                && (depth == deepest || !runsOnPulses(caller, depth + 1)))
                return false;
        }
    return isCalled;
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
            TransferRequest request{.row = row, .transfers = lastOf(called.requests)};
            for (const TransferRequest &inside : std::as_const(called.requests)) {
                request.isPulsed |= inside.isPulsed;
                request.waitsForBus |= inside.waitsForBus;
                request.asks += inside.asks;
                request.wishes += inside.wishes;
                request.isAskedInside |=
                    inside.isAskedInside || !closestOf(inside.wishes).isEmpty();
            }
            request.isSeen = request.endsItself = !called.looks.isEmpty();
            return request;
        }
    return {row, {}};
}

QChar senseOfTransfer(const Programa61 &programa, int row) {
    const QString kind = kindInCode(programa, row, 0);
    return kind == u"B" || kind == u"C" ? kind.front() : QChar();
}
