#include "dialogs/framework/dialogo61.h"

#include "build/templates/service_plans.h"
#include "dialogs/framework/dialog.h"
#include "peripherals/device_names.h"
#include "workbench/build_remarks.h"
#include "workbench/edited.h"
#include "workbench/name_meanings.h"
#include "workbench/workbench.h"

#include <utility>

namespace {

/// The configuration without the options of this computer, which are no change to the program.
TextTable programSettings(const Sistema61 &sistema) {
    TextTable table = sistema.Arrinterfaz();
    table.clearRow(row::environment);
    return table;
}

} // namespace

Dialogo61::Dialogo61(Workbench &workbench, QList<DialogEntry> codes)
    : m_workbench(workbench), m_codes(std::move(codes)) {
    const Servicios61 *servicios = &workbench.servicios;
    connect(servicios, &Servicios61::openDialog, this, &Dialogo61::Abredialogo);
    connect(servicios, &Servicios61::closeDialog, this, &Dialogo61::dismiss);
    connect(servicios, &Servicios61::aboutToLeave, this, [this] {
        if (coversWork())
            drop(false);
    });
    // Commands stay in reach then, and may change what it shows.
    connect(servicios, &Servicios61::configurationChanged, this, [this] {
        if (coversWork())
            describe();
    });
    // A build, a save or the program's end may come while the dialog is open.
    connect(servicios, &Servicios61::aboutToRead, this, &Dialogo61::markWrites);
    connect(servicios, &Servicios61::programReplaced, this, [this] {
        m_wrote = false;
        m_opened = m_workbench.open.sistema;
        m_steps = {m_opened};
        Primeratabla = 0;
        drop(false);
    });
}

// --- Opening and closing

bool Dialogo61::Abredialogo(const QString &code) {
    const auto row = std::ranges::find(m_codes, code, &DialogEntry::code);
    if (row == m_codes.end())
        return false;
    std::shared_ptr<Dialog> dialog = row->make(*this, code);
    if (!dialog->load()) {
        if (!isOpen())
            m_code = *row;
        return false;
    }
    markWrites();
    m_opened = m_workbench.open.sistema;
    m_steps = {m_opened};
    m_code = *row;
    m_dialog = std::move(dialog);
    m_pages.clear();
    m_dialog->describe(*this);
    const auto first = std::ranges::find(m_pages, m_code.firstTab, &DialogPage::tab);
    m_page = first == m_pages.end() ? 0 : int(first - m_pages.begin());
    m_workbench.servicios.tutorialContext = u"WIZ_"_s + code;
    emit opened();
    return true;
}

void Dialogo61::Cambiartabulado(int page) {
    if (page == m_page || page < 0 || page >= std::ssize(m_pages))
        return;
    m_page = page;
    describe();
}

bool Dialogo61::Asignarcambios() {
    const std::shared_ptr<Dialog> dialog = m_dialog;
    if (!dialog)
        return false;
    const Sistema61 before = m_workbench.open.sistema;
    const bool stored = store();
    if (dialog->editsProgram())
        tellPinsWithoutOptions(m_workbench, before);
    m_wrote |= stored && dialog->editsProgram();
    markWrites();
    if (stored && dialog == m_dialog)
        close(true);
    if (!stored || dialog == m_dialog) {
        describe();
        return false;
    }
    if (const QString conflict = newConflict(m_opened, m_workbench.open.sistema);
        !conflict.isEmpty())
        m_workbench.prompts.message({.text = conflict, .icon = Prompts::Icon::Exclamation});
    dialog->afterAccepting();
    return true;
}

void Dialogo61::Aplicar() {
    run([this, dialog = m_dialog] {
        if (store())
            dialog->load();
    });
}

/// What a dialog refuses, it has not stored.
bool Dialogo61::store() {
    Sistema61 &sistema = m_workbench.open.sistema;
    const Sistema61 before = sistema;
    const std::shared_ptr<Dialog> dialog = m_dialog;
    if (dialog->store())
        return keepsNames(before);
    if (dialog == m_dialog) // else another program may be open by now
        sistema = before;
    return false;
}

void Dialogo61::Finaldialogo() {
    close(false);
}

void Dialogo61::dismiss() {
    if (!coversWork())
        Finaldialogo();
}

bool Dialogo61::coversWork() const {
    return m_dialog && m_dialog->coversWork();
}

void Dialogo61::close(bool accepted) {
    if (const std::shared_ptr<Dialog> dialog = m_dialog; dialog && dialog->mayClose())
        drop(accepted);
}

void Dialogo61::drop(bool accepted) {
    if (!isOpen())
        return;
    m_pages.clear();
    m_dialog.reset();
    markWrites();
    emit closed(accepted);
}

void Dialogo61::markWrites() {
    if (!std::exchange(m_wrote, false))
        return;
    Sistema61 &sistema = m_workbench.open.sistema;
    m_steps += sistema;
    const Sistema61 before = followRenamings(m_steps, m_workbench.build, m_workbench.undo);
    tellRenamedClocks(m_workbench, before);
    followSystemNames(before, m_workbench.build, m_workbench.undo);
    m_steps = {sistema};
    edited(m_workbench, Edit::Configuration);
}

bool Dialogo61::keepsNames(const Sistema61 &before) {
    Sistema61 &sistema = m_workbench.open.sistema;
    if (!isOpen() || !m_dialog->editsProgram() || keepsNamesApart(m_workbench, before, sistema))
        return true;
    sistema = before;
    return false;
}

// --- The description

DialogPage &Dialogo61::page(const QString &tab, const QString &caption) {
    return m_pages.emplace_back(tab, caption, [this] { Aplicar(); });
}

void Dialogo61::describe() {
    if (!isOpen())
        return;
    const QString tab = m_pages.at(size_t(m_page)).tab;
    m_pages.clear();
    m_dialog->describe(*this);
    // Pages before the one that is shown may have come or gone.
    const auto same = std::ranges::find(m_pages, tab, &DialogPage::tab);
    m_page = same == m_pages.end() ? 0 : int(same - m_pages.begin());
    emit described();
}

const Control *Dialogo61::control(const QString &name) const {
    if (!isOpen())
        return nullptr;
    if (const Control *shown = m_pages.at(size_t(m_page)).find(name))
        return shown;
    for (const DialogPage &other : m_pages)
        if (const Control *found = other.find(name))
            return found;
    return nullptr;
}

// --- Edits

void Dialogo61::run(const std::function<void()> &action) {
    const std::shared_ptr<Dialog> dialog = m_dialog;
    if (!dialog)
        return;
    const Sistema61 before = m_workbench.open.sistema;
    action();
    std::ignore = keepsNames(before);
    if (dialog->editsProgram())
        tellPinsWithoutOptions(m_workbench, before);
    if (programSettings(before) != programSettings(m_workbench.open.sistema)) {
        m_wrote = true;
        m_steps += m_workbench.open.sistema;
    }
    if (!isOpen())
        markWrites();
    describe();
}

template<class Handler, class... Arguments>
void Dialogo61::edit(const QString &name, Handler Control::*handler,
                     const Arguments &...arguments) {
    const Control *found = control(name);
    if (!found || !found->isEnabled || found->isReadOnly || !(found->*handler))
        return;
    run([&, copy = *found] { // the handler may have the pages described again
        (copy.*handler)(arguments...);
        if (copy.afterEdit)
            copy.afterEdit();
    });
}

void Dialogo61::type(const QString &name, const QString &text) {
    edit(name, &Control::takeText, text);
}

void Dialogo61::finishTyping(const QString &name) {
    if (const Control *found = control(name); found && found->afterTyping)
        run(Control::Action(found->afterTyping));
}

void Dialogo61::set(const QString &name, int number) {
    edit(name, &Control::takeNumber, number);
}

void Dialogo61::press(const QString &name) {
    edit(name, &Control::press);
}

void Dialogo61::pressCell(const QString &name, int row, int column) {
    edit(name, &Control::pressCell, row, column);
}

void Dialogo61::pressKey(const QString &name, const CellKey &key) {
    edit(name, &Control::takeKey, key);
}

void Dialogo61::clear(const QString &name) {
    edit(name, &Control::clear);
}
