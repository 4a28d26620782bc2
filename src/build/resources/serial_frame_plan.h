#pragma once

#include "build/resources/serial_frames.h"
#include "build/resources/serial_traffic.h"

struct SerialFrames {
    SerialFrame received, sent;
    int checkBytes = 0; ///< 1: an LRC, 2: a CRC

    bool hasCrc() const { return checkBytes == 2; }
};

/// What travels over the serial port. Refuses frames of which the port would lose something. Tells
/// the figures of tellFrame(), and those of planSerialPort() on characters, check and identity.
SerialFrames planSerialFrames(ServicePlan &plan, const SerialTraffic &traffic);

/// `row` is that of a direction.
void refuseFrameTable(ServicePlan &plan, int row);
