#pragma once

#include <QString>

#include <optional>

class Sistema61;

// How the firmware finds out why it starts, and that its supply is failing.

/// What tells a cold start from a warm one: "16LP".
struct StartChecks {
    static constexpr int mostBytes = 16;

    int integrityBytes = 0;
    bool lowPower = false, powerOnReset = false;

    static StartChecks parse(QString text);
    QString text() const;
};

/// Gives the low-voltage pin, "A0" or "IRQ", to the scan group in a row, and takes it from the
/// others. Without a pin or without a row, nobody watches the supply.
void watchLowVoltage(Sistema61 &sistema, const QString &pin, std::optional<int> groupRow);
