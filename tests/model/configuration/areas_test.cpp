#include "model/configuration/areas.h"
#include "model/configuration/cells.h"
#include "support/printers.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

TEST(Areapagina, KnowsPagesAndKindsOfNames) {
    const Area routines = Areapagina(u"RUT");
    EXPECT_EQ(routines.firstRow, row::fastGroup);
    EXPECT_EQ(routines.cells, 10);
    EXPECT_EQ(routines.firstCell, 13);
    EXPECT_THAT(routines.list, ElementsAre(41, 42, 43));

    const Area constants = Areapagina(u"CTE");
    EXPECT_EQ(constants.step, 2);
    EXPECT_EQ(constants.rows, 4);
    EXPECT_THAT(constants.list, ElementsAre(31, 32, 33, 34, 99, 100, 101, 102));

    const Area tables = Areapagina(u"TAB");
    EXPECT_EQ(tables.list.size(), 24);
    EXPECT_EQ(tables.list.first(), 9);
    EXPECT_EQ(tables.list.last(), 8);

    for (const QStringView unknown : {u"PIN", u"E", u""})
        EXPECT_EQ(Areapagina(unknown).rows, 0);
}

TEST(Tipoindice, TellsWhatARowNames) {
    EXPECT_EQ(Tipoindice(row::moreFlags + 3)->code, u"BOL");
    EXPECT_EQ(Tipoindice(row::system)->group, 13);
    for (const int row : {0, row::pinCodes, row::serialPort, row::project})
        EXPECT_FALSE(Tipoindice(row)) << row;
}

} // namespace
