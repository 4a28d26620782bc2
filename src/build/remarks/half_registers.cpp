#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"

#include <QHash>
#include <QRegularExpression>

QList<BuildRemark> findHalfRegister(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    static const QRegularExpression high(uR"(^T\d(CH\d|MOD)H_$)"_s);
    struct Half {
        QString name, low;
        int row;
    };
    QList<Half> halves;
    QHash<QString, int> lastWriters;
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks)
            for (int index = 0; index < operands.size(); ++index) {
                const OperandUse use = OperandUse::of(survey.programa, row, index);
                if (!use.writes)
                    continue;
                const QString label = survey.real(operands[index]);
                lastWriters[label] = row;
                if (use.kind == u'F' && label.contains(high))
                    halves.append({operands[index], label.chopped(2) + u"L_"_s, row});
            }
    for (const auto &[name, low, row] : halves)
        if (lastWriters.value(low) < row && !survey.isInAssembly(low))
            remarks += BuildRemark{
                u"%1 Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto: el Temporizador "
                "Espera Después el Bajo, y el Pin Queda Quieto. Use la COPIA de un Byte en un "
                "Entero, o un Dispositivo de Enteros"_s.arg(name),
                row};
    return remarks;
}
