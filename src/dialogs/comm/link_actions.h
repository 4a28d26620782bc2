#pragma once

#include <QStringList>

struct Workbench;

// What the connection assistant does at once. Each tells its outcome on the status bar.

QStringList searchKinds();
/// The programmer is forgotten, so that the next operation searches again.
void chooseSearchKind(Workbench &workbench, int kind);

void checkConnection(Workbench &workbench);
void switchTarget(Workbench &workbench); ///< off, and the next time on
void resetTarget(Workbench &workbench);
void reconnectPort(Workbench &workbench);
