#pragma once

#include "platform/folders.h"
#include "project/servicios61.h"

#include <QSettings>

/// Sets up the folders that the user works in, inside his documents folder: makes what is missing,
/// fills those without any work with the samples of the program folder, and lets the file dialogs
/// start there. Data files that were left loose in the program folder go where they belong, the
/// open program with its path.
///
/// Runs at every start and end of the program; files of the user are never replaced.
void Distribuir(const Folders &folders, const QString &documents, Servicios61 &servicios,
                QSettings &settings);
