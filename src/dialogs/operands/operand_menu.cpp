#include "dialogs/operands/operand_menu.h"

#include "build/resources/service_plan.h"
#include "dialogs/operands/declarations.h"
#include "dialogs/operands/module_menu.h"
#include "dialogs/operands/operand_forms.h"
#include "dialogs/operands/symbol_edits.h"
#include "model/program/asignacion61.h"
#include "names/values.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

namespace {

using MenuAction = std::function<void()>;
using MenuItems = QList<Prompts::Item>;

const QString addCaption = u"Agregar ..."_s, valueCaption = u"Valor ..."_s;

MenuAction opening(Workbench &workbench, const QString &dialog) {
    return [&workbench, dialog] { emit workbench.servicios.openDialog(dialog); };
}

MenuAction searching(Workbench &workbench, const PickedName &name) {
    return [&workbench, name] { Buscar(workbench, SearchKind::Text, name.text); };
}

/// What can be added to the memory. `declared` is told the name of a new variable or vector.
MenuItems memoryAdditions(Workbench &workbench, const std::function<void(QString)> &declared) {
    return {
        {u"Agregar Variables Ram Directa"_s,
         [&workbench, declared] { declared(declareVariables(workbench)); }},
        {u"Agregar Vectores Ram Extendida"_s,
         [&workbench, declared] { declared(declareVector(workbench)); }},
        {u"Agregar Vectores Memoria Flash"_s, [&workbench] { declareFlashVector(workbench); }},
        {u"Agregar Tablas Memoria ROM"_s, opening(workbench, u"TABLAS"_s)},
        {u"Agregar Definiciones Textuales"_s, [&workbench] { declareDefinition(workbench); }},
    };
}

/// One use of the menu of a block's operand. Most commands pop up a second menu, of the names that
/// they can work on; one that has nothing to work on is greyed.
class OperandMenu {
public:
    OperandMenu(Workbench &workbench, const OperandPlace &place)
        : m_workbench(workbench), m_place(place) {}

    std::optional<OperandChooser::Choice> run() {
        if (const MenuAction first = poppingUp(menu()))
            first();
        return m_choice;
    }

private:
    using enum Clavemenu;
    using Form = OperandChooser::Choice (*)(Workbench &, const PickedName &);

    // --- The menu of each kind

    MenuItems menu() {
        switch (m_place.kind) {
        case Tipoasigna::Bits:
            return bitMenu();
        case Tipoasigna::Bytes:
            return byteMenu();
        case Tipoasigna::Valores:
            return valueMenu();
        case Tipoasigna::General:
            return generalMenu();
        case Tipoasigna::Tablas:
            return pasted({farMemory()});
        case Tipoasigna::Memflash:
            return flashMenu();
        case Tipoasigna::Visualiza:
            return sections({pasted({.direct = VIS}), searchIfAny(VIS) << edit(formatDialog())});
        case Tipoasigna::Formatos:
            return sections({pasted({.direct = FMT}),
                             searchIfAny(FMT) << add(formatDialog()) << edit(formatDialog())});
        case Tipoasigna::Interfaces:
            return sections({pasted({.direct = IFZ}), searchIfAny(IFZ)});
        case Tipoasigna::Rutinas:
            return callMenu(RUT, SYS, [this] { declareRoutine(m_workbench); });
        case Tipoasigna::Dispositivos:
            return callMenu(FUN, ASM, [this] {
                declareModule(m_workbench, u"Digite el Nombre de la Función"_s);
            });
        default:
            return {};
        }
    }

    MenuItems bitMenu() {
        constexpr int blockColumn = 12; // Inputs stand left of it.
        NameMenu bits{{DEF, NIV, ASC, DSC, SAL, FLG, BOL, BTI, RTB, FEM}, IMB};
        if (m_place.column >= blockColumn)
            bits.submenus.removeOne(FLG);
        const MenuAction pins =
            opening(m_workbench, m_place.column <= blockColumn ? u"ENTRADAS"_s : u"SALIDAS"_s);
        NameMenu searched = bits;
        searched.submenus.removeOne(DEF);
        return sections({pasted(bits), {search(searched), add(pins), edit(pins)}});
    }

    MenuItems byteMenu() {
        const QList<Clavemenu> reached = QList{VAR} + farMemory();
        MenuItems forms{item(formed({reached}, itemOf))};
        if (Habilitaasignacion(m_workbench.open.sistema, m_place, Addressing::Indexed))
            forms += offset(indexedMenu());
        return sections({pasted({reached + QList{RTO, REG, IFZ, DEF}, IMV}),
                         forms,
                         memoryCommands(search({bytes().submenus, IMV})),
                         {{u"Configurar Trazador ..."_s, opening(m_workbench, u"TRAZADO"_s)}}});
    }

    MenuItems indexedMenu() {
        return sections({formed({{VAR, VEC, FLS, TAB, VAL, CTE}}, indexedItemOf),
                         {{valueCaption, [this] { m_choice = askIndexedNumber(m_workbench); }}}});
    }

    MenuItems valueMenu() {
        MenuItems commands{{valueCaption, [this] { m_choice = askLiteral(m_workbench); }},
                           search({{DEF, VAL, CTE}})};
        if (!Listaconstantes(m_workbench.open.sistema).isEmpty())
            commands += change({{CTE}});
        const MenuItems addresses = formed({{VAR, VEC, FLS, TAB}}, addressIn);
        commands << add([this] { declareConstant(m_workbench); })
                 << commandItem(u"Dirección ..."_s, poppingUp(addresses))
                 << commandItem(u"Longitud ..."_s, poppingUp(measured(lengthOf)))
                 << commandItem(u"Mascara ..."_s, poppingUp(measured(maskOf)));
        return sections(
            {pasted({{DEF, VAL, CTE}}), {item(formed({{VAL, CTE}}, itemOf))}, commands});
    }

    MenuItems generalMenu() {
        if (m_place.instruction.startsWith(u"CF")) // it works out the address of an item
            return pasted({{VAR, VEC, FLS, TAB, RTO, IFZ, DEF}});
        const NameMenu all{
            {VAR, VEC, FLS, TAB, RTO, REG, IFZ, DEF, VIS, FMT, DEV, RUT, SYS, MAQ, EST}};
        return sections({pasted(all), {item({}), offset({})}, memoryCommands(search({}))});
    }

    MenuItems flashMenu() {
        const auto declare =
            m_place.isExternalAddress() ? declareExternalAddress : declareFlashVector;
        return sections({pasted({{FLS}}), {add([this, declare] { declare(m_workbench); })}});
    }

    MenuItems callMenu(Clavemenu own, Clavemenu others, const MenuAction &declare) {
        return sections(
            {pasted({{own, others}}), {search({{own, others}}), change({{own}}), add(declare)}});
    }

    static NameMenu bytes() { return {{VAR, VEC, FLS, TAB, RTO, REG, IFZ, DEF}}; }

    MenuItems memoryCommands(const Prompts::Item &searchItem) {
        const auto paste = [this](const QString &name) {
            if (!name.isEmpty())
                m_choice = {name};
        };
        return {searchItem, change(bytes()), add(poppingUp(memoryAdditions(m_workbench, paste))),
                remove(bytes())};
    }

    QList<Clavemenu> farMemory() const {
        if (Habilitaasignacion(m_workbench.open.sistema, m_place, Addressing::Extended))
            return {VEC, FLS, TAB};
        return {};
    }

    // --- Commands

    Prompts::Item item(const MenuItems &names) {
        return commandItem(u"Item ..."_s, poppingUp(names));
    }
    Prompts::Item offset(const MenuItems &names) {
        return commandItem(u"Desplazamiento ..."_s, poppingUp(names));
    }
    Prompts::Item search(const NameMenu &names) {
        return commandItem(u"Buscar ..."_s, poppingUp(workedOn(names, searching)));
    }
    MenuItems searchIfAny(Clavemenu names) {
        const Prompts::Item command = search({.direct = names});
        return command.enabled ? MenuItems{command} : MenuItems();
    }
    Prompts::Item change(const NameMenu &names) {
        return commandItem(u"Cambiar ..."_s, poppingUp(workedOn(names, renaming)));
    }
    Prompts::Item remove(const NameMenu &names) {
        return commandItem(u"Eliminar ..."_s, poppingUp(workedOn(names, removal)));
    }
    static Prompts::Item add(const MenuAction &action) { return {addCaption, action}; }
    static Prompts::Item edit(const MenuAction &action) { return {u"Editar ..."_s, action}; }
    MenuAction formatDialog() { return opening(m_workbench, u"FORMATOS"_s); }

    // --- Names, by what picking one does

    MenuItems pasted(const NameMenu &names) {
        return nameItems(m_workbench, m_place, names, [this](const PickedName &name) -> MenuAction {
            if (!takesValue(m_workbench.open.programa, m_place.row, m_place.operand, name.text)
                || servesInterrupt(m_workbench.open.sistema, name.text))
                return {};
            return [this, name] { m_choice = {name.text}; };
        });
    }

    MenuItems formed(const NameMenu &names, Form form) {
        return nameItems(m_workbench, m_place, names, [this, form](const PickedName &name) {
            return [this, form, name] { m_choice = form(m_workbench, name); };
        });
    }

    MenuItems measured(Form form) {
        return nameItems(m_workbench, m_place, {{VEC, FLS}},
                         [this, form](const PickedName &name) -> MenuAction {
                             if (!hasLength(m_workbench.open.sistema, name))
                                 return {};
                             return [this, form, name] { m_choice = form(m_workbench, name); };
                         });
    }

    MenuItems workedOn(const NameMenu &names, MenuAction (*work)(Workbench &, const PickedName &)) {
        return nameItems(m_workbench, m_place, names,
                         [&](const PickedName &name) { return work(m_workbench, name); });
    }

    MenuAction poppingUp(const MenuItems &items) {
        if (!hasChoice(items))
            return {};
        return [this, items] { m_workbench.prompts.menu(items); };
    }

    static MenuItems sections(std::initializer_list<MenuItems> parts) {
        MenuItems items;
        for (const MenuItems &part : parts)
            appendSection(items, part);
        return items;
    }

    Workbench &m_workbench;
    const OperandPlace m_place;
    std::optional<OperandChooser::Choice> m_choice;
};

} // namespace

std::optional<OperandChooser::Choice> Abreasignacion(Workbench &workbench,
                                                     const OperandPlace &place) {
    return OperandMenu(workbench, place).run();
}

std::optional<PickedName> Abreasignacion(Workbench &workbench, FieldKind kind) {
    const bool holdsFlags = kind == FieldKind::Byteprt;
    const NameMenu names{{holdsFlags ? Clavemenu::PRT : Clavemenu::VEC}, Clavemenu::VAR};
    const MenuAction declare = [&] { declareVariables(workbench); };

    std::optional<PickedName> picked;
    MenuItems items = nameItems(workbench, {}, names, [&](const PickedName &name) -> MenuAction {
        if (name.text == u"[ RESET_FLAGS ]") // takes nothing, and these fields say what is written
            return {};
        return [&picked, name] { picked = name; };
    });
    appendSection(items, {commandItem(addCaption, holdsFlags ? declare : nullptr)});
    workbench.prompts.menu(items);
    return picked;
}

void addToProgram(Workbench &workbench) {
    MenuItems items{
        {u"Ver Asistentes de Edicion ..."_s, opening(workbench, u"OPERANDOS"_s)},
        {u"Agregar Constantes y Literales"_s, [&] { declareConstant(workbench); }},
    };
    items += memoryAdditions(workbench, [](const QString &) {});
    items.append({u"Agregar Banderas y E / S Digital"_s, opening(workbench, u"BANDERAS"_s)});
    items += moduleMenu(workbench);
    workbench.prompts.menu(items);
}
