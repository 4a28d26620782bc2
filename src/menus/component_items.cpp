#include "menus/component_items.h"

#include "components/component_work.h"
#include "components/task_places.h"
#include "dialogs/program/objetodialogo.h"
#include "dialogs/program/registrodialogo.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"
#include "model/configuration/areas.h"
#include "platform/numbers.h"
#include "workbench/component_commands.h"
#include "workbench/workbench.h"

namespace {

const QString taskDialog = u"OBJTAREAS"_s;

/// For a cell of a scan group.
QString dialogInGroup(const Sistema61 &sistema, Cell place) {
    constexpr int lastModeWithFrames = 4;
    switch (place.cell) {
    case group::converter:
        return u"OBJPERADC"_s;
    case group::serialPort:
        return number(sistema[place]) > lastModeWithFrames ? u"OBJPERSC1"_s : QString();
    case group::display:
        return u"OBJPERVIS"_s;
    case group::keypad:
        return u"OBJPERTEC"_s;
    case group::flash:
        return u"OBJPERFLS"_s;
    }
    if (segmentNamedIn(place))
        return u"OBJRUTINAS"_s;
    if (place.cell >= group::sequences && place.row == row::fastGroup)
        return u"OBJESTADOS"_s;
    return sistema[place] == u"I2CDEVICE" ? u"OBJPERI2C"_s : QString();
}

bool holdsAddableName(const GridPage &page, Cell place) {
    constexpr int firstResource = 12, lastResource = 25; // clocks, pulses and ticks
    if (page.key == pageKey::system)
        return place.cell >= firstResource && place.cell <= lastResource;
    if (page.key == pageKey::flags)
        return !gridRow::isFlagByte(page.Fila);
    const Area area = Areapagina(page.key); // values stand between the rows of names
    return Tipoindice(place.row) && area.list.indexOf(place.row) % area.step == 0;
}

/// The code of the dialog that adds what a cell holds; empty: nothing can be added.
QString dialogForCell(const Sistema61 &sistema, const GridPage &page, Cell place) {
    if (sistema[place].isEmpty())
        return {};
    if (page.key == pageKey::groups)
        return dialogInGroup(sistema, place);
    if (page.key == pageKey::tasks)
        return taskDialog;
    if (page.key == pageKey::modules)
        return u"OBJFUNCIONES"_s;
    if (page.key == pageKey::components)
        return u"OBJDEVICE"_s;
    return page.key == pageKey::formats || pageKey::hasTables(page.key)
                   || holdsAddableName(page, place)
               ? u"OBJCONFIG"_s
               : QString();
}

Prompts::Item additionItem(Workbench &workbench) {
    Cell place = currentTableCell(*workbench.page);
    if (pageKey::hasTables(workbench.page->key)) // any cell of a table means the table
        place.cell = 0;
    const QString code = dialogForCell(workbench.open.sistema, *workbench.page, place);
    return {.text = u"Agregar a Objeto ..."_s,
            .action =
                [=, &workbench] {
                    workbench.component->chosen = place;
                    workbench.component->Objecttask = segmentNamedIn(place).value_or(0);
                    emit workbench.servicios.openDialog(code);
                },
            .shown = !code.isEmpty()};
}

Prompts::Item initialTasksItem(Workbench &workbench) {
    Prompts::Item menu{.text = u"Tareas Iniciales"_s,
                       .shown = workbench.page->key == pageKey::tasks};
    for (const InitialTask &task : initialTasks())
        menu.items += {.text = task.caption,
                       .action =
                           [task, &workbench] {
                               workbench.component->Objecttask = task.segment;
                               emit workbench.servicios.openDialog(taskDialog);
                           },
                       .shown = !nameOfTask(workbench.open.sistema, task.segment).isEmpty()};
    return menu;
}

void chooseRecordToEdit(Workbench &workbench) {
    ComponentWork &work = *workbench.component;
    QList<Registroconfiguracion> records = work.file.Configobjetos.values();
    records.removeIf(
        [](const Registroconfiguracion &record) { return record.number == ownRecord; });
    QStringList lines{u"<< Salir sin Seleccionar Configuración >>"_s};
    for (const Registroconfiguracion &record : std::as_const(records))
        lines += record.text();
    if (const int picked = workbench.prompts.pick(lines, u"Seleccione la Configuración a Editar"_s);
        picked > 0) {
        work.Objconfig = records[picked - 1].number;
        emit workbench.servicios.openDialog(Registrodialogo::dialogCode);
    }
}

} // namespace

QList<Prompts::Item> componentItems(Workbench &workbench) {
    if (!editsComponent(workbench))
        return {};
    return {additionItem(workbench),
            initialTasksItem(workbench),
            {.text = u"Opciones del Objeto"_s,
             .items = {{u"Ayudas del Objeto ..."_s, [&] { openComponentHelp(workbench); }},
                       {.text = u"Editar Configuraciones ..."_s,
                        .action = [&] { chooseRecordToEdit(workbench); },
                        .enabled = workbench.component->file.hasRecords()}}}};
}
