#pragma once

#include "platform/serial_port.h"

#include <QTemporaryDir>

/// Keeps the program away from whatever is plugged into this computer, and so from other tests.
inline void unplugAll(SerialPorts &ports, const QTemporaryDir &folder) {
    for (int number = 1; number <= SerialPorts::count; ++number)
        ports.setDevice(number, folder.filePath(u"no_port"_s));
}
