#include "shell/grid_window.h"

#include "editor/configgrid/frminterfaz.h"
#include "shell/child_area.h"

void showGridPage(Desk &desk, const Place &place) {
    frmInterfaz *window = desk.area.openChild<frmInterfaz>();
    if (!window)
        window = new frmInterfaz(desk.workbench);
    window->Frmopenifz(place);
    desk.area.bringUp(window);
}
