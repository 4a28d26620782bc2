#pragma once

#include "build/codegen/assembly_line.h"

#include <QSet>

// The libraries mark what only some programs need: a variable, a routine, the work on a clock.
//
//     ;WHEN USED REGA_ 2,CLOCK_
//     ...
//     ;END USED
//
// Such a piece stays when the rest of the program refers to one of the names, or reads one of the
// bits. What a piece that stays refers to counts as well. Pieces do not nest.

/// What the operands of a program refer to.
class Mentions {
public:
    void add(QStringView code);
    void add(const AssemblyLine &line);
    /// "REGA_": an operand has that name. "2,CLOCK_": an instruction reads that bit.
    bool has(const QString &what) const;

private:
    QSet<QString> m_found; ///< names, bits that are tested, and "*,NAME" for bytes that are read
};

/// The generated text without the marks, and without the pieces that nothing needs.
QString withoutUnusedPieces(const QString &code);
