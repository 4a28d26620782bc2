#pragma once

#include <QString>

class DialogPage;
struct Control;
struct Workbench;

/// The list field in which a dialog asks which scan group serves its device: `noGroup` to
/// `slowGroup`.
Control &scanGroupRow(DialogPage &page, Workbench &workbench, const QString &label, int &group);
