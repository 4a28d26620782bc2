#pragma once

#include "build/resources/service_plan.h"

/// Lays the start of the flash out: the data area, in which every array begins on a page of its
/// own, then the two areas of the backup, then the program. Figures, addresses as numbers:
///
///     flashGroup                row of the scan group that has the service; 0: none
///     arraysStart, dataEnd      equal when there is no data area: the arrays follow the program
///     backupLength              bytes of variables that a backup holds
///     backupArea                bytes of each of its areas; 0 without a backup
///     programStart
///     flashProtection           the first page that is locked; -1: the image does not say
void planFlash(ServicePlan &plan);

/// Among the routines that the program uses.
inline constexpr int usesBackup = 65536;
