#include "dialogs/operands/byte_field.h"

#include "dialogs/operands/operand_menu.h"

Control &byteField(DialogPage &page, Workbench &workbench, int index, const QString &caption,
                   const Bound<QString> &name) {
    return page
        .list(index, caption, name.value,
              [&workbench, write = name.write] {
                  if (const auto picked = Abreasignacion(workbench, FieldKind::Byteram))
                      write(picked->text);
              })
        .whenCleared([write = name.write] { write({}); });
}
