#pragma once

#include "build/resources/service_plan.h"

/// Lays the start of the flash out: the data area, in which every array begins on a page of its
/// own, then the two areas of the backup, then the program. Figures, addresses as numbers:
///
///     flashGroup                row of the scan group that has the service; 0: none
///     arrayCount                arrays in the flash
///     arrayPages                the first page of each, by the low byte of its number
///     arraysStart, dataEnd      equal when there is no data area: the arrays follow the program
///     backupLength              bytes of variables that a backup holds
///     backupArea                bytes of each of its areas; 0 without a backup
///     backupLayout              tells its variables from those of another version
///     programStart
///     flashProtection           the first page that is locked; -1: the image does not say
void planFlash(ServicePlan &plan);

/// Among the routines that the program uses.
inline constexpr int usesBackup = 65536;
inline constexpr int savesBackup = 524288; ///< and runs the blocks that call it
inline constexpr int showsArrays = 262144; ///< on the display, or what may be one

/// The ways in which a chip may write its flash, by their numbers. One is the mark of a scan group.
inline const QStringList flashModeNames{u"0 No Utiliza Flash"_s,  u"1 Flash en S. Operativo"_s,
                                        u"2 Flash en BIOS MCU"_s, u"3 Flash MCU Flags"_s,
                                        u"4 Rutinas BIOS MCU"_s,  u"5 Rutinas MCU Flags"_s};
