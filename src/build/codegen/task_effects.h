#pragma once

#include "build/codegen/program_flow.h"

#include <QSet>

struct PortByte;

/// What the blocks of tasks change and use, with the parts that they call: so it is known whether
/// it matters which of two tasks runs first.
class TaskEffects {
public:
    TaskEffects(const Sistema61 &sistema, const Programa61 &programa);

    struct Effects {
        QSet<QString> changed, used; ///< bits, "3,DAT05_"
        bool isAnywhere = false;     ///< through an address, or in the user's own assembly

        /// Some of these rows change what the others use or change, too.
        bool areLinked(const Effects &other) const;
    };
    Effects effectsOf(const QList<int> &rows) const;
    bool areLinked(const QList<int> &rows, const QList<int> &others) const {
        return effectsOf(rows).areLinked(effectsOf(others));
    }

private:
    void noteOperand(int row, int index, Effects &effects) const;
    bool noteCalled(int row, const QString &operand, Effects &effects) const;
    QSet<QString> bitsUsed(int row, int index, const QString &operand) const;
    QSet<QString> bitsOfPorts(const PortByte &first, int bytes) const;

    const Sistema61 &m_sistema;
    const Programa61 &m_programa;
    AliasTable m_names;
    QList<SegmentCall> m_calls;
    CalledSegments m_called;
};
