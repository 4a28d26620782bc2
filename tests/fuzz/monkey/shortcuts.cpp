#include "editor/configgrid/frminterfaz.h"
#include "editor/dialog/frmdialog61.h"
#include "hardware.h"
#include "menus/component_items.h"
#include "model/configuration/grid_page.h"
#include "monkey.h"
#include "round_trip.h"
#include "sight.h"
#include "tasks/sequences.h"
#include "tree/keys.h"
#include "trial.h"
#include "workbench/commands.h"
#include "workbench/component_commands.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

#include <QAbstractButton>
#include <QAction>
#include <QMenuBar>
#include <QScopedValueRollback>

// The monkey's ways past the mouse, to where chance alone would seldom lead him.

namespace {

constexpr int gesturesBetweenReopenings = 300;
constexpr int linkVisitsOfAChip = 4;

constexpr QStringView dialogs[]{
    u"ALMACENA", u"ANALOGO",   u"BANDERAS",  u"BUSIICSOFT", u"DISPLAY",    u"ENTRADAS",
    u"FORMATOS", u"GENCONFIG", u"OPERANDOS", u"SALIDAS",    u"SERIALSC1",  u"SERIALSC2",
    u"TABLAS",   u"TECLADO",   u"TEMPORIZA", u"TERMINAL",   u"TIEMPOREAL", u"TRAZADO",
    u"CONEXION", u"HARDWARE",  u"PUERTO",
};
constexpr QStringView linkCommands[]{u"Burn", u"Actualize", u"Trace", u"Trace", u"Dialogomcu"};

} // namespace

/// False: not this time.
bool Monkey::takeShortcut() {
    if (m_tour.done >= m_nextReopening) {
        leaveProgram();
    } else if (m_workbench.servicios.assemblyMode && chance(3)) {
        command(u"Edicionasm"_s);
        m_nextReopening = m_tour.done;
    } else if (auto *dialog = shown<frmDialog61>(m_window); dialog && m_isCareful && chance(8)) {
        tell(u"accept the dialog"_s);
        dialog->findChild<QAbstractButton *>(u"OKButtondlg"_s)->click();
    } else if (dialog || usesPort()) {
        return false;
    } else if (chance(2)) {
        command(anyOf(m_window.findChild<QMenuBar *>()->findChildren<QAction *>())->objectName());
    } else if (editsComponent(m_workbench) && chance(20)) {
        addToComponent();
    } else if (chance(m_isCareful ? 8 : 4)) {
        goAnywhere();
    } else if (!editsBlocks()) {
        return false;
    } else if (std::exchange(m_isFresh, false) && m_workbench.open.programa.Cantidadmain() > 1) {
        beginWork();
    } else if (m_linkVisits > 0 && chance(50)) {
        --m_linkVisits;
        useLink();
    } else if (m_isCareful && m_workbench.open.programa.Cantidadmain() < 2) {
        m_nextReopening = m_tour.done;
    } else if (m_workbench.open.programa.marks.Compilable && chance(m_isCareful ? 25 : 1)) {
        tryProgram();
    } else if (m_builds && chance(2)) {
        saveAndCompare();
    } else if (chance(m_isCareful ? 10 : 3)) {
        const QString code = anyOf(dialogs).toString();
        tell(u"dialog "_s + code);
        emit m_workbench.servicios.openDialog(code);
    } else {
        return false;
    }
    return true;
}

bool Monkey::editsBlocks() const {
    return !m_workbench.servicios.assemblyMode && !editsComponent(m_workbench)
           && m_workbench.open.programa.Cantidadmain() > 0;
}

/// Mostly for a sample, since few programs build for long in his hands.
void Monkey::leaveProgram() {
    if (editsComponent(m_workbench))
        return command(chance(70) ? u"Objetos_8"_s : u"Objetos_5"_s);
    if (editsBlocks())
        saveAndCompare();
    m_nextReopening = m_tour.done + gesturesBetweenReopenings;
    m_isCareful = chance(60);
    m_wantedFile = anyOf(files({m_isCareful || chance(75) ? u"??_*.Zvd"_s : u"*.Zvd"_s}));
    m_window.activateWindow();
    m_input.press(Qt::CTRL | Qt::Key_O);
}

/// With what needs a program that builds.
void Monkey::beginWork() {
    m_workbench.servicios.path = m_folder.filePath(u"Trabajo.Zvd"_s); // the samples stay whole
    if (m_isCareful && chance(70)) {
        if (std::exchange(m_workbench.build.options.bootloader, false))
            Actualizable(m_workbench.open.programa.marks, u"_EC");
        m_workbench.open.sistema.set(cell::userProfile, expert);
        m_workbench.open.sistema.set(cell::bootloaderRate, u"9600"_s); // whatever he chose before
    } else if (chance(20)) {
        m_wantedFile = anyOf(files({u"*.Zvo"_s, u"*.Zvn"_s}));
        m_workbench.open.sistema.set(cell::userProfile, expert);
        command(u"Objetos_4"_s);
    } else if (chance(70)) {
        tell(u"connect a chip"_s);
        m_linkVisits = m_hardware.connect() ? linkVisitsOfAChip : 0;
    }
}

/// Few cells of a page can be added, so he tries many.
void Monkey::addToComponent() {
    constexpr int attempts = 100, columns = 4, rows = 33;
    goAnywhere();
    GridPage &page = *m_workbench.page;
    if (!shown<frmInterfaz>(m_window))
        return;
    Prompts::Item addition{.text = {}, .shown = false};
    for (int made = 0; made < attempts && !addition.shown; ++made) {
        const QScopedValueRollback column(page.Columna, 1 + m_random.bounded(columns));
        const QScopedValueRollback row(page.Fila, m_random.bounded(rows));
        addition = componentItems(m_workbench).first();
    }
    if (!addition.shown)
        return;
    tell(u"pick "_s + addition.text);
    addition.action();
}

/// Of the menus or the toolbar; one that is greyed does nothing.
void Monkey::command(const QString &name) {
    tell(u"command "_s + name);
    if (auto *action = m_window.findChild<QAction *>(name); action && !name.isEmpty())
        action->trigger();
}

/// Most nodes are texts, so the pages of the grid and the states get more than their share.
void Monkey::goAnywhere() {
    QList<Nodoarbol> nodes = projectTree(m_workbench).nodes();
    if (chance(60))
        nodes.removeIf([](const Nodoarbol &node) { return node.tab != Tab::Configura; });
    else if (chance(50))
        nodes.removeIf([](const Nodoarbol &node) { return !sequenceOfKey(node.Llave); });
    if (nodes.isEmpty())
        return;
    const QString key = anyOf(nodes).Llave;
    goTo(key);
    if (sequenceOfKey(key) && chance(70))
        command(u"Up"_s); // to the diagram
}

void Monkey::goTo(const QString &key) {
    tell(u"go to "_s + key);
    Seleccionamenu(m_workbench, key);
}

void Monkey::useLink() {
    if (chance(80))
        m_hardware.mend();
    if (chance(40))
        return goTo(anyOf(std::array{treeKey::terminal, treeKey::plotter, treeKey::grapher}));
    goTo(treeKey::normalTasks);
    command(anyOf(linkCommands).toString());
}

/// A careful monkey takes back what does not build, or starts anew.
void Monkey::tryProgram() {
    tell(u"build and run"_s);
    const Trial trial = buildAndRun(m_workbench);
    ++m_tour.builds;
    m_tour.successes += trial.builds;
    m_tour.runs += trial.runs;
    tell(trial.runs ? u"it runs"_s : trial.builds ? u"it fails"_s : u"it does not build"_s);
    if (!trial.finding.isEmpty()) {
        report(trial.finding);
        m_nextReopening = m_tour.done;
    } else if (m_isCareful && !trial.builds) {
        if (std::exchange(m_builds, trial.builds))
            command(u"Deshacer"_s);
        else
            m_nextReopening = m_tour.done;
    }
    m_builds = trial.builds;
}

void Monkey::saveAndCompare() {
    tell(u"save and compare"_s);
    const RoundTrip trip = saveAndOpenAgain(m_workbench, m_folder.filePath(u"Guardado.Zvd"_s));
    m_builds = trip.builds;
    if (trip.differences.isEmpty())
        tell(m_builds ? u"same program, same image"_s : u"same program"_s);
    else
        report(trip.differences.join(u'\n'));
}

/// The program is kept.
void Monkey::report(const QString &finding) {
    ++m_tour.findings;
    const QString kept = m_folder.filePath(u"Zvd/Hallazgo%1.Zvd"_s.arg(m_tour.done));
    Guardarprograma(m_workbench, Save::Here);
    QFile::copy(m_workbench.servicios.path, kept);
    qWarning("%s:\n%s", qUtf8Printable(kept), qUtf8Printable(finding));
}
