#include "tree/destination.h"

#include "model/configuration/name_marks.h"
#include "model/program/programa61.h"
#include "model/program/segment_lists.h"
#include "model/program/ubicacion61.h"
#include "names/sequences.h"
#include "tree/keys.h"
#include "tree/nodosarbol.h"

#include <algorithm>

namespace {

/// -1: no sheet has the name.
int segmentOf(const Sistema61 &sistema, const QString &name, const QList<SegmentList> &lists) {
    for (const SegmentList &list : lists) {
        const QStringList names = namesOf(sistema, list);
        const auto found = std::ranges::find(names, name, &Propfunciones::presenta);
        if (found != names.end())
            return list.segment(int(found - names.begin()));
    }
    return -1;
}

int segmentOfState(const Sistema61 &sistema, const QString &name) {
    return segmentOf(sistema, name, segmentLists(SheetKind::State));
}

int segmentOfCallee(const Sistema61 &sistema, const QString &name) {
    return segmentOf(sistema, name,
                     segmentLists(SheetKind::Routine) + segmentLists(SheetKind::Module));
}

int segmentOfSequence(const Sistema61 &sistema, const QString &operand) {
    const QStringList sequences = Listamaquinas(sistema);
    for (int sequence = 0; sequence < sequences.size(); ++sequence)
        if (u'[' + sequences[sequence] + u']' == operand)
            return segment::firstState(sequence);
    return -1;
}

/// The tree is asked, since a routine that serves an interrupt has the key of that.
std::optional<Destination> sheetDestination(const Nodosarbol &tree, int segment) {
    const QString key = tree.keyOfSegment(segment);
    return key.isEmpty() ? std::nullopt : std::optional(Destination{key});
}

std::optional<Destination> textDestination(const QString &key, const QString &document,
                                           const QString &text) {
    return document.contains(text) ? std::optional(Destination{key, text}) : std::nullopt;
}

bool isStateCommand(const QString &instruction) {
    const QString operation = left(instruction, 2);
    return operation == u"CE" || operation == u"CC" || operation == u"PE";
}

} // namespace

std::optional<Destination> destinationOfOperand(const Nodosarbol &tree, const Sistema61 &sistema,
                                                const Programa61 &programa,
                                                const Ubicacion61 &cursor) {
    constexpr qsizetype typeLength = 3;
    constexpr QStringView stateSelector = u"SEMA";
    const QString &operand = cursor.Tipovariable;
    if (operand.size() <= typeLength)
        return {};
    const QString name = operand.chopped(typeLength);
    const QChar kind = operand[operand.size() - 2];

    if (programa.Main(Programa61::Instruction, cursor.Puntero).startsWith(stateSelector))
        return sheetDestination(
            tree,
            segmentOfSequence(sistema, programa.Main(Programa61::OperandValue, cursor.Puntero)));
    if (kind == u'X' && name.startsWith(u"[["))
        return textDestination(treeKey::editableDevices, programa.Devices, name);
    if (kind != u'M' && kind != u'X')
        return {};
    if (isStateCommand(programa.Main(Programa61::Instruction, cursor.Puntero)))
        return sheetDestination(tree, segmentOfState(sistema, name));
    if (const int callee = segmentOfCallee(sistema, name); callee >= 0)
        return sheetDestination(tree, callee);
    return textDestination(treeKey::assemblerRoutines, programa.Rutinas, name + u':');
}
