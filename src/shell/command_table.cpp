#include "shell/command_table.h"

#include "platform/text.h"
#include "shell/conditions.h"
#include "shell/document_windows.h"
#include "shell/state_diagram.h"
#include "workbench/commands.h"
#include "workbench/jumps.h"
#include "workbench/watch_commands.h"

#include <algorithm>

namespace {

bool canSave(const Desk &desk) {
    return hasChanges(desk.workbench) || hasUnstoredText(desk);
}

bool hasNoWayBack(const Desk &desk) {
    return !canGoBack(desk.workbench);
}

bool traces(const Desk &desk) {
    return isTracing(desk.workbench);
}

bool canPressTrace(const Desk &desk) {
    return showsSheet(desk) || traces(desk);
}

bool always(const Desk &) {
    return true;
}

} // namespace

const Command &command(const QString &name) {
    static const QList<Command> all = fileCommands() + editCommands() + searchCommands()
                                      + drawingCommands() + navigationCommands() + toolCommands()
                                      + targetCommands() + componentCommands() + windowCommands();
    const auto found = std::ranges::find(all, name, &Command::name);
    if (found == all.end())
        qFatal("There is no command %s", qUtf8Printable(name));
    return *found;
}

const QList<MenuEntry> &menuTable() {
    const MenuEntry separator;
    static const QList<MenuEntry> menus{
        {u"Archivo"_s,
         {
             {u"Nuevo"_s},
             {u"Borrarprograma"_s},
             separator,
             {u"Abrir"_s},
             {u"Guardar"_s},
             {u"Guardarcomo"_s},
             separator,
             {u"Cambiarversion"_s},
             {u"Cambiarrevision"_s},
             separator,
             {u"Crearplantilla"_s},
             separator,
             {u"Guardarasm"_s},
             {u"Guardars19"_s},
             {u"Generareporte"_s},
             {u"Importasegmentos"_s},
             separator,
             {u"Configurarimpresora"_s},
             {u"Imprimir"_s},
             separator,
             {u"Salir"_s},
         }},
        {u"Edicion"_s,
         {
             {u"Buscavariable"_s},
             {u"Buscacomentario"_s},
             {u"Buscadispositivo"_s},
             {u"Buscar"_s},
             separator,
             {u"Cambiartareas"_s,
              {{u"Cambiartarea_0"_s},
               {u"Cambiartarea_1"_s},
               {u"Cambiartarea_2"_s},
               {u"Cambiartarea_3"_s},
               {u"Cambiartarea_4"_s},
               {u"Cambiartarea_5"_s}}},
             separator,
             {u"Cortar"_s},
             {u"Copiar"_s},
             {u"Pegar"_s},
             {u"Importar"_s},
             separator,
             {u"Deshacer"_s},
             separator,
             {u"Aparecedevbox"_s},
         }},
        {u"Herramientas"_s,
         {
             {u"Compilar"_s},
             {u"Generarhex"_s},
             separator,
             {u"Bootloader"_s},
             {u"Dialogomcu"_s},
             separator,
             {u"Quemar"_s},
             {u"Quemadatos"_s},
             separator,
             {u"Emular"_s},
             separator,
             {u"Edicionasm"_s},
             separator,
             {u"Reestablecer"_s},
             separator,
             {u"Configenerales"_s},
         }},
        {u"Objeto"_s,
         {
             {u"Objetos_0"_s},
             {u"Objetos_1"_s},
             separator,
             {u"Objetos_4"_s},
             {u"Objetos_5"_s},
             separator,
             {u"Objetos_8"_s},
         },
         true},
        {u"mnuVentana"_s,
         {
             {u"mnuVentanas_0"_s},
             {u"mnuVentanas_1"_s},
         },
         true},
        {u"Ayuda"_s,
         {
             {u"Contenido"_s},
             {u"Indice"_s},
             {u"Busqueda"_s},
             separator,
             {u"Acercade"_s},
         }},
    };
    return menus;
}

const QList<MenuEntry> &keyTable() {
    static const QList<MenuEntry> keys{{.command = u"Ayudacontexto"_s, .servesComponents = true}};
    return keys;
}

const QList<ToolbarButton> &toolbarTable() {
    const ToolbarButton separator;
    static const QList<ToolbarButton> buttons{
        {u"New"_s, u"Nuevo"_s, u"new"_s, u"Empezar Programa Nuevo"_s},
        {u"Clr_Sch"_s, u"Borrarprograma"_s, u"clear"_s, u"Borrar Solamente Esquema"_s},
        {u"Template"_s, u"Nuevaplantilla"_s, u"template"_s,
         u"Empezar Desde una Plantilla. <F1> Para Ver Ayuda"_s},
        {u"Open"_s, u"Abrir"_s, u"open"_s, u"Abrir Programa Existente"_s},
        {u"Save"_s, u"Guardar"_s, u"save"_s, u"Guardar Programa en Disco"_s, canSave},
        separator,
        {u"Search"_s, u"Buscarexpresiones"_s, u"search"_s, u"Buscar Expresiones"_s},
        {u"Explorer"_s, u"Explorador"_s, u"explorer"_s, u"Mostrar el Explorador del Proyecto"_s},
        {u"Menu"_s, u"Mostrardispositivos"_s, u"devices"_s, u"Hacer Visibles los Componentes"_s},
        {u"Back"_s, u"Regresar"_s, u"back"_s, u"Regresar a Rutina Anterior"_s, nullptr,
         hasNoWayBack},
        {u"Up"_s, u"Dibujaestados"_s, u"up"_s, u"Regresar a Instancia Superior"_s, nullptr,
         showsStateDiagram},
        separator,
        {u"Cut"_s, u"Cortar"_s, u"cut"_s, u"Cortar Bloque Seleccionado"_s},
        {u"Copy"_s, u"Copiar"_s, u"copy"_s, u"Copiar Bloque Seleccionado"_s},
        {u"Paste"_s, u"Pegar"_s, u"paste"_s, u"Pegar Bloque "_s},
        {u"Import"_s, u"Importar"_s, u"import"_s, u"Importar Bloque"_s},
        {u"Undo"_s, u"Deshacer"_s, u"undo"_s, u"Deshacer Cambio"_s, canUndo},
        separator,
        {u"Compile"_s, u"Compilar"_s, u"compile"_s, u"Compilar Programa a \"ASM\""_s},
        {u"Assemble"_s, u"Generarhex"_s, u"assemble"_s, u"Compilar Programa a \"S19\""_s},
        {u"Burn"_s, u"Quemar"_s, u"burn"_s, u"Quemar Programa en MCU"_s, always},
        {u"Actualize"_s, u"Quemadatos"_s, u"update"_s, u"Actualizar Programa en MCU"_s, always},
        {u"Trace"_s, u"Emular"_s, u"trace"_s, u"Emulacion de variables"_s, canPressTrace, traces},
        {u"On_Off"_s, u"Conexion"_s, u"connection"_s, u"Abrir el Asistente de Conexión"_s},
        separator,
        {u"Help"_s, u"Contenido"_s, u"help"_s, u"Ayuda en Línea"_s},
        {u"Tutorial"_s, u"Vertutorial"_s, u"tutorial"_s, u"Ver Tutorial"_s, nullptr, nullptr, true},
    };
    return buttons;
}
