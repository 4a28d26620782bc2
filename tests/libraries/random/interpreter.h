#pragma once

#include "libraries/random/machine.h"

namespace meaning {

struct Program {
    Drawing task, routine;
    QMap<int, Drawing> others = {}; ///< further tasks, by their segments
    Drawing interrupt = {};         ///< with variables of its own, in place of those that it names
    Drawing module = {};            ///< M_AAN: it takes a byte in A and leaves one there
    QList<Drawing> states = {};     ///< E0 to E2 of the sequence PROCESO, and E3 to E5 of CICLO
    QString forms = u"II"_s;        ///< of the two sequences
    bool isLinked = false;          ///< they are the two parts of one
};

/// The parts with the segments that they are drawn in, in the order of those.
QList<std::pair<int, Drawing *>> partsOf(Program &program);

/// Does once what the blocks of the task say.
void scan(const Program &program, Machine &machine);

} // namespace meaning
