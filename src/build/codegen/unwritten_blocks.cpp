#include "build/codegen/unwritten_blocks.h"

#include "build/codegen/program_flow.h"
#include "model/program/segment_lists.h"

namespace {

bool isSwitchedOff(const Sistema61 &sistema, SheetKind kind) {
    const int group = kind == SheetKind::NormalTask ? 1 : kind == SheetKind::SlowTask ? 2 : 0;
    return (groupsIn(sistema) & groupBit(group)) == 0;
}

/// The page on which the user names such a sheet.
QStringView pageOf(SheetKind kind) {
    switch (kind) {
    case SheetKind::State:
        return u"ESTADOS";
    case SheetKind::Routine:
        return u"ESTRUCTURA";
    case SheetKind::Module:
        return u"FUNCIONALES";
    default:
        return u"TAREAS";
    }
}

} // namespace

std::optional<CompileFailure> checkAllBlocksWritten(const BuildContext &context,
                                                    const CodeWriter &writer) {
    for (const SegmentList &list : segmentLists()) {
        if (isSwitchedOff(context.sistema, list.kind))
            continue;
        const QList<int> named = namedSegments(context.sistema, list);
        for (int entry = 0; entry < list.size(); ++entry) {
            const int segment = list.segment(entry);
            const QList<int> blocks = blocksIn(context.programa, segment);
            if (blocks.isEmpty() || writer.hasWritten(segment))
                continue;
            if (named.contains(segment)) // the template asks for no tasks, no states ...
                return CompileFailure{incompleteLibrary.toString()};
            return CompileFailure{
                u"ESTOS DISPOSITIVOS NO SE EJECUTAN: FALTA UN NOMBRE EN LA PAGINA %1. "
                u"ESCRIBALO, O BORRELOS"_s.arg(pageOf(list.kind)),
                blocks.first()};
        }
    }
    return {};
}
