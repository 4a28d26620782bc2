#include "build/codegen/handover.h"

#include "build/codegen/known_values.h"
#include "platform/text.h"

#include <utility>
#include <vector>

namespace {

// The lowest bits are the registers themselves. Behind the last results they come twice again.
constexpr Registers inRegisters = reg::a | reg::index;
constexpr QStringView dataPlaces = u"AXHDIR";
static_assert(lastData == ((1 << dataPlaces.size()) - 1) * firstDataPlace);
constexpr int bitsOfGiven = 10, bitsOfLoaded = bitsOfGiven + 3;
static_assert(lastData < 1 << bitsOfGiven);
// Where a bit may stand has marks of its own, and so have the cells of arguments.
constexpr Registers inConditions = reg::carry | reg::flags | reg::resultBit | reg::cells;
constexpr int bitsOfConditions = 13, bitsOfAwaited = bitsOfConditions + 7;
static_assert(reg::carry << bitsOfConditions == (reg::h << bitsOfLoaded) * 2);
static_assert(reg::carry << bitsOfAwaited == (reg::cell3 << bitsOfConditions) * 2);
/// The last boolean is an input, or was set by the name of its place, and not handed on.
constexpr Values namedBit = (Values(reg::cell3) << bitsOfAwaited) * 2;
/// A way leads to the line.
constexpr Values reached = namedBit * 2;
constexpr int bitsOfUnspoilt = 24;
static_assert(Values(reg::cell1) << bitsOfUnspoilt == reached * 2);

constexpr Values given(Registers registers) {
    return (registers & inRegisters) << bitsOfGiven
           | (registers & inConditions) << bitsOfConditions;
}
constexpr Values awaited(Registers registers) {
    return (registers & inConditions) << bitsOfAwaited;
}
constexpr Values loaded(Registers registers) {
    return (registers & inRegisters) << bitsOfLoaded;
}
constexpr Values unspoilt(Registers registers) {
    return Values(registers & reg::cells) << bitsOfUnspoilt;
}
constexpr Registers givenIn(Values values) {
    return (values >> bitsOfGiven & inRegisters) | (values >> bitsOfConditions & inConditions);
}
constexpr Registers awaitedIn(Values values) {
    return values >> bitsOfAwaited & inConditions;
}
constexpr Registers loadedIn(Values values) {
    return values >> bitsOfLoaded & inRegisters;
}
constexpr Registers unspoiltIn(Values values) {
    return values >> bitsOfUnspoilt & reg::cells;
}

Values dataIn(QChar place) {
    const qsizetype at = place.isNull() ? -1 : dataPlaces.indexOf(place);
    return at < 0 ? 0 : firstDataPlace << at;
}

/// Whoever reads a result where it is reads that register.
Registers registersWith(Values values) {
    for (const QChar place : dataPlaces)
        if (values & dataIn(place))
            values |= registersOfData(place);
    return values & inRegisters;
}

Values dataWithin(Registers registers) {
    Values values = 0;
    for (const QChar place : dataPlaces)
        if (registersOfData(place) & registers)
            values |= dataIn(place);
    return values;
}

constexpr bool calls(Registers changed) { // or does as much
    return (changed & reg::ofProcessor) == reg::ofProcessor;
}

/// What is left of the results of a state, or of a routine that a table chooses, nobody knows. A
/// routine hands its last boolean on to its caller.
bool callsUnknownCode(const Block &block, Registers changed) {
    if (!calls(changed))
        return false;
    for (const QStringView text : QStringView(block.code).tokenize(lineEnd))
        if (const AssemblyLine line = AssemblyLine::parse(text);
            effectsOf(line).flow == Effects::Flow::Call)
            return line.operand.endsWith(u",X") || line.operand.startsWith(u"EST");
    return false;
}

/// As the user finds it where he chooses the places of a module.
QStringView placeIn(Registers registers) {
    return registers & reg::a           ? u"EL REGISTRO A"
           : registers & reg::x         ? u"EL REGISTRO X"
           : registers & reg::h         ? u"EL REGISTRO H"
           : registers & reg::resultBit ? u"BANDERA_0"
           : registers & reg::carry     ? u"CARRY FLAG"
           : registers & reg::cell1     ? u"REGISTRO_1"
           : registers & reg::cell3     ? u"REGISTRO_3"
                                        : u"ZERO FLAG";
}

/// A block may need cells for itself: a division leaves its rest in one.
Registers cellsChangedBy(const Block &block) {
    Registers cells = 0;
    for (const QStringView text : QStringView(block.code).tokenize(lineEnd))
        cells |= cellNamed(changedPlace(AssemblyLine::parse(text)));
    return cells;
}

QString complaintAbout(Values missing) {
    if (missing & lastData)
        return u"FALTA ELEGIR UNA VARIABLE EN LUGAR DE [[ DATO ]]: "
               "AQUI NO SIEMPRE LLEGA EL RESULTADO DE UN DISPOSITIVO ANTERIOR"_s;
    if (missing & lastBit)
        return u"FALTA ELEGIR UN BOOLEANO EN LUGAR DE [[ BIT ]]: "
               "AQUI NO SIEMPRE LLEGA EL RESULTADO DE UN DISPOSITIVO ANTERIOR"_s;
    return u"OTRO DISPOSITIVO YA USO %1. CARGUELO JUSTO ANTES DE ESTE DISPOSITIVO"_s.arg(
        placeIn(missing & inRegisters));
}

enum class Ways { All, Any };

/// What is there in front of each line, once all ways through a segment are followed: what all of
/// them bring is sure.
class ValuesOnWays {
public:
    ValuesOnWays(const std::vector<CodeLine> &lines, Values atStart, Ways ways)
        : m_lines(lines),
          m_ways(ways),
          m_arguments(awaitedIn(atStart)),
          m_unreached(ways == Ways::All ? ~Values(0) : 0),
          m_before(lines.size() + 1, m_unreached) {
        m_before[0] = atStart | reached;
        while (followOnce()) {
        }
    }

    /// The first block that may not find what it needs.
    std::optional<CompileFailure> findMissing() const {
        for (std::size_t i = 0; i < m_lines.size(); ++i) {
            const Handover &handover = m_lines[i].handover;
            if (const Values missing = handover.needed & ~m_before[i])
                return CompileFailure{complaintAbout(missing), m_lines[i].row};
            const Registers present =
                givenIn(m_before[i])
                & (m_before[i] & namedBit ? reg::all | reg::cells : ~reg::resultBit);
            const Registers lost = (awaitedIn(m_before[i]) & ~present)
                                   | (m_arguments & reg::cells & ~unspoiltIn(m_before[i]));
            if (const Registers missing = handover.conditions & lost)
                return CompileFailure{
                    u"OTRO DISPOSITIVO YA CAMBIO EL ARGUMENTO QUE LLEGA EN %1. PASELO ANTES A %2, "
                    "O ELIJALE OTRO SITIO EN LA PAGINA FUNCIONALES"_s.arg(
                        placeIn(missing), missing & reg::cells ? u"UNA VARIABLE" : u"UN BOOLEANO"),
                    m_lines[i].row};
        }
        return {};
    }

    Registers givenAtEnd() const { return givenIn(m_before.back()); }

    /// The first block that takes the result of a functional module out of its register.
    std::optional<CompileFailure> findTaken(Registers result) const {
        const Values missed = given(result);
        for (std::size_t i = 0; i < m_lines.size(); ++i) {
            const Handover &handover = m_lines[i].handover;
            // What is handed on to the next block is no result for one that was loaded.
            const Registers loaded = loadedIn(m_before[i]) & ~loadedIn(handover.made);
            const Values remade = madeBy(handover) & ~given(loaded & ~handover.leftByUsersCode);
            const Values taken = m_before[i] & handover.lost & ~remade & missed;
            if (taken != 0 && m_before[i] != m_unreached)
                return CompileFailure{
                    u"EL MODULO YA DEJO SU RESULTADO EN %1, Y ESTE DISPOSITIVO LO CAMBIA. "
                    "PONGALO ANTES"_s.arg(placeIn(givenIn(taken))),
                    m_lines[i].row};
        }
        return {};
    }

private:
    /// False: no line has lost anything that was done before.
    bool followOnce() {
        bool again = false;
        for (std::size_t i = 0; i < m_lines.size(); ++i) {
            if (m_before[i] == m_unreached)
                continue;
            const CodeLine &line = m_lines[i];
            const Values behind = valuesBehind(line.handover, m_before[i]);
            if (!line.target || line.effects.flow != Effects::Flow::Jump)
                arrive(i + 1, behind);
            if (line.target)
                again |= arrive(*line.target, behind) && *line.target <= i;
        }
        return again;
    }

    /// False: the line knew that.
    bool arrive(std::size_t line, Values values) {
        const Values before = m_before[line],
                     joined = m_ways == Ways::All ? before & values : before | values;
        return std::exchange(m_before[line], joined) != joined;
    }

    static Values madeBy(const Handover &handover) {
        return handover.made | given(handover.leftByUsersCode);
    }

    static Values valuesBehind(const Handover &handover, Values before) {
        const Registers read = registersWith(handover.needed) | handover.conditions;
        const Registers bit = handover.needed & lastBit ? reg::resultBit : 0;
        const Values taken = given(read | bit) | awaited(read | (before & namedBit ? bit : 0));
        const Values kept = before & ~handover.lost & ~taken;
        return (kept | madeBy(handover)) & ~resultsNotMeant(handover, before);
    }

    /// Who has loaded a register himself does not mean a result that came there since.
    static Values resultsNotMeant(const Handover &handover, Values before) {
        const Registers gone = (handover.lost | ~before) & inRegisters;
        return loadedIn(before) & gone & ~leftOnPurpose(handover, before);
    }

    /// A routine may leave a value in any register, but an index that has been read is no argument.
    static Registers leftOnPurpose(const Handover &handover, Values before) {
        const bool isIndexRead = loadedIn(before) & ~givenIn(before) & reg::x;
        return loadedIn(handover.made)
               | (handover.leftByUsersCode & (isIndexRead ? ~reg::index : reg::all));
    }

    const std::vector<CodeLine> &m_lines;
    const Ways m_ways;
    const Registers m_arguments;
    const Values m_unreached;     ///< no way has led there: nothing is missing
    std::vector<Values> m_before; ///< each line, and behind the last
};

} // namespace

Handover handoverOf(const Block &block, Registers changed) {
    const bool isUnknown = callsUnknownCode(block, changed);
    const Registers cells = cellsChangedBy(block);
    changed |= cells;
    Handover handover;
    handover.needed = (block.readsRegisters & inRegisters) | dataIn(block.readsData)
                      | (block.readsBit ? lastBit : 0);
    handover.conditions = block.readsRegisters & inConditions;
    handover.lost = (changed & inRegisters) | given(changed) | dataWithin(changed);
    handover.made = (block.writesRegisters & inRegisters) | given(block.writesRegisters)
                    | loaded(block.writesRegisters) | unspoilt(block.writesRegisters);
    (block.runsUsersCode && calls(changed) ? handover.lost : handover.made) |= unspoilt(cells);
    if (changed & reg::resultBit)
        handover.lost |= namedBit;
    if (block.writesRegisters & reg::resultBit && !block.handsBitOn)
        handover.made |= namedBit;
    if (block.writesRegisters & reg::x) // an index comes with its high byte
        handover.made |= (changed & reg::h) | loaded(changed & reg::h);
    // The user's code leaves there what it likes; a subroutine of the library, only its result.
    if (block.runsUsersCode || isUnknown) {
        handover.leftByUsersCode = inRegisters & ~block.usedByCall & ~loadedIn(handover.made);
        handover.made |= inRegisters;
        if (!calls(changed)) // or the cells are arguments of what it calls
            handover.made |= given(cells);
    }
    if (block.leavesData()) {
        handover.lost |= lastData;
        handover.made |= dataIn(block.left.data) | registersOfData(block.left.data);
        if (block.handsDataOn)
            handover.made |= given(registersOfData(block.left.data));
    }
    if (isUnknown)
        handover.lost |= lastBit;
    if (block.leavesBit(changed))
        handover.made |= lastBit;
    return handover;
}

void loseBit(Handover &handover) {
    handover.lost |= lastBit | given(reg::resultBit);
}

void loseCells(Handover &handover, Registers registers) {
    handover.lost |= given(registers & reg::cells) | unspoilt(registers);
}

void passOver(Handover &handover, Registers registers) {
    const Registers passed = registers & handover.leftByUsersCode;
    handover.lost &= ~(passed | given(passed));
    handover.made &= ~(passed | given(passed));
    handover.leftByUsersCode &= ~passed;
}

Registers cellsLostBy(const Handover &handover) {
    return givenIn(handover.lost) & reg::cells;
}

Registers leftBehind(const SegmentCode &code, const QSet<int> &calls) {
    std::vector<CodeLine> lines = code.lines;
    for (CodeLine &line : lines) {
        if (calls.contains(line.row))
            line.handover.leftByUsersCode = 0;
        if ((line.handover.needed & reg::index) != reg::index) // who copies a value leaves it there
            line.handover.needed &= ~inRegisters;
    }
    return ValuesOnWays(lines, 0, Ways::Any).givenAtEnd();
}

Values valuesAtStart(QChar bit, QChar data, Registers inputs) {
    return inRegisters | dataIn(data) | (bit.isNull() ? 0 : lastBit) | loaded(inputs)
           | given(inputs & inConditions) | awaited(inputs) | unspoilt(reg::cells)
           | (inputs & reg::resultBit ? namedBit : 0);
}

std::optional<CompileFailure> checkHandovers(const SegmentCode &code, Values atStart,
                                             Registers result) {
    const ValuesOnWays sure(code.lines, atStart, Ways::All);
    if (const auto missing = sure.findMissing())
        return missing;
    const Registers missed = result & ~sure.givenAtEnd();
    if (missed == 0)
        return {};
    // A block that takes it in a loop does not find it there each time.
    return ValuesOnWays(code.lines, atStart, Ways::Any).findTaken(missed);
}
