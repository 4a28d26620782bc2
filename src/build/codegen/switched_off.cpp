#include "build/codegen/switched_off.h"

#include "build/codegen/block_level.h"
#include "build/codegen/linked_conditions.h"
#include "build/codegen/operand_use.h"
#include "model/program/structure_check.h"
#include "platform/text.h"

#include <algorithm>

namespace {

/// Linked conditions open their structure as long as one of them is left.
bool opensNothing(const Programa61 &programa, int row) {
    while (isCommentedOut(programa, row) && isFurtherCondition(programa, row) && row > 1)
        --row;
    return isCommentedOut(programa, row);
}

/// Pairs the blocks of one kind of structure as they are drawn.
class StructurePairs {
public:
    explicit StructurePairs(const Programa61 &programa) : m_programa(programa) {}

    void open(int row) { m_open.append(row); }
    /// An alternative may be switched off by itself.
    void alternative(int row) {
        if (!m_open.isEmpty() && !isCommentedOut(m_programa, row))
            compare(m_open.last(), row);
    }
    void close(int row) {
        if (m_open.isEmpty())
            m_paired = false;
        else
            compare(m_open.takeLast(), row);
    }

    /// 0 also when there are blocks to spare: then one may be switched off for another to replace
    /// it.
    int offAlone() const { return m_paired && m_open.isEmpty() ? m_offAlone : 0; }

private:
    void compare(int opener, int other) {
        const bool off = opensNothing(m_programa, opener);
        if (m_offAlone == 0 && off != isCommentedOut(m_programa, other))
            m_offAlone = off ? opener : other;
    }

    const Programa61 &m_programa;
    QList<int> m_open;
    bool m_paired = true;
    int m_offAlone = 0;
};

} // namespace

std::optional<CompileFailure> checkSwitchedOff(const Programa61 &programa, int segment) {
    StructurePairs conditions(programa), loops(programa);
    const int last = programa.Mapa(Programa61::LastRow, segment);
    for (int row = std::max(1, programa.Mapa(Programa61::FirstRow, segment)); row <= last; ++row) {
        const Structure structure = structureOf(programa, row);
        if (structure == Structure::Condition || structure == Structure::Selector)
            conditions.open(row);
        else if (structure == Structure::Alternative)
            conditions.alternative(row);
        else if (structure == Structure::End)
            conditions.close(row);
        else if (beginsLoop(programa, row))
            loops.open(row);
        else if (endsLoop(programa, row))
            loops.close(row);
    }
    for (const int row : {conditions.offAlone(), loops.offAlone()})
        if (row > 0)
            return CompileFailure{u"ESTE DISPOSITIVO ESTA DESACTIVADO, PERO NO EL OTRO EXTREMO DE "
                                  "SU BLOQUE. ACTIVE O DESACTIVE LOS DOS"_s,
                                  row};
    return {};
}
