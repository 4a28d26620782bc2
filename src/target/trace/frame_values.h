#pragma once

#include <QByteArray>
#include <QString>

#include <span>

// A frame is a run of bytes from the chip's memory. Numbers in it have their high byte first.

/// How a number, or one bit of a byte, stands in a frame.
struct ValueFormat {
    int length = 1;
    bool isSigned = false;
    int bit = -1; ///< none: the whole number

    bool isBit() const { return bit >= 0; }
};

inline constexpr QStringView bitSet = u"V", bitClear = u"F";

/// A decimal number, or a bit's letter. Empty: the value does not lie within the frame.
QString valueText(const QByteArray &frame, int offset, const ValueFormat &format);

/// "   00,FF,A6,"
QString frameText(const QByteArray &frame);

/// What a channel of a plot can show. The settings store the position in this list.
struct ChannelFormat {
    QStringView caption;
    ValueFormat format;
};
std::span<const ChannelFormat> channelFormats();
