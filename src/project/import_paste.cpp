#include "project/import_paste.h"

#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "build/resources/routine_titles.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/state_machines.h"
#include "model/configuration/adjustments.h"
#include "model/program/editable_devices.h"
#include "model/program/rows.h"
#include "model/program/segment_lists.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "platform/text.h"
#include "project/added_routines.h"
#include "project/block_meaning.h"
#include "project/complement_rows.h"
#include "project/import_groups.h"
#include "project/import_interrupts.h"
#include "project/import_names.h"
#include "project/import_notes.h"
#include "project/import_sequences.h"
#include "project/import_settings.h"
#include "project/relied_services.h"

#include <QMap>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>

namespace {

using Kind = ImportRow::Kind;

constexpr SegmentList fastTasks[] = {{SheetKind::EarlyTask}, {SheetKind::LateTask}};

/// A place in a list of names, for a part with blocks.
struct Slot {
    NamePlace name;
    int segment = 0;
};

class Paste {
public:
    Paste(const NamedImport &named, ProgramDocument &program, UndoRing &undo, Prompts &prompts)
        : m_import(named.import),
          m_other(named.import.other),
          m_program(program),
          m_sistema(program.sistema),
          m_programa(program.programa),
          m_own(program.sistema),
          m_undo(undo),
          m_prompts(prompts),
          m_notes(named, program, m_own) {}

    ImportResult run() {
        pasteAllSettings();
        m_sequences = placeSequences(m_import, m_sistema);
        for (const ImportRow &row : m_import.rows)
            if (row.kind == Kind::Task)
                pasteTask(row);
        pasteStates();
        pasteDocuments();
        for (const ImportRow &row : m_import.rows) {
            if (row.kind == Kind::Routine)
                pasteNamed(row, segmentLists(SheetKind::Routine), u"la Rutina "_s);
            if (row.kind == Kind::Module)
                pasteNamed(row, segmentLists(SheetKind::Module), u"el Módulo Funcional "_s);
        }
        tellOtherDevices();
        const QList<int> brought = broughtRows();
        tellOtherRoutines(brought);
        const QStringList notes = m_notes.texts(brought);
        Armarutinas(m_sistema, m_programa);
        Actualizable(m_programa.marks, u"MEC");
        return {.isWhole = m_whole, .brought = brought, .notes = notes};
    }

private:
    void refuse(const QString &text) {
        m_whole = false;
        m_prompts.message({.text = text, .icon = Prompts::Icon::Exclamation});
    }
    void refusePart(const QString &part) { refuse(u"No se Puede Pegar "_s + part); }

    /// Then what the other program does not serve need not be served here.
    bool replacesAllSettings() const {
        return std::ranges::all_of(m_import.rows, [](const ImportRow &row) {
            return row.kind != Kind::Configuration || row.mode == ImportMode::Reemplaza;
        });
    }

    /// The groups first: the other pages say what they serve. Then the rest of what paces the
    /// clocks, before constants come that count by them.
    void pasteAllSettings() {
        const QList<int> pacing{row::fastGroup, row::timers, row::system};
        for (const int page : pacing)
            for (const ImportRow &item : m_import.rows)
                if (item.kind == Kind::Configuration && item.first == page) {
                    pasteSettings(item);
                    const bool areTheirClocks =
                        page == row::system && item.mode == ImportMode::Reemplaza;
                    keepTimesOfClocks(areTheirClocks ? m_other.sistema : m_own, m_sistema);
                }
        followReplacedClocks(m_own, m_programa, m_sistema, m_undo);
        for (const ImportRow &page : pagesOf(m_import))
            if (!pacing.contains(page.first))
                pasteSettings(page);
        Controlajustes::followNames(m_sistema, m_own); // a table may have gone to another page
        followNewDisplay(m_own, m_programa, m_sistema, m_undo);
    }

    /// Not the hardware of another chip: the program would name a library that is not loaded.
    void pasteSettings(const ImportRow &item) {
        if (item.mode == ImportMode::None)
            return;
        if (item.first == row::hardware
            && upper(m_other.sistema[cell::chipLibrary]) != upper(m_sistema[cell::chipLibrary]))
            return refusePart(u"la Configuración ESQUEMA: es de otro microcontrolador"_s);
        const Sistema61 before = m_sistema;
        if (item.mode == ImportMode::Complementa)
            m_notes.addOtherThings(
                namesOfOtherThings(before, m_other.sistema, item.first, item.count));
        importSettings(m_other, item, m_program);
        if (item.first == row::fastGroup && !replacesAllSettings())
            keepServices(before, item.mode, m_sistema);
        if (item.first == row::interruptVectors)
            tellOtherInterrupts();
    }

    void tellOtherInterrupts() {
        for (const auto &[theirs, own] : interruptsOfOthers(m_sistema, m_other.sistema))
            refusePart(u"la Interrupción de %1: en su programa es de %2"_s.arg(theirs, own));
        m_notes.addOtherThings(routinesCalledOtherwise(m_sistema, m_other.sistema));
    }

    enum class Into { Replace, Append };

    /// Copies the blocks of a segment of the other program. False: there are none, or they do not
    /// fit; the segment stays as it is.
    bool Pegasegmento(int from, int to, Into into) {
        const int count = m_other.programa.Mapa(Programa61::RowCount, from);
        const int present = m_programa.Mapa(Programa61::RowCount, to);
        const int freed = into == Into::Replace ? present : 0;
        if (count < 1 || m_programa.Cantidadmain() - freed + count >= Programa61::Entradas)
            return false;
        const TextTable rows = rowsFor(m_sistema, from);
        m_notes.addBlocks(rows);
        const int target = m_programa.Mapa(Programa61::FirstRow, to);
        if (freed > 0)
            Borrarsegmento(m_programa, target, target + freed - 1, to);
        const int kept = present - freed;
        m_keptRows[to] = std::min(kept, m_keptRows.value(to, kept));
        return Insertarsegmento(m_programa, rows, target + kept, to);
    }

    QList<int> broughtRows() const {
        QList<int> rows;
        for (const auto &[segment, kept] : m_keptRows.asKeyValueRange())
            for (int row = m_programa.Mapa(Programa61::FirstRow, segment) + kept;
                 row <= m_programa.Mapa(Programa61::LastRow, segment); ++row)
                rows += row;
        return rows;
    }

    /// The blocks of a segment of the other program, with the names that their operands have here.
    /// A format that they show gets its place.
    TextTable rowsFor(Sistema61 &sistema, int segment) const {
        const int first = m_other.programa.Mapa(Programa61::FirstRow, segment);
        TextTable rows(Programa61::Campos, m_other.programa.Mapa(Programa61::RowCount, segment));
        for (int row = 0; row < rows.rows(); ++row) {
            for (int column = 0; column < Programa61::Campos; ++column)
                rows.set(column, row, m_other.programa.Main(column, first + row));
            for (int operand = 0; operand < Programa61::operandCount; ++operand) {
                const int column = Programa61::OperandValue + operand;
                QString value = m_sequences.operandHere(rows(column, row));
                value = withOwnClock(sistema, value, CountedClock::in(value, m_other.sistema));
                rows.set(column, row,
                         withOwnFormat(sistema, m_other.sistema, rows(Programa61::Instruction, row),
                                       value));
            }
        }
        return rows;
    }

    bool worksOtherwise(int segment, int from) const {
        Sistema61 sistema = m_sistema;
        const TextTable rows = rowsFor(sistema, from);
        return meaningOf(m_programa, segment) != meaningOf(rows, 0, rows.rows());
    }

    void pasteTask(const ImportRow &item) {
        if (item.mode != ImportMode::Reemplaza && item.mode != ImportMode::Adiciona)
            return;
        const Into into = item.mode == ImportMode::Reemplaza ? Into::Replace : Into::Append;
        const int from = item.first;
        if (from == segment::initialization
            || (from >= segment::preconfiguration && from <= segment::coldStart)) {
            if (!Pegasegmento(from, from, into))
                refusePart(u"la Configuración "_s + item.name);
            return;
        }
        for (const SegmentList &half : fastTasks)
            for (int entry = 0; entry < half.size(); ++entry)
                if (half.segment(entry) == from)
                    return pasteFastTask(item, into, half);
        if (from < segment::slowTasks)
            pasteScanTask(item, into, row::normalGroup, row::normalTasks, segment::normalTasks,
                          u"la Tarea Normal "_s);
        else
            pasteScanTask(item, into, row::slowGroup, row::slowTasks, segment::slowTasks,
                          u"la Tarea Lenta "_s);
    }

    /// The task of the same name, or the same task when it has no name here.
    void pasteScanTask(const ImportRow &item, Into into, int scanGroup, int names, int firstSegment,
                       const QString &part) {
        const int tasks = tasksOfGroup(m_sistema, scanGroup);
        for (int task = 0; task < tasks; ++task) {
            const QString name = m_sistema.Interfaz(task, names);
            const int to = firstSegment + task;
            if (name.isEmpty() ? to != item.first : upper(name) != upper(item.name))
                continue;
            if (!Pegasegmento(item.first, to, into))
                return refusePart(part + item.name);
            if (name.isEmpty())
                m_sistema.Interfaz(task, names, item.name);
            return;
        }
        const bool noSuchTask = tasks > 0 && scanGroup == row::slowGroup;
        refusePart((noSuchTask ? u"la Tarea "_s : part) + item.name);
    }

    /// The place of a name, else the first free one.
    std::optional<Slot> placeFor(const QString &name, const QList<SegmentList> &lists,
                                 const QList<SegmentList> &withRoom) const {
        for (const SegmentList &list : lists) {
            const QStringList names = namesOf(m_sistema, list);
            const auto found = std::ranges::find(names, bareName(name), bareName);
            if (const int entry = int(found - names.begin()); found != names.end())
                return Slot{list.name(entry), list.segment(entry)};
        }
        for (const SegmentList &list : withRoom)
            for (int entry = 0; entry < list.size(); ++entry)
                if (const QString present = textAt(m_sistema, list.name(entry));
                    !hasBlocks(m_programa, list, entry)
                    && (present.isEmpty() || isNameOfNewProgram(present)))
                    return Slot{list.name(entry), list.segment(entry)};
        return {};
    }

    void pasteFastTask(const ImportRow &item, Into into, const SegmentList &half) {
        const std::optional<Slot> slot =
            placeFor(item.name, {std::begin(fastTasks), std::end(fastTasks)}, {half});
        if (!slot || !Pegasegmento(item.first, slot->segment, into))
            return refusePart(u"la Tarea Rápida "_s + item.name);
        setTextAt(m_sistema, slot->name, item.name);
    }

    void pasteNamed(const ImportRow &item, const QList<SegmentList> &lists, const QString &part) {
        if (item.mode != ImportMode::Completa && item.mode != ImportMode::Sobreescribe)
            return;
        const std::optional<Slot> slot = placeFor(item.name, lists, lists);
        const bool isThere = slot && m_programa.Mapa(Programa61::RowCount, slot->segment) > 0;
        const bool isEmpty = m_other.programa.Mapa(Programa61::RowCount, item.first) == 0;
        if (isThere && (isEmpty || item.mode == ImportMode::Completa)) {
            if (!isEmpty && worksOtherwise(slot->segment, item.first))
                m_notes.addOtherThings({bareName(item.name)});
            return;
        }
        if (!slot || (!isEmpty && !Pegasegmento(item.first, slot->segment, Into::Replace)))
            return refusePart(part + item.name);
        setTextAt(m_sistema, slot->name, item.name);
    }

    /// How the states are built, unless the program has states of that sequence, and whether it
    /// remembers the one before the present.
    void copyForm(int from, int to) {
        completeStateForms(m_sistema);
        const QString &theirs = m_other.sistema[cell::stateForms];
        QString forms = m_sistema[cell::stateForms];
        const bool isNew = m_own[sequenceNameCell(to)].isEmpty();
        if (isNew && 2 * from < theirs.size() && 2 * to < forms.size())
            forms[2 * to] = theirs[2 * from];
        m_sistema.set(cell::stateForms, forms);
        if (number(m_other.sistema[stateCallsOf(from)]) > 0)
            m_sistema.set(stateCallsOf(to), u"1"_s);
    }

    void pasteStates() {
        QSet<int> prepared;
        for (const ImportRow &row : m_import.rows) {
            if (row.kind != Kind::State || row.mode == ImportMode::None)
                continue;
            const int from = segment::sequenceOf(row.first);
            const bool isFirst = !prepared.contains(from);
            prepared += from;
            if (!m_sequences.places.contains(from)) {
                if (isFirst)
                    refuse(u"No Hay Espacio para más Procesos .... "_s
                           + m_other.sistema[sequenceNameCell(from)]);
                continue;
            }
            const int to = m_sequences.places[from];
            if (isFirst) {
                if (areDifferentSequences(m_sistema, to, m_other.sistema, from))
                    m_notes.addOtherThings({m_sequences.sequences[from]});
                m_sistema.set(sequenceNameCell(to), m_sequences.sequences[from]);
                copyForm(from, to);
            }
            ImportRow state = row;
            state.name = m_sequences.operandHere(row.name);
            pasteNamed(state, {{SheetKind::State, to}}, u"el Estado "_s);
            if (row.first == segment::firstState(from))
                if (const auto kept = keptBeginning(m_program, to, state.name))
                    m_notes.addKeptBeginning(*kept);
        }
    }

    void pasteDocuments() {
        for (const ImportRow &item : m_import.rows) {
            const bool append = item.mode == ImportMode::Adiciona;
            if (!append && item.mode != ImportMode::Reemplaza)
                continue;
            if (item.kind == Kind::Documentation)
                pasteDocumentation(append);
            if (item.kind == Kind::Devices)
                pasteDevices(append);
            if (item.kind == Kind::Routines)
                pasteRoutines(append);
        }
    }

    void pasteDocumentation(bool append) {
        RichText theirs = m_other.documentacion;
        if (append) {
            const QString marker = u"DESCRIPCION_OPERATIVA_DEL_PROGRAMA"_s + lineEnd;
            if (const qsizetype found = theirs.find(marker); found >= 0)
                theirs.remove(0, found + marker.size());
            theirs.insert(0, m_program.documentacion);
        }
        m_program.documentacion = theirs;
    }

    void pasteDevices(bool append) {
        if (!append) {
            m_programa.Devices = m_other.programa.Devices;
            return;
        }
        Pegaeditables(m_programa, m_other.programa.Devices);
        m_notes.addDevices(m_other.programa.Devices);
    }

    /// Blocks use the device that this program has under the name.
    void tellOtherDevices() {
        for (const QString &name : m_notes.otherDevices())
            refusePart(u"el Dispositivo %1: ya hay otro con ese nombre"_s.arg(name));
    }

    void pasteRoutines(bool append) {
        const QString theirs =
            withOwnFormat(m_sistema, m_other.sistema, {}, m_other.programa.Rutinas);
        if (!append) {
            m_programa.Rutinas = theirs;
            return;
        }
        static const QRegularExpression heading(uR"(^(?:'.*\r\n)*.*\*{15}\r\n'\r\n)"_s,
                                                QRegularExpression::MultilineOption);
        const AddedRoutines added =
            withRoutinesOf(m_programa.Rutinas, QString(theirs).remove(heading));
        m_programa.Rutinas = added.text;
        m_otherRoutines = added.clashing;
    }

    /// Blocks and interrupts call the routine that this program has under the name.
    void tellOtherRoutines(const QList<int> &brought) {
        const QStringList called = operandsOf(blocksAtWork(m_program, m_programa, brought))
                                   + routinesWithoutInterrupt(m_own, m_sistema);
        m_otherRoutines += namesOfOtherRoutines(m_program, m_other, called);
        m_otherRoutines.removeDuplicates();
        for (const QString &name : std::as_const(m_otherRoutines))
            refusePart(u"la Rutina %1: ya hay otra con ese nombre"_s.arg(name));
    }

    const Import &m_import;
    const ProgramDocument &m_other;
    ProgramDocument &m_program;
    Sistema61 &m_sistema;
    Programa61 &m_programa;
    const Sistema61 m_own; ///< as it was before anything was taken over
    UndoRing &m_undo;
    Prompts &m_prompts;
    ImportedSequences m_sequences;
    ImportNotes m_notes;
    QStringList m_otherRoutines; ///< assembler routines that this program has otherwise
    QMap<int, int> m_keptRows;   ///< of each segment that was filled, before those that came
    bool m_whole = true;
};

} // namespace

ImportResult Procesaimportacion(const Import &import, ProgramDocument &program, UndoRing &undo,
                                Prompts &prompts) {
    return Paste(withNamesOfHere(import, program), program, undo, prompts).run();
}
