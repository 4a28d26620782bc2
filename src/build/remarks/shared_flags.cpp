#include "build/remarks/finders.h"
#include "names/flags.h"

QList<BuildRemark> findSharedFlag(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const QStringList &flags : flagsWithOneBit(survey.sistema))
        remarks += BuildRemark{
            u"%1 y %2 Son el Mismo Bit: %3 Está Dos Veces en la Página Booleanos. Déle a "
            "Uno de los Dos Grupos Otra Variable"_s.arg(flags[0], flags[1], flags[2])};
    return remarks;
}
