#include "build/codegen/others_changes.h"

#include "build/codegen/known_values.h"
#include "platform/numbers.h"

namespace {

/// The registers of the peripherals, which the chip's library declares by their addresses.
QStringList registersIn(const std::vector<SheetCode> &program) {
    constexpr int ramStart = 0x40, lastRegisters = 0xFE00;
    QStringList registers;
    for (const SheetCode &sheet : program)
        for (const QStringView text : sheet.text.tokenize(lineEnd)) {
            const AssemblyLine line = AssemblyLine::parse(text);
            if (line.mnemonic != u"EQU" || !line.operand.startsWith(u'$'))
                continue;
            const int address = hexadecimalNumber(line.operand.sliced(1));
            if (address < ramStart || address >= lastRegisters)
                registers += line.label.chopped(1).toString();
        }
    return registers;
}

/// "TOTAL" and "TOTAL_BAJO" are two variables: "DAT00_: DS.B !1", and "DAT01_" behind it.
SecondBytes secondBytesIn(const std::vector<SheetCode> &program) {
    SecondBytes all;
    for (const SheetCode &sheet : program) {
        QStringView first;
        for (const QStringView text : sheet.text.tokenize(lineEnd)) {
            const AssemblyLine line = AssemblyLine::parse(text);
            if (!first.isEmpty() && line.mnemonic == u"DS.B")
                all.insert(first.toString(), line.label.chopped(1).toString());
            const bool isByte = line.mnemonic == u"DS.B" && line.operand == u"!1";
            first = isByte ? line.label.chopped(1) : QStringView();
        }
    }
    return all;
}

} // namespace

OthersChanges::OthersChanges(const BuildContext &context, const std::vector<SheetCode> &program)
    : m_program(program),
      m_calls(callsOf(context.sistema, context.programa, context.prepared.aliases)),
      m_called(calledSegments(m_calls)),
      m_flow(flowOf(context.sistema, context.programa, context.prepared.aliases)),
      m_registers(registersIn(program)),
      m_secondBytes(secondBytesIn(program)) {}

QStringList OthersChanges::duringCall(int row) const {
    Segments called;
    for (const SegmentCall &call : m_calls)
        if (call.row == row)
            called.set(std::size_t(call.to));
    called = reachedFrom(called, m_called);
    return changedIn([&called](int segment) { return called.test(std::size_t(segment)); });
}

QStringList OthersChanges::byInterrupts(int segment) const {
    const Runners runners = m_flow[std::size_t(segment)];
    if (someAreInterrupts(runners) && !someAreGroups(runners)) // no other one comes meanwhile
        return {};
    QStringList places =
        changedIn([this](int one) { return someAreInterrupts(m_flow[std::size_t(one)]); });
    places.removeIf(isScratch);
    return places;
}

template<typename Predicate>
QStringList OthersChanges::changedIn(Predicate isMeant) const {
    QStringList places;
    for (const SheetCode &sheet : m_program)
        if (sheet.segment >= 0 && isMeant(sheet.segment))
            for (const CodeLine &line : sheet.code.lines)
                if (const AssemblyLine instruction = line.instruction();
                    !changedPlace(instruction).isEmpty())
                    places << changedPlace(instruction) << secondByte(instruction, m_secondBytes);
    places.removeAll(QString());
    places.removeDuplicates();
    return places;
}
