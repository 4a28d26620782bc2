#include "project/import_list.h"

#include "build/resources/display.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "model/program/segment_lists.h"
#include "platform/numbers.h"

#include <algorithm>
#include <utility>

namespace {

bool anyGroupHas(const Sistema61 &sistema, std::initializer_list<int> cells) {
    return std::any_of(cells.begin(), cells.end(),
                       [&](int cell) { return !ofAllGroups(sistema, cell).isEmpty(); });
}

double displays(const Sistema61 &sistema) {
    return number(ofAllGroups(sistema, group::display));
}

bool hasPort(const Sistema61 &sistema, QChar letter) {
    constexpr Cell ports{35, row::synchronousPort};
    return sistema[ports].contains(letter);
}

/// No group needs to have its port: a routine of the user's may read it.
bool namesPins(const Sistema61 &sistema) {
    return std::ranges::any_of(pinKinds, [&](const PinKind &kind) {
        for (int pin = 0; pin < Port::mostPins; ++pin)
            if (!sistema.Interfaz(pin, kind.row).isEmpty())
                return true;
        return false;
    });
}

bool always(const Sistema61 &) {
    return true;
}

template<int cell, int row>
bool filled(const Sistema61 &sistema) {
    return !sistema.Interfaz(cell, row).isEmpty();
}

/// The groups of settings. A text begins with the first row, in two hexadecimal digits, and the
/// number of rows.
constexpr struct {
    QStringView text;
    bool (*listed)(const Sistema61 &other);
} settings[]{
    {u"372F-ESQUEMA", always},
    {u"461F-EVENTOS", always},
    {u"2F2F-NUMERICO", always},
    {u"116F-E/S DIGITAL",
     [](const Sistema61 &s) {
         return anyGroupHas(s, {group::inputPorts, group::outputPorts}) || namesPins(s);
     }},
    {u"272F-ANALOGOS", [](const Sistema61 &s) { return anyGroupHas(s, {group::converter}); }},
    {u"3B2F-DISPLAY", [](const Sistema61 &s) { return displays(s) > 0; }},
    {u"2C1F-TECLADO", [](const Sistema61 &s) { return anyGroupHas(s, {group::keypad}); }},
    {u"234F-SERIAL SCI",
     [](const Sistema61 &s) {
         return anyGroupHas(s, {group::serialPort}) || ChosenDisplay::isOnSerialPort(s);
     }},
    {u"351F-SERIAL SPI", [](const Sistema61 &s) { return hasPort(s, u'S'); }},
    {u"511F-SERIAL I2C", [](const Sistema61 &s) { return hasPort(s, u'I'); }},
    {u"521F-SERIAL SC2", [](const Sistema61 &s) { return hasPort(s, u'C'); }},
    {u"3D2F-ESPECIALES", always},
    {u"293F-ESTRUCTURA", always},
    {u"2D2F-RECURSOS", always},
    {u"781F-T_RAPIDAS", always},
    {u"3F1F-T_NORMALES", filled<group::frequency, row::normalGroup>},
    {u"401F-T_LENTAS", filled<group::frequency, row::slowGroup>},
    {u"241F-FUNCIONALES", always},
    {u"6D1F-MAS_FUNCIONALES", filled<0, row::moreModules>},
    {u"1F4F-CONSTANTES_A", always},
    {u"634F-CONSTANTES_B", filled<31, row::constants + 2>},
    {u"174F-RAM_DIRECTA", always},
    {u"1B4F-BOOLEANOS_A", filled<0, row::ramVariables>},
    {u"674F-BOOLEANOS_B", filled<0, row::ramVariables>},
    {u"534F-RAM_VECTORES", filled<0, row::ramVariables>},
    {u"098F-T_FIJAS_A", always},
    {u"018F-T_FIJAS_B", always},
    {u"5B8F-T_FIJAS_C", filled<0, row::romTables + 7>},
    {u"414F-FORMATOS", [](const Sistema61 &s) { return displays(s) > 0; }},
    {u"6F8F-PLANILLAS", [](const Sistema61 &s) { return displays(s) > 1; }},
    {u"314F-T_FLASH_A", always},
    {u"574F-T_FLASH_B", filled<31, row::flashVectors + 2>},
    {u"4D4F-DEFINICIONES", always},
    {u"472F-TRAMAS NRZ", always},
};

/// Writes the list, group after group.
class ListBuilder {
public:
    explicit ListBuilder(const ProgramDocument &other)
        : m_sistema(other.sistema), m_programa(other.programa) {}

    QList<ImportRow> build() {
        addSettings();
        separate();
        addInitialization();
        addFastTasks();
        addScanTasks(row::normalGroup, {SheetKind::NormalTask}, u"TAREA NORMAL "_s);
        addScanTasks(row::slowGroup, {SheetKind::SlowTask}, u"TAREA LENTA "_s);
        separate();
        addStates();
        separate();
        addDocuments();
        addRoutines();
        addModules();
        separate();
        return m_rows;
    }

private:
    using Kind = ImportRow::Kind;

    void separate() { m_rows.append({.kind = Kind::Separator, .text = u"----------"_s}); }
    void group(const QString &title) {
        m_rows.append({.kind = Kind::Group, .text = title + u"   ."_s});
    }
    void subgroup(const QString &title) {
        m_rows.append({.kind = Kind::Subgroup, .text = title + u"   ,"_s, .name = trim(title)});
    }
    /// Groups of tasks stand apart from each other.
    void taskGroup(const QString &title) {
        if (m_taskGroups++ > 0)
            m_rows.append(ImportRow{});
        group(title);
    }

    int rowsOf(int segment) const { return m_programa.Mapa(Programa61::RowCount, segment); }

    /// Segments without blocks are not worth a row, but a sequence may well rest in such a state.
    void segmentItem(Kind kind, int segment, const QString &name) {
        if (rowsOf(segment) < 1 && segment != segment::initialization && kind != Kind::State)
            return;
        const QChar letter = kind == Kind::Task ? u'T' : kind == Kind::State ? u'S' : u'R';
        m_rows.append({.kind = kind,
                       .text = zeroPadded(segment, 3) + letter + u'_' + name,
                       .name = name,
                       .first = segment});
    }

    void listTasks(const SegmentList &list, const QString &unnamed) {
        for (const int entry : entriesWithBlocks(list)) {
            const QString name = textAt(m_sistema, list.name(entry));
            segmentItem(Kind::Task, list.segment(entry),
                        name.isEmpty() ? unnamed + decimal(entry) : upper(name));
        }
    }
    /// Only what can be called.
    void listNamed(Kind kind, const SegmentList &list) {
        const QStringList names = namesOf(m_sistema, list);
        for (int entry = 0; entry < names.size(); ++entry)
            segmentItem(kind, list.segment(entry), names[entry]);
    }
    QList<int> entriesWithBlocks(const SegmentList &list) const {
        QList<int> entries = entriesInUse(m_sistema, m_programa, list);
        entries.removeIf([&](int entry) { return !hasBlocks(m_programa, list, entry); });
        return entries;
    }

    void addSettings() {
        group(u"CONFIGURACION"_s);
        for (const auto &[text, listed] : settings)
            if (listed(m_sistema))
                m_rows.append({.kind = Kind::Configuration,
                               .text = text.toString(),
                               .first = hexadecimalNumber(text.first(2)),
                               .count = text[2].digitValue()});
    }

    void addInitialization() {
        using namespace segment;
        if (rowsOf(preconfiguration) + rowsOf(postconfiguration) + rowsOf(coldStart)
                + rowsOf(initialization)
            < 1)
            return;
        taskGroup(u"GRUPO DE INICIALIZACION"_s);
        segmentItem(Kind::Task, preconfiguration, u"PRECONFIGURA"_s);
        segmentItem(Kind::Task, postconfiguration, u"POSTCONFIGURA"_s);
        segmentItem(Kind::Task, coldStart, u"ARRANQUE_FRIO"_s);
        segmentItem(Kind::Task, initialization, u"INICIALIZACION"_s);
    }

    void addFastTasks() {
        constexpr struct {
            QStringView title;
            SegmentList tasks;
        } halves[] = {{u"PRETAREAS_ENTRA", {SheetKind::EarlyTask}},
                      {u"POSTTAREAS_SALIDA", {SheetKind::LateTask}}};
        bool first = true;
        for (const auto &[title, tasks] : halves) {
            if (entriesWithBlocks(tasks).isEmpty())
                continue;
            if (std::exchange(first, false))
                taskGroup(groupTitle(row::fastGroup));
            subgroup(title.toString());
            listTasks(tasks, u"TAREA RAPIDA "_s);
        }
    }

    QString groupTitle(int scanGroup) const {
        return u"GRUPO DE "_s + m_sistema.Interfaz(group::frequency, scanGroup) + u" HERTZ"_s;
    }

    void addScanTasks(int scanGroup, const SegmentList &tasks, const QString &unnamed) {
        if (m_sistema.Interfaz(group::frequency, scanGroup).isEmpty())
            return;
        taskGroup(groupTitle(scanGroup));
        listTasks(tasks, unnamed);
    }

    void addStates() {
        group(u"ESTADOS"_s);
        for (const SegmentList &states : segmentLists(SheetKind::State)) {
            const QString sequence = m_sistema[sequenceNameCell(states.part)];
            if (sequence.isEmpty() || namesOf(m_sistema, states).isEmpty())
                continue;
            subgroup(sequence);
            listNamed(Kind::State, states);
        }
    }

    void addDocuments() {
        group(u"DOCUMENTOS"_s);
        m_rows.append({.kind = Kind::Documentation, .text = u"111D=DOCUMENTACION"_s});
        if (!m_programa.Devices.isEmpty())
            m_rows.append({.kind = Kind::Devices, .text = u"222D=DISPOSITIVOS"_s});
        if (!m_programa.Rutinas.isEmpty())
            m_rows.append({.kind = Kind::Routines, .text = u"333D=RUTINAS_ASM"_s});
    }

    void addRoutines() { addCallees(u"RUTINAS GRAFICAS"_s, Kind::Routine, SheetKind::Routine); }
    void addModules() { addCallees(u"MODULOS FUNCIONALES"_s, Kind::Module, SheetKind::Module); }

    void addCallees(const QString &title, Kind kind, SheetKind sheets) {
        const QList<SegmentList> lists = segmentLists(sheets);
        if (std::ranges::all_of(lists, [this](const SegmentList &list) {
                return namesOf(m_sistema, list).isEmpty();
            }))
            return;
        m_rows.append(ImportRow{});
        group(title);
        for (const SegmentList &list : lists)
            listNamed(kind, list);
    }

    const Sistema61 &m_sistema;
    const Programa61 &m_programa;
    QList<ImportRow> m_rows;
    int m_taskGroups = 0;
};

} // namespace

QList<ImportRow> importList(const ProgramDocument &other) {
    return ListBuilder(other).build();
}
