#include "support/printers.h"
#include "target/programmer/bytes.h"
#include "target/trace/terminal_frames.h"

#include <QDateTime>

#include <gtest/gtest.h>

namespace {

TEST(TerminalFrames, EscapesBecomeBytes) {
    const QDateTime now(QDate(2007, 12, 31), QTime(23, 40, 5));
    const std::pair<QStringView, QStringView> cases[] = {
        {uR"(AB\SH\XH)", u"41 42 7D 7E"},
        {uR"(AB\SA\SH)", u"41 42 37 44 02"},
        {uR"(\XA)", u"30 30"},
        {uR"(\ff\0d\SH)", u"FF 0D F4"},
        {uR"(\sh\4Z\ 4)", u"00 04 00"},
        {uR"(\YA\MH\IH\RH\NA\GH)", u"30 37 12 31 23 34 30 05"},
        {uR"(ñ\4)", u"F1 34"},
        {uR"(\)", u""},
    };
    for (const auto &[frame, bytes] : cases)
        EXPECT_EQ(listedBytes(Tramaserial(frame.toString(), now)), bytes) << frame.toString();
}

TEST(TerminalFrames, BytesAreShownInFourViews) {
    const std::pair<QStringView, QStringView> cases[] = {
        {u"", u"A\r\n"},
        {u"combinado", u"A{0D}{0A}{80}"},
        {u"HEXADECIMAL", u"{41}{0D}{0A}{80}"},
        {u"BINARIO", u"{01000001}{00001101}{00001010}{10000000}"},
    };
    for (const auto &[view, text] : cases)
        EXPECT_EQ(receivedText("A\r\n\x80", receiveViewOf(view.toString())), text);
}

} // namespace
