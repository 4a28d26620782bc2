#include "build/codegen/nesting.h"

#include "build/codegen/operand_use.h"
#include "model/program/structure_check.h"

#include <algorithm>

namespace {

/// A selector runs one of its items, and no other structure stands among them.
bool isSelectorOrItem(const Programa61 &programa, int row) {
    const Structure structure = structureOf(programa, row);
    return structure == Structure::Selector || structure == Structure::None;
}

} // namespace

void Nesting::goOn(const Programa61 &programa, int row) {
    const Structure structure = structureOf(programa, row);
    if (structure == Structure::Condition || structure == Structure::Selector)
        branches.append(row);
    else if (structure == Structure::Alternative && !branches.isEmpty())
        branches.last() = row;
    else if (structure == Structure::End && !branches.isEmpty())
        branches.removeLast();
    else if (!branches.isEmpty() && isSelectorOrItem(programa, branches.last()))
        branches.last() = row;

    if (beginsLoop(programa, row))
        loops.append({row, branches.size()});
    else if (endsLoop(programa, row) && !loops.isEmpty())
        loops.removeLast();
}

bool Nesting::encloses(const Nesting &other) const {
    return branches.size() <= other.branches.size()
           && std::equal(branches.begin(), branches.end(), other.branches.begin());
}
