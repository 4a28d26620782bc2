#include "dialogs/operands/name_menu.h"

#include "build/resources/routine_titles.h"
#include "model/configuration/name_marks.h"
#include "names/display.h"
#include "names/flags.h"
#include "names/memory.h"
#include "names/pins.h"
#include "names/registers.h"
#include "names/routines.h"
#include "names/sequences.h"
#include "names/system_bits.h"
#include "names/values.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

struct NameList {
    QString caption;
    QStringList entries;
};

NameList flashList(const Sistema61 &sistema, const OperandPlace &place) {
    if (place.isExternalAddress())
        return {u"Direcciones Externas"_s, Listamemoria(sistema, MemoryListed::ExternalAddresses)};
    const bool takesBoth = place.kind == Tipoasigna::Valores || place.kind == Tipoasigna::General;
    return {u"Vectores Memoria Flash"_s,
            Listamemoria(sistema, takesBoth ? MemoryListed::All : MemoryListed::FlashVectors)};
}

/// `sequence`: whose states are meant.
NameList nameList(Workbench &workbench, const OperandPlace &place, Clavemenu key, int sequence) {
    Sistema61 &sistema = workbench.open.sistema;
    switch (key) {
        using enum Clavemenu;
    case VAR:
        return {u"Variables Ram Directa"_s, Listavariables(sistema)};
    case VEC:
        return {u"Variables Ram Extendida"_s, Listavectores(sistema)};
    case FLS:
        return flashList(sistema, place);
    case TAB:
        return {u"Tablas en Memoria ROM"_s, Listatablas(sistema)};
    case RTO:
        return {u"Variables del RTOS"_s, Listavarsistema(sistema)};
    case PRT:
        return {u"Variables del RTOS"_s, Listavarsistema(sistema, SystemBytesListed::WithFlags)};
    case REG:
        return {u"Registros de Procesador"_s, Listaregistros(sistema)};
    case IFZ:
        return {u"Variables de Periféricos"_s, Listaperifericos(sistema)};
    case DEF:
        return {u"Definiciones de Variables"_s, Listadefiniciones(sistema)};
    case VIS:
        return {u"Visualizadores"_s, Listavisualizadores(sistema)};
    case FMT:
        return {u"Formatos de Visualización"_s, Listaformatos(sistema)};
    case VAL:
        return {u"Constantes Predefinidas"_s, Listapredefinidas(sistema, PredefinedListed::Usable)};
    case CTE:
        return {u"Constantes Declaradas"_s,
                Listaconstantes(sistema, place.kind == Tipoasigna::Valores
                                             ? ConstantsListed::WithValues
                                             : ConstantsListed::Names)};
    case DEV:
        return {u"Dispositivos Editables"_s, Listadispositivos(sistema)};
    case RUT:
        Armarutinas(sistema, workbench.open.programa); // a software port may be new
        return {u"Rutinas de Aplicación"_s, Listarutinas(sistema, RoutinesListed::WithAssembler)};
    case SYS:
        return {u"Rutinas del Sistema"_s, Listarutinassistema(sistema, workbench.compila.text())};
    case FUN:
        return {u"Funciones de Aplicación"_s,
                Listarutinas(sistema, RoutinesListed::ModulesWithArguments)};
    case ASM:
        return {u"Editables en Ensamblador"_s, Listadispositivos(sistema)};
    case NIV:
        return {u"Entradas Digitales Nivel"_s, Listaentradas(sistema)};
    case ASC:
        return {u"Entradas Flanco Ascendente"_s, Listaascendentes(sistema)};
    case DSC:
        return {u"Entradas Flanco Descendente"_s, Listadescendentes(sistema)};
    case SAL:
        return {u"Salidas Digitales"_s, Listasalidas(sistema)};
    case FLG:
        return {u"Banderas del Procesador"_s, Listacondiciones()};
    case BOL:
        return {u"Banderas de Aplicación"_s, Listabanderas(sistema)};
    case BTI:
        return {u"Banderas de Tiempo"_s, Listatimsistema(sistema)};
    case RTB:
        return {u"Banderas del RTOS"_s, Listabolsistema(sistema)};
    case FEM:
        return {u"Banderas de Estados"_s, Listabanderasestado(sistema)};
    case MAQ:
        return {u"Máquinas de Estados"_s, Listamaquinas(sistema)};
    case EST:
        return {u"Estados "_s + sistema[sequenceNameCell(sequence)],
                Listaestados(sistema, sequence)};
    case IMB:
        return {{}, Listabolimplicitos(sistema, place.instruction)};
    case IMV:
        return {{}, Listavarimplicitas(sistema)};
    }
    return {};
}

/// Some lists show more of a name than an operand holds, or less.
QString operandOfEntry(Clavemenu key, const QString &entry) {
    switch (key) {
        using enum Clavemenu;
    case CTE:
        return entry.startsWith(u'(') ? withoutValue(entry) : u'(' + entry + u')';
    case DEF:
        return withoutValue(entry);
    case RUT:
    case FUN:
        return Propfunciones::presasig(entry);
    default:
        return entry;
    }
}

QList<Prompts::Item> entryItems(Clavemenu key, const QStringList &entries,
                                const ActionForName &actionFor) {
    QList<Prompts::Item> items;
    for (int i = 0; i < entries.size(); ++i) {
        const bool isFreePlace =
            key == Clavemenu::FMT && entries[i].section(u' ', 1).startsWith(u'.');
        items += commandItem(entries[i],
                             isFreePlace ? nullptr
                                         : actionFor({key, i, operandOfEntry(key, entries[i])}));
    }
    return items;
}

} // namespace

QList<Prompts::Item> nameItems(Workbench &workbench, const OperandPlace &place,
                               const NameMenu &menu, const ActionForName &actionFor) {
    QList<Prompts::Item> items;
    for (const Clavemenu key : menu.submenus) {
        for (int i = 0; i < (key == Clavemenu::EST ? Sistema61::sequenceCount : 1); ++i) {
            const NameList list = nameList(workbench, place, key, i);
            const QList<Prompts::Item> names = entryItems(key, list.entries, actionFor);
            if (!names.isEmpty())
                items.append({.text = list.caption, .enabled = hasChoice(names), .items = names});
        }
    }
    if (const auto key = menu.direct)
        items += entryItems(*key, nameList(workbench, place, *key, 0).entries, actionFor);
    return items;
}

Prompts::Item commandItem(const QString &text, std::function<void()> action) {
    const bool enabled = action != nullptr;
    return {.text = text, .action = std::move(action), .enabled = enabled};
}

void appendSection(QList<Prompts::Item> &menu, const QList<Prompts::Item> &section) {
    if (!menu.isEmpty() && !section.isEmpty())
        menu.append({.text = u"-"_s});
    menu += section;
}

bool hasChoice(const QList<Prompts::Item> &menu) {
    return std::any_of(menu.begin(), menu.end(), [](const Prompts::Item &item) {
        return item.enabled && (item.action || !item.items.isEmpty());
    });
}
