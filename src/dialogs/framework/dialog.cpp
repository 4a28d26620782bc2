#include "dialogs/framework/dialog.h"

#include "workbench/workbench.h"

Sistema61 &Dialog::sistema() const {
    return workbench().open.sistema;
}

Prompts &Dialog::prompts() const {
    return workbench().prompts;
}

void Dialog::tell(const QString &message) const {
    prompts().message({.text = message});
}
