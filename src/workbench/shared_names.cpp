#include "workbench/shared_names.h"

#include "build/codegen/operand_use.h"
#include "model/configuration/name_marks.h"
#include "model/program/comments.h"
#include "model/program/segment_lists.h"
#include "names/flags.h"
#include "names/memory.h"
#include "names/pins.h"
#include "platform/numbers.h"
#include "project/block_meaning.h"
#include "workbench/workbench.h"

#include <QSet>

#include <algorithm>

namespace {

struct UsedNames {
    QSet<QString> all; ///< in lines that the other program has not
    QSet<QString> changed;
};

void addNamesIn(const Programa61 &programa, int row, bool isOfBoth, UsedNames &used) {
    for (int index = 0; index < Programa61::operandCount; ++index) {
        const QString name =
            OperandPart::of(programa.Main(Programa61::OperandValue + index, row)).name;
        if (name.isEmpty())
            continue;
        if (!isOfBoth)
            used.all += name;
        if (changesOperand(programa, row, index) || index == memoryOperand(programa, row))
            used.changed += name;
    }
}

UsedNames namesIn(const BlocksOfProgram &blocks, const QStringList &othersLines) {
    const QSet<int> rows(blocks.rows.begin(), blocks.rows.end());
    const QSet<QString> others(othersLines.begin(), othersLines.end());
    UsedNames used;
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment)
        for (const QList<int> &line : linesOf(blocks.programa, segment)) {
            const bool isOfBoth = others.contains(lineAsText(blocks.programa, line));
            for (const int row : line)
                if (rows.contains(row) && !RowComment::of(blocks.programa, row).off)
                    addNamesIn(blocks.programa, row, isOfBoth, used);
        }
    return used;
}

/// Routines and modules that the new blocks call, and whose blocks do something here that their own
/// program does not.
QStringList otherRoutines(const Sistema61 &sistema, const BlocksOfProgram &own,
                          const BlocksOfProgram &brought) {
    QSet<QString> operands;
    for (const int row : brought.rows)
        for (int index = 0; index < Programa61::operandCount; ++index)
            operands += brought.programa.Main(Programa61::OperandValue + index, row);
    QStringList names;
    for (const SheetKind kind : {SheetKind::Routine, SheetKind::Module})
        for (const SegmentList &list : segmentLists(kind))
            for (int entry = 0; entry < list.size(); ++entry)
                if (const QString name = Propfunciones::presenta(textAt(sistema, list.name(entry)));
                    operands.contains(name)
                    && std::ranges::any_of(
                        linesOf(own.programa, list.segment(entry)), [&](const QList<int> &line) {
                            return own.rows.contains(line.last())
                                   && !brought.lines.contains(lineAsText(own.programa, line));
                        }))
                    names += name;
    return names;
}

/// Those that both change come first.
QStringList sharedNames(const Sistema61 &sistema, const UsedNames &own, const UsedNames &brought) {
    QStringList names = Listabanderas(sistema) + Listavariables(sistema)
                        + Listavectores(sistema, VectorsListed::Declared) + Listamemoria(sistema)
                        + Listasalidas(sistema);
    names.removeDuplicates();
    names.removeIf([&](const QString &name) {
        return !own.all.contains(name) || !brought.all.contains(name)
               || !(own.changed.contains(name) || brought.changed.contains(name));
    });
    std::ranges::stable_partition(names, [&](const QString &name) {
        return own.changed.contains(name) && brought.changed.contains(name);
    });
    return names;
}

/// "ORDEN, CUENTA y 3 Más".
QString listed(const QStringList &names) {
    constexpr int mostNamed = 8;
    const QString first = names.first(std::min<qsizetype>(names.size(), mostNamed)).join(u", "_s);
    return names.size() > mostNamed
               ? u"%1 y %2 Más"_s.arg(first, decimal(int(names.size()) - mostNamed))
               : first;
}

} // namespace

void tellSharedNames(Workbench &workbench, const BlocksOfProgram &own,
                     const BlocksOfProgram &brought) {
    const Sistema61 &sistema = workbench.open.sistema;
    const QStringList names =
        otherRoutines(sistema, own, brought)
        + sharedNames(sistema, namesIn(own, brought.lines), namesIn(brought, own.lines));
    if (!names.isEmpty())
        workbench.prompts.message(
            {.text = u"Su Programa ya Usa Estos Nombres, y los Bloques Nuevos los Comparten. "
                     "Si son Otra Cosa, Deshaga, Cambie el Nombre en el Otro Programa y Tráigalos "
                     "de Nuevo:\n"_s
                     + listed(names),
             .icon = Prompts::Icon::Exclamation});
}
