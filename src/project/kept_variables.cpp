#include "project/kept_variables.h"

#include "model/configuration/supervision.h"
#include "model/program/name_uses.h"

bool keepsVariables(const ProgramDocument &program) {
    return !StartChecks::parse(program.sistema[cell::integrityBytes]).text().isEmpty()
           || isUsedInBlocks(program.programa, u"[RUTINA_BACKUP]"_s);
}

QString textOnRestart(bool keepsVariables, const QString &elsewhere, const QString &whoseBlocks) {
    const QString text =
        keepsVariables
            ? u"Un Reinicio Conserva las Variables de su Programa, y %1 No. Revise los Bloques "
              "%2: un Motor Podría Arrancar Solo"_s
            : u"Un Reinicio Borra las Variables de su Programa, y %1 No. Revise los Bloques %2, o "
              "Use los Bytes de Integridad"_s;
    return text.arg(elsewhere, whoseBlocks);
}
