#include "support/simulator.h"

#include "platform/numbers.h"
#include "platform/whole_file.h"
#include "support/image.h"
#include "support/printers.h"

#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

constexpr int memorySize = 0x10000;
// RAM and registers lie below, with room for a test's own results. What is above counts as flash,
// which a program does not change by writing there, so nothing is read back from it.
constexpr int flashStart = 0x400;
constexpr int ramStart = 0x40;
constexpr char noise = '\xA5';
constexpr int resetVector = 0xFFFE;
constexpr int nowhere = -1;
constexpr int timeLimit = 60'000; ///< milliseconds

/// What shc08 says when it stops.
enum class Reason { Breakpoint = 104, Stepped = 109 };

QByteArray hexFile(const QByteArray &memory) {
    constexpr int lineLength = 32;
    const QByteArray erased(lineLength, '\xFF');
    QByteArray text;
    for (int start = 0; start < memorySize; start += lineLength) {
        const QByteArray data = memory.mid(start, lineLength);
        if (data == erased)
            continue;
        QByteArray record{1, char(lineLength)};
        record.append(char(start >> 8)).append(char(start)).append('\0').append(data);
        char sum = 0;
        for (const char byte : record)
            sum = char(sum - byte);
        text += ':' + record.append(sum).toHex() + '\n';
    }
    return text + ":00000001FF\n";
}

/// The last number of this form that the simulator printed.
qint64 lastNumber(const QString &output, const QString &pattern, int base) {
    qint64 number = -1;
    for (const auto &match : QRegularExpression(pattern).globalMatch(output))
        number = match.captured(1).toLongLong(nullptr, base);
    EXPECT_GE(number, 0) << pattern << " is missing in: " << output;
    return number;
}

int registerIn(const QString &output, const QString &name) {
    return int(lastNumber(output, name + u"= \\$([0-9a-f]+)"_s, 16));
}

} // namespace

Simulator::Simulator() : m_memory(memorySize, '\xFF') {
    m_memory.replace(0, ramStart, QByteArray(ramStart, '\0'));
    m_memory.replace(ramStart, flashStart - ramStart, QByteArray(flashStart - ramStart, noise));
}

Simulator::Simulator(const QByteArray &records) : Simulator() {
    load(records);
}

Simulator Simulator::withProgram(const QString &assembly) {
    const AssembledProgram program = assembleProgram(assembly);
    Simulator simulator(program.records);
    simulator.m_names = program.names;
    return simulator;
}

void Simulator::load(const QByteArray &records) {
    for (const auto &[start, bytes] : dataRecordsOf(records))
        m_memory.replace(start, bytes.size(), bytes);
    pc = word(resetVector);
}

bool Simulator::runTo(const Place &stop, int steps, int times) {
    const bool reached = execute(steps, address(stop), times);
    EXPECT_TRUE(reached) << steps << " instructions never reached " << hexadecimal(address(stop), 4)
                         << ", the last was at " << hexadecimal(pc, 4);
    return reached;
}

void Simulator::run(int steps) {
    execute(steps, nowhere);
}

bool Simulator::execute(int steps, int stop, int times) {
    QStringList commands{
        u"expression sp_limit=%1"_s.arg(ramStart), // else a stack must lie above $7000
        u"step 1"_s,                               // the reset, which takes a step of its own
        u"set memory regs8 0 %1 %2 %3 %4"_s.arg(a).arg(flags).arg(h).arg(x),
        u"set memory regs16 0 %1"_s.arg(sp), u"pc %1"_s.arg(pc)};
    if (stop != nowhere)
        commands.append(u"break %1 %2"_s.arg(stop).arg(times));
    const QString output =
        outputOf(commands << u"step %1"_s.arg(steps) << u"state"_s << u"info registers"_s
                          << u"dump /i rom 0 %1"_s.arg(flashStart - 1));

    a = registerIn(output, u"A"_s);
    h = registerIn(output, u"H"_s);
    x = registerIn(output, u"X"_s);
    sp = registerIn(output, u"SP"_s);
    flags = registerIn(output, u"Flags"_s);
    pc = int(lastNumber(output, u"PC= 0x([0-9a-f]+)"_s, 16));
    const auto reason = Reason(lastNumber(output, u"Stop at 0x[0-9a-f]+: \\((\\d+)\\)"_s, 10));
    EXPECT_TRUE(reason == Reason::Breakpoint || reason == Reason::Stepped)
        << "The program went astray: " << output.section(u"Stop at"_s, -1).section(u"\n:"_s, 0, 0);

    const QRegularExpression record(u":([0-9A-F]{2})([0-9A-F]{4})00([0-9A-F]+)"_s);
    for (const auto &match : record.globalMatch(output)) {
        const int count = match.captured(1).toInt(nullptr, 16);
        const int start = match.captured(2).toInt(nullptr, 16);
        m_memory.replace(start, count,
                         QByteArray::fromHex(match.captured(3).toLatin1()).first(count));
    }
    return reason == Reason::Breakpoint;
}

QStringList Simulator::disassembly(const Place &start, const Place &end) const {
    const QString output = outputOf({u"dc %1 %2"_s.arg(address(start)).arg(address(end) - 1)});
    QStringList instructions;
    const QRegularExpression line(u"0x[0-9a-f]{4} [ ?]+(?:[0-9a-f]{2} )+ *([^\\n]*)"_s);
    for (const auto &match : line.globalMatch(output))
        instructions.append(match.captured(1).simplified());
    return instructions;
}

/// What shc08 answers to these commands with the memory as it is now.
QString Simulator::outputOf(const QStringList &commands) const {
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"memory.ihx"_s);
    EXPECT_TRUE(writeFile(file, hexFile(m_memory)));
    QStringList arguments{u"-q"_s, u"-b"_s, u"-t"_s, u"HC08"_s};
    for (const QString &command :
         QStringList{u"fill rom 0 0xffff 0xff"_s, u"file \"%1\""_s.arg(file)} + commands
             + QStringList{u"quit"_s})
        arguments << u"-e"_s << command;

    QProcess process;
    process.setStandardInputFile(QProcess::nullDevice());
    process.start(u"shc08"_s, arguments);
    if (!process.waitForFinished(timeLimit)) {
        ADD_FAILURE() << "shc08: " << process.errorString();
        process.kill();
        process.waitForFinished();
    }
    return QString::fromLatin1(process.readAllStandardOutput());
}

void Simulator::write(const Place &start, std::initializer_list<int> bytes) {
    int at = address(start);
    for (const int byte : bytes)
        m_memory[at++] = char(byte);
}

int Simulator::byte(const Place &place) const {
    return quint8(m_memory[address(place)]);
}

int Simulator::word(const Place &place) const {
    const int at = address(place);
    return byte(at) << 8 | byte(at + 1);
}

int Simulator::address(const Place &place) const {
    return addressIn(m_names, place);
}
