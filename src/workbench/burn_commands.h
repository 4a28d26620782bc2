#pragma once

class Sistema61;
struct Workbench;
enum class BurnPages;

/// The program is built for a chip that has a bootloader.
bool usesBootloader(const Sistema61 &sistema);

/// Tells the user that he has changed what only monitor mode can burn, and reminds him of it when
/// he burns.
void Avisamonitor(Workbench &workbench);

// The commands of the menu. They build what has changed, and open the console.

void Quemar(Workbench &workbench);     ///< "Grabar Programa": every page
void Quemadatos(Workbench &workbench); ///< "Actualizar Programa": those that differ
void Dialogomcu(Workbench &workbench); ///< "Modo Monitor ..."
void Bootloader(Workbench &workbench); ///< "Pegar Bootloader": turns its mark over

// The buttons of the console. They tell their outcome there and on the status bar.

bool burnProgram(Workbench &workbench, BurnPages pages);
void burnThroughMonitor(Workbench &workbench);
void testMonitor(Workbench &workbench);
void restartChip(Workbench &workbench);
