#include "workbench/parted_variables.h"

#include "build/codegen/operand_use.h"
#include "model/configuration/name_marks.h"
#include "names/neighbours.h"
#include "platform/numbers.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <utility>

namespace {

struct Reach {
    int bytes = 0;
    bool isCertain = true; ///< false: the block may use fewer
};

/// Where only the running program knows the length, it may be all bytes up to the next array. A
/// variable that is longer than a word is an array itself.
Reach reachOfGroup(const QStringList &owners, const OperandPart &part) {
    constexpr int word = 2;
    const qsizetype from = owners.indexOf(part.name);
    qsizetype end = from + owners.count(part.name);
    if (end - from <= word)
        while (end < owners.size() && owners.count(owners[end]) <= word)
            ++end;
    return {.bytes = int(end - from) - part.first, .isCertain = false};
}

struct Exchange {
    QString was, is; ///< the variable that a byte belongs to
};

/// What now stands in the place of a byte behind the variable; nothing: the same as before.
std::optional<Exchange> intruder(const QStringList &before, const QStringList &after,
                                 const OperandPart &part, const Reach &reach, Renames renames) {
    const qsizetype from = before.indexOf(part.name), to = after.indexOf(part.name);
    if (from < 0 || to < 0)
        return {};
    for (int byte = part.first; byte < part.first + reach.bytes; ++byte) {
        const QString was = before.value(from + byte), is = after.value(to + byte);
        const bool isGone = renames == Renames::Possible && !after.contains(was);
        const bool isMeant = is.isEmpty() ? !reach.isCertain : !before.contains(is);
        if (!was.isEmpty() && is != was && !(isGone && isMeant))
            return Exchange{was, is};
    }
    return {};
}

/// The owners of all bytes when blocks last had all that they use, and around a change.
struct OwnersOfBytes {
    QStringList former, before, now;
};

struct ByteChanges {
    QStringList uses;
    bool isComplete = true; ///< false: what blocks lack is compared when it is back elsewhere
};

ByteChanges changesOfBytes(const Programa61 &programa, const QList<int> &rows,
                           const AliasTable &constants, const OwnersOfBytes &owners,
                           Renames renames = Renames::Possible) {
    const auto &[former, before, now] = owners;
    ByteChanges changes;
    for (const int row : rows)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const auto part = OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
            if (part.name.isEmpty() || !former.contains(part.name))
                continue;
            const Reach reach = part.isIndexed || isUnmeasured(programa, row, index)
                                    ? reachOfGroup(former, part)
                                    : Reach{bytesUsed(programa, constants, row, index)};
            const QStringList used =
                former.mid(former.indexOf(part.name), part.first + reach.bytes);
            const auto isWholeIn = [&](const QStringList &present) {
                return std::ranges::all_of(used, [&](const QString &name) {
                    return name.isEmpty() || present.count(name) >= former.count(name);
                });
            };
            const bool wasWhole = isWholeIn(before), isWhole = isWholeIn(now);
            std::optional<Exchange> byte;
            if (wasWhole || isWhole)
                byte = intruder(wasWhole ? before : former, now, part, reach, renames);
            if (byte)
                changes.uses +=
                    u"%1 con los Bytes que le Siguen: Con este Cambio Usarían %2%3"_s.arg(
                        part.name, byte->is.isEmpty() ? u"Memoria de Nadie"_s : byte->is,
                        byte->was == part.name ? QString() : u" en Lugar de "_s + byte->was);
            changes.isComplete &= isWhole;
        }
    return changes;
}

/// What blocks use otherwise since they last had all.
ByteChanges changesSince(const QStringList &former, const Programa61 &programa,
                         const Sistema61 &sistema) {
    return former.isEmpty() ? ByteChanges()
                            : changesOfBytes(programa, allRowsOf(programa), constantsOf(sistema),
                                             {former, former, ownersOfBytes(sistema)});
}

/// New variables come behind those that blocks knew when they last had all.
QStringList withNewOwners(QStringList former, const QStringList &owners) {
    std::ranges::copy_if(owners, std::back_inserter(former),
                         [known = former](const QString &name) { return !known.contains(name); });
    return former;
}

} // namespace

bool mayUseOtherwise(Workbench &workbench, QStringList uses) {
    uses.removeDuplicates();
    return uses.isEmpty()
           || workbench.prompts.message({.text = u"Hay Dispositivos que Usan "_s
                                                 + uses.join(u";\n"_s) + u". Desea Continuar?"_s,
                                         .buttons = Prompts::Buttons::YesNo,
                                         .cautious = true})
                  == Prompts::Answer::Yes;
}

QList<int> allRowsOf(const Programa61 &programa) {
    QList<int> rows(programa.Cantidadmain());
    std::iota(rows.begin(), rows.end(), 1);
    return rows;
}

bool mayUseOtherBytes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                      const Sistema61 &before, Renames renames) {
    const QStringList owners = ownersOfBytes(before);
    const ByteChanges changes =
        changesOfBytes(programa, rows, constantsOf(before),
                       {owners, owners, ownersOfBytes(workbench.open.sistema)}, renames);
    if (!mayUseOtherwise(workbench, changes.uses))
        return false;
    QStringList &former = workbench.open.programa.formerOwners;
    if (!changes.isComplete && renames == Renames::Possible)
        former = withNewOwners(former, owners);
    return true;
}

bool mayUseHighBytes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                     const Sistema61 &before) {
    const QStringList formerOwners = ownersOfBytes(before),
                      owners = ownersOfBytes(workbench.open.sistema);
    const AliasTable constants = constantsOf(before);
    QStringList uses;
    for (const int row : rows)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const auto part = OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
            const int former = int(formerOwners.count(part.name)),
                      now = int(owners.count(part.name));
            if (part.name.isEmpty() || former == 0 || now <= former
                || bytesUsed(programa, constants, row, index) >= now
                || formerOwners.mid(formerOwners.indexOf(part.name), now)
                       == Longvariables::separadas(part.name, now))
                continue;
            uses += u"%1 con %2 Byte(s), y Ahora Tiene %3: Usarían Solo su Parte Alta"_s.arg(
                part.name, decimal(former), decimal(now));
        }
    return mayUseOtherwise(workbench, uses);
}

bool mayPartVariables(Workbench &workbench, const Sistema61 &before) {
    auto &[sistema, programa, documentation] = workbench.open;
    const QStringList ownersBefore = ownersOfBytes(before), owners = ownersOfBytes(sistema);
    if (ownersBefore == owners)
        return true;
    const QStringList former = withNewOwners(programa.formerOwners, ownersBefore);
    const ByteChanges changes = changesOfBytes(programa, allRowsOf(programa), constantsOf(before),
                                               {former, ownersBefore, owners});
    if (!mayUseOtherwise(workbench, changes.uses)) {
        sistema = before;
        return false;
    }
    programa.formerOwners = changes.isComplete ? QStringList() : former;
    workbench.undo.keepOwners(former);
    return true;
}

bool mayReturn(Workbench &workbench, const Programa61 &present) {
    auto &[sistema, programa, documentation] = workbench.open;
    const QStringList former = programa.formerOwners;
    ByteChanges changes = changesSince(former, programa, sistema);
    for (const QString &known : changesSince(former, present, sistema).uses)
        changes.uses.removeAll(known);
    if (changes.isComplete)
        programa.formerOwners.clear();
    return mayUseOtherwise(workbench, changes.uses);
}

QStringList usesOfPartedVariables(Workbench &workbench) {
    auto &[sistema, programa, documentation] = workbench.open;
    QStringList uses =
        changesSince(std::exchange(programa.formerOwners, {}), programa, sistema).uses;
    uses.removeDuplicates();
    return uses.replaceInStrings(u"Con este Cambio Usarían"_s, u"Ahora Usan"_s);
}
