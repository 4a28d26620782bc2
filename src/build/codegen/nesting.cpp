#include "build/codegen/nesting.h"

#include "build/codegen/operand_use.h"
#include "model/program/structure_check.h"

void Nesting::goOn(const Programa61 &programa, int row) {
    const Structure structure = structureOf(programa, row);
    if (structure == Structure::Condition || structure == Structure::Selector)
        branches.append(row);
    else if (structure == Structure::Alternative && !branches.isEmpty())
        branches.last() = row;
    else if (structure == Structure::End && !branches.isEmpty())
        branches.removeLast();

    if (beginsLoop(programa, row))
        loops.append({row, branches.size()});
    else if (endsLoop(programa, row) && !loops.isEmpty())
        loops.removeLast();
}
