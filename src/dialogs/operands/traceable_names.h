#pragma once

#include <QStringList>

#include <optional>

struct Workbench;

/// The variables that a running target can show. Only a compile knows them: when there was none
/// yet, it runs now. Nothing: there are none, and the user has been told why.
std::optional<QStringList> Listatrazables(Workbench &workbench);
