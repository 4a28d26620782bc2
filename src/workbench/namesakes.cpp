#include "workbench/namesakes.h"

#include "build/codegen/operand_use.h"
#include "model/program/renaming.h"
#include "names/pins.h"
#include "names/whole_flags.h"
#include "peripherals/digital_pins.h"
#include "workbench/workbench.h"

#include <QHash>

namespace {

/// What blocks read or write under the names of pins. An edge is 1 in one turn only, and a negated
/// pin while the others are 0, so its voltage falls where the others rise.
struct PinForms {
    QHash<QString, QString> read, written;

    explicit PinForms(const Sistema61 &sistema) {
        for (int pin = 0; pin < listLength; ++pin) {
            const InputPin input = readInput(sistema, pin);
            const QString rises = u"Flanco al Subir"_s, falls = u"Flanco al Bajar"_s;
            addInput(input.level, input.negated ? u"Nivel Negado"_s : u"Nivel"_s);
            addInput(input.rise, input.negated ? falls : rises);
            addInput(input.fall, input.negated ? rises : falls);
            if (const OutputPin output = readOutput(sistema, pin); !output.name.isEmpty())
                written[output.name] = output.negated ? u"Pin Negado"_s : u"Pin sin Negar"_s;
        }
    }

private:
    void addInput(const QString &name, const QString &form) {
        if (!name.isEmpty())
            for (const QString &operand : inputOperands(name))
                read[operand] = form;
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

} // namespace

bool mayUseNamesakes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                     const Sistema61 &before, Renames renames) {
    return mayUseOtherBytes(workbench, programa, rows, before, renames)
           && mayUseHighBytes(workbench, programa, rows, before)
           && mayUseOtherPins(workbench, programa, rows, before)
           && (renames == Renames::Possible
               || mayUseOtherwise(
                   workbench, usesOfOtherFlags(programa, rows, before, workbench.open.sistema)));
}
