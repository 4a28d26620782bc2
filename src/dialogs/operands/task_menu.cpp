#include "dialogs/operands/task_menu.h"

#include "build/resources/whole_figures.h"
#include "dialogs/operands/configuration_change.h"
#include "dialogs/operands/interrupt_menu.h"
#include "dialogs/operands/sampler_menu.h"
#include "model/configuration/scan_frequencies.h"
#include "names/scan_groups.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"
#include "workbench/build_remarks.h"
#include "workbench/workbench.h"

namespace {

class TaskMenu {
public:
    explicit TaskMenu(Workbench &workbench)
        : m_workbench(workbench), m_sistema(workbench.open.sistema) {}

    /// Shows the items of the groups below the given ones.
    void show(QList<Prompts::Item> items) {
        const Prompts::Item separator{.text = u"-"_s};
        items += {separator,
                  item(u"Cambiar Frecuencia Rápida ..."_s, [this] { askFastFrequency(); }),
                  item(u"Agregar Tarea Rápida ..."_s, [this] { addFastTask(); }),
                  renameMenu(fastGroup, u"Rápida"_s),
                  samplerMenu(m_workbench),
                  separator};
        items += slowerGroupItems(normalGroup, TaskList::Normal, u"Normal"_s);
        if (hasFrequency(normalGroup) || hasFrequency(slowGroup)) {
            items += separator;
            items += slowerGroupItems(slowGroup, TaskList::Slow, u"Lenta"_s);
        }
        m_workbench.prompts.menu(items);
    }

    bool hasFrequency(int group) const { return !frequency(group).isEmpty(); }

private:
    QString frequency(int group) const {
        return m_sistema.Interfaz(group::frequency, groupRow(group));
    }

    Prompts::Item item(const QString &text, const std::function<void()> &dialogue,
                       bool shown = true) const {
        return changingItem(m_workbench, text, dialogue, shown);
    }

    QList<Prompts::Item> slowerGroupItems(int group, TaskList list, const QString &pace) {
        QList<Prompts::Item> items{item(
            u"Cambiar Frecuencia %1 ..."_s.arg(pace), [=, this] { pickFrequency(group); },
            hasFrequency(group - 1) || group == normalGroup)};
        if (hasFrequency(group))
            items += {item(
                          u"Agregar Tarea %1 ..."_s.arg(pace), [=, this] { addSlowerTask(list); },
                          hasFreeTick(m_sistema, group)),
                      renameMenu(group, pace)};
        return items;
    }

    Prompts::Item renameMenu(int group, const QString &pace) {
        const QStringList names = Listatareas(m_sistema, groupRow(group));
        const QList<Cell> places = taskCells(m_sistema, group);
        Prompts::Item menu{.text = u"Renombrar Tarea "_s + pace, .shown = !names.isEmpty()};
        for (qsizetype i = 0; i < names.size(); ++i)
            menu.items += item(names[i], [this, place = places[i]] { renameTask(place); });
        return menu;
    }

    /// One with which a group would stop is refused; only the user switches groups off.
    void changeFrequency(int group, const QString &hertz) {
        Sistema61 changed = m_sistema, wanted = m_sistema;
        wanted.Interfaz(group::frequency, groupRow(group), hertz);
        setGroupFrequency(changed, group, hertz);
        const QString stopped = Revisainterfaz(changed);
        if (stopped.isEmpty() || hertz.isEmpty()) {
            m_sistema = changed;
            tellSlowedGroups(m_workbench, wanted);
        }
        if (!stopped.isEmpty())
            m_workbench.prompts.message(
                {.text = (hertz.isEmpty() ? u"Queda Desactivado: "_s : u"Quedaría Desactivado: "_s)
                         + stopped + lineEnd + scanRatioRule,
                 .icon = Prompts::Icon::Exclamation});
    }

    void askFastFrequency() {
        const auto answer =
            m_workbench.prompts.input({.prompt = u"Digite la Frecuencia de La Tarea Rápida "_s,
                                       .proposal = frequency(fastGroup)});
        if (answer && isFrequency(*answer))
            changeFrequency(fastGroup, decimal(number(*answer)));
        else if (answer)
            m_workbench.prompts.message({.text = badFrequency});
    }

    void pickFrequency(int group) {
        QList<Prompts::Item> items;
        for (const QString &entry : Listagrupostarea(m_sistema, groupRow(group))) {
            const QString word = entry.section(u' ', 0, 0); // "Grupo Ausente", "25 Hertz"
            const QString hertz = isNumber(word) ? word : QString();
            items.append({.text = entry,
                          .action = [=, this] { changeFrequency(group, hertz); },
                          .checked = hertz == frequency(group)});
        }
        m_workbench.prompts.menu(items);
    }

    InputAnswer askNewTask(InputMode mode) {
        return askFor(m_workbench,
                      {.mode = mode, .prompt = u"Digite el Nombre de la Nueva Tarea "_s});
    }

    void tellListIsFull() {
        m_workbench.prompts.message({.text = u"No se Pueden Agregar más Tareas a Este Grupo"_s});
    }

    void addFastTask() {
        const InputAnswer answer = askNewTask(InputMode::TSR);
        const TaskList list = answer.argument == u"POST" ? TaskList::Posterior : TaskList::Previous;
        if (!answer.text.isEmpty() && !addTask(m_sistema, list, answer.text))
            tellListIsFull();
    }

    void addSlowerTask(TaskList list) {
        if (!hasRoomForName(m_sistema, list))
            return tellListIsFull();
        if (const QString name = askNewTask(InputMode::Name).text; !name.isEmpty())
            addTask(m_sistema, list, name);
    }

    void renameTask(Cell place) {
        const InputAnswer answer =
            askFor(m_workbench, {.prompt = u"Digite el Nuevo Nombre de la Tarea"_s,
                                 .proposal = m_sistema[place]});
        if (!answer.text.isEmpty())
            m_sistema.set(place, upper(answer.text));
    }

    Workbench &m_workbench;
    Sistema61 &m_sistema;
};

} // namespace

void editTaskGroups(Workbench &workbench) {
    TaskMenu(workbench).show({fastTaskMenu(workbench)});
}

std::optional<int> chooseScanGroup(Workbench &workbench) {
    TaskMenu menu(workbench);
    std::optional<int> chosen;
    QList<Prompts::Item> groups;
    for (int group = noGroup; group <= slowGroup; ++group)
        groups.append({.text = groupCaption(workbench.open.sistema, group),
                       .action = [&chosen, group] { chosen = group; },
                       .shown = group <= fastGroup || menu.hasFrequency(group)});
    menu.show(groups);
    return chosen;
}
