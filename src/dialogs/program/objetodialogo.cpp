#include "dialogs/program/objetodialogo.h"

#include "components/component_builder.h"
#include "components/component_work.h"
#include "components/peripheral_settings.h"
#include "components/task_places.h"
#include "dialogs/framework/dialogo61.h"
#include "model/configuration/areas.h"
#include "workbench/component_commands.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

/// The dialogs that add one part.
constexpr struct AddedPart {
    QStringView code, title, label;
    std::optional<ComponentPeripheral> peripheral = {};
} addedParts[] = {
    {u"OBJRUTINAS", u"Rutinas", u"Rutina:"},
    {u"OBJFUNCIONES", u"Rutinas", u"Funcional:"},
    {u"OBJESTADOS", u"Secuencias", u"Secuencia:"},
    {u"OBJDEVICE", u"Dispositivos ASM", u"Dispositivo:"},
    {u"OBJTAREAS", u"Tareas", u"Tarea:"},
    {u"OBJCONFIG", u"Configuraciones", u"Configuración:"},
    {u"OBJPERADC", u"Periféricos", u"Periférico:", ComponentPeripheral::Converter},
    {u"OBJPERSC1", u"Periféricos", u"Periférico:", ComponentPeripheral::SerialPort},
    {u"OBJPERVIS", u"Periféricos", u"Periférico:", ComponentPeripheral::Display},
    {u"OBJPERTEC", u"Periféricos", u"Periférico:", ComponentPeripheral::Keypad},
    {u"OBJPERFLS", u"Periféricos", u"Periférico:", ComponentPeripheral::Flash},
    {u"OBJPERI2C", u"Periféricos", u"Periférico:", ComponentPeripheral::I2c},
};

const AddedPart &partOfCode(const QString &code) {
    return *std::ranges::find(addedParts, code, &AddedPart::code);
}

constexpr struct NameLabels {
    QStringView kind, name, companion = {};
} nameLabels[] = {
    {u"DIR", u"Variable Directa:"},
    {u"CTE", u"Constante/Literal:", u"Valor de la Constante:"},
    {u"DEF", u"Definición Directa:", u"Texto de la Definición:"},
    {u"BOL", u"Booleano/Bandera:", u"Variable Banderas:"},
    {u"VEC", u"Vector Extendido:", u"Longitud del Vector:"},
    {u"FLS", u"Vector de Flash:", u"Contenido del Vector:"},
    {u"TAB", u"Tabla de ROM:"},
    {u"FMT", u"Formato de Visualización:"},
};

QString captionOfTask(const Sistema61 &sistema, int segment) {
    for (const InitialTask &task : initialTasks())
        if (task.segment == segment)
            return task.caption;
    return nameOfTask(sistema, segment);
}

} // namespace

QList<InitialTask> initialTasks() {
    return {{segment::preconfiguration, u"Preconfiguración"_s},
            {segment::postconfiguration, u"Postconfiguración"_s},
            {segment::coldStart, u"Arranque en Frío"_s},
            {segment::initialization, u"Tarea Inicialización"_s}};
}

void Objetodialogo::describe(Dialogo61 &dialogo) {
    const AddedPart &part = partOfCode(code());
    const ComponentWork &work = *workbench().component;
    DialogPage &page = dialogo.page(u"Agregar %1 al Componente"_s.arg(part.title));
    page.shown(0, u"Componente:"_s, Nombreobjeto(workbench()));
    if (code() == u"OBJCONFIG") {
        describeName(page);
    } else if (code() == u"OBJTAREAS") {
        page.shown(1, part.label.toString(), captionOfTask(sistema(), work.Objecttask));
        page.check(0, u"Establecer Como Punto de Inserción"_s, m_atCursor);
    } else {
        page.shown(1, part.label.toString(),
                   part.peripheral ? captionOf(*part.peripheral) : sistema()[work.chosen]);
    }
}

void Objetodialogo::describeName(DialogPage &page) {
    constexpr int cellsOfFlagByte = 9;
    const Cell place = workbench().component->chosen;
    const QString kind = Tipoindice(place.row).value_or(NameKind{}).code;
    const auto *found = std::ranges::find(nameLabels, kind, &NameLabels::kind);
    const NameLabels labels =
        found == std::end(nameLabels) ? NameLabels{{}, partOfCode(code()).label} : *found;

    page.shown(1, labels.name.toString(), sistema()[place]);
    const Cell companion = kind == recordKind::flag
                               ? Cell{place.cell - place.cell % cellsOfFlagByte, place.row}
                               : Cell{place.cell, place.row + 1};
    if (!labels.companion.isEmpty())
        page.shown(2, labels.companion.toString(), sistema()[companion]);
    if (kind == recordKind::variable)
        page.value(0, u"Cantidad de Variables"_s, {1, listLength}, m_count);
}

bool Objetodialogo::store() {
    ComponentBuilder builder(workbench().component->file, workbench().open, prompts());
    workbench().servicios.Mensaje(Editaobjetos(builder));
    return true;
}

QString Objetodialogo::Editaobjetos(ComponentBuilder &builder) const {
    const ComponentWork &work = *workbench().component;
    if (const AddedPart &part = partOfCode(code()); part.peripheral)
        return builder.Agregaperiferico(*part.peripheral, work.chosen.row);
    if (code() == u"OBJCONFIG")
        return builder.addNames(work.chosen, m_count);
    if (code() == u"OBJTAREAS")
        return builder.Agregatarea(work.Objecttask, m_atCursor);
    if (code() == u"OBJESTADOS")
        return builder.Agregasecuencia(work.chosen.cell - group::sequences);
    if (code() == u"OBJDEVICE")
        return builder.Agregadispositivo(sistema()[work.chosen]);
    return builder.Agregarutina(work.chosen);
}
