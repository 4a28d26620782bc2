#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "model/configuration/chip_timers.h"

#include <QRegularExpression>

namespace {

/// Counts from one beginning of the timer to the next; 0: it counts as far as it can, or is off.
int limitOf(const ProgramSurvey &survey, int timer) {
    const int last = wholeNumber(survey.prepared.figures.value(u"timer%1Modulo"_s.arg(timer)));
    return last == 0 ? 0 : last + 1;
}

/// The program knows when the timer begins anew: it orders that, or reckons with its period.
bool isSteered(const ProgramSurvey &survey, int timer) {
    const QRegularExpression control(u"T%1(SC|MOD[HL])_"_s.arg(timer));
    return survey.hasBlock([&](const ProgramSurvey::Block &block) {
        return std::ranges::any_of(block.operands, [&](const QString &operand) {
            return survey.real(operand).contains(control);
        });
    });
}

/// The registers of its channels that capture, and all that is copied from there.
QSet<QString> capturesOf(const ProgramSurvey &survey, int timer) {
    const auto isRegister = [&](const QString &operand) {
        const QString label = survey.real(operand);
        const auto captures = [&](int use) {
            return number(survey.sistema[timerCell(use, timer)]) == 1;
        };
        return (label == u"T%1CH0H_"_s.arg(timer) && captures(timer::use0))
               || (label == u"T%1CH1H_"_s.arg(timer) && captures(timer::use1));
    };
    QSet<QString> times;
    for (qsizetype before = -1; before != times.size();) {
        before = times.size();
        for (const auto &sheet : survey.sheets)
            for (const auto &block : sheet.blocks)
                for (const QString &operand : block.operands)
                    if (isRegister(operand))
                        times += operand;
                    else if (block.operation == u"MV" && survey.writes(block, operand)
                             && times.intersects({block.operands.begin(), block.operands.end()}))
                        times += operand;
    }
    return times;
}

} // namespace

QList<BuildRemark> findWrappedCapture(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const int timer : {1, 2}) {
        const int limit = limitOf(survey, timer);
        const QSet<QString> captures = limit == 0 ? QSet<QString>() : capturesOf(survey, timer);
        if (captures.isEmpty() || isSteered(survey, timer))
            continue;
        const QString remedy = pacesByOverflow(survey.sistema, timer)
                                   ? u"Elija el Muestreador TIM%1=VARIABLE"_s.arg(timer)
                                   : u"Póngalo en Conteo Libre"_s;
        for (const auto &sheet : survey.sheets)
            for (const auto &[row, operation, operands] : sheet.blocks) {
                const int first = hasEnabler(survey.programa, row) ? 1 : 0;
                if (operation == u"SB" && sheet.runners != 0 && captures.contains(operands[first])
                    && captures.contains(operands[first + 1]))
                    remarks += BuildRemark{
                        u"El Temporizador %1 Vuelve a Empezar Cada %2 Cuentas, y Esta Resta No Da "
                        "el Tiempo Entre Dos Flancos. "_s.arg(timer)
                                .arg(limit)
                            + remedy,
                        row};
            }
    }
    return remarks;
}
