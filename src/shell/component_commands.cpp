#include "workbench/component_commands.h"

#include "platform/numbers.h"
#include "shell/command_table.h"
#include "shell/conditions.h"
#include "workbench/workbench.h"

namespace {

bool isEditingComponent(const Desk &desk) {
    return editsComponent(desk.workbench);
}

bool canTakeComponent(const Desk &desk) {
    return hasProgram(desk) && !isEditingComponent(desk);
}

template<void (*run)(Workbench &)>
void forExperts(Desk &desk) {
    constexpr int expert = 2;
    if (wholeNumber(desk.workbench.open.sistema[cell::userProfile]) >= expert)
        run(desk.workbench);
    else
        desk.workbench.prompts.message(
            {.text = u"Esta Opción Sólo Está Disponible para Usuarios Expertos"_s});
}

} // namespace

QList<Command> componentCommands() {
    return {
        {u"Objeto"_s, u"&Componentes"_s},
        {u"Objetos_0"_s, u"Agregar Funcional ..."_s,
         [](Desk &desk) { pasteLibraryModule(desk.workbench); }, canTakeComponent},
        {u"Objetos_1"_s, u"Pegar Componente ..."_s,
         [](Desk &desk) { pasteComponent(desk.workbench, ComponentKind::Core); }, canTakeComponent},
        {u"Objetos_4"_s, u"Editar Componente"_s, forExperts<editComponent>, canTakeComponent},
        {u"Objetos_5"_s, u"Cancelar Edición"_s, forExperts<cancelComponentEditing>,
         isEditingComponent},
        {u"Objetos_8"_s, u"Guardar Componente ..."_s, forExperts<saveComponent>,
         isEditingComponent},
    };
}
