#include "dialogs/operands/configuration_change.h"

#include "model/configuration/repeated_names.h"
#include "workbench/build_remarks.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

void changeConfiguration(Workbench &workbench, const std::function<void()> &dialogue) {
    Sistema61 &sistema = workbench.open.sistema;
    const Sistema61 before = sistema;
    dialogue();
    if (sistema == before)
        return;
    edited(workbench, Edit::Configuration);
    tellNewCounts(workbench);
}

Prompts::Item changingItem(Workbench &workbench, const QString &text,
                           const std::function<void()> &dialogue, bool shown) {
    return {.text = text,
            .action = [&workbench, dialogue] { changeConfiguration(workbench, dialogue); },
            .shown = shown};
}

InputAnswer askFor(Workbench &workbench, const InputQuestion &question) {
    InputAnswer answer = Inputstr(workbench.prompts, workbench.open.sistema,
                                  workbench.open.programa.marks, question);
    answer.text = trim(answer.text);
    return answer;
}

bool isNewName(Workbench &workbench, const QString &name) {
    return !name.isEmpty() && !Repetidos(workbench.open.sistema, name, workbench.prompts);
}
