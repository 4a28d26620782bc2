#pragma once

#include "dialogs/framework/dialog_page.h"

struct Workbench;

/// A list field for the name of a variable or a vector, which can be taken out again.
Control &byteField(DialogPage &page, Workbench &workbench, int index, const QString &caption,
                   const Bound<QString> &name);
