#include "menus/grid_menu.h"

#include "build/resources/converter.h"
#include "grid/cell_commit.h"
#include "grid/cell_cursor.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"
#include "grid/reference_paste.h"
#include "menus/component_items.h"
#include "menus/grid_pickers.h"
#include "menus/grid_sources.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/defaults.h"
#include "model/configuration/name_marks.h"
#include "model/program/renaming.h"
#include "platform/numbers.h"
#include "platform/settings.h"
#include "workbench/commands.h"
#include "workbench/component_commands.h"
#include "workbench/edited.h"
#include "workbench/grid_editing.h"
#include "workbench/name_meanings.h"
#include "workbench/program_edits.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

#include <QScopedValueRollback>

#include <span>

namespace {

/// The registers whose bits can have names as those of a flag byte do.
QStringList Tipovarsystems(const Sistema61 &sistema) {
    constexpr int directPage = 256;
    const QString temporary = sistema[cell::temporaryRegisterPrefix];
    QStringList names{temporary + u'0', temporary + u'1', u"IRQ_CTRL"_s, u"TMB_CTRL"_s};
    for (const auto &[addresses, prefix] :
         {std::pair{cell::portAddress, u"PORT"_s},
          {cell::directionAddress, sistema[cell::directionPrefix]},
          {cell::pullUpAddress, sistema[cell::pullUpPrefix]}})
        for (int port = 0; port < portCount; ++port) {
            const QString address = sistema[inRows(addresses, port)];
            const bool inReach = addresses != cell::pullUpAddress
                                 || twosComplement(hexadecimalNumber(address), 16) < directPage;
            if (!address.isEmpty() && inReach)
                names += prefix + u'_' + sistema[inPairs(cell::portSuffixes, port)];
        }
    for (QString &name : names)
        name = u'[' + name + u']';
    return names;
}

class GridMenu {
public:
    GridMenu(Workbench &workbench, const QString &clipboard)
        : m_workbench(workbench),
          m_sistema(workbench.open.sistema),
          m_page(*workbench.page),
          m_clipboard(clipboard) {}

    bool show() {
        return m_workbench.prompts.menu(nameItems() + pageItems() + valueItems() + moduleItems()
                                        + componentItems(m_workbench));
    }

private:
    using Items = QList<Prompts::Item>;

    bool on(QStringView key) const { return m_page.key == key; }
    bool hasText() const { return !m_page.current().isEmpty(); }
    bool onTableWidth() const {
        return pageKey::hasTables(m_page.key) && m_page.Fila == gridRow::tableWidth;
    }

    Prompts::Item command(const QString &text, void (GridMenu::*run)(), bool shown) {
        return {.text = text, .action = [=, this] { (this->*run)(); }, .shown = shown};
    }
    /// Writes a text as it is.
    Prompts::Item writing(const QString &caption, const QString &text) {
        return {.text = caption,
                .action = [=, this] { changePage(m_workbench, [&] { m_page.setCurrent(text); }); },
                .checked = text == m_page.current()};
    }

    Items nameItems() {
        using namespace pageKey;
        Items lengths, registers;
        for (const QString &length : {u"1 Byte"_s, u"2 Bytes"_s, u"4 Bytes"_s}) {
            lengths += writing(length, Longvariables::asigna(m_page.current(), length));
            lengths.last().enabled = hasText();
        }
        for (const QString &name : Tipovarsystems(m_sistema))
            registers += writing(name, name);
        const bool onFrameStart =
            on(special) && currentTableCell(m_page).cell == cell::frameInputStart.cell;
        const bool hasNames = on(groups) || on(states) || on(variables) || on(constants)
                              || on(flags) || on(ramFields) || on(pins);
        Items items{{.text = u"Longitud Variable"_s, .shown = on(variables), .items = lengths},
                    command(u"Borrar"_s, &GridMenu::clear, !onTableWidth() && !isOnlyShown(m_page)),
                    {.text = u"Variables_RTOS"_s,
                     .shown = on(flags) && gridRow::isFlagByte(m_page.Fila),
                     .items = registers},
                    command(u"Vectores"_s, &GridMenu::pasteVector, onFrameStart),
                    command(u"Cambiar"_s, &GridMenu::rename, hasNames),
                    command(u"Buscar"_s, &GridMenu::search, !onTableWidth())};
        for (Prompts::Item &needsName : std::span(items).last(2))
            needsName.enabled = hasText();
        return items;
    }

    Items pageItems() {
        using namespace pageKey;
        const bool onName = m_page.Columna % (hasConstants(m_page.key) ? 3 : 2) == 0;
        const bool adjustable =
            hasTables(m_page.key)
            || (onName && (hasConstants(m_page.key) || hasFlashFields(m_page.key)));
        return {command(u"Reponer_Inicial"_s, &GridMenu::reset, on(environment) || on(interrupts)),
                command(u"Restaurar_Entorno"_s, &GridMenu::forgetEnvironment, on(environment)),
                command(u"Ajuste Externo"_s, &GridMenu::addAdjustment, adjustable && hasText()),
                {.text = u"Cambiar Microcontrolador ..."_s,
                 .action = [this] { Cambiarchip(m_workbench); },
                 .shown = on(hardware)}};
    }

    Items valueItems() {
        const QString fetch = u"Agregar Desde"_s;
        if (pageKey::hasFlashFields(m_page.key) && m_page.Columna % 2 != 0)
            return {{u"Editar Dir. Externa ..."_s,
                     [this] { convertCell(m_workbench, CellValue::ExternalAddress); }},
                    {.text = fetch, .items = Tipocadenas(m_workbench, m_clipboard)}};
        if (onTableWidth())
            return {writing(byteWidth, byteWidth), writing(wordWidth, wordWidth)};
        if (!pageKey::hasTables(m_page.key) || m_page.Fila < gridRow::firstTableValue)
            return {};
        const bool holdsBytes = m_page.text(gridRow::tableWidth, m_page.Columna) == byteWidth;
        return {{.text = fetch,
                 .items = (holdsBytes ? Tiposimples : Tipoindices)(m_workbench, m_clipboard)}};
    }

    Items moduleItems() {
        if (!on(pageKey::modules) || !hasText() || editsComponent(m_workbench))
            return {};
        Items arguments{{u"Primer Argumento"_s}, {u"Segundo Argumento"_s}, {u"Tercer Argumento"_s}};
        for (int argument = 0; argument < arguments.size(); ++argument)
            for (const QString &entry :
                 {u"N Ninguno"_s, u"A Acumulador"_s, u"H Indice Alto"_s, u"X Indice Bajo"_s,
                  u"D Indice_HX"_s, u"1 Registro_1"_s, u"3 Registro_3"_s, u"Z Zero Flag"_s,
                  u"C Carry Flag"_s, u"B Bandera_0"_s})
                arguments[argument].items += writing(
                    entry, Propfunciones::asigna(m_page.current(), argument + 1, entry.front()));
        return arguments << Prompts::Item{
                   u"Enviar Función a Librería"_s,
                   [this] { sendModuleToLibrary(m_workbench, currentTableCell(m_page)); }};
    }

    // --- What the items do

    void clear() {
        // An empty cell would not do there: others follow it, or it goes back to its first value.
        const bool isEachItsOwn = on(pageKey::pins) || on(pageKey::interrupts)
                                  || on(pageKey::converter) || on(pageKey::environment);
        if (m_page.Ultimasel <= m_page.Primerasel)
            clearCell();
        else if (isEachItsOwn)
            clearEachCell();
        else
            changePage(m_workbench, [this] { clearSelection(m_workbench.build, m_page); });
        finishEditing(m_workbench);
    }

    void clearEachCell() {
        const QScopedValueRollback cursor(m_page.Fila);
        const int last = m_page.Ultimasel;
        for (m_page.Fila = m_page.Primerasel; m_page.Fila <= last; ++m_page.Fila)
            if (isErasable(m_sistema, m_page))
                clearCell();
    }

    void clearCell() {
        if (on(pageKey::interrupts)) {
            const bool isFixed = m_page.current() == u"__NOT_USED__"
                                 || currentTableCell(m_page) == cell::resetVector;
            commitText(m_workbench, isFixed ? m_page.current() : u"__NO_SERVICE__"_s);
            return;
        }
        commitText(m_workbench, {});
        if (on(pageKey::converter)) // a channel without its variable starts afresh
            changePage(m_workbench, [this] {
                tellCuts(m_workbench.prompts, completeConverterPage(m_sistema, m_page).cut);
            });
    }

    void pasteVector() { Pegarvariable(m_workbench.build, m_page); }

    void rename() {
        const auto place = boundPlace(layoutOf(m_page.key), m_page.Fila, m_page.Columna);
        const auto name =
            place ? Cambiavariable(m_sistema, *place, m_workbench.prompts) : std::nullopt;
        if (!name)
            return;
        Sistema61 renamed = m_sistema;
        setNameAt(renamed, *place, *name);
        if (!keepsNamesApart(m_workbench, m_sistema, renamed))
            return;
        giveNewName(m_workbench, *place, *name);
        changePage(m_workbench, [] {});
    }

    void search() { Buscar(m_workbench, SearchKind::Text, editableText(m_page)); }

    void reset() {
        Reestablece(m_sistema, m_workbench.libraries, m_workbench.settings, m_page.key);
        changePage(m_workbench, [] {});
    }

    void forgetEnvironment() {
        if (m_workbench.prompts.message(
                {.text = u"Desea Borrar Todas las Configuraciones del Entorno?"_s,
                 .buttons = Prompts::Buttons::YesNo,
                 .cautious = true})
            == Prompts::Answer::Yes)
            forgetSettings(m_workbench.settings);
    }

    void addAdjustment() {
        Controlajustes::agregar(m_sistema, m_page, m_workbench.prompts);
        edited(m_workbench, Edit::Configuration);
    }

    Workbench &m_workbench;
    Sistema61 &m_sistema;
    GridPage &m_page;
    QString m_clipboard;
};

} // namespace

bool Activar_Tipofuncion(Workbench &workbench, const QString &clipboard) {
    return GridMenu(workbench, clipboard).show();
}
