#include "workbench/namesakes.h"

#include "build/codegen/operand_use.h"
#include "model/configuration/repeated_names.h"
#include "model/program/renaming.h"
#include "names/flags.h"
#include "names/pins.h"
#include "peripherals/digital_pins.h"
#include "workbench/workbench.h"

#include <QHash>

namespace {

/// What blocks read or write under the names of pins. An edge is 1 in one turn only, and a negated
/// pin while the others are 0.
struct PinForms {
    QHash<QString, QString> read, written;

    explicit PinForms(const Sistema61 &sistema) {
        for (const QString &edge : Listaascendentes(sistema) + Listadescendentes(sistema))
            read[edge] = u"Flanco"_s;
        for (int pin = 0; pin < listLength; ++pin) {
            if (const InputPin input = readInput(sistema, pin); !input.level.isEmpty())
                for (const QString &level : inputOperands(input.level))
                    read[level] = input.negated ? u"Nivel Negado"_s : u"Nivel"_s;
            if (const OutputPin output = readOutput(sistema, pin); !output.name.isEmpty())
                written[output.name] = output.negated ? u"Pin Negado"_s : u"Pin sin Negar"_s;
        }
    }
};

bool mayUseOtherPins(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                     const Sistema61 &before) {
    const PinForms former(before), forms(workbench.open.sistema);
    const QStringList formerInputs = namesWithoutOutput(before),
                      inputs = namesWithoutOutput(workbench.open.sistema);
    QStringList uses;
    for (const int row : rows)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString pin = programa.Main(Programa61::OperandValue + index, row);
            const bool writes = OperandUse::of(programa, row, index).writes;
            if (writes && inputs.contains(pin) && !formerInputs.contains(pin))
                uses += u"%1 para Darle un Valor, y en este Programa es una Entrada"_s.arg(pin);
            const auto formIn = [&](const PinForms &pins) {
                return (writes ? pins.written : pins.read).value(pin);
            };
            if (const QString was = formIn(former), is = formIn(forms);
                !was.isEmpty() && !is.isEmpty() && was != is)
                uses += u"%1 como %2, y en este Programa es un %3"_s.arg(pin, was, is);
        }
    return mayUseOtherwise(workbench, uses);
}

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

/// Whoever clears, copies or compares a variable does so with all its flags. Those of a register
/// are the same bits under any name.
bool mayUseOtherFlags(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                      const Sistema61 &before) {
    const Sistema61 &sistema = workbench.open.sistema;
    QHash<QString, QStringList> exchanged;
    for (const QString &byte : flagBytes(before) + flagBytes(sistema))
        if (!byte.startsWith(u'[') && isKnown(before, byte))
            exchanged[byte] = exchangedFlags(before, sistema, byte);
    QStringList uses;
    for (const int row : rows)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const auto part = OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
            if (const QStringList flags = exchanged.value(part.name); !flags.isEmpty())
                uses += u"%1 con Todas sus Banderas, que con este Cambio Serían Otras: %2"_s.arg(
                    part.name, flags.join(u", "));
        }
    return mayUseOtherwise(workbench, uses);
}

} // namespace

bool mayUseNamesakes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                     const Sistema61 &before, Renames renames) {
    return mayUseOtherBytes(workbench, programa, rows, before, renames)
           && mayUseHighBytes(workbench, programa, rows, before)
           && mayUseOtherPins(workbench, programa, rows, before)
           && (renames == Renames::Possible || mayUseOtherFlags(workbench, programa, rows, before));
}
