#pragma once

/// How characters go over the line of the serial port, and when.
struct SerialTraffic {
    int groupRow = 0; ///< of the scan group that serves it
    bool receives = false, sends = false;
    bool isDuplex = false;       ///< it may do both at once
    bool hasFreeFrames = false;  ///< no tables describe them
    bool hasTransceiver = false; ///< it drives the line only while a pin says so
    bool isMaster = false;       ///< it asks other stations
    bool isHexadecimal = false;  ///< two characters for each byte of a frame
    bool controlsFlow = false;   ///< by XON and XOFF
    int dataBits = 0;
    bool hasParity = false;

    bool goesBothWays() const { return receives && sends; }
    bool takesTurns() const { return goesBothWays() && !isDuplex; }
    bool asks() const { return isMaster && takesTurns(); }
    int bitsOfCharacter() const { return 1 + dataBits + hasParity + 1; } ///< from start to stop
};
