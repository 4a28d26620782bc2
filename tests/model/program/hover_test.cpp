#include "model/program/alambrado61.h"
#include "model/program/hover.h"
#include "support/blocks.h"
#include "support/printers.h"

#include <gtest/gtest.h>

TEST(Hover, TellsTheOperandOrTheCommentOfTheBlock) {
    Programa61 programa = exampleProgram();
    programa.Main(Programa61::BlockComment, 3, u"Compara"_s);
    programa.Main(Programa61::BlockComment, 4, u"Permite"_s);
    const Alambrado61 alambrado(programa);
    const struct {
        int x, y;
        QString text;
    } cases[] = {
        {0, 520, u"PESO"_s},       {1200, 720, u"LIMITE"_s},  {7000, 820, u"ALARMA"_s},
        {3300, 700, u"Compara"_s}, {4000, 900, u"Permite"_s}, {1200, 620, {}},
        {5600, 1200, {}},          {3300, 9000, {}},
    };
    for (const auto &[x, y, text] : cases)
        EXPECT_EQ(Detectavariables(x, y, alambrado, programa), text) << x << ", " << y;
}
