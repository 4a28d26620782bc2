#pragma once

#include "support/scripted_prompts.h"
#include "workbench/workbench.h"

#include <QTemporaryDir>

/// A whole program without windows: its own folder and settings, and a script for the user.
struct TestWorkbench {
    QTemporaryDir folder;
    QSettings settings{folder.filePath(u"settings.ini"_s), QSettings::IniFormat};
    ScriptedPrompts prompts;
    Workbench workbench{folder.path(), settings, prompts};
};
