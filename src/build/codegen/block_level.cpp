#include "build/codegen/block_level.h"

#include "platform/numbers.h"

int blockLevel(const Programa61 &programa, int row) {
    return wholeNumber(mid(programa.Main(Programa61::Position, row), 6, 2));
}

int blockBehind(const Programa61 &programa, int row) {
    while (++row <= programa.Cantidadmain())
        if (!programa.Main(Programa61::RowComment, row).startsWith(u';'))
            return row;
    return 0;
}

int levelBehind(const Programa61 &programa, int row) {
    const int next = blockBehind(programa, row);
    return next > 0 ? blockLevel(programa, next) : 0;
}
