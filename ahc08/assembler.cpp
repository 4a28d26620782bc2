#include "ahc08/assembler.h"

#include "ahc08/text.h"

#include <algorithm>
#include <set>
#include <utility>

namespace ahc08 {

namespace {

constexpr std::int64_t memorySize = 0x10000;
constexpr std::size_t mostProblems = 1000;

// Each reading of the source may show that another branch does not reach. Few programs need more
// than five; from the tenth on ever nearer targets count as too far, so that an end is in sight.
constexpr int unhurriedPasses = 10;
constexpr int mostPasses = 30;
constexpr int fullReach = 127;
constexpr int reachLostPerPass = 16;

class Assembler {
public:
    explicit Assembler(std::string_view source) {
        m_program.lines = linesOf(source);
        m_program.placed.resize(m_program.lines.size());
        m_lengths.resize(m_program.lines.size());
    }

    Program program() {
        do
            readOnce();
        while ((!m_program.names.settled() || m_stretched != m_stretchedBefore)
               && m_pass < mostPasses);
        if (!m_program.names.settled())
            report(m_program.names.lastChange(), inCodePage("Demasiados EQU dependen uno de otro"));
        findOverlaps();
        std::ranges::stable_sort(m_program.problems, {}, &Problem::line);
        return std::move(m_program);
    }

private:
    void readOnce() {
        ++m_pass;
        m_program.names.startPass();
        m_program.problems.clear();
        m_program.furtherProblems = 0;
        m_stretchedBefore = std::exchange(m_stretched, {});
        m_address = 0;
        for (std::size_t line = 0; line < m_program.lines.size(); ++line)
            readLine(line);
    }

    void readLine(std::size_t number) {
        const Line &line = m_program.lines[number];
        Placed &placed = m_program.placed[number];
        Surroundings surroundings{m_program.names, m_stretchedBefore, m_address};
        placed.code.clear();
        placed.size = 0;

        const auto is = [&](Shape shape) {
            return line.operation && line.operation->shape == shape;
        };
        if (is(Shape::Origin))
            moveTo(line, surroundings);
        surroundings.address = m_address;
        surroundings.moved = m_address - std::exchange(placed.address, m_address);
        if (is(Shape::Equate))
            equate(number, surroundings);
        else if (!line.label.empty())
            define(number, {.number = m_address, .kind = Value::Kind::Address}, surroundings);

        if (line.operation)
            place(number, surroundings);
        else if (!line.mnemonic.empty())
            surroundings.complain("Instrucción desconocida: ", line.mnemonic);
        if (!surroundings.problem.empty())
            report(number, std::move(surroundings.problem));
    }

    void place(std::size_t number, Surroundings &surroundings) {
        const Line &line = m_program.lines[number];
        Code &code = m_program.placed[number].code;
        switch (line.operation->shape) {
        case Shape::Origin:
        case Shape::Equate:
            return;
        case Shape::Reserve:
            advance(number, fixedNumber(line, surroundings), surroundings);
            return;
        case Shape::Bytes:
        case Shape::Words:
            code = data(line, surroundings);
            break;
        default:
            code = instruction(number, surroundings);
        }
        advance(number, std::int64_t(code.size()), surroundings);
    }

    Code instruction(std::size_t number, Surroundings &surroundings) {
        Length &length = m_lengths[number];
        const bool wasLong = length.isLong;
        const int reach =
            fullReach - std::clamp((m_pass - unhurriedPasses) * reachLostPerPass, 0, fullReach);
        Code code = encode(m_program.lines[number], surroundings, length, reach);
        if (m_pass > 1 && length.isLong && !wasLong)
            length.isStretched = true;
        if (length.isStretched)
            m_stretched.insert(m_address);
        return code;
    }

    Code data(const Line &line, Surroundings &surroundings) {
        Code code;
        if (line.operands.empty())
            surroundings.complain("Faltan los datos");
        const bool words = line.operation->shape == Shape::Words;
        for (const std::string_view operand : line.operands) {
            if (operand.starts_with('"'))
                appendText(code, operand, words, surroundings);
            else if (words)
                appendWord(code, evaluate(operand, surroundings), surroundings);
            else
                code.push_back(byteOf(evaluate(operand, surroundings), surroundings));
        }
        return code;
    }

    /// Among words, a text fills whole ones, from the right.
    static void appendText(Code &code, std::string_view quoted, bool words,
                           Surroundings &surroundings) {
        const std::string_view text = quoted.substr(1, quoted.find('"', 1) - 1);
        if (quoted.size() != text.size() + 2)
            surroundings.complain("Texto mal escrito: ", quoted);
        if (words && text.size() % 2 != 0)
            code.push_back(0);
        code.insert(code.end(), text.begin(), text.end());
    }

    /// The operand of a directive on which all addresses below depend.
    std::int64_t fixedNumber(const Line &line, Surroundings &surroundings) {
        const std::string_view operand =
            line.operands.size() == 1 ? line.operands[0] : std::string_view();
        const Value value = evaluate(operand, surroundings);
        if (!value.known)
            surroundings.complain("Debe estar definido más arriba: ", operand);
        else if (value.number < 0 || value.number >= memorySize)
            surroundings.complain("Debe estar entre 0 y $FFFF: ", operand);
        else
            return value.number;
        return 0;
    }

    void moveTo(const Line &line, Surroundings &surroundings) {
        const std::int64_t address = fixedNumber(line, surroundings);
        if (surroundings.problem.empty())
            m_address = address;
    }

    void advance(std::size_t line, std::int64_t count, Surroundings &surroundings) {
        m_program.placed[line].size = count;
        const bool startsInside = m_address <= memorySize;
        m_address += count;
        if (startsInside && m_address > memorySize) // told once, not again for each line behind
            surroundings.complain("La memoria termina en $FFFF");
    }

    /// A name may stand for something undefined as long as nobody uses it.
    void equate(std::size_t number, Surroundings &surroundings) {
        const Line &line = m_program.lines[number];
        if (line.label.empty() || line.operands.size() != 1)
            surroundings.complain("EQU necesita un nombre y un valor");
        if (!surroundings.problem.empty())
            return;
        Value value = evaluate(line.operands[0], surroundings);
        if (!value.defined)
            surroundings.problem.clear();
        if (value.kind == Value::Kind::Counted)
            value.kind = Value::Kind::Address;
        define(number, value, surroundings);
    }

    void define(std::size_t number, const Value &value, Surroundings &surroundings) {
        const std::string_view name = m_program.lines[number].label;
        if (isDigit(name.front()))
            surroundings.complain("Un nombre no empieza por un número: ", name);
        if (!m_program.names.define(name, value, number))
            surroundings.complain("Nombre repetido, ya está en la línea "
                                      + std::to_string(m_program.names.lineOf(name) + 1) + ": ",
                                  name);
    }

    void report(std::size_t line, std::string text) {
        if (m_program.problems.size() < mostProblems)
            m_program.problems.push_back({line, std::move(text)});
        else
            ++m_program.furtherProblems;
    }

    void findOverlaps() {
        std::size_t reachingFurthest = 0;
        std::int64_t end = 0;
        for (const std::size_t line : m_program.linesByAddress()) {
            const auto &[address, size, code] = m_program.placed[line];
            if (address < end)
                report(std::max(line, reachingFurthest),
                       inCodePage("Cae sobre lo que ya puso la línea ")
                           + std::to_string(std::min(line, reachingFurthest) + 1));
            if (const std::int64_t next = address + std::int64_t(code.size()); next > end) {
                end = next;
                reachingFurthest = line;
            }
        }
    }

    Program m_program;
    std::vector<Length> m_lengths; ///< one a line
    std::set<std::int64_t> m_stretched, m_stretchedBefore;
    std::int64_t m_address = 0;
    int m_pass = 0;
};

} // namespace

std::vector<std::size_t> Program::linesByAddress() const {
    std::vector<std::size_t> order;
    for (std::size_t line = 0; line < placed.size(); ++line)
        if (!placed[line].code.empty())
            order.push_back(line);
    std::ranges::stable_sort(order, {}, [this](std::size_t line) { return placed[line].address; });
    return order;
}

std::vector<Area> areasOf(const Program &program) {
    std::vector<Area> taken;
    for (const Placed &placed : program.placed)
        if (placed.size > 0)
            taken.push_back({placed.address, placed.address + placed.size});
    std::ranges::sort(taken, {}, &Area::first);
    std::vector<Area> joined;
    for (const Area &area : taken)
        if (joined.empty() || area.first > joined.back().end)
            joined.push_back(area);
        else
            joined.back().end = std::max(joined.back().end, area.end);
    return joined;
}

Program assemble(std::string_view source) {
    return Assembler(source).program();
}

} // namespace ahc08
