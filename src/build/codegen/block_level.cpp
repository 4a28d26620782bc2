#include "build/codegen/block_level.h"

bool isCommentedOut(const Programa61 &programa, int row) {
    return programa.Main(Programa61::RowComment, row).startsWith(u';');
}

int blockBehind(const Programa61 &programa, int row) {
    while (++row <= programa.Cantidadmain())
        if (!isCommentedOut(programa, row))
            return row;
    return 0;
}

int levelBehind(const Programa61 &programa, int row) {
    const int next = blockBehind(programa, row);
    for (int between = row + 1; between < next; ++between)
        if (levelOf(programa, between) <= level::first)
            return level::first;
    return next > 0 ? levelOf(programa, next) : 0;
}
