#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "model/program/rows.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// Who looks at the state of another sequence waits for it.
bool looksAtState(const Sistema61 &sistema, const ProgramSurvey::Sheet &sheet, int sequence) {
    const QString present = stateRegisterOf(sistema, sequence);
    return std::ranges::any_of(sheet.blocks, [&present](const ProgramSurvey::Block &block) {
        return block.operands.contains(present);
    });
}

/// The block, or one that goes on with its result, changes the state.
bool leadsOn(const Programa61 &programa, int row, int segment) {
    const int last = lastOfLine(programa, row, segment);
    while (row <= last && targetStateIn(programa, row).isEmpty())
        ++row;
    return row <= last;
}

/// Of all sequences that are linked with it.
Segments statesOf(const Sistema61 &sistema, int sequence) {
    Segments states;
    for (int part = 0; part < segment::sequenceCount; ++part)
        for (int state = 0; state < segment::statesPerSequence; ++state)
            states.set(std::size_t(segment::firstState(part) + state),
                       countingSequence(sistema, part) == countingSequence(sistema, sequence));
    return states;
}

} // namespace

QList<BuildRemark> findForeignStateFlag(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Sistema61 &sistema = survey.sistema;
    const CalledSegments called = calledSegments(survey.calls);
    const auto runs = [&](int sequence, int other) {
        return (reachedFrom(statesOf(sistema, sequence), called) & statesOf(sistema, other)).any();
    };
    for (const auto &sheet : survey.sheets) {
        const int own = sheet.sequence;
        if (own < 0 || sheet.runners == 0)
            continue;
        for (const auto &block : sheet.blocks) {
            if (leadsOn(survey.programa, block.row, sheet.segment)) // together with the other
                continue;
            for (const QString &flag : block.operands) {
                const int owner = survey.sequencesByFlag.value(flag, own);
                if (countingSequence(sistema, owner) != countingSequence(sistema, own)
                    && !runs(owner, own) && !runs(own, owner)
                    && !looksAtState(sistema, sheet, owner))
                    remarks += BuildRemark{
                        u"Este Dispositivo Está en un Estado de %1 y Usa %2, que es de Otra "
                        "Secuencia. Si lo Copió de Allí, Elija la Bandera de la Suya"_s.arg(
                            sistema[sequenceNameCell(own)], flag),
                        block.row};
            }
        }
    }
    return remarks;
}
