#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "tasks/sequences.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>

namespace {

/// The pin by which a block works, "2D", be it by its level or by an edge, in any scan group.
/// Empty: it works by something else, or not only by that.
QString pinEnabling(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                    const Nesting &nesting) {
    static const QRegularExpression input(u"^(\\d),(?:ENT|FLA|FLD).([A-Z])_$"_s);
    const QRegularExpressionMatch match = input.match(survey.real(block.operands.first()));
    return match.hasMatch() && nesting.branches.isEmpty() && hasEnabler(survey.programa, block.row)
               ? match.captured(1) + match.captured(2)
               : QString();
}

/// The edge by which the block works, which lasts one turn of its scan group; empty: none.
QString edgeEnabling(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const QString input = survey.real(block.operands.first());
    return input.contains(u",FL"_s) ? input : QString();
}

/// Reads the sheets that run, one after the other.
class StateEnds {
public:
    explicit StateEnds(const ProgramSurvey &survey)
        : m_survey(survey), m_sistema(survey.sistema), m_programa(survey.programa) {
        for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
            if (const QStringList flags = stateFlagsOf(m_sistema, sequence); !flags.isEmpty())
                m_endFlags[flags.last()] = countingSequence(m_sistema, sequence);
    }

    /// The flag of a state's end is 1 from the change of state to the end of that turn. Answers the
    /// blocks that ask for it earlier.
    QList<BuildRemark> read(const ProgramSurvey::Sheet &sheet) {
        const int own = sheet.sequence < 0 ? none : countingSequence(m_sistema, sheet.sequence);
        const bool isTask = isScanTask(sheet.segment);
        QList<BuildRemark> remarks;
        bool mayHaveChanged = false, isAtEnd = false, knowsState = false;
        int lastAtStart = 0;
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            const auto &[row, operation, operands] = block;
            nesting.goOn(m_programa, row);
            const QString pin = pinEnabling(m_survey, block, nesting);
            isAtEnd &= levelOf(m_programa, row) != level::first;
            lastAtStart = findLastAtStart(sheet.segment, row, operands, lastAtStart);
            for (const QString &name : operands) {
                isAtEnd |= own != none && m_endFlags.value(name, none) == own;
                knowsState |= name.startsWith(m_stateRegister);
            }
            const bool onlyStops = isTask && operation == u"RS";
            const QString edge = pin.isEmpty() ? QString() : edgeEnabling(m_survey, block);
            addWrites(block, {own, sheet.state, onlyStops ? pin : QString(), edge, row},
                      row > lastAtStart);
            if (nesting.branches.isEmpty())
                findHeld(sheet, block);
            if (isAtEnd && !mayHaveChanged)
                remarks += BuildRemark{
                    u"Este Dispositivo Nunca Ve el Final de %1: su Bandera Solo Vale 1 en los que "
                    "Están Debajo de un Cambio de Estado, en la Misma Planilla"_s.arg(sheet.state),
                    row};
            else if (isAtEnd && operation == u"RS")
                m_farewells.append({own, sheet.state, operands[1], row});
            // What is called may change the state, too.
            mayHaveChanged |= QStringView(u"CE CC LL ME SE PE").contains(operation);
            const bool interrupts = own == none && !knowsState && row > lastAtStart
                                    && (isTask || sheet.runners >= interruptBit(1));
            if (operation == u"CE" && (own != none || interrupts))
                m_changes.append({row, sheet.state, pin, edge});
        }
        return remarks;
    }

    /// A change that leaves on what only the end of a state would switch off.
    QList<BuildRemark> findInterrupted() const {
        QList<BuildRemark> remarks;
        for (const Change &change : m_changes) {
            const auto &[row, leaves, pin, edge] = change;
            const int changed =
                countingSequence(m_sistema, sequenceNamedIn(m_sistema, m_programa, row));
            const QString next = targetStateIn(m_programa, row);
            for (const auto &[sequence, state, output, farewell] : m_farewells) {
                const bool endsOnlyThere = m_stops.value({state, output}) == 1;
                const bool isHeld = endsOnlyThere && m_held.contains({state, output});
                const auto mayGive = [&](const Giver &giver) {
                    const bool hasOtherReason =
                        !giver.pin.isEmpty() && !pin.isEmpty() && giver.pin != pin;
                    return !hasOtherReason && (giver.sequence != changed || giver.state == next)
                           && !(isHeld && isUndone(giver, change));
                };
                if (sequence != changed || state == next || next.startsWith(u'[')
                    || std::ranges::any_of(giversOf(output), mayGive))
                    continue;
                if (leaves == state && farewell < row && endsOnlyThere)
                    remarks += BuildRemark{
                        u"Si %1 Termina por Este Cambio, %2 Queda Activo: el Dispositivo que lo "
                        "Desactiva al Final Está Más Arriba. Póngalo Debajo, o Déle a %2 su Valor "
                        "en %3"_s.arg(state, output, next),
                        row};
                if (leaves.isEmpty())
                    remarks += BuildRemark{
                        u"Si Este Cambio Interrumpe a %1, %2 Queda Activo: el Estado no Llega a su "
                        "Final, Donde lo Desactiva. Desactívelo También en %3"_s.arg(state, output,
                                                                                     next),
                        row};
            }
        }
        return remarks;
    }

private:
    struct Farewell {
        int sequence;
        QString state, output;
        int row;
    };
    /// A state that gives an output its value; a task or a routine belongs to no sequence.
    struct Giver {
        int sequence;
        QString state;
        QString pin; ///< by which a task only switches the output off
        QString edge;
        int row;
    };
    struct Change {
        int row;
        QString state; ///< whose sheet orders it; empty: another one does, whatever state runs
        QString pin, edge;
    };
    static constexpr int none = -1;

    void findHeld(const ProgramSurvey::Sheet &sheet, const ProgramSurvey::Block &block) {
        const auto &[row, operation, operands] = block;
        const bool runsInOrderOfRows = sheet.segment < segment::routines;
        if (operation == u"SE" && runsInOrderOfRows)
            m_selectors[{sheet.segment, sequenceNamedIn(m_sistema, m_programa, row)}] = row;
        if (operation == u"ST" && operands.first() == u"[VERDADERO]")
            m_held += {sheet.state, operands[1]};
    }

    /// The state still runs after it in that turn, and switches on again what it holds.
    bool isUndone(const Giver &giver, const Change &change) const {
        const int selector =
            m_selectors.value({segmentOfRow(m_programa, change.row),
                               sequenceNamedIn(m_sistema, m_programa, change.row)});
        return !giver.pin.isEmpty() && !giver.edge.isEmpty() && giver.edge == change.edge
               && giver.row < selector && selector < change.row;
    }

    void addWrites(const ProgramSurvey::Block &block, const Giver &giver, bool worksLater) {
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            if (!OperandUse::of(m_programa, block.row, operand).writes)
                continue;
            const QString &name = block.operands[operand];
            if (worksLater)
                m_givers[m_survey.real(name)].append(giver);
            if (block.operation != u"ST")
                ++m_stops[{giver.state, name}];
        }
    }

    /// The last row that works only when the chip starts, while no state has run yet.
    int findLastAtStart(int segment, int row, const QStringList &operands, int last) const {
        const Structure structure = structureOf(m_programa, row);
        if (structure == Structure::Alternative && endOfBlock(m_programa, row, segment) == last)
            return row;
        const int operand = int(operands.indexOf(m_chipStarts));
        if (operand < 0)
            return last;
        return structure == Structure::Condition && !isNegated(m_programa, row, operand)
                   ? endOfBlock(m_programa, row, segment)
                   : row;
    }

    /// They write the output alone, or all of its port.
    QList<Giver> giversOf(const QString &output) const {
        const QString real = m_survey.real(output); // "2,PTB_"
        return m_givers.value(real) + m_givers.value(real.section(u',', 1));
    }

    const ProgramSurvey &m_survey;
    const Sistema61 &m_sistema;
    const Programa61 &m_programa;
    const QString m_stateRegister = u'[' + m_sistema[cell::stateRegisterPrefix] + u'_';
    const QString m_chipStarts = u'[' + m_sistema[cell::coldStartFlag] + u']';
    QHash<QString, int> m_endFlags; ///< "[FINAL_MOTOR]", with its sequence
    QList<Farewell> m_farewells;    ///< "RSBB [FINAL_MOTOR], BOMBA"
    QList<Change> m_changes;
    QHash<std::pair<int, int>, int> m_selectors;     ///< rows, by segment and sequence
    QSet<std::pair<QString, QString>> m_held;        ///< what a state switches on in each turn
    QHash<QString, QList<Giver>> m_givers;           ///< by what they write
    QHash<std::pair<QString, QString>, int> m_stops; ///< blocks of a state that may end an output
};

} // namespace

QList<BuildRemark> findMissedStateEnd(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    StateEnds ends(survey);
    for (const auto &sheet : survey.sheets)
        if (sheet.runners != 0)
            remarks += ends.read(sheet);
    return remarks + ends.findInterrupted();
}
