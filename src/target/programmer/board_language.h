#pragma once

#include "target/programmer/bytes.h"

#include <chrono>

/// What a programmer board understands; docs/programmer.md tells it whole. A chip with a bootloader
/// on its own serial port answers the same commands. The high half of the first byte is the
/// command; the link puts the number of bytes into the low half.
namespace boardCommand {

inline const QByteArray synchronize = bytesOf({0x00}); ///< ends a broken command; no reply
inline const QByteArray status = bytesOf({0x20, 0xFF});
inline const QByteArray supplyOn = bytesOf({0x40, 0x00, 0x06});
inline const QByteArray supplyOff = bytesOf({0x40, 0x02, 0x7F});
inline const QByteArray traceOn = bytesOf({0x40, 0x00, 0x04});
inline const QByteArray traceOff = bytesOf({0x40, 0x00, 0x00});
inline const QByteArray monitorBridge = bytesOf({0x40, 0x03, 0x00});

/// The board ends the bridge when this computer has been silent for so long, give or take.
inline constexpr std::chrono::milliseconds bridgeSilence{2000}, bridgeTolerance{400};

inline constexpr int passOld = 0x50, passNew = 0x30; ///< the two generations differ
inline constexpr qsizetype longestPassed = 14;
/// The board passes these bytes to the chip, and what the chip answers back.
inline QByteArray pass(const QByteArray &bytes) {
    return bytesOf({passOld}) + bytes;
}
/// Old boards: the time of a bit on the chip's pin, in counts of the board's clock.
inline QByteArray bitTime(int counts) {
    return bytesOf({0x60}) + wordBytes(counts);
}

/// In trace mode, the next frame. A new board is told the period of the task, in 25 microseconds.
inline const QByteArray frameOld = bytesOf({0x50, 0xFE});
inline QByteArray frameNew(int period) {
    return bytesOf({0x80}) + wordBytes(period);
}

} // namespace boardCommand

namespace boardReply {

inline constexpr int done = 0x51;
inline constexpr int status = 0x53; ///< the model and the speed factor follow
inline constexpr qsizetype statusLength = 3;

} // namespace boardReply
