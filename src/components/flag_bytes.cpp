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

/// The program as the component's blocks expect it.
Sistema61 withFlagsAsBrought(const Pasting &paste) {
    Sistema61 sistema = paste.target.sistema;
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        if (record.kind != recordKind::flag || !record.flagByte() || !record.bit())
            continue;
        const QString byte = paste.valueOf(record.flagByte()), name = paste.valueOf(record.number);
        QStringList flags = flagsOf(sistema, byte);
        flags.resize(flagsInByte);
        std::ranges::replace(flags, name, QString());
        flags[*record.bit()] = name;
        std::ignore = storeFlags(sistema, byte, flags);
    }
    return sistema;
}

} // namespace

void settleFlagByte(Pasting &paste, const Registroconfiguracion &flag, const QString &name) {
    const Registroconfiguracion *byte = paste.record(flag.flagByte());
    if (!byte || !mayMove(paste, *byte) || !isUsedWhole(paste.component, byte->number))
        return;
    FlagRecords flags = flagsInByteOf(paste, byte->number);
    if (flags.isEmpty() || flags.first().number != flag.number)
        return;
    if (name != flag.value) { // and so the others will be copies, too
        flags = {flag};
        flags.first().value = name;
    }
    const QString present = paste.valueOf(byte->number);
    for (const QString &each : QStringList{present} + flagBytes(paste.before))
        if ((each == present || each.startsWith(present + u'_')) // as an earlier paste has named it
            && hasInItsBit(paste.before, each, flags)) {
            paste.Vrvalor[byte->number] = {each};
            return;
        }
    const QStringList known = flagsOf(paste.before, present);
    const bool isShared = std::ranges::any_of(
        flags, [&](const Registroconfiguracion &each) { return known.contains(each.value); });
    if (!isShared && !known.join(QString()).isEmpty())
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
