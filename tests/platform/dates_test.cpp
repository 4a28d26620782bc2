#include "platform/dates.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Dates, AreSpanishEverywhere) {
    EXPECT_EQ(longDate(QDate(2026, 12, 26)), u"sábado, 26 de diciembre de 2026");
    EXPECT_EQ(longDate({}), u"");
}

} // namespace
