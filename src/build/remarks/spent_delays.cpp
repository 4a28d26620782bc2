#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "tasks/sequences.h"

#include <QSet>

#include <algorithm>

namespace {

/// It begins anew when its input falls, which this one never does.
bool isDelayWithoutEnd(const ProgramSurvey::Block &block) {
    return (block.operation == u"ND" || block.operation == u"NL")
           && block.operands.first() == u"[VERDADERO]";
}

bool isWritten(const ProgramSurvey &survey, const QString &count) {
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int operand = 0; operand < block.operands.size(); ++operand)
                if (block.operands[operand] == count
                    && OperandUse::of(survey.programa, block.row, operand).writes)
                    return true;
    return false;
}

/// The sequence comes to this state again after it has left it, which it may have for its start.
bool isRepeated(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state) {
    const auto counting = [&](int sequence) {
        return sequence < 0 ? sequence : countingSequence(survey.sistema, sequence);
    };
    const int own = counting(state.sequence);
    QSet<QString> later;
    for (qsizetype before = -1; before != later.size();) {
        before = later.size();
        for (const auto &sheet : survey.sheets) {
            const bool isEarlier = counting(sheet.sequence) == own && sheet.state != state.state
                                   && !later.contains(sheet.state);
            for (const auto &block : sheet.blocks)
                if (const QString next = targetStateIn(survey.programa, block.row);
                    !next.isEmpty() && sheet.runners != 0 && !isEarlier
                    && counting(sequenceNamedIn(survey.sistema, survey.programa, block.row)) == own)
                    later += next;
        }
    }
    return later.contains(state.state)
           || std::ranges::any_of(later, [](const QString &next) { return next.startsWith(u'['); });
}

} // namespace

std::optional<BuildRemark> findSpentDelay(const ProgramSurvey &survey) {
    for (const auto &sheet : survey.sheets) {
        if (sheet.sequence < 0 || sheet.runners == 0)
            continue;
        for (const auto &block : sheet.blocks)
            if (isDelayWithoutEnd(block)
                && !isWritten(survey,
                              block.operands.value(memoryOperand(survey.programa, block.row)))
                && isRepeated(survey, sheet))
                return BuildRemark{
                    u"Este RETARDO Solo Espera la Primera Vez: Cuando la Secuencia Vuelve a Este "
                    "Estado, su Cuenta ya Está Completa. Use el TEMPORIZADOR de Estados"_s,
                    block.row};
    }
    return {};
}
