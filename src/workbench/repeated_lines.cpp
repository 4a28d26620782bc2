#include "workbench/repeated_lines.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/templates/alias_names.h"
#include "model/program/comments.h"
#include "model/program/pin_options.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "platform/text.h"
#include "project/block_meaning.h"
#include "tree/nodosarbol.h"
#include "workbench/navigation.h"
#include "workbench/shared_names.h"
#include "workbench/workbench.h"

#include <QSet>

#include <algorithm>

namespace {

/// An operand that the user has named. Another one has no name.
struct NamedOperand {
    QString name;
    bool isWritten, isNegative, isResumed;
};

QList<NamedOperand> operandsOf(const Programa61 &programa, int row) {
    QList<NamedOperand> operands;
    for (int index = 0; index < Programa61::operandCount; ++index) {
        const QString name =
            OperandPart::of(programa.Main(Programa61::OperandValue + index, row)).name;
        operands += {isWire(name) || name.startsWith(u'[') ? QString() : name,
                     OperandUse::of(programa, row, index).writes, isNegated(programa, row, index),
                     goesOnFrom(programa, row, index)};
    }
    return operands;
}

/// What a line changes, and what it goes on from.
struct LineWork {
    QSet<QString> changed, resumed;
    bool isSure = true; ///< it works in every turn

    static LineWork of(const Programa61 &programa, const QList<int> &line);

private:
    void readOwnResults(const Programa61 &programa, const QList<int> &line);
};

LineWork LineWork::of(const Programa61 &programa, const QList<int> &line) {
    LineWork work;
    for (const int row : line) {
        work.isSure &= structureOf(programa, row) == Structure::None && !hasEnabler(programa, row);
        for (const NamedOperand &operand : operandsOf(programa, row)) {
            if (operand.isWritten)
                work.changed += operand.name;
            if (operand.isResumed)
                work.resumed += operand.name;
        }
    }
    work.readOwnResults(programa, line);
    work.changed.remove({});
    work.resumed.remove({});
    return work;
}

/// "MARCHA or MOTOR" gives MOTOR the same again, unless something is negated on the way there. A
/// sum or a condition does not.
void LineWork::readOwnResults(const Programa61 &programa, const QList<int> &line) {
    QSet<QString> read; // they have gone into what follows
    for (const int row : line) {
        const QString operation = left(programa.Main(Programa61::Instruction, row), 2);
        bool isKept = QStringView(u"AN OR AL OL MB").contains(operation);
        const bool isBehind = !read.isEmpty();
        for (const NamedOperand &operand : operandsOf(programa, row)) {
            const bool isOwn = !operand.name.isEmpty() && changed.contains(operand.name);
            isKept &= !operand.isNegative || !(isOwn || (isBehind && operand.name.isEmpty()));
            if (isOwn && !operand.isWritten)
                read += operand.name;
        }
        if (!isKept)
            resumed += read;
        if (structureOf(programa, row) != Structure::None)
            read.clear();
    }
}

/// Looks for what a second run of some lines would change once more.
class SecondRun {
public:
    SecondRun(const Sistema61 &sistema, const Programa61 &programa) : m_programa(programa) {
        AliasTable names;
        for (const auto add : {addSequenceNames, addStateNames, addRoutineNames, addModuleNames})
            add(sistema, names);
        m_calls = callsOf(sistema, programa, names);
        m_called = calledSegments(m_calls);
    }

    /// The names of that. The lines are those of one sheet, in their order.
    QSet<QString> changes(const QList<QList<int>> &lines) const {
        QSet<QString> names = changesOnSheet(lines);
        Segments called;
        for (const SegmentCall &call : m_calls)
            if (std::ranges::any_of(lines,
                                    [&](const auto &line) { return line.contains(call.row); }))
                called.set(std::size_t(call.to));
        called = reachedFrom(called, m_called);
        for (int segment = 0; segment < segment::count; ++segment)
            if (called[std::size_t(segment)])
                names += changesOnSheet(linesOf(m_programa, segment));
        return names;
    }

private:
    /// Without what one of the lines before has just given its value.
    QSet<QString> changesOnSheet(const QList<QList<int>> &lines) const {
        QSet<QString> names, given;
        for (const QList<int> &line : lines) {
            if (RowComment::of(m_programa, line.last()).off)
                continue;
            const LineWork work = LineWork::of(m_programa, line);
            names += work.resumed - given;
            if (work.isSure)
                given += work.changed - names;
        }
        return names;
    }

    const Programa61 &m_programa;
    QList<SegmentCall> m_calls;
    CalledSegments m_called;
};

/// What the line does, when it is one of these blocks.
QString textOf(const BlocksOfProgram &blocks, const QList<int> &line) {
    return blocks.rows.contains(line.last()) ? meaningOfLine(blocks.programa, line).join(u'\t')
                                             : QString();
}

} // namespace

void tellRepeatedLines(Workbench &workbench, const BlocksOfProgram &own,
                       const BlocksOfProgram &brought) {
    QSet<QString> texts;
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment)
        for (const QList<int> &line : linesOf(brought.programa, segment))
            texts += textOf(brought, line);
    texts.remove({});
    const SecondRun secondRun(workbench.open.sistema, own.programa);
    const Nodosarbol &tree = projectTree(workbench);
    QStringList places;
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment) {
        if (segment::isRoutine(segment) || segment::moduleOf(segment) >= 0)
            continue; // these work with the lines that call them
        QList<QList<int>> lines = linesOf(own.programa, segment);
        lines.removeIf([&](const auto &line) { return !texts.contains(textOf(own, line)); });
        QStringList names = secondRun.changes(lines).values();
        names.sort();
        if (!names.isEmpty())
            places += u"%1 en %2"_s.arg(names.join(u", "_s),
                                        tree.Consultanodo(tree.keyOfSegment(segment)).name);
    }
    if (!places.isEmpty())
        workbench.prompts.message(
            {.text =
                 u"La Misma Línea Cambia Ahora Dos Veces Estos Nombres, Porque su Programa ya la "
                 "Tenía: Cuentan Doble, o un Cambio Deshace el Otro. Borre una de las Dos:\n"_s
                 + places.join(u'\n'),
             .icon = Prompts::Icon::Exclamation});
}
