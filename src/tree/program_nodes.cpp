#include "tree/program_nodes.h"

#include "model/configuration/name_marks.h"
#include "model/configuration/tareaveloz.h"
#include "model/program/programa61.h"
#include "model/program/segment_lists.h"
#include "platform/numbers.h"
#include "tree/keys.h"

#include <algorithm>

namespace {

const QString nameless = u"Sin_nombre"_s;

/// "004=Nivel"
QString sheetCaption(int segment, const QString &given) {
    constexpr int digits = 3;
    const QString &name = given.isEmpty() ? nameless : given;
    return zeroPadded(segment, digits) + u'=' + upper(left(name, 1)) + lower(mid(name, 2));
}

/// The normal and the slow group.
struct SlotGroup {
    QString key, word;
    int row;
    SegmentList tasks;
    QString systemKey, systemText;
};
const SlotGroup &normalSlots() {
    static const SlotGroup group{treeKey::normalTasks,    u"NORMAL"_s, row::normalGroup,
                                 {SheetKind::NormalTask}, u"K3"_s,     u"RTOS_E/S_Normales"_s};
    return group;
}
const SlotGroup &slowSlots() {
    static const SlotGroup group{treeKey::slowTasks,    u"LENTO"_s, row::slowGroup,
                                 {SheetKind::SlowTask}, u"K4"_s,    u"RTOS_E/S_Lentos"_s};
    return group;
}

/// An entry of a list that has a sheet.
struct Sheet {
    int entry, segment;
    QString name; ///< empty: blocks that belong to nothing, which the user may name or delete
};

struct Sequence {
    int number;
    QString name;
    QList<Sheet> states;

    QString target() const {
        return treeKey::state(number, states.isEmpty() ? 0 : states.first().entry);
    }
};

class ProgramBranches {
public:
    ProgramBranches(Nodosarbol &tree, const Sistema61 &sistema, const Programa61 &programa)
        : m_tree(tree), m_sistema(sistema), m_programa(programa) {}

    void addInitialization();
    void addEvents();
    void addFastGroup();
    void addSlotGroup(const SlotGroup &scan);
    void addModules(bool withRoutines);

private:
    void addFastInterrupts();
    void addInterrupts();
    void addFastTasks(const QString &parent, const QString &caption, int firstSlot,
                      const QList<Sheet> &tasks);
    QList<Sequence> sequencesInUse() const;
    void addStates(const QList<Sequence> &sequences);

    void addGroup(const QString &key, const QString &parent, const QString &caption,
                  const QString &target, NodeImage image = NodeImage::SheetGroup);
    void addLeaf(Nodoarbol node);
    void addSheet(const QString &key, const QString &parent, int segment, const QString &name,
                  const QString &suffix = {});
    QString nextEventKey() const { return treeKey::member(treeKey::events, int(m_events.size())); }
    QList<Sheet> sheetsOf(const SegmentList &list) const;
    QList<Sheet> allRoutines() const;
    const Sheet *routineOfVector(int vector) const;
    QString scanCaption(int groupRow, const QString &word) const;

    Nodosarbol &m_tree;
    const Sistema61 &m_sistema;
    const Programa61 &m_programa;
    const QList<Sheet> m_routines = allRoutines();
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
    // The bytes tell a cold start from a warm one. Without them every start is cold.
    if (!m_sistema[cell::integrityBytes].isEmpty()
        || m_programa.Mapa(Programa61::RowCount, segment::coldStart) > 0)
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
        const Sheet *routine = routineOfVector(task->vector);
        if (!routine)
            continue;
        addSheet(nextEventKey(), parent, routine->segment, routine->name,
                 u':' + decimal(number(task->frequency)) + u" Hz"_s);
        m_events.append(routine->segment);
    }
}

void ProgramBranches::addInterrupts() {
    constexpr int vectors = 24;
    const QString parent = u"LB"_s;
    const QList<int> fast = m_events;
    for (int vector = 1; vector <= vectors; ++vector) {
        const Sheet *routine = routineOfVector(vector);
        if (!routine || fast.contains(routine->segment))
            continue;
        addGroup(parent, treeKey::events, u"INTERRUPCIONES"_s, nextEventKey());
        addSheet(nextEventKey(), parent, routine->segment, routine->name);
        m_events.append(routine->segment);
    }
}

void ProgramBranches::addFastGroup() {
    const QString systemKey = u"K2"_s;
    constexpr int early = cell::firstFastTask.cell, late = cell::firstLateFastTask.cell;
    const QList<Sheet> earlyTasks = sheetsOf({SheetKind::EarlyTask});
    const QList<Sheet> lateTasks = sheetsOf({SheetKind::LateTask});
    const QString target =
        !earlyTasks.isEmpty()  ? treeKey::member(treeKey::fastTasks, early + earlyTasks[0].entry)
        : !lateTasks.isEmpty() ? treeKey::member(treeKey::fastTasks, late + lateTasks[0].entry)
                               : systemKey;
    addGroup(treeKey::fastTasks, treeKey::root, scanCaption(row::fastGroup, u"RAPIDO"_s), target);
    addLeaf({.Llave = systemKey, .Relativo = treeKey::fastTasks, .caption = u"RTOS_E/S Rápidos"_s});
    addFastTasks(u"VA"_s, u"PRETAREAS_ENTRA"_s, early, earlyTasks);
    addFastTasks(u"VB"_s, u"POSTTAREAS_SALIDA"_s, late, lateTasks);
}

void ProgramBranches::addFastTasks(const QString &parent, const QString &caption, int firstSlot,
                                   const QList<Sheet> &tasks) {
    for (const auto &[entry, segment, name] : tasks) {
        const QString task = treeKey::member(treeKey::fastTasks, firstSlot + entry);
        addGroup(parent, treeKey::fastTasks, caption, task);
        addSheet(task, parent, segment, name);
    }
}

void ProgramBranches::addSlotGroup(const SlotGroup &scan) {
    if (m_sistema.Interfaz(group::frequency, scan.row).isEmpty())
        return;
    addGroup(scan.key, treeKey::root, scanCaption(scan.row, scan.word),
             treeKey::member(scan.key, 0));
    addLeaf({.Llave = scan.systemKey, .Relativo = scan.key, .caption = scan.systemText});
    for (const auto &[entry, segment, name] : sheetsOf(scan.tasks))
        addSheet(treeKey::member(scan.key, entry), scan.key, segment, name);
}

void ProgramBranches::addModules(bool withRoutines) {
    QList<Sheet> routines;
    for (const Sheet &routine : m_routines)
        if (withRoutines && !m_events.contains(routine.segment))
            routines.append(routine);
    const QList<Sheet> modules = sheetsOf({SheetKind::Module});
    const QList<Sequence> sequences = sequencesInUse();
    if (routines.isEmpty() && modules.isEmpty() && sequences.isEmpty())
        return;

    const QString target =
        !routines.isEmpty()  ? treeKey::member(treeKey::routines, routines.first().entry)
        : !modules.isEmpty() ? treeKey::member(treeKey::functions, modules.first().entry)
                             : sequences.first().target();
    addGroup(treeKey::modules, treeKey::root, u"MODULOS"_s, target, NodeImage::Modules);
    addStates(sequences);
    for (const auto &[entry, segment, name] : routines) {
        const QString sheet = treeKey::member(treeKey::routines, entry);
        addGroup(treeKey::routines, treeKey::modules, u"RUTINAS"_s, sheet);
        addSheet(sheet, treeKey::routines, segment, name);
    }
    for (const auto &[entry, segment, stored] : modules) {
        const QString sheet = treeKey::member(treeKey::functions, entry);
        const QString name = Propfunciones::presenta(stored);
        addGroup(treeKey::functions, treeKey::modules, u"FUNCIONALES"_s, sheet);
        addSheet(sheet, treeKey::functions, segment, name,
                 Propfunciones::presfunc(stored).mid(name.size()));
    }
}

/// None without any state. A sequence without a name ends their list, but hides no blocks.
QList<Sequence> ProgramBranches::sequencesInUse() const {
    QList<Sequence> sequences;
    bool hasStates = false, listed = true;
    for (int number = 0; number < segment::sequenceCount; ++number) {
        Sequence sequence{number, m_sistema[sequenceNameCell(number)],
                          sheetsOf({SheetKind::State, number})};
        listed = listed && !sequence.name.isEmpty();
        if (!listed)
            sequence.states.removeIf([this](const Sheet &state) {
                return m_programa.Mapa(Programa61::RowCount, state.segment) == 0;
            });
        hasStates = hasStates || !sequence.states.isEmpty();
        if (listed || !sequence.states.isEmpty())
            sequences.append(sequence);
    }
    return hasStates ? sequences : QList<Sequence>();
}

void ProgramBranches::addStates(const QList<Sequence> &sequences) {
    for (const Sequence &sequence : sequences) {
        addGroup(treeKey::states, treeKey::modules, u"ESTADOS"_s, sequence.target(),
                 NodeImage::States);
        const QString parent = treeKey::sequence(sequence.number);
        addGroup(parent, treeKey::states, sequence.name.isEmpty() ? upper(nameless) : sequence.name,
                 sequence.target(), NodeImage::Sequence);
        for (const auto &[entry, segment, name] : sequence.states)
            addSheet(treeKey::state(sequence.number, entry), parent, segment, name);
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

QList<Sheet> ProgramBranches::sheetsOf(const SegmentList &list) const {
    QList<Sheet> sheets;
    for (const int entry : entriesInUse(m_sistema, m_programa, list))
        sheets.append({entry, list.segment(entry), textAt(m_sistema, list.name(entry))});
    return sheets;
}

/// Numbered through the groups.
QList<Sheet> ProgramBranches::allRoutines() const {
    QList<Sheet> routines;
    for (const SegmentList &list : segmentLists(SheetKind::Routine))
        for (const Sheet &sheet : sheetsOf(list))
            routines.append({sheet.segment - segment::routines, sheet.segment, sheet.name});
    return routines;
}

/// Null: the vector is free, or served by something that has no sheet.
const Sheet *ProgramBranches::routineOfVector(int vector) const {
    const QString name = m_sistema.Interfaz(vector, row::interruptVectors);
    const auto routine = std::ranges::find(m_routines, name, &Sheet::name);
    return name.isEmpty() || routine == m_routines.end() ? nullptr : &*routine;
}

QString ProgramBranches::scanCaption(int groupRow, const QString &word) const {
    return u"GRUPO_DE_%1_Hertz_(%2)"_s.arg(m_sistema.Interfaz(group::frequency, groupRow), word);
}

} // namespace

void addProgramNodes(Nodosarbol &tree, const TreeSources &sources) {
    ProgramBranches branches(tree, sources.sistema, sources.programa);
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
