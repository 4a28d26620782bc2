#pragma once

#include "build/codegen/known_values.h"
#include "build/codegen/program_flow.h"
#include "build/codegen/segment_code.h"
#include "build/resources/build_context.h"

/// What a segment's blocks have become, and the text of the template in front of it.
struct SheetCode {
    int segment; ///< -1: there is only the text
    const SegmentCode &code;
    QStringView text;
};

/// The places in memory that others may change while a sheet runs.
class OthersChanges {
public:
    /// `program` is all that the program's blocks have become, and stays.
    OthersChanges(const BuildContext &context, const std::vector<SheetCode> &program);

    /// In the segments that a block calls, and in those that they call.
    QStringList duringCall(int row) const;
    /// At any moment: by the peripherals, and by interrupts.
    QStringList atAnyMoment(int segment) const { return m_registers + byInterrupts(segment); }
    /// By the blocks of interrupts, which keep what is scratch.
    QStringList byInterrupts(int segment) const;
    /// The variables behind those of one byte: a word goes on there.
    const SecondBytes &secondBytes() const { return m_secondBytes; }

private:
    template<typename Predicate>
    QStringList changedIn(Predicate isMeant) const;

    const std::vector<SheetCode> &m_program;
    const QList<SegmentCall> m_calls;
    const CalledSegments m_called;
    const ProgramFlow m_flow;
    const QStringList m_registers;
    const SecondBytes m_secondBytes;
};
