#include "components/new_flags.h"

#include "components/name_check.h"
#include "components/new_operands.h"
#include "names/flags.h"
#include "names/memory.h"
#include "names/registers.h"
#include "platform/item_lists.h"
#include "platform/prompts.h"

namespace {

QStringList bytesFor(const Sistema61 &sistema, const Registroconfiguracion &flag) {
    return flag.kind == recordKind::systemFlag
               ? Listavarsistema(sistema, SystemBytesListed::WithFlags)
               : Listavariables(sistema);
}

QString chooseFlagByte(Pasting &paste, const Registroconfiguracion &flag, const QString &name) {
    const QString subject = u"la Variable para el Booleano >> "_s + name;
    const QString another = flag.kind == recordKind::systemFlag
                                ? u"<<Nueva Variable del Sistema>>"_s
                                : u"<<Nueva Variable>>"_s;
    const QString picked =
        Getitemobj(paste.prompts, QStringList{another} + bytesFor(paste.target.sistema, flag),
                   u"Seleccione "_s + subject, another);
    if (picked != another)
        return picked;
    const Registroconfiguracion variable{.number = flag.number, .kind = recordKind::variable};
    paste.promised += name; // the flag has no cell yet
    const QString typed = paste.ask(u"Digite "_s + subject,
                                    freeName(paste, variable, paste.defaultName(flag) + u"_VAR"_s));
    const QString byte = Verificaoperando(paste, variable, typed);
    paste.promised.removeOne(name);
    return Registraoperando(paste, variable, byte).text;
}

/// The flags that the program has in the byte stay where they are: it may send the whole byte.
/// False: there is no free bit.
bool takeBit(QStringList &flags, std::optional<int> bit, const QString &name) {
    const qsizetype free = bit && flags[*bit].isEmpty() ? *bit : flags.indexOf(QString());
    if (free >= 0)
        flags[free] = name;
    return free >= 0;
}

void tellNoFreeBit(const Pasting &paste) {
    paste.prompts.message({.text = u"No Hay Bits Libres en esta Variable"_s});
}

} // namespace

QString declareFlag(Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    constexpr int mostAttempts = 32;
    Sistema61 &sistema = paste.target.sistema;
    const std::optional<int> bit = record.bit();
    const QString own = paste.valueOf(record.flagByte());
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        QString byte = paste.moreFlagBytes.value(own, own);
        if (attempt > 0 || !bytesFor(sistema, record).contains(byte))
            byte = chooseFlagByte(paste, record, name);
        if (!addFlagByte(sistema, byte)) {
            tellNoFreeBit(paste);
            break;
        }
        QStringList flags = flagsOf(sistema, byte);
        // The bits of a register are not interchangeable: the name that one has is taken over.
        if (record.kind == recordKind::systemFlag && bit && !flags[*bit].isEmpty())
            return flags[*bit];
        if (takeBit(flags, bit, name) && storeFlags(sistema, byte, flags)) {
            if (byte != own)
                paste.moreFlagBytes[own] = byte;
            return name;
        }
        tellNoFreeBit(paste);
    }
    paste.leftOut += name;
    return name;
}
