#pragma once

#include "build/resources/service_plan.h"

/// What a master without a rate divides the bus clock by.
inline constexpr int usualSpiDivider = 8;

// The figures of pins are those of PortSettings::tellPin(). A service that is off has only those
// of the first line.

/// The synchronous serial port. Figures, behind "spi":
///
///     Group, Interrupts    row of the scan group that serves it, or 0; 1 for a slave with buffers
///     Frame                bytes of a frame, with its address; 0: there are no buffers
///     Emulated             1: on the pins Clock, Input and Output, with the label ShiftVariable
///     Master, Control, RateCode
///     Received, Sent       lengths of the buffers
///     Addressed, Address   1 when there is one; see PortSettings::tellNumberOrVariable()
///     Flag                 1: a flag asks for each frame
///     RestTurns
///     BytesInTurn          that a master waits for; 0: it fetches its byte in the next turn
///     HandsOver            1: a short frame that takes a master several turns waits apart from the
///                          buffers, which the tasks read and write meanwhile
void planSpi(ServicePlan &plan);

/// The I2C bus on port pins. Figures, behind "i2c":
///
///     On
///     Data, Clock          the pins, which are also in the masks busPinsA ...
///     Extended, ShortRam   1 for inner addresses of two bytes, and for a RAM pointer of one
///     Tries                calls for which it waits for a device
///     Pause                cycles to add to each half of a bit
void planI2c(ServicePlan &plan);

/// The serial line on port pins. Figures, behind "nrz":
///
///     On
///     Input, Output                  the pins
///     Counter, Sum                   labels; the second may be empty
///     Received, ReceivedCount        a label, and the bytes of a frame
///     Sent, SentLength, SentCount    a label, its bytes, and the label of the count
///     SentPlace                      the label of what counts the bytes that have left
void planNrz(ServicePlan &plan);
