#include "libraries/firmware.h"
#include "model/program/instruction_codes.h"

#include <gtest/gtest.h>

namespace {

/// What fits an operand of this kind; the system items of each operation are of a sort of their
/// own.
QString typicalOperand(const QString &operation, QChar kind, int index) {
    static const QMap<QString, QStringList> systemItems{
        {u"SE"_s, {u"[PROCESO]"_s}},
        {u"PE"_s, {u"[PROCESO]"_s, u"E1"_s}},
        {u"CE"_s, {u"[PROCESO]"_s, u"E1"_s}},
        {u"CC"_s, {u"[PROCESO]"_s, u"E1"_s}},
        {u"LL"_s, {u"RUTINA"_s}},
        {u"MT"_s, {u"TABLA"_s}},
        {u"CL"_s, {u"MEMORIA"_s}},
        {u"WR"_s, {u"MEMORIA"_s}},
    };
    const QString number = QString::number(index + 1);
    switch (kind.unicode()) {
    case u'B':
    case u'C':
        return u'B' + number;
    case u'F':
    case u'G':
        return u'F' + number;
    case u'f':
    case u'g':
    case u'm':
    case u'W':
    case u'V':
    case u'w':
    case u'v':
        return u'W' + number;
    case u'K':
        return u"5"_s;
    case u'D':
        return u"1000"_s;
    case u'T':
        return u"1,CLOCK_"_s;
    case u'X':
        return operation == u"ME" ? u"[[NOP_INSTR]]"_s : u"[STACK]"_s;
    case u'M':
        return systemItems.value(operation, {u"A1"_s}).first();
    default:
        return {};
    }
}

void addTypical(Firmware &firmware, QString instruction, int level = 8) {
    while (instruction.endsWith(u'N'))
        instruction.chop(1);
    const QString operation = instruction.first(2);
    QStringList operands;
    for (int i = 0; i < instruction.size() - 2; ++i)
        operands.append(typicalOperand(operation, instruction[i + 2], i));
    if (const QStringList states = {u"PE"_s, u"CE"_s, u"CC"_s};
        states.contains(operation) && instruction.endsWith(u"MM"))
        operands.last() = u"E1"_s;
    firmware.add(instruction, operands, level);
}

/// Blocks that a structure needs in front of a block of it, and behind it.
struct Surroundings {
    QStringList before, behind;
};
/// A condition that is linked to the one before it on the line.
bool isLink(const QString &instruction) {
    return instruction.startsWith(u"LAA") || instruction.startsWith(u"LOA");
}
Surroundings surroundings(const QString &instruction) {
    const QString operation = instruction.first(2);
    if (isLink(instruction))
        return {{u"LABBANNN"_s}, {u"LPAANNNN"_s}};
    if (instruction.startsWith(u"LTP"))
        return {{u"GTWWPNNN"_s}, {}};
    if (operation == u"SC")
        return {{}, {u"MKKFNNNN"_s, u"MKKFNNNN"_s, u"LPAANNNN"_s}};
    if (const QStringList opening = {u"JP"_s, u"JZ"_s, u"LA"_s, u"LO"_s};
        opening.contains(operation))
        return {{}, {u"LPAANNNN"_s}};
    if (operation == u"LE")
        return {{u"JPBANNNN"_s}, {u"LPAANNNN"_s}};
    if (operation == u"PS" || operation == u"PU") { // of the same length, under the same condition
        const QString enabler = u"BC"_s.contains(instruction[2]) ? instruction.sliced(2, 1) : u""_s;
        const QString kind = instruction.contains(u'W') ? u"W"_s : u"F"_s;
        if (operation == u"PS")
            return {{}, {(u"PU"_s + enabler + u'X' + kind).leftJustified(8, u'N')}};
        return {{(u"PS"_s + enabler + kind + u'X').leftJustified(8, u'N')}, {}};
    }
    if (operation == u"LP")
        return {{u"JPBANNNN"_s}, {}};
    if (operation == u"WH")
        return {instruction[2] == u'B' || instruction[2] == u'C' || instruction[2] == u'A'
                    ? QStringList{u"WHKFNNNN"_s}
                    : QStringList(),
                instruction[2] == u'A' ? QStringList() : QStringList{u"WHAANNNN"_s}};
    return {};
}

} // namespace

/// Every block is built once.
TEST(Blocks, BecomeCodeThatAssembles) {
    const QRegularExpression needsBus(u"^(RD|WR[BC]?[Ww])"_s); // built with the chip's library
    const QRegularExpression ofWholeChip(u"^(VS|D[HADGT])"_s); // hmi/ builds all their forms
    Firmware firmware;
    firmware.sistema.set(cell::flashModes, u"1"_s);
    firmware.sistema.set({group::flash, row::fastGroup}, u"1"_s);
    firmware.sistema.set({0, row::flashVectors}, u"MEMORIA"_s);
    firmware.sistema.set({0, row::flashVectors + 1}, u"8:"_s);
    for (auto code = instructionCodes().cbegin(); code != instructionCodes().cend(); ++code) {
        SCOPED_TRACE(code.key());
        const QString instruction = code.key().first(8);
        if (instruction.contains(ofWholeChip))
            continue;
        const Surroundings others = surroundings(instruction);
        firmware.clear();
        for (const QString &before : others.before)
            addTypical(firmware, before);
        addTypical(firmware, instruction, isLink(instruction) ? 10 : 8);
        for (const QString &behind : others.behind)
            addTypical(firmware, behind);
        if (instruction.startsWith(u"SC"))
            firmware.programa.Main(Programa61::OperandValue + 1, 3, u"[_[ ITEM 00 ]_]"_s);

        const QString error = firmware.compile();
        if (instruction.contains(needsBus)) {
            EXPECT_EQ(error, u"ERROR: FALTA ASIGNAR LOS PINES DEL BUS I2C"_s);
            continue;
        }
        EXPECT_EQ(error, u"");
        TestChip::withProgram(firmware.code());
    }
}
