#include "menus/assistants_menu.h"

#include "build/resources/scan_groups.h"
#include "workbench/workbench.h"

namespace {

/// A serial port that a scan group serves is set up on its page of the configuration.
Prompts::Item serialPortItem(Workbench &workbench) {
    Prompts::Item item = dialogItem(workbench, u"Puerto Serial SCI ..."_s, u"SERIALSC1"_s);
    const QString groups = ofAllGroups(workbench.open.sistema, group::serialPort);
    if (groups == u"1" || groups == u"2" || groups == u"3")
        item.action = [&] {
            workbench.prompts.message({.text = u"Configurar desde SERIAL SCI"_s});
        };
    return item;
}

} // namespace

Prompts::Item dialogItem(Workbench &workbench, const QString &text, const QString &code) {
    return {text, [&workbench, code] { emit workbench.servicios.openDialog(code); }};
}

Prompts::Item assistantsMenu(Workbench &workbench) {
    const auto item = [&](QStringView text, QStringView code) {
        return dialogItem(workbench, text.toString(), code.toString());
    };
    const QList<Prompts::Item> items{
        item(u"Bases de Tiempo y Pulsos ...", u"TIEMPOREAL"),
        item(u"Temporización Hardware ...", u"TEMPORIZA"),
        item(u"Banderas, Entradas, Salidas ...", u"BANDERAS"),
        item(u"Entradas Análogas ...", u"ANALOGO"),
        item(u"Display y Visualización ..", u"DISPLAY"),
        item(u"Teclados y Digitación ..", u"TECLADO"),
        item(u"Almacenamiento Flash ..", u"ALMACENA"),
        serialPortItem(workbench),
        item(u"Puerto Serial SC2 ...", u"SERIALSC2"),
        item(u"Bus I2C por Software ...", u"BUSIICSOFT"),
        {u"-"_s},
        item(u"Configuraciones Generales ...", u"HARDWARE"),
        {u"-"_s},
        item(u"Puerto del Programador ...", u"PUERTO"),
    };
    return {.text = u"Asistentes de Periféricos"_s, .items = items};
}
