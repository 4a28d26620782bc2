#include "names/whole_flags.h"

#include "model/configuration/repeated_names.h"
#include "names/flags.h"
#include "names/neighbours.h"

#include <QHash>

namespace {

/// The flags that are in the byte now, or are no longer, each in its bit.
QStringList exchangedFlags(const Sistema61 &before, const Sistema61 &sistema, const QString &byte) {
    const QStringList former = flagsOf(before, byte), present = flagsOf(sistema, byte),
                      all = Listabanderas(sistema);
    QStringList flags;
    for (int bit = 0; bit < flagsInByte; ++bit)
        if (const QString was = former.value(bit), is = present.value(bit); was != is)
            for (const QString &flag : {is, was})
                if (all.contains(flag) && !flags.contains(flag))
                    flags += flag;
    return flags;
}

bool isKnown(const Sistema61 &sistema, const QString &byte) {
    return findName(sistema, byte) || flagBytes(sistema).contains(byte);
}

} // namespace

QStringList usesOfOtherFlags(const Programa61 &programa, const QList<int> &rows,
                             const Sistema61 &before, const Sistema61 &sistema) {
    QHash<QString, QStringList> exchanged; // those of a register are the same bits under any name
    for (const QString &byte : flagBytes(before) + flagBytes(sistema))
        if (!byte.startsWith(u'[') && isKnown(before, byte))
            exchanged[byte] = exchangedFlags(before, sistema, byte);
    QStringList uses;
    for (const int row : rows)
        for (int index = 0; index < Programa61::operandCount; ++index)
            for (const QString &name : namesInOperand(sistema, programa, row, index))
                if (const QStringList flags = exchanged.value(name); !flags.isEmpty())
                    uses +=
                        u"%1 con Todas sus Banderas, que con este Cambio Serían Otras: %2"_s.arg(
                            name, flags.join(u", "));
    return uses;
}
