#include "components/undone_paste.h"

#include "components/name_check.h"
#include "model/configuration/name_marks.h"
#include "model/program/name_uses.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

using NamedRecord = Registroconfiguracion;

bool declaresName(const NamedRecord &record) {
    if (record.kind == recordKind::digital)
        return record.mode == NamedRecord::Mode::Pin;
    const QStringList others{recordKind::flag, recordKind::table, recordKind::routine,
                             recordKind::sequence};
    return record.mode != NamedRecord::Mode::Fixed && record.type != NamedRecord::Type::Prefix
           && (areaOfKind(record.kind) || others.contains(record.kind));
}

bool isThereUnused(const Pasting &paste, const NamedRecord &record) {
    const QString name = Propfunciones::presenta(record.value);
    if (!hasOfKind(paste, record, name) || !otherValue(paste, record, name).isEmpty())
        return false; // or it is another version of the component
    const Sistema61 &sistema = paste.target.sistema;
    QStringList operands = operandsOfName(name);
    if (const auto sequence = findSequenceNamed(sistema, name))
        operands += sequenceOperand(sistema, *sequence);
    return std::ranges::none_of(operands, [&](const QString &operand) {
        return isUsedInBlocks(paste.target.programa, operand);
    });
}

} // namespace

bool followsUndonePaste(const Pasting &paste) {
    const Archivocomponente &component = paste.component;
    return !component.Objeto.isEmpty()
           && std::ranges::all_of(component.Configobjetos, [&](const NamedRecord &record) {
                  return !declaresName(record) || isThereUnused(paste, record);
              });
}
