#include "model/program/state_owner.h"

#include "model/configuration/sistema61.h"
#include "model/program/segments.h"
#include "platform/numbers.h"
#include "platform/text.h"

QString Buscaestado(const Sistema61 &sistema, QStringView state) {
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
        const QString name = sistema[sequenceNameCell(sequence)];
        if (name.isEmpty())
            break;
        bool found = state == u"[<ESTD_ANTERIOR_"_s + decimal(sequence + 1) + u">]"_s;
        for (int i = 0; i < segment::statesPerSequence && !found; ++i) {
            const QString &own = sistema.Interface(i, sequence);
            if (own.isEmpty())
                break;
            found = state == own;
        }
        if (found)
            return u'[' + name + u']';
    }
    return u"[VACIO]"_s;
}

std::optional<int> sequenceNamedBy(const Sistema61 &sistema, QStringView operand) {
    for (const QString &prefix : {QString(), sistema[cell::stateRegisterPrefix] + u'_'})
        for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
            if (const QString name = sistema[sequenceNameCell(sequence)];
                !name.isEmpty() && operand == u'[' + prefix + name + u']')
                return sequence;
    return {};
}
