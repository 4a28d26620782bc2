#include "workbench/parted_variables.h"

#include "build/codegen/operand_use.h"
#include "model/configuration/name_marks.h"
#include "names/neighbours.h"
#include "platform/numbers.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <numeric>

namespace {

/// Where only the running program knows the length, it may be all bytes up to the next array. A
/// variable that is longer than a word is an array itself.
qsizetype bytesInGroup(const QStringList &owners, const QString &name) {
    constexpr int word = 2;
    const qsizetype from = owners.indexOf(name);
    qsizetype end = from + owners.count(name);
    if (end - from <= word)
        while (end < owners.size() && owners.count(owners[end]) <= word)
            ++end;
    return end - from;
}

using Owners = QMap<QString, QStringList>;

/// For each name in these rows whose the bytes are that blocks use from there on.
Owners ownersUsed(const Programa61 &programa, const QList<int> &rows, const Sistema61 &sistema) {
    const QStringList owners = ownersOfBytes(sistema);
    const AliasTable constants = constantsOf(sistema);
    Owners used;
    for (const int row : rows)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const auto part = OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
            if (part.name.isEmpty())
                continue;
            QStringList &bytes = used[part.name];
            const qsizetype from = owners.indexOf(part.name);
            if (from < 0)
                continue;
            const bool isOpen = part.isIndexed || isUnmeasured(programa, row, index);
            const qsizetype known = programa.ownersUsed.value(part.name).size(),
                            end = isOpen ? std::max(bytesInGroup(owners, part.name), known)
                                         : part.first + bytesUsed(programa, constants, row, index);
            while (bytes.size() < end)
                bytes += owners.value(from + bytes.size());
            while (isOpen && bytes.last().isEmpty())
                bytes.removeLast();
        }
    return used;
}

/// What is known already stays.
void remember(Programa61 &programa, const Sistema61 &sistema) {
    Owners used = ownersUsed(programa, allRowsOf(programa), sistema);
    for (auto [name, owners] : used.asKeyValueRange()) {
        const QStringList known = programa.ownersUsed.value(name);
        const bool hasGap = owners.contains(QString()); // where somebody is typing a name
        owners = known + (hasGap ? QStringList() : owners.mid(known.size()));
    }
    programa.ownersUsed = used;
}

/// A variable with which blocks use a byte that `was` another one's.
struct Difference {
    QString name, was;
};
using Differences = QMap<QString, Difference>; ///< by the words for them

/// The first such byte of each variable, by what the program remembers.
Differences differences(const Programa61 &programa, const QList<int> &rows,
                        const Sistema61 &sistema,
                        const QString &use = u"Con este Cambio Usarían"_s) {
    const QStringList owners = ownersOfBytes(sistema);
    const auto nameNow = [&](const QString &name) { // another one may have been typed over it
        const QString newName = programa.typedOver.value(name);
        return owners.contains(name) || newName.isEmpty() ? name : newName;
    };
    const Owners used = ownersUsed(programa, rows, sistema);
    Differences found;
    for (const auto &[formerName, known] : programa.ownersUsed.asKeyValueRange()) {
        const QString name = nameNow(formerName);
        const QStringList present = used.value(name);
        const auto [was, is] = std::ranges::mismatch(known, present, {}, nameNow);
        if (was == known.end() || is == present.end())
            continue;
        const QString lost = nameNow(*was);
        const QString text = u"%1 con los Bytes que le Siguen: %2 %3%4"_s.arg(
            name, use, is->isEmpty() ? u"Memoria de Nadie"_s : *is,
            lost == name ? QString() : u" en Lugar de "_s + lost);
        found[text] = {formerName, lost};
    }
    return found;
}

/// How the bytes stand now is how the user wants them.
void forget(Workbench &workbench, const Differences &differences) {
    const auto forgetIn = [&](Programa61 &programa) {
        for (const Difference &each : differences)
            programa.ownersUsed.remove(each.name);
    };
    forgetIn(workbench.open.programa);
    workbench.undo.changeStates(forgetIn);
}

/// A name that takes the place of another one in the list: the byte is still the same.
void noteTypedOver(Programa61 &programa, const QStringList &before, const QStringList &now) {
    for (const QString &name : before)
        programa.typedOver.remove(name);
    const auto [was, is] = std::ranges::mismatch(before, now);
    if (was == before.end() || is == now.end() || now.contains(*was) || before.contains(*is))
        return;
    std::ranges::replace(programa.typedOver, *was, *is);
    programa.typedOver.insert(*was, *is);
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
    auto &[sistema, present, documentation] = workbench.open;
    Programa61 known = programa;
    known.ownersUsed = ownersUsed(programa, rows, before);
    known.typedOver.clear();
    if (renames == Renames::Possible) {
        noteTypedOver(known, ownersOfBytes(before), ownersOfBytes(sistema));
        known.typedOver.insert(present.typedOver);
    }
    if (!mayUseOtherwise(workbench, differences(known, rows, sistema).keys()))
        return false;
    known.ownersUsed.removeIf([owners = ownersOfBytes(sistema)](const auto &each) {
        return std::ranges::all_of(*each,
                                   [&](const QString &name) { return owners.contains(name); });
    });
    present.ownersUsed.insert(known.ownersUsed); // to compare what is missing when it is back
    return true;
}

bool mayUseHighBytes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                     const Sistema61 &before) {
    const QStringList formerOwners = ownersOfBytes(before),
                      owners = ownersOfBytes(workbench.open.sistema);
    const Owners used = ownersUsed(programa, rows, before);
    QStringList uses;
    for (const auto &[name, bytes] : used.asKeyValueRange()) {
        const int former = int(formerOwners.count(name)), now = int(owners.count(name));
        if (former > 0 && now > former && bytes.size() < now
            && formerOwners.mid(formerOwners.indexOf(name), now)
                   != Longvariables::separadas(name, now))
            uses += u"%1 con %2 Byte(s), y Ahora Tiene %3: Usarían Solo su Parte Alta"_s.arg(
                name, decimal(former), decimal(now));
    }
    return mayUseOtherwise(workbench, uses);
}

void keepVariables(UndoRing &undo, const Sistema61 &before) {
    undo.changeStates([&](Programa61 &state) { remember(state, before); });
}

bool mayPartVariables(Workbench &workbench, const Sistema61 &before) {
    auto &[sistema, programa, documentation] = workbench.open;
    const QStringList ownersBefore = ownersOfBytes(before), owners = ownersOfBytes(sistema);
    if (ownersBefore == owners)
        return true;
    remember(programa, before);
    keepVariables(workbench.undo, before);
    noteTypedOver(programa, ownersBefore, owners);
    if (mayUseVariables(workbench, ownersBefore))
        return true;
    sistema = before;
    return false;
}

bool mayUseVariables(Workbench &workbench, const QStringList &ownersBefore) {
    const auto &[sistema, programa, documentation] = workbench.open;
    const QStringList owners = ownersOfBytes(sistema);
    Differences news = differences(programa, allRowsOf(programa), sistema);
    const auto isGone = [&](const auto &each) { return !owners.contains(each->was); };
    news.removeIf([&](const auto &each) { // He may be about to put it elsewhere.
        return isGone(each)
               && !(ownersBefore.contains(each->was) && ownersBefore.contains(each->name));
    });
    if (!mayUseOtherwise(workbench, news.keys()))
        return false;
    news.removeIf(isGone);
    forget(workbench, news);
    return true;
}

QStringList usesOfPartedVariables(Workbench &workbench) {
    auto &[sistema, programa, documentation] = workbench.open;
    const Differences uses = differences(programa, allRowsOf(programa), sistema, u"Ahora Usan"_s);
    forget(workbench, uses);
    programa.ownersUsed.clear();
    return uses.keys();
}
