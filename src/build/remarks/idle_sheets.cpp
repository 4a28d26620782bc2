#include "build/remarks/finders.h"
#include "build/remarks/sequence_course.h"
#include "build/resources/state_machines.h"
#include "model/configuration/name_marks.h"
#include "tasks/sequences.h"

#include <QSet>

#include <algorithm>

/// Also in a block that is switched off: somebody wants that.
static bool isNamedInBlocks(const Programa61 &programa, const QString &name) {
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (programa.Main(Programa61::OperandValue + operand, row) == name)
                return true;
    return false;
}

QList<BuildRemark> findIdleSequence(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    QSet<int> selected; // also by a block that is switched off: somebody wants that
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        if (const std::optional<int> sequence = sequenceCalledIn(sistema, programa, row))
            selected += countingSequence(sistema, *sequence);
    for (const auto &sheet : survey.sheets)
        if (sheet.sequence >= 0 && sheet.runners != 0) // a block may run one of its states alone
            selected += countingSequence(sistema, sheet.sequence);
    for (const auto &sheet : survey.sheets)
        if (sheet.sequence >= 0 && sheet.runners == 0
            && !selected.contains(countingSequence(sistema, sheet.sequence))) {
            selected += countingSequence(sistema, sheet.sequence); // its other states say the same
            remarks +=
                BuildRemark{u"Nada Ejecuta los Estados de %1. Ponga en una Tarea su SELECTOR de "
                            "Estados"_s.arg(sistema[sequenceNameCell(sheet.sequence)]),
                            sheet.blocks.first().row};
        }
    return remarks;
}

QList<BuildRemark> findIdleRoutine(const ProgramSurvey &survey) {
    QStringList names;
    int row = 0;
    for (const auto &sheet : survey.sheets)
        if (segment::isRoutine(sheet.segment) && sheet.runners == 0
            && isForgotten(survey.sistema, survey.programa, sheet.segment)) {
            const QString name =
                Propfunciones::presenta(survey.sistema[*nameOfCalled(sheet.segment)]);
            if (isNamedInBlocks(survey.programa, name))
                continue;
            names += name;
            row = row == 0 ? sheet.blocks.first().row : row;
        }
    if (names.isEmpty())
        return {};
    return {{u"Nada Llama a %1: Esos Bloques no Trabajan. Ponga el Llamado en una Tarea, o Asigne "
             "la Rutina a una Interrupción"_s.arg(names.join(u", ")),
             row}};
}

QList<BuildRemark> findEmptyStart(const ProgramSurvey &survey) {
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    const auto isOf = [&sistema](int sequence, int other) {
        return other >= 0 && countingSequence(sistema, other) == sequence;
    };
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const int sequence = sequenceCalledIn(sistema, programa, block.row).value_or(-1);
            const auto hasBlocks = [&](const ProgramSurvey::Sheet &state) {
                return isOf(sequence, state.sequence);
            };
            if (sheet.runners == 0 || !isOf(sequence, sequence)
                || programa.Mapa(Programa61::RowCount, segment::firstState(sequence)) > 0
                || std::ranges::none_of(survey.sheets, hasBlocks)
                || isChangedFromOutside(survey, sequence))
                continue;
            remarks += BuildRemark{
                u"%1 Empieza en %2, que no Tiene Bloques, y se Queda Allí. Dibuje su Cambio de "
                "Estado, o Ponga Otro Estado de Primero"_s.arg(sistema[sequenceNameCell(sequence)],
                                                               sistema.Interface(0, sequence)),
                block.row};
        }
    return remarks;
}
