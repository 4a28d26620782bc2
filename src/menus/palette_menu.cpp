#include "menus/palette_menu.h"

#include "drawing/palette.h"
#include "menus/device_selector.h"
#include "menus/tutorial_item.h"
#include "model/program/device_forms.h"
#include "model/program/input_boxes.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

namespace {

/// A box whose buttons stand for the keys 1 to 4.
void Seloperandos(Workbench &workbench, int icon) {
    Marks untouched; // the program does not change
    Inputstr(workbench.prompts, workbench.open.sistema, untouched,
             {.mode = InputMode::KEY,
              .prompt = u"Pulse Comandos para Selecionar los Argumentos del DV"_s,
              .operandKey = [&](int key) { switchIconForm(workbench, icon, key); }});
}

} // namespace

void showIconMenu(Workbench &workbench, int icon) {
    constexpr qsizetype longestList = 128, shortestList = 10; // characters
    const Componentes62 &componentes = workbench.componentes;
    const int device = iconDevice(componentes, icon);
    const bool isFavorite = componentes.Grupo == favoritesGroup;
    const qsizetype list = componentes.Favoritos().size();
    const Enabler enabler = enablerOf(componentes, device);
    const QString group = groupName(componentes, device / Componentes62::devicesPerGroup);

    workbench.prompts.menu({
        {.text = isFavorite ? u"Ir a "_s + group : u"Ir a Favoritos"_s,
         .action = [&] { jumpFromIcon(workbench, icon); },
         .shown = device != 0,
         .enabled = isFavorite || favoritePlace(componentes, device)},
        {.text = isFavorite ? u"Quitar de Favoritos"_s : u"Agregar a Favoritos"_s,
         .action = [&] { Actualizafavoritos(workbench, icon); },
         .shown = isFavorite ? list >= shortestList : list <= longestList},
        {u"-"_s},
        {.text = u"Buscar Dispositivo"_s,
         .action = [&] { searchDevice(workbench, device); },
         .enabled = canSearchDevice(device)},
        {.text = u"Seleccionar Dispositivo ..."_s, .action = [&] { Abreselector(workbench); }},
        {u"-"_s},
        {.text = enabler == Enabler::On ? u"Desactivar Habilitador"_s : u"Activar Habilitador"_s,
         .action = [&] { switchIconEnabler(workbench, icon); },
         .shown = enabler != Enabler::None},
        {.text = u"Mostrar DV Alterno"_s,
         .action = [&] { switchIconForm(workbench, icon, 1); },
         .shown = hasForms(device) && !hasFormsByOperand(device)},
        {.text = u"Cambiar Operandos"_s,
         .action = [&] { Seloperandos(workbench, icon); },
         .shown = hasFormsByOperand(device)},
        tutorialItem(workbench.servicios, u"DEV_%1"_s.arg(device)),
    });
}

void showFavoritesMenu(Workbench &workbench) {
    workbench.prompts.menu({{u"Restaurar Favoritos"_s, [&] { restoreFavorites(workbench); }}});
}
