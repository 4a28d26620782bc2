#pragma once

#include <QList>
#include <QString>

class Componentes62;
struct Workbench;

// What the user does in the device palette. Its state is that of the catalogue; an icon is a place
// in the group that is open, from 0.

inline constexpr int favoritesGroup = 0;

/// The groups that have a button now, from the top.
QList<int> shownGroups(const Workbench &workbench);
QString groupName(const Componentes62 &componentes, int group);
QString groupHint(const Componentes62 &componentes, int group);

/// What `Dispositivo` is when the icon is selected.
int iconSlot(const Componentes62 &componentes, int icon);
/// Its number in the catalogue; 0 for an entry of the favorites list that is no device.
int iconDevice(const Componentes62 &componentes, int icon);
QString iconHint(const Componentes62 &componentes, int icon);
int iconHelpContext(const Componentes62 &componentes, int icon);

void openGroup(Workbench &workbench, int group); ///< for a beginner, always the favorites
void Subemenus(Workbench &workbench);            ///< scrolls the first group's button away
void Reestablecemenus(Workbench &workbench);     ///< brings them all back

/// The next click on a sheet places its device.
void selectIcon(Workbench &workbench, int icon);
void clearDevice(Workbench &workbench);
/// Selects a device of the catalogue: among the favorites, or else in its group.
void Seleccionadispositivo(Workbench &workbench, int device);

/// Of a device among the favorites; nothing: it is none.
std::optional<int> favoritePlace(const Componentes62 &componentes, int device);
/// From a favorite to its place in its group, and from there back. It stays the device to place,
/// and so does one that is no favorite.
void jumpFromIcon(Workbench &workbench, int icon);
/// Takes a favorite out of the list, and puts any other icon into it.
void Actualizafavoritos(Workbench &workbench, int icon);
void restoreFavorites(Workbench &workbench); ///< those of the chip library

/// `key` is 1 to 4. False: the device has only one form.
bool switchIconForm(Workbench &workbench, int icon, int key);
void switchIconEnabler(Workbench &workbench, int icon);
