#include "project/import_paste.h"

#include "build/resources/routine_titles.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/state_machines.h"
#include "model/program/editable_devices.h"
#include "model/program/rows.h"
#include "platform/prompts.h"
#include "platform/text.h"

#include <functional>

namespace {

using Kind = ImportRow::Kind;

/// A place for a named part: where its name stands, and its segment.
struct Slot {
    std::function<QString()> name;
    std::function<void(const QString &)> setName;
    int segment = 0;
};

class Paste {
public:
    Paste(const Import &import, ProgramDocument &program, Prompts &prompts)
        : m_import(import),
          m_other(import.other),
          m_program(program),
          m_sistema(program.sistema),
          m_programa(program.programa),
          m_prompts(prompts) {}

    bool run() {
        for (const ImportRow &row : m_import.rows)
            if (row.kind == Kind::Configuration)
                pasteSettings(row);
        for (const ImportRow &row : m_import.rows)
            if (row.kind == Kind::Task)
                pasteTask(row);
        pasteStates();
        pasteDocuments();
        for (const ImportRow &row : m_import.rows) {
            if (row.kind == Kind::Routine)
                pasteNamed(row, segment::routineCount, routineSlot(), u"la Rutina "_s);
            if (row.kind == Kind::Module)
                pasteNamed(row, segment::moduleCount, moduleSlot(), u"el Módulo Funcional "_s);
        }
        Armarutinas(m_sistema, m_programa);
        Actualizable(m_programa.marks, u"MEC");
        return m_whole;
    }

private:
    void refuse(const QString &text) {
        m_whole = false;
        m_prompts.message({.text = text, .icon = Prompts::Icon::Exclamation});
    }
    void refusePart(const QString &part) { refuse(u"No se Puede Pegar "_s + part); }

    /// The options behind the settings of a row are not taken over. Neither is the hardware of
    /// another chip: the program would name a library that is not loaded.
    void pasteSettings(const ImportRow &item) {
        if (item.mode == ImportMode::None)
            return;
        if (item.first == row::hardware
            && upper(m_other.sistema[cell::chipLibrary]) != upper(m_sistema[cell::chipLibrary]))
            return refusePart(u"la Configuración ESQUEMA: es de otro microcontrolador"_s);
        const QString code = m_sistema[cell::securityCode]; // its chips are known by it
        for (int row = item.first; row < item.first + item.count; ++row)
            for (int cell = 0; cell < settingCells; ++cell)
                if (item.mode == ImportMode::Reemplaza
                    || (item.mode == ImportMode::Complementa
                        && m_sistema.Interfaz(cell, row).isEmpty()))
                    m_sistema.Interfaz(cell, row, m_other.sistema.Interfaz(cell, row));
        m_sistema.set(cell::securityCode, code);
    }

    enum class Into { Replace, Append };

    /// Copies the blocks of a segment of the other program. False: there are none, or they do not
    /// fit; the segment stays as it is.
    bool Pegasegmento(int from, int to, Into into) {
        const int first = m_other.programa.Mapa(Programa61::FirstRow, from);
        const int count = m_other.programa.Mapa(Programa61::RowCount, from);
        const int present = m_programa.Mapa(Programa61::RowCount, to);
        const int freed = into == Into::Replace ? present : 0;
        if (count < 1 || m_programa.Cantidadmain() - freed + count >= Programa61::Entradas)
            return false;
        TextTable rows(Programa61::Campos, count);
        for (int row = 0; row < count; ++row)
            for (int column = 0; column < Programa61::Campos; ++column)
                rows.set(column, row, m_other.programa.Main(column, first + row));
        const int target = m_programa.Mapa(Programa61::FirstRow, to);
        if (freed > 0)
            Borrarsegmento(m_programa, target, target + freed - 1, to);
        return Insertarsegmento(m_programa, rows, target + present - freed, to);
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
        for (int slot = 0; slot < segment::fastTaskCount; ++slot) {
            if (segment::fastTask(slot) != from)
                continue;
            if (Pegasegmento(from, from, into))
                m_sistema.Interfaz(slot, row::fastTasks, item.name);
            else
                refusePart(u"la Tarea Rápida "_s + item.name);
            return;
        }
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

    /// States, routines and modules go to the first place that bears their name or none.
    void pasteNamed(const ImportRow &item, int places, const std::function<Slot(int)> &slot,
                    const QString &part) {
        if (item.mode != ImportMode::Completa && item.mode != ImportMode::Sobreescribe)
            return;
        for (int place = 0; place < places; ++place) {
            const Slot target = slot(place);
            const QString name = target.name();
            if (!name.isEmpty() && name != item.name)
                continue;
            if (!name.isEmpty() && item.mode == ImportMode::Completa)
                return;
            const Into into = name.isEmpty() ? Into::Append : Into::Replace;
            if (!Pegasegmento(item.first, target.segment, into))
                break;
            target.setName(item.name);
            return;
        }
        refusePart(part + item.name);
    }

    Slot namedCell(Cell place, int segment) {
        return {[this, place] { return m_sistema[place]; },
                [this, place](const QString &name) { m_sistema.set(place, name); }, segment};
    }
    std::function<Slot(int)> routineSlot() {
        return [this](int i) { return namedCell(routineName(i), segment::routines + i); };
    }
    std::function<Slot(int)> moduleSlot() {
        return [this](int i) { return namedCell(moduleName(i), segment::module(i)); };
    }
    std::function<Slot(int)> stateSlot(int sequence) {
        return [this, sequence](int state) -> Slot {
            return {[=, this] { return m_sistema.Interface(state, sequence); },
                    [=, this](const QString &name) { m_sistema.Interface(state, sequence, name); },
                    segment::firstState(sequence) + state};
        };
    }

    static int sequenceNamed(const Sistema61 &sistema, const QString &name) {
        for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
            if (sistema[sequenceNameCell(sequence)] == name)
                return sequence;
        return -1;
    }

    /// The sequence of this name; a free one gets the name.
    int sequenceFor(const QString &name) {
        for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
            const Cell place = sequenceNameCell(sequence);
            if (m_sistema[place].isEmpty())
                m_sistema.set(place, name);
            if (m_sistema[place] == name)
                return sequence;
        }
        return -1;
    }

    void copyForm(int from, int to) {
        completeStateForms(m_sistema);
        const QString &theirs = m_other.sistema[cell::stateForms];
        QString forms = m_sistema[cell::stateForms];
        if (2 * from < theirs.size() && 2 * to < forms.size())
            forms[2 * to] = theirs[2 * from];
        m_sistema.set(cell::stateForms, forms);
    }

    void pasteStates() {
        const QList<ImportRow> &rows = m_import.rows;
        int sequence = -1;
        for (qsizetype i = 0; i < rows.size(); ++i) {
            if (rows[i].kind == Kind::Subgroup)
                sequence = -1;
            if (rows[i].kind != Kind::State || rows[i].mode == ImportMode::None)
                continue;
            if (sequence < 0) {
                const ImportRow &header = titleAbove(i);
                const int from = sequenceNamed(m_other.sistema, header.name);
                if (from < 0)
                    return refuse(u"No Existe el Proceso "_s + header.text);
                sequence = sequenceFor(header.name);
                if (sequence < 0)
                    return refuse(u"No Hay Espacio para más Procesos .... "_s + header.text);
                copyForm(from, sequence);
            }
            pasteNamed(rows[i], segment::statesPerSequence, stateSlot(sequence), u"el Estado "_s);
        }
    }

    const ImportRow &titleAbove(qsizetype row) const {
        while (row > 0 && m_import.rows[row].kind != Kind::Subgroup)
            --row;
        return m_import.rows[row];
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
            if (item.kind == Kind::Routines && !pasteRoutines(append))
                return refusePart(u"la Aplicación"_s);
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
        if (append)
            Pegaeditables(m_programa, m_other.programa.Devices);
        else
            m_programa.Devices = m_other.programa.Devices;
    }

    bool pasteRoutines(bool append) {
        const QString &theirs = m_other.programa.Rutinas;
        if (!append) {
            m_programa.Rutinas = theirs;
            return true;
        }
        const QString headingEnd = QString(15, u'*') + lineEnd + u'\'';
        const qsizetype found = theirs.indexOf(headingEnd + lineEnd);
        if (found < 0)
            return false;
        m_programa.Rutinas += theirs.sliced(found + headingEnd.size());
        return true;
    }

    const Import &m_import;
    const ProgramDocument &m_other;
    ProgramDocument &m_program;
    Sistema61 &m_sistema;
    Programa61 &m_programa;
    Prompts &m_prompts;
    bool m_whole = true;
};

} // namespace

bool Procesaimportacion(const Import &import, ProgramDocument &program, Prompts &prompts) {
    return Paste(import, program, prompts).run();
}
