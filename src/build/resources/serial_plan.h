#pragma once

#include "build/resources/service_plan.h"

/// The asynchronous serial port. Figures, behind "serial"; all but the first only when it is on:
///
///     Group                     row of the scan group that serves it; 0: none
///     Receives, Sends           1 for a direction in use
///     TakesTurns                1: it uses both, but one at a time
///     DeafMeanwhile, DropsEcho  1: its receiver is off while it sends; 1: it drops what comes
///     Shared                    1: both have one buffer
///     Control1, Control2        the module's registers
///     DataBits, Parity
///     RateVariable              its label, or empty
///     Pin                       that controls the transmitter; see PortSettings::tellPin()
///     Ascii, Change             1 for hexadecimal frames; the character that announces one, or 0
///     Flow, Xon, Xoff           1: they are in use; their characters
///     Free, Smallest, Largest   1 for free frames; the characters that they take
///     Check, Polynomial         0 none, 1 LRC, 2 CRC
///     Identity                  see PortSettings::tellNumberOrVariable()
///     Orders, VariableBytes     bit 0 allows reading, bit 1 writing; how far they may reach
///     Silence, WatchesLine      turns that end a frame; 1 when a character may last as long
///     FirstSilence              those in which a port that opens takes nothing for a frame
///     ResumedSilence            those that end one when the peer has just got an XON
///     SilenceApart              1: they are those of the fast group, which does not serve the port
///     SentSilence               turns between two frames that it sends
///     Asks                      1: it also leaves them behind a frame that it receives
///     Turnaround                turns that others leave there
///     LoanTurns                 for which a break gives the port to the bootloader
///     PauseTurns                after which the port sends again without an XON
///
/// receivedLength and sentLength are those of the buffers; tellFrame() lists those of the frames.
/// receivedSpare is the room behind the buffer for what still comes after the XOFF of a full one,
/// and for the next frame, of which receivedUnstopped bytes come without another XOFF. 0: a frame
/// that begins while the buffer is taken is lost.
void planSerialPort(ServicePlan &plan);

inline constexpr QStringView onlyOneSerialPort =
    u"ESTE MICROCONTROLADOR TIENE UN SOLO PUERTO SERIAL. DESACTIVE SC2 Y EL INTERCAMBIO";
