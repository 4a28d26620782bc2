#include "build/codegen/bus_calls.h"

#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/scan_tasks.h"
#include "platform/numbers.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

bool looksAt(const Programa61 &programa, int row, const QString &flag) {
    for (int index = 0; index < Programa61::operandCount; ++index)
        if (programa.Main(Programa61::OperandValue + index, row) == flag
            && !OperandUse::of(programa, row, index).writes)
            return true;
    return false;
}

/// Finds the readings, or the writings, that have the flag of their end to themselves: somebody
/// looks at it before the next one comes, or nobody does further below, or no block switches their
/// enabler, so that no wish waits for it. There are none when a block looks at the flag where no
/// transfer stands above it, or ends the wish for another one than that: it may mean any of them.
/// Who waits for one may then take the end of another for it, and the build tells that block.
void findOwnEnds(BuildContext &context, bool reads, const ProgramFlow &flow) {
    const Programa61 &programa = context.programa;
    const QString &flag = context.sistema[reads ? cell::softwareI2cRead : cell::softwareI2cWrite];
    if (context.sistema[cell::softwareI2cRead] == context.sistema[cell::softwareI2cWrite]
        || (programa.Rutinas + programa.Devices).contains(flag))
        return;
    const auto isTransfer = [&](int row) {
        return usesI2cBus(programa, row) && (operationOf(programa, row) == u"RD") == reads;
    };
    const auto isOfFlag = [&](int row) { return looksAt(programa, row, flag); };
    QMultiHash<QString, int> transfers; // by their enablers
    QSet<int> atStart;                  // of the chip, where nobody can wait for their end
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            if (isTransfer(row) && flow[std::size_t(segment)] == 0)
                atStart += row;
            else if (isTransfer(row))
                transfers.insert(programa.Main(Programa61::OperandValue, row), row);

    QSet<QString> written; // flags that blocks switch
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int index = 0; index < Programa61::operandCount; ++index)
            if (OperandUse::of(programa, row, index).writes)
                written += programa.Main(Programa61::OperandValue + index, row);

    QSet<int> seen, shared, unwaited;
    QSet<int> users;     // transfers, but one for all states of a sequence
    int standsAlone = 0; // the block that looks at it, without a transfer above
    bool endsAWait = false, endsAnother = false;
    for (int segment = 0; segment < segment::count; ++segment) {
        if (flow[std::size_t(segment)] == 0)
            continue;
        int above = 0;
        Nesting ofAbove;
        QSet<int> wishes;
        for (Nesting nesting; const int row : blocksIn(programa, segment)) {
            nesting.goOn(programa, row);
            // One that may not be reached leaves the flag as it is.
            if (isOfFlag(row) && above > 0 && ofAbove.encloses(nesting)) {
                seen += above;
                shared += wishes - seen;
            } else if (isOfFlag(row) && !isTransfer(row)) {
                standsAlone = row;
            }
            endsAWait |= isOfFlag(row) && operationOf(programa, row) == u"CE";
            if (operationOf(programa, row) == u"RS"
                && (isOfFlag(row) || std::ranges::any_of(nesting.branches, isOfFlag))) {
                const QString &wish = programa.Main(Programa61::OperandValue + 1, row);
                endsAWait |= wish != flag;
                endsAnother |=
                    wish != flag && transfers.contains(wish) && !transfers.contains(wish, above);
            }
            if (!isTransfer(row))
                continue;
            above = row;
            ofAbove = nesting;
            users += segment::sequenceOf(segment) >= 0 ? -segment::sequenceOf(segment) : row;
            if (mayBeDisabled(programa, row)
                && written.contains(programa.Main(Programa61::OperandValue, row)))
                wishes += row;
            else if (isScanTask(segment))
                unwaited += row;
        }
    }
    if (standsAlone > 0 && endsAWait && users.size() > 1)
        context.prepared.sharedEnds.insert(standsAlone, flag);
    if (standsAlone > 0 || endsAnother || transfers.size() + atStart.size() < 2 || seen.isEmpty())
        return;
    context.prepared.ownEnds += QSet<int>(transfers.cbegin(), transfers.cend()) - shared + atStart;
    context.prepared.unseenEnds += unwaited - seen + atStart;
}

} // namespace

void markBusCalls(BuildContext &context) {
    const Programa61 &programa = context.programa;
    const ProgramFlow flow = flowOf(context.sistema, programa, context.prepared.aliases);
    const auto turnsOf = [&](int group) { // in a second
        return turnsInSecond(context.sistema, scanGroups[group]);
    };
    double calls = 0;
    Runners reading = 0, writing = 0;
    for (int segment = 0; segment < segment::count; ++segment) {
        const Runners runners = flow[std::size_t(segment)];
        if (!someAreGroups(runners))
            continue;
        for (Nesting nesting; const int row : blocksIn(programa, segment)) {
            nesting.goOn(programa, row);
            if (usesI2cBus(programa, row))
                (operationOf(programa, row) == u"RD" ? reading : writing) |= runners;
            else if (isScanTask(segment) && nesting.branches.isEmpty()
                     && programa.Main(Programa61::OperandValue, row) == u"[VERDADERO]"
                     && programa.Main(Programa61::OperandValue + 1, row) == u"I2CDEVICE")
                calls += turnsOf(std::countr_zero(runners));
        }
    }
    const auto callsInTurn = [&](Runners runners) { // of the slowest; interrupts have none
        const int group = slowestGroupOf(runners);
        const double inTurn = group < 0 ? 1 : calls / turnsOf(group);
        return std::max(1, int(std::ceil(inTurn - 0.01)));
    };
    // A byte counts them, by several at a time where they are too many.
    constexpr int most = 120;
    const int unit = (callsInTurn(reading | writing) + most - 1) / most;
    QHash<QString, QString> &figures = context.prepared.figures;
    const auto tell = [&](const QString &name, Runners runners, int turns = 1) {
        const int units = (turns * callsInTurn(runners) + unit - 1) / unit;
        figures.insert(name, decimal(unit > 1 ? units + 1 : units));
    };
    tell(u"i2cReadCalls"_s, reading);
    tell(u"i2cWriteCalls"_s, writing);
    tell(u"i2cCalls"_s, reading | writing, 2);
    figures.insert(u"i2cUnit"_s, decimal(unit));
    const auto groupsOf = [](Runners runners) { return std::popcount(runners % interruptBit(1)); };
    figures.insert(u"i2cGroups"_s, decimal(std::max(groupsOf(reading), groupsOf(writing))));
    context.prepared.ownEnds = context.prepared.unseenEnds = {};
    context.prepared.sharedEnds.clear();
    findOwnEnds(context, true, flow);
    findOwnEnds(context, false, flow);
    figures.insert(u"i2cOwnEnds"_s, decimal(int(context.prepared.ownEnds.size())));
}
