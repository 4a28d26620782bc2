#pragma once

#include <QMap>
#include <QStringList>

class Sistema61;

/// Who reads the inputs of a pin's port, or who writes its outputs.
struct PortScan {
    QMap<int, bool> byGroup = {}; ///< an entry for each scan group that exists
    bool unshared = false;        ///< a routine of the user's does

    void clearGroups();
    /// Unless somebody scans the port: the normal group, or the fast one where there is none.
    void propose();
    bool operator==(const PortScan &) const = default;
};

/// A pin as an input. Pins are counted through all ports; -1 is none, and is not written.
struct InputPin {
    int pin = -1;
    QString level = {}, rise = {}, fall = {}; ///< its names
    bool negated = false, pullUp = false;
    PortScan scan = {};

    bool isOnlyMarked() const { return (level + rise + fall).isEmpty() && (negated || pullUp); }
    bool operator==(const InputPin &) const = default;
};

struct OutputPin {
    int pin = -1;
    QString name = {};
    int initial = -1; ///< 0 or 1; -1: none was given
    bool negated = false;
    PortScan scan = {};

    bool isOnlyMarked() const { return name.isEmpty() && (negated || initial == 1); }
    bool operator==(const OutputPin &) const = default;
};

/// Whether the code of a pin, "2 (0 / N / P)", turns its input round.
bool negatesInput(const QString &pinCode);

InputPin readInput(const Sistema61 &sistema, int pin);
OutputPin readOutput(const Sistema61 &sistema, int pin);
/// Both keep what the other one has written of the same pin. Names are stored in capitals. Of a pin
/// without any, nothing else is.
void writeInput(Sistema61 &sistema, const InputPin &input);
void writeOutput(Sistema61 &sistema, const OutputPin &output);

/// A name that the pin has. Empty: it has none.
QString nameOfPin(const Sistema61 &sistema, int pin);

/// "PORTB0_B0" ...: pins that were negated or began in 1, and lost that with their last name.
QStringList pinsWithoutOptions(const Sistema61 &before, const Sistema61 &now);

/// "B"; empty for no pin.
QString portLetterOf(const Sistema61 &sistema, int pin);

/// The ports whose letters a text holds, as the scan groups list them: "Z,A,C". "Z" is the
/// interrupt pin.
QString Organizapuertos(const Sistema61 &sistema, const QString &letters);
