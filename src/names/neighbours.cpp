#include "names/neighbours.h"

#include "build/codegen/operand_use.h"
#include "build/templates/alias_names.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

#include <algorithm>

QStringList ownersOfBytes(const Sistema61 &sistema) {
    QStringList owners;
    for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Variables); ++entry) {
        const QString stored = symbolAt(sistema, SymbolArea::Variables, entry).name;
        for (int byte = 0; byte < std::max(1, wholeNumber(stored)); ++byte)
            owners += Longvariables::presenta(stored);
    }
    return owners;
}

AliasTable constantsOf(const Sistema61 &sistema) {
    AliasTable constants;
    addConstantNames(sistema, constants);
    return constants;
}

QStringList namesInOperand(const Sistema61 &sistema, const Programa61 &programa, int row,
                           int index) {
    const auto part = OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
    QStringList names{part.name};
    if (!hasLength(programa, row, index))
        return names;
    const QStringList owners = ownersOfBytes(sistema);
    if (const qsizetype first = owners.indexOf(part.name); first >= 0)
        names +=
            owners.mid(first + part.first, bytesUsed(programa, constantsOf(sistema), row, index));
    names.removeDuplicates();
    return names;
}
