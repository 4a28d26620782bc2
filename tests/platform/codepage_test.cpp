#include "platform/codepage.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(CodePage, EveryByteComesBack) {
    QByteArray bytes;
    for (int byte = 0; byte < 256; ++byte)
        bytes.append(char(byte));
    EXPECT_EQ(toCodePage(fromCodePage(bytes)), bytes);
    EXPECT_EQ(fromCodePage("\x80\xF1\x9F"), u"€ñŸ");
    EXPECT_EQ(toCodePage(u"aΩ"), "a?");
}

} // namespace
