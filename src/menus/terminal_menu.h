#pragma once

#include <functional>

struct Workbench;

void openTerminalSettings(Workbench &workbench);

/// Pops up the menu of the terminal's text.
void Tipoterminal(Workbench &workbench, const std::function<void()> &clearText);
