#include "components/flag_bytes.h"

#include "components/block_placement.h"
#include "components/name_check.h"
#include "components/named_records.h"
#include "model/configuration/name_marks.h"
#include "model/program/rows.h"
#include "names/flags.h"
#include "names/whole_flags.h"
#include "project/block_meaning.h"

#include <algorithm>
#include <tuple>

namespace {

using FlagRecords = QList<Registroconfiguracion>;

/// Whoever chooses the byte, or needs it beside others, keeps it.
bool mayMove(const Pasting &paste, const Registroconfiguracion &byte) {
    const bool isJoined =
        paste.joined.contains(byte.number) || paste.joined.values().contains(byte.number);
    return byte.kind == recordKind::variable && byte.type == Registroconfiguracion::Type::Internal
           && !isJoined;
}

bool isUsedWhole(const Archivocomponente &component, int byte) {
    return std::ranges::any_of(component.Objeto, [&](const ComponentBlock &block) {
        return recordsUsedIn(component, block).contains(byte);
    });
}

FlagRecords flagsInByteOf(const Pasting &paste, int byte) {
    FlagRecords flags = paste.component.Configobjetos.values();
    flags.removeIf([&](const Registroconfiguracion &record) {
        return record.kind != recordKind::flag || record.flagByte() != byte || !record.bit();
    });
    return flags;
}

bool hasInItsBit(const Sistema61 &sistema, const QString &byte, const FlagRecords &flags) {
    const QStringList present = flagsOf(sistema, byte);
    return std::ranges::any_of(flags, [&](const Registroconfiguracion &flag) {
        return present.value(*flag.bit()) == flag.value;
    });
}

/// The program has a routine or a state of the component with the same blocks, which use the byte.
bool isUsedByPartHere(const Pasting &paste, int byte) {
    return std::ranges::any_of(paste.component.Objeto, [&](const ComponentBlock &block) {
        return recordsUsedIn(paste.component, block).contains(byte) && isPartHere(paste, block);
    });
}

/// The program's byte for these flags may have got its name from an earlier paste.
bool findByteHere(Pasting &paste, int byte, const FlagRecords &flags, bool isCopy) {
    const QString present = paste.valueOf(byte);
    for (const QString &each : QStringList{present} + flagBytes(paste.before))
        if (each == present || each.startsWith(present + u'_')) {
            paste.Vrvalor[byte] = {each};
            if (hasInItsBit(paste.before, each, flags)
                || (!isCopy && isUsedByPartHere(paste, byte)))
                return true;
        }
    paste.Vrvalor[byte] = {present};
    return false;
}

void moveToOwnByte(Pasting &paste, const Registroconfiguracion &byte) {
    const QString present = paste.valueOf(byte.number), own = freeName(paste, byte, present);
    Sistema61 wider = paste.target.sistema;
    if (!Buscareemplazo(wider, SymbolArea::Variables, {Longvariables::asigna(own, u"1"_s)})
        || !addFlagByte(wider, own))
        return;
    paste.target.sistema = wider;
    paste.Vrvalor[byte.number] = {own};
    paste.ownFlagBytes += u"%1, y no %2"_s.arg(own, present);
}

/// The program as the component's blocks expect it: nothing else is in their bytes, unless they
/// have been there before.
Sistema61 withFlagsAsBrought(const Pasting &paste) {
    Sistema61 sistema = paste.target.sistema;
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        FlagRecords brought = flagsInByteOf(paste, record.number);
        if (brought.isEmpty())
            continue;
        for (Registroconfiguracion &flag : brought)
            flag.value = paste.valueOf(flag.number);
        const QString byte = paste.valueOf(record.number);
        QStringList flags;
        if (hasInItsBit(paste.before, byte, brought))
            flags = flagsOf(sistema, byte);
        flags.resize(flagsInByte);
        for (const Registroconfiguracion &flag : std::as_const(brought)) {
            std::ranges::replace(flags, flag.value, QString());
            flags[*flag.bit()] = flag.value;
        }
        std::ignore = storeFlags(sistema, byte, flags);
    }
    return sistema;
}

} // namespace

void settleFlagByte(Pasting &paste, const Registroconfiguracion &flag, const QString &name) {
    const Registroconfiguracion *byte = paste.record(flag.flagByte());
    if (!byte || !mayMove(paste, *byte) || !isUsedWhole(paste.component, byte->number))
        return;
    const FlagRecords brought = flagsInByteOf(paste, byte->number);
    if (brought.isEmpty() || brought.first().number != flag.number)
        return;
    const bool isCopy = name != flag.value; // and so the others will be copies, too
    FlagRecords known = isCopy ? FlagRecords{flag} : brought;
    known.first().value = name;
    if (findByteHere(paste, byte->number, known, isCopy))
        return;
    const QStringList flags = flagsOf(paste.before, paste.valueOf(byte->number));
    const bool isShared = std::ranges::any_of(
        known, [&](const Registroconfiguracion &each) { return flags.contains(each.value); });
    const bool collides = std::ranges::any_of(brought, [&](const Registroconfiguracion &each) {
        return !flags.value(*each.bit()).isEmpty();
    });
    if (collides && !isShared)
        moveToOwnByte(paste, *byte);
}

QStringList usesOfChangedFlags(const Pasting &paste) {
    QList<QStringList> expected;
    for (const ComponentBlock &block : paste.component.Objeto) {
        const TextTable rows = boundRows(paste, block);
        expected += meaningOf(rows, 0, rows.rows());
    }
    const Programa61 &programa = paste.target.programa;
    const QList<QStringList> meaning = meaningOf(programa.Arrmain(), 1, programa.Cantidadmain());
    QList<int> brought, own;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        (expected.contains(meaning[row - 1]) ? brought : own) += row;
    const Sistema61 &sistema = paste.target.sistema;
    return usesOfOtherFlags(programa, brought, withFlagsAsBrought(paste), sistema)
           + usesOfOtherFlags(programa, own, paste.before, sistema);
}
