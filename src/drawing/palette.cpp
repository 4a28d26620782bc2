#include "drawing/palette.h"

#include "drawing/looks.h"
#include "drawing/sheet_commands.h"
#include "model/program/device_forms.h"
#include "platform/numbers.h"
#include "workbench/watch_commands.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

constexpr int groupSize = Componentes62::devicesPerGroup;

bool isBeginner(const Workbench &workbench) {
    return wholeNumber(workbench.open.sistema[cell::userProfile]) == 0;
}

bool refusesBeginner(Workbench &workbench) {
    if (!isBeginner(workbench))
        return false;
    openGroup(workbench, favoritesGroup);
    workbench.prompts.message({.text = u"Esta Opción No está Disponible en Modo Principiante"_s});
    return true;
}

/// Opens a group, also one that was scrolled away, with one of its icons selected or none.
void showGroup(Workbench &workbench, int group, std::optional<int> icon = {}) {
    Componentes62 &componentes = workbench.componentes;
    stopTrace(workbench);
    componentes.Grupo = group;
    componentes.Primergrupo = std::min(componentes.Primergrupo, group);
    componentes.Dispositivo = icon ? iconSlot(componentes, *icon) : Componentes62::Nothing;
    emit workbench.servicios.changed();
}

} // namespace

// --- What it shows

QList<int> shownGroups(const Workbench &workbench) {
    const Componentes62 &componentes = workbench.componentes;
    QList<int> groups;
    for (int group = componentes.Primergrupo; group < Componentes62::groups; ++group)
        if (group == favoritesGroup || group == componentes.Grupo
            || (componentes.Cantidad(group) > 0 && !isBeginner(workbench)))
            groups.append(group);
    return groups;
}

QString groupName(const Componentes62 &componentes, int group) {
    if (group == favoritesGroup)
        return u"FAVORITOS"_s;
    return mid(componentes.stored(Componentes62::PropertyClass, group * groupSize),
               Componentes62::classLength + 1);
}

QString groupHint(const Componentes62 &componentes, int group) {
    const int first = group * groupSize;
    return u"%1      =  %2  . . .  %3"_s.arg(groupName(componentes, group), spacedDecimal(first),
                                             spacedDecimal(first + groupSize - 1));
}

int iconSlot(const Componentes62 &componentes, int icon) {
    return componentes.Grupo * groupSize + icon;
}

int iconDevice(const Componentes62 &componentes, int icon) {
    const int device = componentes.catalogueNumber(iconSlot(componentes, icon));
    return device >= Componentes62::favorites ? device : 0;
}

QString iconHint(const Componentes62 &componentes, int icon) {
    const int device = iconDevice(componentes, icon);
    const QString name = deviceName(componentes, device);
    return componentes.Grupo == favoritesGroup ? name : decimal(device) + u" =  "_s + name;
}

int iconHelpContext(const Componentes62 &componentes, int icon) {
    const int device = iconDevice(componentes, icon);
    const QString name = componentes.Device(Componentes62::Name, device);
    return device + (name.startsWith(u'_') ? wholeNumber(right(name, 3)) : 0);
}

// --- Groups

void openGroup(Workbench &workbench, int group) {
    showGroup(workbench, isBeginner(workbench) ? favoritesGroup : group);
}

void Subemenus(Workbench &workbench) {
    const QList<int> groups = shownGroups(workbench);
    if (refusesBeginner(workbench) || groups.size() < 2)
        return;
    workbench.componentes.Primergrupo = groups[1];
    showGroup(workbench, std::max(workbench.componentes.Grupo, groups[1]));
}

void Reestablecemenus(Workbench &workbench) {
    constexpr int peripherals = 10; // below the buttons of nearly all others
    workbench.componentes.Primergrupo = favoritesGroup;
    if (!refusesBeginner(workbench))
        showGroup(workbench,
                  workbench.componentes.Cantidad(peripherals) > 0 ? peripherals : favoritesGroup);
}

// --- Icons

std::optional<int> favoritePlace(const Componentes62 &componentes, int device) {
    for (int place = 0; place < componentes.Cantidad(favoritesGroup); ++place)
        if (componentes.catalogueNumber(place) == device)
            return place;
    return {};
}

void selectIcon(Workbench &workbench, int icon) {
    const int device = iconDevice(workbench.componentes, icon);
    if (device == 0)
        return;
    workbench.servicios.tutorialContext = u"DEV_"_s + decimal(device);
    showGroup(workbench, workbench.componentes.Grupo, icon);
    if (!workbench.servicios.Inserta)
        Inserta(workbench, InsertMode::On);
}

void clearDevice(Workbench &workbench) {
    showGroup(workbench, workbench.componentes.Grupo);
}

void Seleccionadispositivo(Workbench &workbench, int device) {
    if (const std::optional<int> place = favoritePlace(workbench.componentes, device)) {
        showGroup(workbench, favoritesGroup, place);
    } else if (isBeginner(workbench)) {
        workbench.prompts.message(
            {.text = u"Este Dispositivo No está Disponible en Modo Principiante"_s});
    } else {
        showGroup(workbench, device / groupSize);
        selectIcon(workbench, device % groupSize);
    }
}

void jumpFromIcon(Workbench &workbench, int icon) {
    const Componentes62 &componentes = workbench.componentes;
    const int device = iconDevice(componentes, icon);
    if (device == 0)
        return;
    if (componentes.Grupo == favoritesGroup)
        showGroup(workbench, device / groupSize, device % groupSize);
    else if (const std::optional<int> place = favoritePlace(componentes, device))
        showGroup(workbench, favoritesGroup, place);
    else
        showGroup(workbench, componentes.Grupo, icon); // the next click on the sheet places it
}

void Actualizafavoritos(Workbench &workbench, int icon) {
    Componentes62 &componentes = workbench.componentes;
    const QString before = componentes.Favoritos();
    if (componentes.Grupo == favoritesGroup) {
        removeFavorite(componentes, workbench.open.sistema, icon);
        showGroup(workbench, favoritesGroup);
        if (componentes.Favoritos() == before)
            refuse(workbench, u"LOS FAVORITOS NO PUEDEN SER MENOS DE 16"_s);
    } else {
        addFavorite(componentes, workbench.open.sistema, iconDevice(componentes, icon));
        showGroup(workbench, favoritesGroup, 0);
    }
    if (componentes.Favoritos() != before)
        edited(workbench, Edit::Notes);
}

void restoreFavorites(Workbench &workbench) {
    const QString before = workbench.componentes.Favoritos();
    workbench.open.sistema.set(cell::favorites, {});
    Cargafavoritos(workbench.componentes, workbench.libraries, workbench.open.sistema);
    showGroup(workbench, favoritesGroup);
    if (workbench.componentes.Favoritos() != before)
        edited(workbench, Edit::Notes);
}

bool switchIconForm(Workbench &workbench, int icon, int key) {
    const int device = iconDevice(workbench.componentes, icon);
    if (!hasForms(device))
        return false;
    switchForm(workbench.componentes, device, key);
    selectIcon(workbench, icon);
    workbench.servicios.Mensaje(deviceName(workbench.componentes, device));
    return true;
}

void switchIconEnabler(Workbench &workbench, int icon) {
    switchEnabler(workbench.componentes, iconDevice(workbench.componentes, icon));
    selectIcon(workbench, icon);
}
