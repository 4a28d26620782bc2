#include "components/joined_variables.h"

#include "build/codegen/operand_use.h"
#include "build/resources/alias_table.h"
#include "components/block_placement.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/rows.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "project/program_document.h"

#include <QHash>

#include <algorithm>

namespace {

/// With those that hold an address, and those that stand for an array.
bool isWord(const Programa61 &programa, int row, int operand) {
    constexpr int kindsAt = 3; // in the instruction code
    return find(u"WVwvfgm", mid(programa.Main(Programa61::Instruction, row), kindsAt + operand, 1))
           > 0;
}

int bytesAt(const Programa61 &programa, const AliasTable &constants, int row, int operand) {
    const int bytes = bytesUsed(programa, constants, row, operand);
    const bool isMeasured = bytes > 0 && hasLength(programa, row, operand);
    return isMeasured ? bytes : std::max(bytes, isWord(programa, row, operand) ? 2 : 1);
}

/// `constants`: they may be the lengths of arrays.
QList<bool> joinedIn(const Programa61 &programa, const QList<Symbol> &variables,
                     const AliasTable &constants) {
    QHash<QString, int> entries;
    for (int entry = 0; entry < variables.size(); ++entry)
        entries[Longvariables::presenta(variables[entry].name)] = entry;

    QList<bool> joined(variables.size());
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const auto part =
                OperandPart::of(programa.Main(Programa61::OperandValue + operand, row));
            int bytes = part.first + bytesAt(programa, constants, row, operand);
            for (int entry = entries.value(part.name, int(variables.size()));
                 entry + 1 < variables.size(); ++entry) {
                bytes -= std::max(1, wholeNumber(variables[entry].name));
                if (bytes <= 0)
                    break;
                joined[entry] = true;
            }
        }
    return joined;
}

AliasTable constantsOf(const Sistema61 &sistema) {
    AliasTable constants;
    for (const Symbol &constant : symbolsOf(sistema, SymbolArea::Constants))
        constants.add(u'(' + constant.name + u')', constant.companion);
    return constants;
}

} // namespace

QList<bool> joinedVariables(const ProgramDocument &source) {
    return joinedIn(source.programa, symbolsOf(source.sistema, SymbolArea::Variables),
                    constantsOf(source.sistema));
}

QMap<int, int> joinedRecords(const Pasting &paste) {
    const Programa61 programa = boundProgram(paste);
    AliasTable constants = constantsOf(paste.target.sistema);
    QList<Symbol> variables;
    QList<int> records;
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        if (const QString name = paste.valueOf(record.number);
            record.kind == recordKind::constant && !constants.find(name)) // not bound yet
            constants.add(name, paste.datum(record));
        if (record.kind != recordKind::variable)
            continue;
        variables += {Longvariables::asigna(record.value, decimal(std::max(record.length(), 1)))};
        records += record.number;
    }
    const QList<bool> joined = joinedIn(programa, variables, constants);
    QMap<int, int> next;
    for (int entry = 0; entry < joined.size(); ++entry)
        if (joined[entry])
            next[records[entry]] = records[entry + 1];
    return next;
}

std::optional<QString> nameAfterItsWord(const Pasting &paste, const Registroconfiguracion &record) {
    constexpr int none = -1;
    const Registroconfiguracion *first = &record;
    while (const Registroconfiguracion *before =
               paste.record(paste.joined.key(first->number, none)))
        first = before;
    if (!record.value.startsWith(first->value + u'_'))
        return {};
    return paste.valueOf(first->number) + record.value.sliced(first->value.size());
}
