#include "tree/program_nodes.h"

#include "model/configuration/name_marks.h"
#include "model/configuration/tareaveloz.h"
#include "model/program/segments.h"
#include "names/listing.h"
#include "names/sequences.h"
#include "platform/numbers.h"
#include "tree/keys.h"
#include "tree/program_names.h"

namespace {

/// "004=Nivel"
QString sheetCaption(int segment, const QString &name) {
    constexpr int digits = 3;
    return zeroPadded(segment, digits) + u'=' + upper(left(name, 1)) + lower(mid(name, 2));
}

/// The normal and the slow group.
struct SlotGroup {
    QString key, word;
    int row, names, firstSegment;
    QString systemKey, systemText;
};
const SlotGroup &normalSlots() {
    static const SlotGroup group{treeKey::normalTasks,  u"NORMAL"_s,          row::normalGroup,
                                 row::normalTasks,      segment::normalTasks, u"K3"_s,
                                 u"RTOS_E/S_Normales"_s};
    return group;
}
const SlotGroup &slowSlots() {
    static const SlotGroup group{treeKey::slowTasks,  u"LENTO"_s,         row::slowGroup,
                                 row::slowTasks,      segment::slowTasks, u"K4"_s,
                                 u"RTOS_E/S_Lentos"_s};
    return group;
}

class ProgramBranches {
public:
    ProgramBranches(Nodosarbol &tree, const Sistema61 &sistema)
        : m_tree(tree), m_sistema(sistema) {}

    void addInitialization();
    void addEvents();
    void addFastGroup();
    void addSlotGroup(const SlotGroup &scan);
    void addModules(bool withRoutines);

private:
    void addFastInterrupts();
    void addInterrupts();
    void addFastTasks(const QString &parent, const QString &caption, int firstSlot);
    void addStates();

    void addGroup(const QString &key, const QString &parent, const QString &caption,
                  const QString &target, NodeImage image = NodeImage::SheetGroup);
    void addLeaf(Nodoarbol node);
    void addSheet(const QString &key, const QString &parent, int segment, const QString &name,
                  const QString &suffix = {});
    QString nextEventKey() const { return treeKey::member(treeKey::events, int(m_events.size())); }
    int routineOfVector(int vector) const;
    QString scanCaption(int groupRow, const QString &word) const;

    Nodosarbol &m_tree;
    const Sistema61 &m_sistema;
    const QStringList m_routines = listedRoutines(m_sistema);
    QList<int> m_events; ///< routines shown as fast tasks or interrupts, and so not as routines
};

void ProgramBranches::addInitialization() {
    const QString &parent = treeKey::initialization;
    const auto addFixed = [&](const QString &key, int segment, const QString &caption) {
        addLeaf({.Llave = key, .Relativo = parent, .caption = caption, .segment = segment});
    };
    addGroup(parent, treeKey::root, u"INICIALIZACION"_s, u"W1"_s);
    addFixed(u"W2"_s, segment::preconfiguration, u"193=Preconfigura"_s);
    addFixed(u"K1"_s, Nodoarbol::noSegment, u"RTOS_Configura"_s);
    addFixed(u"W3"_s, segment::postconfiguration, u"194=Postconfigura"_s);
    if (!m_sistema[cell::integrityBytes].isEmpty()) // they tell a cold start from a warm one
        addFixed(u"W4"_s, segment::coldStart, u"195=Arranque_Frío"_s);
    addFixed(u"W1"_s, segment::initialization, u"000=Inicializa"_s);
}

void ProgramBranches::addEvents() {
    if (m_sistema[cell::vectorsUsed] != u"1")
        return;
    addGroup(treeKey::events, treeKey::root, u"GRUPO_ASINCRONOS_(EVENTOS)"_s, nextEventKey());
    addFastInterrupts();
    addInterrupts();
}

void ProgramBranches::addFastInterrupts() {
    const QString parent = u"LA"_s;
    for (int slot = 0; slot < Tareaveloz::slotCount; ++slot) {
        const std::optional<Tareaveloz> task = fastTaskIn(m_sistema, slot);
        if (!task)
            continue;
        addGroup(parent, treeKey::events, u"TAREAS_VELOCES"_s, nextEventKey());
        const int routine = routineOfVector(task->vector);
        if (routine < 0)
            continue;
        addSheet(nextEventKey(), parent, segment::routines + routine, m_routines[routine],
                 u':' + decimal(number(task->frequency)) + u" Hz"_s);
        m_events.append(routine);
    }
}

void ProgramBranches::addInterrupts() {
    constexpr int vectors = 24;
    const QString parent = u"LB"_s;
    const QList<int> fast = m_events;
    for (int vector = 1; vector <= vectors; ++vector) {
        const int routine = routineOfVector(vector);
        if (routine < 0 || fast.contains(routine))
            continue;
        addGroup(parent, treeKey::events, u"INTERRUPCIONES"_s, nextEventKey());
        addSheet(nextEventKey(), parent, segment::routines + routine, m_routines[routine]);
        m_events.append(routine);
    }
}

void ProgramBranches::addFastGroup() {
    const QString systemKey = u"K2"_s;
    const int early = cell::firstFastTask.cell, late = cell::firstLateFastTask.cell;
    const QString target =
        !m_sistema[cell::firstFastTask].isEmpty()       ? treeKey::member(treeKey::fastTasks, early)
        : !m_sistema[cell::firstLateFastTask].isEmpty() ? treeKey::member(treeKey::fastTasks, late)
                                                        : systemKey;
    addGroup(treeKey::fastTasks, treeKey::root, scanCaption(row::fastGroup, u"RAPIDO"_s), target);
    addLeaf({.Llave = systemKey, .Relativo = treeKey::fastTasks, .caption = u"RTOS_E/S Rápidos"_s});
    addFastTasks(u"VA"_s, u"PRETAREAS_ENTRA"_s, early);
    addFastTasks(u"VB"_s, u"POSTTAREAS_SALIDA"_s, late);
}

void ProgramBranches::addFastTasks(const QString &parent, const QString &caption, int firstSlot) {
    int slot = firstSlot;
    for (const QString &name :
         namesUpToGap(m_sistema, {firstSlot, row::fastTasks}, segment::fastTaskCount / 2)) {
        const QString task = treeKey::member(treeKey::fastTasks, slot);
        addGroup(parent, treeKey::fastTasks, caption, task);
        addSheet(task, parent, segment::fastTask(slot++), name);
    }
}

void ProgramBranches::addSlotGroup(const SlotGroup &scan) {
    if (m_sistema.Interfaz(group::frequency, scan.row).isEmpty())
        return;
    addGroup(scan.key, treeKey::root, scanCaption(scan.row, scan.word),
             treeKey::member(scan.key, 0));
    addLeaf({.Llave = scan.systemKey, .Relativo = scan.key, .caption = scan.systemText});
    const QStringList names = namesUpToGap(m_sistema, {0, scan.names}, segment::scanTasksPerGroup);
    for (int task = 0; task < names.size(); ++task)
        addSheet(treeKey::member(scan.key, task), scan.key, scan.firstSegment + task, names[task]);
}

void ProgramBranches::addModules(bool withRoutines) {
    QList<int> routines;
    for (int routine = 0; withRoutines && routine < m_routines.size(); ++routine)
        if (!m_events.contains(routine))
            routines.append(routine);
    const QStringList modules = listedModules(m_sistema);
    const bool hasStates =
        !Listamaquinas(m_sistema).isEmpty() && !Listaestados(m_sistema, 0).isEmpty();
    if (routines.isEmpty() && modules.isEmpty() && !hasStates)
        return;

    const QString target = !routines.isEmpty()
                               ? treeKey::member(treeKey::routines, routines.first())
                           : !modules.isEmpty() ? treeKey::member(treeKey::functions, 0)
                                                : treeKey::state(0, 0);
    addGroup(treeKey::modules, treeKey::root, u"MODULOS"_s, target, NodeImage::Modules);
    if (hasStates)
        addStates();
    for (const int routine : routines) {
        const QString sheet = treeKey::member(treeKey::routines, routine);
        addGroup(treeKey::routines, treeKey::modules, u"RUTINAS"_s, sheet);
        addSheet(sheet, treeKey::routines, segment::routines + routine, m_routines[routine]);
    }
    for (int module = 0; module < modules.size(); ++module) {
        const QString sheet = treeKey::member(treeKey::functions, module);
        const QString name = Propfunciones::presenta(modules[module]);
        addGroup(treeKey::functions, treeKey::modules, u"FUNCIONALES"_s, sheet);
        addSheet(sheet, treeKey::functions, segment::module(module), name,
                 Propfunciones::presfunc(modules[module]).mid(name.size()));
    }
}

void ProgramBranches::addStates() {
    addGroup(treeKey::states, treeKey::modules, u"ESTADOS"_s, treeKey::state(0, 0),
             NodeImage::States);
    const QStringList sequences = Listamaquinas(m_sistema);
    for (int sequence = 0; sequence < sequences.size(); ++sequence) {
        const QString parent = treeKey::sequence(sequence);
        addGroup(parent, treeKey::states, sequences[sequence], treeKey::state(sequence, 0),
                 NodeImage::Sequence);
        const QStringList states = Listaestados(m_sistema, sequence);
        for (int state = 0; state < states.size(); ++state)
            addSheet(treeKey::state(sequence, state), parent, segment::firstState(sequence) + state,
                     states[state]);
    }
}

/// A group that is there already stays as it is, so that it can come with its first member.
void ProgramBranches::addGroup(const QString &key, const QString &parent, const QString &caption,
                               const QString &target, NodeImage image) {
    if (!m_tree.Consultanodo(key).exists())
        m_tree.add({key, parent, caption, target, Tab::Programa, NodeType::Group, image});
}

void ProgramBranches::addLeaf(Nodoarbol node) {
    node.tab = Tab::Programa;
    node.type = NodeType::Segment;
    node.Imagen = NodeImage::Sheet;
    m_tree.add(node);
}

void ProgramBranches::addSheet(const QString &key, const QString &parent, int segment,
                               const QString &name, const QString &suffix) {
    addLeaf({.Llave = key,
             .Relativo = parent,
             .caption = sheetCaption(segment, name + suffix),
             .segment = segment,
             .name = name});
}

/// -1: the vector is free, or served by something that has no sheet.
int ProgramBranches::routineOfVector(int vector) const {
    return int(m_routines.indexOf(m_sistema.Interfaz(vector, row::interruptVectors)));
}

QString ProgramBranches::scanCaption(int groupRow, const QString &word) const {
    return u"GRUPO_DE_%1_Hertz_(%2)"_s.arg(m_sistema.Interfaz(group::frequency, groupRow), word);
}

} // namespace

void addProgramNodes(Nodosarbol &tree, const TreeSources &sources) {
    ProgramBranches branches(tree, sources.sistema);
    if (!sources.componentInWork) {
        branches.addInitialization();
        branches.addEvents();
        branches.addFastGroup();
        branches.addSlotGroup(normalSlots());
        branches.addSlotGroup(slowSlots());
    }
    branches.addModules(!sources.componentInWork);
}

QString firstTaskKey(const Sistema61 &sistema) {
    for (const SlotGroup &scan : {slowSlots(), normalSlots()})
        if (!sistema.Interfaz(group::frequency, scan.row).isEmpty())
            return treeKey::member(scan.key, 0);
    return treeKey::member(treeKey::fastTasks, 0);
}
