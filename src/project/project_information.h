#pragma once

#include "build/resources/board.h"
#include "model/configuration/sistema61.h"

#include <QDate>

// What the project-information page shows: dates, version, and how the chip is programmed.

/// Brings the page up to date. A program without a version tag gets that of its name, "_V_02_01" at
/// its end, or the first one.
void refreshProjectInformation(Sistema61 &sistema, const Board &board, const QString &programName);

void stampProjectStart(Sistema61 &sistema, const QDate &today);
void stampLastChange(Sistema61 &sistema, const QDate &today);
void stampVersion(Sistema61 &sistema, const QString &tag, const QDate &today);

/// The version tag at the end of a name, "_V_01_02"; empty when there is none.
QString versionTagOf(const QString &name);
