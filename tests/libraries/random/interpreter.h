#pragma once

#include "libraries/random/machine.h"

namespace meaning {

struct Program {
    Drawing task, routine;
};

/// Does once what the blocks of the task say.
void scan(const Program &program, Machine &machine);

} // namespace meaning
