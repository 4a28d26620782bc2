#pragma once

#include <QString>

class DialogPage;
struct Control;
struct Workbench;

/// The list field in which a dialog asks which scan group serves its device: `noGroup` to
/// `slowGroup`.
Control &scanGroupRow(DialogPage &page, Workbench &workbench, const QString &label, int &group);

/// For a device that has been set up, before it is stored: while no group serves it, it stays off,
/// and the next opening shows it so. The status line says it, unless the user has just taken the
/// group away. `markCell` is the device's in the rows of the groups.
void tellIfStaysOff(Workbench &workbench, int markCell, int group);
