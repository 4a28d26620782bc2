#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "model/configuration/chip_timers.h"

#include <QHash>
#include <QRegularExpression>

namespace {

/// Who writes the high byte of such a register, or reads it, has to do the same with the low one.
bool hasTwoHalves(const Sistema61 &sistema, const QString &label, bool writes) {
    static const QRegularExpression high(uR"(^T(\d)(MOD|CNT|CH(\d))H_$)"_s);
    const QRegularExpressionMatch match = high.match(label);
    const QString kind = match.captured(2);
    if (writes || kind == u"CNT")
        return match.hasMatch() && writes != (kind == u"CNT");
    const int use = match.captured(3) == u"1" ? timer::use1 : timer::use0;
    return !match.captured(3).isEmpty()
           && number(sistema[timerCell(use, wholeNumber(match.captured(1)))]) == 1;
}

} // namespace

QList<BuildRemark> findHalfRegister(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    struct Half {
        QString name, low;
        bool writes;
        int row;
    };
    QList<Half> halves;
    QHash<std::pair<QString, bool>, int> lastUses;
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks)
            for (int index = 0; index < operands.size(); ++index) {
                const auto [kind, writes, isClock, isIndirect] =
                    OperandUse::of(survey.programa, row, index);
                const QString label = survey.real(operands[index]);
                lastUses[{label, writes}] = row;
                if (kind == u'F' && hasTwoHalves(survey.sistema, label, writes))
                    halves.append({operands[index], label.chopped(2) + u"L_"_s, writes, row});
            }
    for (const auto &[name, low, writes, row] : halves)
        if (lastUses.value({low, writes}) < row && !survey.isInAssembly(low))
            remarks += BuildRemark{
                (writes ? u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto: el "
                          "Temporizador Espera Después el Bajo, y el Pin Queda Quieto. Use la "
                          "COPIA de un Byte en un Entero, o un Dispositivo de Enteros"_s
                        : u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Lee el Alto: el "
                          "Temporizador Espera que Alguien Lea el Bajo, y Hasta Entonces No Mide "
                          "Más. Cópielo en un Entero, y Use Ese"_s)
                    .arg(name),
                row};
    return remarks;
}
