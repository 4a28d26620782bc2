#include "build/codegen/handover.h"

#include "build/codegen/segment_code.h"
#include "platform/text.h"

#include <utility>
#include <vector>

namespace {

// The lowest bits are the registers themselves.
constexpr Values inRegisters = reg::a | reg::index;
constexpr QStringView dataPlaces = u"AXHDIR";
static_assert(lastData == ((1 << dataPlaces.size()) - 1) * firstDataPlace);
constexpr int registersGiven = 10;                  ///< the place of their lowest bit
constexpr int registersLoaded = registersGiven + 3; ///< likewise, whoever has read them since
static_assert(lastData < 1 << registersGiven);

Values given(Values registers) {
    return (registers & inRegisters) << registersGiven;
}

Values dataIn(QChar place) {
    const qsizetype at = place.isNull() ? -1 : dataPlaces.indexOf(place);
    return at < 0 ? 0 : firstDataPlace << at;
}

/// Whoever reads a result where it is reads that register.
Values registersWith(Values values) {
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

/// What is left of the results of a state, or of a routine that a table chooses, nobody knows. A
/// routine hands its last boolean on to its caller.
bool callsUnknownCode(const Block &block, Registers changed) {
    if ((changed & reg::ofProcessor) != reg::ofProcessor) // as every call does
        return false;
    for (const QStringView text : QStringView(block.code).tokenize(lineEnd))
        if (const AssemblyLine line = AssemblyLine::parse(text);
            effectsOf(line).flow == Effects::Flow::Call)
            return line.operand.endsWith(u",X") || line.operand.startsWith(u"EST");
    return false;
}

QStringView registerIn(Values registers) {
    return registers & reg::a ? u"A" : registers & reg::x ? u"X" : u"H";
}

QString complaintAbout(Values missing) {
    if (missing & lastData)
        return u"FALTA ELEGIR UNA VARIABLE EN LUGAR DE [[ DATO ]]: "
               "AQUI NO SIEMPRE LLEGA EL RESULTADO DE UN DISPOSITIVO ANTERIOR"_s;
    if (missing & lastBit)
        return u"FALTA ELEGIR UN BOOLEANO EN LUGAR DE [[ BIT ]]: "
               "AQUI NO SIEMPRE LLEGA EL RESULTADO DE UN DISPOSITIVO ANTERIOR"_s;
    return u"OTRO DISPOSITIVO YA USO EL REGISTRO %1. CARGUELO JUSTO ANTES DE ESTE DISPOSITIVO"_s
        .arg(registerIn(missing));
}

} // namespace

Handover handoverOf(const Block &block, Registers changed) {
    const bool isUnknown = callsUnknownCode(block, changed);
    Handover handover;
    handover.needed = (block.readsRegisters & inRegisters) | dataIn(block.readsData)
                      | (block.readsBit ? lastBit : 0);
    handover.lost = (changed & inRegisters) | given(changed) | dataWithin(changed);
    handover.made = block.writesRegisters | given(block.writesRegisters)
                    | block.writesRegisters << registersLoaded;
    if (block.writesRegisters & reg::x) // an index comes with its high byte
        handover.made |= (changed & reg::h) | (changed & reg::h) << registersLoaded;
    // The user's code leaves there what it likes; a subroutine of the library, only its result.
    handover.isUsersCode = block.runsUsersCode || isUnknown;
    if (handover.isUsersCode)
        handover.made |= inRegisters | given(inRegisters);
    if (!block.leftData.isNull()) {
        handover.lost |= lastData;
        handover.made |= dataIn(block.leftData) | registersOfData(block.leftData);
        if (block.handsDataOn)
            handover.made |= given(registersOfData(block.leftData));
    }
    if (isUnknown)
        handover.lost |= lastBit;
    if (!block.leftBit.isNull() || changed & reg::resultBit)
        handover.made |= lastBit;
    return handover;
}

Values valuesAtStart(QChar bit, QChar data, Registers inputs) {
    return inRegisters | dataIn(data) | (bit.isNull() ? 0 : lastBit)
           | (inputs & inRegisters) << registersLoaded;
}

std::optional<CompileFailure> checkHandovers(const SegmentCode &code, Values atStart,
                                             Registers result) {
    const std::vector<CodeLine> &lines = code.lines;
    constexpr Values unreached = ~Values(0);
    std::vector<Values> before(lines.size() + 1, unreached);
    before[0] = atStart;
    for (bool again = true; std::exchange(again, false);) {
        for (std::size_t i = 0; i < lines.size(); ++i) {
            const CodeLine &line = lines[i];
            if (before[i] == unreached)
                continue;
            Values behind =
                (before[i] & ~line.handover.lost & ~given(registersWith(line.handover.needed)))
                | line.handover.made;
            // Who has loaded a register himself does not mean a result that came there since. A
            // routine may leave one there on purpose, but an index that has been read is no
            // argument.
            const bool isIndexRead =
                before[i] >> registersLoaded & ~(before[i] >> registersGiven) & reg::x;
            const Values onPurpose = line.handover.isUsersCode
                                         ? inRegisters & ~(isIndexRead ? reg::index : 0)
                                         : line.handover.made >> registersLoaded;
            const Values missing = line.handover.lost | ~before[i];
            behind &= ~(before[i] >> registersLoaded & missing & ~onPurpose & inRegisters);
            if (!line.target || line.effects.flow != Effects::Flow::Jump)
                before[i + 1] &= behind;
            if (line.target) {
                again |= *line.target <= i && (before[*line.target] & ~behind);
                before[*line.target] &= behind;
            }
        }
    }
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (const Values missing = lines[i].handover.needed & ~before[i])
            return CompileFailure{complaintAbout(missing), lines[i].row};
    const Values missed = before.back() == unreached ? 0 : given(result) & ~before.back();
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (const Values taken =
                before[i] & lines[i].handover.lost & ~lines[i].handover.made & missed;
            taken && before[i] != unreached)
            return CompileFailure{
                u"EL MODULO YA DEJO SU RESULTADO EN EL REGISTRO %1, Y ESTE DISPOSITIVO LO CAMBIA. "
                "PONGALO ANTES"_s.arg(registerIn(taken >> registersGiven)),
                lines[i].row};
    return {};
}
