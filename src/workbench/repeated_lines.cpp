#include "workbench/repeated_lines.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "model/program/comments.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "project/block_meaning.h"
#include "tree/nodosarbol.h"
#include "workbench/navigation.h"
#include "workbench/shared_names.h"
#include "workbench/workbench.h"

#include <QMultiHash>
#include <QSet>

#include <algorithm>

namespace {

/// What lines do with the names of the program, one line after the other.
struct Work {
    QSet<QString> found; ///< used as it was before the first line
    QSet<QString> changed;
    bool isChangedBehindUse = false; ///< so the first line finds something else the second time

    void add(const Programa61 &programa, const QList<int> &line);

private:
    QSet<QString> m_given; ///< every turn, by now
};

void Work::add(const Programa61 &programa, const QList<int> &line) {
    bool isSure = true;
    for (const int row : line) {
        isSure &= structureOf(programa, row) == Structure::None && !mayBeDisabled(programa, row);
        QSet<QString> results;
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString name =
                OperandPart::of(programa.Main(Programa61::OperandValue + index, row)).name;
            const OperandUse use = OperandUse::of(programa, row, index);
            // Such a text is fixed, and who answers to a flag of the system clears it.
            if (name.isEmpty() || isWire(name) || use.kind == u'A'
                || (use.kind == u'B' && name.startsWith(u'[')))
                continue;
            const bool goesOn = goesOnFrom(programa, row, index);
            if ((goesOn || !use.writes) && !m_given.contains(name))
                found += name;
            if (goesOn || use.writes)
                results += name;
        }
        isChangedBehindUse |= found.intersects(results);
        changed += results;
        if (isSure)
            m_given += results;
    }
}

/// Looks at lines that work twice.
class SecondRun {
public:
    SecondRun(const Sistema61 &sistema, const Programa61 &programa) : m_programa(programa) {
        m_calls = callsOf(sistema, programa, namesOfCalled(sistema));
        m_called = calledSegments(m_calls);
    }

    /// All that some lines of a sheet change, if they or what they call find something there that
    /// the first run has changed, or if they undo what other lines have done since, as a start that
    /// works again behind the stop. Nothing, if the second run just gives the same again.
    QStringList changes(const QList<QList<int>> &lines, const QList<QList<int>> &sheet) const {
        Work work;
        Segments called;
        for (const QList<int> &line : lines) {
            work.add(m_programa, line);
            for (const SegmentCall &call : m_calls)
                if (line.contains(call.row))
                    called.set(std::size_t(call.to));
        }
        QStringList names = work.changed.values();
        names.sort();
        QSet<QString> found = work.found, changed = work.changed;
        called = reachedFrom(called, m_called);
        for (int segment = 0; segment < segment::count; ++segment) {
            if (!called[std::size_t(segment)])
                continue;
            Work inside = work; // what one of them gives, another may not find: it works or not
            for (const QList<int> &line : linesOf(m_programa, segment))
                inside.add(m_programa, line);
            found += inside.found;
            changed += inside.changed;
        }
        const bool isOther = called.any() ? found.intersects(changed) : work.isChangedBehindUse;
        return isOther || undoOthers(lines, sheet) ? names : QStringList();
    }

private:
    /// Those that do not work twice, but change the same behind one that does.
    bool undoOthers(const QList<QList<int>> &lines, const QList<QList<int>> &sheet) const {
        Work repeated;
        return std::ranges::any_of(sheet, [&](const QList<int> &line) {
            Work other;
            (lines.contains(line) ? repeated : other).add(m_programa, line);
            return other.changed.intersects(repeated.changed);
        });
    }

    const Programa61 &m_programa;
    QList<SegmentCall> m_calls;
    CalledSegments m_called;
};

/// Of the sheets in one group, each works at its own time: the states of a sequence, and what has
/// to be called. Other sheets have none.
int groupOf(int segment) {
    const bool isCalled = segment::isRoutine(segment) || segment::moduleOf(segment) >= 0;
    return isCalled ? segment::sequenceCount : segment::sequenceOf(segment);
}

bool workTogether(int segment, int other) {
    return segment == other || groupOf(segment) < 0 || groupOf(segment) != groupOf(other);
}

/// The lines of a sheet that are of these blocks, and work.
QList<QList<int>> workingLinesOf(const BlocksOfProgram &blocks, int segment) {
    QList<QList<int>> lines = linesOf(blocks.programa, segment);
    lines.removeIf([&](const QList<int> &line) {
        return !blocks.rows.contains(line.last())
               || RowComment::of(blocks.programa, line.last()).off;
    });
    return lines;
}

} // namespace

QString textOnRepeatedLines(const Workbench &workbench, const BlocksOfProgram &own,
                            const BlocksOfProgram &brought) {
    QMultiHash<QStringList, int> segments; // where the new blocks have a line
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment)
        for (const QList<int> &line : workingLinesOf(brought, segment))
            segments.insert(meaningOfLine(brought.programa, line), segment);
    const SecondRun secondRun(workbench.open.sistema, own.programa);
    const Nodosarbol &tree = projectTree(workbench);
    // What is imported stands behind the others. Where copied blocks go, the user sees.
    const bool areBehind = &own.programa == &brought.programa;
    QStringList places;
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment) {
        const QList<QList<int>> sheet = workingLinesOf(own, segment);
        QList<QList<int>> lines = sheet;
        lines.removeIf([&](const QList<int> &line) {
            return std::ranges::none_of(
                segments.values(meaningOfLine(own.programa, line)),
                [segment](int other) { return workTogether(segment, other); });
        });
        if (const QStringList names = secondRun.changes(lines, areBehind ? sheet : lines);
            !names.isEmpty())
            places += u"%1 en %2"_s.arg(names.join(u", "_s),
                                        tree.Consultanodo(tree.keyOfSegment(segment)).name);
    }
    return places.isEmpty()
               ? QString()
               : u"Su Programa ya Tenía Algunas de las Líneas Nuevas, y Ahora Trabajan Dos Veces: "
                 "Pueden Contar Doble, o Deshacer su Propio Cambio. Borre Todas las Líneas Nuevas "
                 "que ya Tenía. Cambian Estos Nombres:\n"_s
                     + places.join(u'\n');
}
