#include "target/trace/frame_values.h"

#include "platform/numbers.h"
#include "platform/text.h"
#include "target/programmer/bytes.h"

QString valueText(const QByteArray &frame, int offset, const ValueFormat &format) {
    if (offset < 0 || offset + format.length > frame.size())
        return {};
    if (format.isBit())
        return (byteAt(frame, offset) >> format.bit & 1 ? bitSet : bitClear).toString();
    int value = format.isSigned ? qint8(frame[offset]) : byteAt(frame, offset);
    for (int i = 1; i < format.length; ++i)
        value = value * 256 + byteAt(frame, offset + i);
    return decimal(value);
}

QString frameText(const QByteArray &frame) {
    return u"   "_s + QString::fromLatin1(frame.toHex(',').toUpper()) + u',';
}

std::span<const ChannelFormat> channelFormats() {
    static constexpr ChannelFormat formats[] = {
        {u"Long:  8", {1}},       {u"Long: 16", {2}},        {u"Long: 24", {3}},
        {u"Long: ±8", {1, true}}, {u"Long: ±16", {2, true}}, {u"Long: ±24", {3, true}},
        {u"Bit: 0", {.bit = 0}},  {u"Bit: 1", {.bit = 1}},   {u"Bit: 2", {.bit = 2}},
        {u"Bit: 3", {.bit = 3}},  {u"Bit: 4", {.bit = 4}},   {u"Bit: 5", {.bit = 5}},
        {u"Bit: 6", {.bit = 6}},  {u"Bit: 7", {.bit = 7}},
    };
    return formats;
}
