#include "sample_program.h"

#include "build/resources/display.h"
#include "build/resources/pins.h"
#include "components/task_places.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/device_forms.h"
#include "model/program/instruction_codes.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"
#include "project/documentation.h"
#include "sample_hmi.h"
#include "workbench/workbench.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

/// An instruction code is an operation of two letters and a kind for each operand.
int operandsIn(const QString &instruction) {
    constexpr int operation = 2;
    qsizetype end = instruction.size();
    while (end > operation && QStringView(u"N_").contains(instruction[end - 1]))
        --end;
    return int(end) - operation;
}

class Builder {
public:
    Builder(Workbench &workbench, Faults &faults) : m_workbench(workbench), m_faults(faults) {
        Conformapuertos(m_sistema);
        constexpr int firstBlock = 1; // that every program has
        m_programa.Main(Programa61::RowComment, firstBlock,
                        u"Aquí pueden ir los valores con que empieza el programa"_s);
    }

    void read(const PlacedLine &line) {
        m_place = line.place;
        const QString text = line.text.trimmed();
        const bool indented = line.text.startsWith(u' ');
        if (line.text.startsWith(u'\''))
            return;
        if (m_section == &Builder::documentationLine && (indented || text.isEmpty()))
            m_documentation += line.text.sliced(std::min<qsizetype>(4, line.text.size()));
        else if (!text.isEmpty() && !indented)
            begin(text.split(u' '));
        else if (!text.isEmpty() && m_section)
            (this->*m_section)(text);
        else if (!text.isEmpty())
            fault(u"belongs to no heading"_s);
    }

    OpenNames finish() {
        document();
        for (int segment = 0; segment < segment::count; ++segment)
            if (const auto error = Armacondicionales(m_programa, m_sistema, segment))
                m_faults.add(m_programa.Main(Programa61::RowComment, error->row), error->message);
        return m_open;
    }

private:
    using Section = void (Builder::*)(const QString &line);

    void fault(const QString &reason) { m_faults.add(m_place, reason); }

    // --- Headings ---

    void begin(const QStringList &words) {
        const struct {
            QStringView title;
            qsizetype names;
            Section section;
            void (Builder::*start)(const QStringList &words) = nullptr;
        } headings[] = {
            {u"documentation", 0, &Builder::documentationLine},
            {u"pins", 0, &Builder::pin},
            {u"settings", 0, &Builder::setting},
            {u"display", 0, &Builder::displayLine},
            {u"formats", 0, &Builder::format},
            {u"keypad", 0, &Builder::keypadLine},
            {u"arrays", 0, &Builder::array},
            {u"variables", 0, &Builder::variable},
            {u"flags", 1, &Builder::flag, &Builder::beginFlags},
            {u"constants", 0, &Builder::constant},
            {u"task", 1, &Builder::block, &Builder::beginTask},
            {u"state", 2, &Builder::block, &Builder::beginState},
            {u"routine", 1, &Builder::block, &Builder::beginRoutine},
            {u"module", 1, &Builder::block, &Builder::beginModule},
            {u"about", 1, &Builder::aboutLine, &Builder::beginAbout},
            {u"open", 0, &Builder::openName},
        };
        m_section = nullptr;
        for (const auto &heading : headings) {
            if (words.first() != heading.title || words.size() != heading.names + 1)
                continue;
            m_section = heading.section;
            if (heading.start)
                (this->*heading.start)(words);
            return;
        }
        fault(u"no such heading"_s);
    }

    void beginFlags(const QStringList &words) {
        variable(words[1]);
        m_sistema.Interfaz(0, row::flags, words[1]);
        m_flags = 0;
    }

    void beginTask(const QStringList &words) {
        m_sistema.Interfaz(m_tasks, row::normalTasks, words[1]);
        m_programa.Tarea = segment::normalTasks + m_tasks++;
    }

    void beginState(const QStringList &words) {
        const QString &sequence = words[1];
        if (m_sequences.isEmpty() || m_sequences.last() != sequence) {
            m_sistema.Interfaz(group::sequences + int(m_sequences.size()), row::fastGroup,
                               sequence);
            m_sequences += sequence;
            m_states = 0;
        }
        const int number = int(m_sequences.size()) - 1;
        m_sistema.Interface(m_states, number, words[2]);
        m_programa.Tarea = segment::firstState(number) + m_states++;
    }

    void beginRoutine(const QStringList &words) { beginCallee(SymbolArea::Routines, words[1]); }
    void beginModule(const QStringList &words) { beginCallee(SymbolArea::Modules, words[1]); }
    void beginCallee(SymbolArea area, const QString &name) {
        const Cell place = symbolCell(area, int(symbolsOf(m_sistema, area).size()));
        m_sistema.set(place, name);
        m_programa.Tarea = segmentNamedIn(place).value();
    }

    void beginAbout(const QStringList &words) {
        m_aboutTitle = sectionTitle(words[1]);
        m_about.clear();
    }

    // --- What stands below them ---

    void aboutLine(const QString &line) {
        m_about += line + lineEnd;
        storeSection(m_workbench.open.documentacion, m_aboutTitle, RichText(m_about));
    }

    void openName(const QString &line) {
        m_open[line.section(u" ; "_s, 0, 0).trimmed()] = line.section(u" ; "_s, 1);
    }

    void documentationLine(const QString &) {} // read() keeps its blanks

    void pin(const QString &line) {
        static constexpr struct {
            QStringView word;
            int row, groupCell;
            QStringView nature;
        } kinds[] = {
            {u"level", row::inputLevels, group::inputPorts, u"1 ENTRA PULL"},
            {u"rise", row::inputRises, group::inputPorts, u"1 ENTRA PULL"},
            {u"fall", row::inputFalls, group::inputPorts, u"1 ENTRA PULL"},
            {u"output", row::outputs, group::outputPorts, u"4 SALIDA"},
        };
        QStringList words = line.split(u' ', Qt::SkipEmptyParts);
        const bool negated = words.removeOne(u"negated"_s);
        constexpr int pins = 36;
        int number = 0;
        while (number < pins && right(m_sistema.Puertos(number), 2) != words.first())
            ++number;
        const auto kind =
            std::ranges::find_if(kinds, [&](const auto &k) { return k.word == words.value(1); });
        if (number == pins || kind == std::end(kinds) || words.size() != 3) {
            fault(u"no pin"_s);
            return;
        }
        m_sistema.Interfaz(number, kind->row, words[2]);
        m_sistema.Interfaz(number, row::pinNatures, kind->nature.toString());
        if (negated)
            m_sistema.Interfaz(number, row::pinCodes,
                               kind->row == row::outputs ? u"1 (0 / P / N)"_s : u"2 (0 / N / P)"_s);
        addPort({kind->groupCell, row::normalGroup}, words.first().front());
        // A switch that bounces is not pressed twice.
        if (kind->groupCell == group::inputPorts)
            addPort(cell::filteredNormalPorts, words.first().front());
    }
    void addPort(Cell list, QChar port) {
        if (!m_sistema[list].contains(port))
            m_sistema.set(list, m_sistema[list] + port);
    }

    void setting(const QString &line) {
        static const QRegularExpression form(u"^(\\d+),(\\d+) += (.+?)(?: +; .*)?$"_s);
        if (const auto match = form.match(line); match.hasMatch())
            m_sistema.Interfaz(wholeNumber(match.captured(1)), wholeNumber(match.captured(2)),
                               match.captured(3));
        else
            fault(u"no setting"_s);
    }

    void displayLine(const QString &line) {
        if (!describeDisplay(m_sistema, line))
            fault(u"says nothing of a display"_s);
    }
    void keypadLine(const QString &line) {
        if (!describeKeypad(m_sistema, line))
            fault(u"says nothing of a keypad"_s);
    }
    /// Between bars, which keep its blanks.
    void format(const QString &line) {
        m_sistema.set(formatCell(m_formats++), line.section(u'|', 1, -2));
    }

    void array(const QString &line) {
        const QStringList parts = line.split(u" = "_s);
        if (parts.size() != 2
            || !Buscareemplazo(m_sistema, SymbolArea::Flash, {parts[0], parts[1]}))
            fault(u"no array"_s);
    }

    void variable(const QString &name) {
        m_sistema.Interfaz(m_variables++, row::ramVariables,
                           name.contains(u':') ? name : u"1: "_s + name);
    }
    void flag(const QString &name) { m_sistema.Interfaz(++m_flags, row::flags, name); }

    void constant(const QString &line) {
        const QStringList parts = line.split(u" = "_s);
        m_sistema.Interfaz(m_constants, row::constants, parts.first());
        m_sistema.Interfaz(m_constants++, row::constants + 1, parts.value(1));
    }

    // --- Blocks ---

    void block(const QString &line) {
        static const QRegularExpression form(u"^(\\+ )?(\\S{3,8})(?: +([^;]+?))?(?: +; +(.+))?$"_s);
        const auto match = form.match(line);
        const QString code = match.captured(2).leftJustified(8, u'N') + u'_';
        const bool continues = match.hasCaptured(1), explained = match.hasCaptured(4);
        if (continues == explained) {
            fault(u"the first block of each line has a comment, and no other"_s);
            return;
        }
        m_level = continues ? m_level + level::step : level::first;
        const int row = place(code);
        if (row == 0) {
            fault(u"cannot be placed here"_s);
            return;
        }
        if (explained)
            m_programa.Main(Programa61::RowComment, row, match.captured(4));
        const QStringList values = match.captured(3).split(u", "_s, Qt::SkipEmptyParts);
        for (int i = 0; i < values.size(); ++i)
            if (values[i] != u"-")
                m_programa.Main(Programa61::OperandValue + i, row, operand(row, i, values[i]));
    }

    /// Places the device that has this code behind the last block. Answers its row, or 0.
    int place(const QString &code) {
        constexpr int forms = 200; // beyond it, the numbers are those of extended copies, "MXWW"
        Componentes62 &catalogue = m_workbench.componentes;
        const Componentes62 delivered = catalogue;
        int device = instructionCodes().value(code);
        if (device > forms) {
            device -= forms;
            switchForm(catalogue, device, 1);
        }
        const QString entry = catalogue.Device(Componentes62::PropertyClass, device);
        // The palette switches an enabler on before the device is placed.
        const bool enabled =
            entry.startsWith(u'h')
            && operandsIn(code) > operandsIn(catalogue.Device(Componentes62::Instruction, device));
        if (enabled)
            catalogue.Device(Componentes62::PropertyClass, device, u'H' + entry.sliced(1));
        const Placement placement =
            Pega(m_programa, m_sistema, catalogue, device,
                 m_programa.Mapa(Programa61::LastRow, m_programa.Tarea) + 1, m_level);
        catalogue = delivered;
        if (!placement.changed)
            return 0;
        // What remains between the two codes are negated operands.
        m_programa.Main(Programa61::Instruction, placement.row, code);
        return placement.row;
    }

    /// A time is counted by the ticks of a clock: the one that the configuration has a name for.
    QString operand(int row, int index, const QString &value) {
        if (!m_programa.Main(Programa61::OperandType + index, row).endsWith(u"KT"))
            return value;
        constexpr int clocks = 7;
        for (int clock = 0; clock < clocks; ++clock)
            if (m_sistema.Interfaz(cell::firstClock.cell + clock, cell::firstClock.row) == value)
                return decimal(clock + 1) + u",CLOCK_"_s;
        fault(u"no clock has the name "_s + value);
        return value;
    }

    // --- Documentation ---

    void document() {
        RichText &documentation = m_workbench.open.documentacion;
        const QString heading = u"CARACTERISTICAS"_s + lineEnd;
        const qsizetype start = documentation.find(heading) + heading.size();
        while (!m_documentation.isEmpty() && m_documentation.last().isEmpty())
            m_documentation.removeLast();
        RichText text(lineEnd + m_documentation.join(lineEnd));
        // What stands in columns stays in them.
        text.setStyle(0, text.length(), {.font = u"Courier New"_s, .halfPoints = 20});
        documentation.insert(start, text);
    }

    Workbench &m_workbench;
    Faults &m_faults;
    Sistema61 &m_sistema = m_workbench.open.sistema;
    Programa61 &m_programa = m_workbench.open.programa;

    QString m_place, m_aboutTitle, m_about;
    OpenNames m_open;
    Section m_section = nullptr;
    QStringList m_documentation, m_sequences;
    int m_formats = 0, m_variables = 0, m_flags = 0, m_constants = 0, m_tasks = 0, m_states = 0;
    int m_level = level::first;
};

} // namespace

OpenNames buildSample(const PlacedLines &description, Workbench &workbench, Faults &faults) {
    Builder builder(workbench, faults);
    for (const PlacedLine &line : description)
        builder.read(line);
    return builder.finish();
}
