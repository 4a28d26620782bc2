#pragma once

#include "build/codegen/joined_wires.h"
#include "build/codegen/others_changes.h"
#include "build/codegen/row_expander.h"
#include "build/codegen/segment_code.h"
#include "build/codegen/shown_results.h"
#include "model/program/segments.h"
#include "platform/busy.h"

#include <bitset>
#include <optional>

/// Writes the generated text: lines of its own, and the program's blocks segment by segment. Once a
/// block has failed, nothing more is written.
class CodeWriter {
public:
    CodeWriter(BuildContext &context, GeneratorState &state, RowExpander &expander, Busy &busy)
        : m_context(context), m_state(state), m_expander(expander), m_busy(busy) {
        context.prepared.replacedResults.clear();
        context.prepared.cutDevices.clear();
    }

    void text(QStringView text);
    void line(QStringView line);
    void instructions(const QString &brief, const QStringList &operands = {});
    /// "ROMET0_:". Code may be entered here: what the X register holds is no longer known.
    void label(QStringView name, QStringView behind = {});
    void segment(int number);
    bool hasWritten(int segment) const { return m_segments.test(std::size_t(segment)); }

    void fail(const QString &text, int row = 0) { m_failure = {text, row}; }
    const std::optional<CompileFailure> &failure() const { return m_failure; }
    /// The whole text. Only now is it known which results of the blocks anything reads.
    QString take();
    /// The block during which the build's first error came up, if it was a block's.
    int faultyRow() const { return m_faultyRow; }

private:
    /// Text of the template, and the blocks that follow it.
    struct Part {
        QString text = {};
        SegmentCode blocks = {};
        int segment = -1;     ///< none: there is only the text
        Values atStart = 0;   ///< what they find
        Registers result = 0; ///< where a functional module leaves it
        bool returns = false; ///< to a caller, who may read whatever they leave
    };

    Values beginSegment(const QString &inputs);
    void Compilafila(int row, int segment);
    void checkStructures();
    /// What a block calls leaves its last boolean in the place of the caller's, and works in the
    /// same registers.
    void checkBehindCalls(const std::vector<SheetCode> &program);
    /// While blocks change what interrupts change, too. `program` speaks of the blocks as they
    /// were.
    void holdInterrupts(const std::vector<SheetCode> &program);

    BuildContext &m_context;
    GeneratorState &m_state;
    RowExpander &m_expander;
    Busy &m_busy;
    std::vector<Part> m_parts{1};
    JoinedWires m_wires;
    std::optional<QList<SegmentCall>> m_calls;
    ShownResults m_shown;                   ///< on the sheet in work
    std::bitset<segment::count> m_segments; ///< that were written
    Registers m_namedRegisters = 0; ///< that any block reads by name, perhaps from another task
    std::optional<CompileFailure> m_failure;
    int m_faultyRow = 0;
    int m_done = 0;
};
