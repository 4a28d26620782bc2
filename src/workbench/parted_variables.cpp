#include "workbench/parted_variables.h"

#include "build/codegen/operand_use.h"
#include "model/configuration/name_marks.h"
#include "names/neighbours.h"
#include "platform/numbers.h"
#include "workbench/workbench.h"

#include <algorithm>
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

/// For a variable, to which ones all bytes belonged while blocks worked with it.
using FormerOwners = QMap<QString, QStringList>;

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

/// The variable and those that a block uses with it have all their bytes, wherever they stand.
bool isWhole(const QStringList &before, const QStringList &after, const OperandPart &part,
             const Reach &reach) {
    const QStringList used = before.mid(before.indexOf(part.name), part.first + reach.bytes);
    return std::ranges::all_of(used, [&](const QString &name) {
        return name.isEmpty() || after.count(name) >= before.count(name);
    });
}

/// What blocks worked with, and what they find now.
struct ByteComparison {
    const Sistema61 &before, &now;
    Renames renames = Renames::Possible;
    FormerOwners incomplete = {}; ///< of variables that lacked bytes before
    bool isFinal = false;         ///< what is missing now does not come back
};

struct ByteChanges {
    QStringList uses;
    FormerOwners incomplete;
};

ByteChanges changesOfBytes(const Programa61 &programa, const QList<int> &rows,
                           const ByteComparison &compared) {
    const QStringList ownersBefore = ownersOfBytes(compared.before),
                      owners = ownersOfBytes(compared.now);
    const AliasTable constants = constantsOf(compared.before);
    ByteChanges changes;
    for (const int row : rows)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const auto part = OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
            const bool wasIncomplete = compared.incomplete.contains(part.name);
            const QStringList former = compared.incomplete.value(part.name, ownersBefore);
            if (part.name.isEmpty() || !former.contains(part.name))
                continue;
            const Reach reach = part.isIndexed || isUnmeasured(programa, row, index)
                                    ? reachOfGroup(former, part)
                                    : Reach{bytesUsed(programa, constants, row, index)};
            const bool waits = !compared.isFinal && !isWhole(former, owners, part, reach);
            std::optional<Exchange> byte;
            if (!waits || !wasIncomplete)
                byte = intruder(former, owners, part, reach, compared.renames);
            if (byte)
                changes.uses += u"%1 con los Bytes que le Siguen: %2 %3%4"_s.arg(
                    part.name, compared.isFinal ? u"Ahora Usan"_s : u"Con este Cambio Usarían"_s,
                    byte->is.isEmpty() ? u"Memoria de Nadie"_s : byte->is,
                    byte->was == part.name ? QString() : u" en Lugar de "_s + byte->was);
            else if (waits && (reach.isCertain || wasIncomplete || !owners.contains(part.name)))
                changes.incomplete[part.name] = former;
        }
    changes.uses.removeDuplicates();
    return changes;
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
    return mayUseOtherwise(
        workbench, changesOfBytes(programa, rows, {before, workbench.open.sistema, renames}).uses);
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
    const Programa61 &programa = workbench.open.programa;
    Sistema61 &sistema = workbench.open.sistema;
    if (ownersOfBytes(before) == ownersOfBytes(sistema))
        return true;
    const ByteChanges changes = changesOfBytes(
        programa, allRowsOf(programa),
        {.before = before, .now = sistema, .incomplete = workbench.incompleteVariables});
    if (!mayUseOtherwise(workbench, changes.uses)) {
        sistema = before;
        return false;
    }
    workbench.incompleteVariables = changes.incomplete;
    workbench.undo.keepOrigin(before);
    return true;
}

bool mayReturn(Workbench &workbench, const Programa61 &present, const Sistema61 &origin) {
    const auto usesIn = [&](const Programa61 &programa) {
        return changesOfBytes(programa, allRowsOf(programa), {origin, workbench.open.sistema}).uses;
    };
    QStringList uses = usesIn(workbench.open.programa);
    for (const QString &known : usesIn(present))
        uses.removeAll(known);
    return mayUseOtherwise(workbench, uses);
}

QStringList usesOfPartedVariables(Workbench &workbench) {
    const FormerOwners incomplete = std::exchange(workbench.incompleteVariables, {});
    const auto &[sistema, programa, documentation] = workbench.open;
    return incomplete.isEmpty()
               ? QStringList()
               : changesOfBytes(
                     programa, allRowsOf(programa),
                     {.before = sistema, .now = sistema, .incomplete = incomplete, .isFinal = true})
                     .uses;
}
