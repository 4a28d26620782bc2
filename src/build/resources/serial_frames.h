#pragma once

#include "build/resources/port_settings.h"

/// What travels in one direction of the serial port, step by step.
struct SerialFrame {
    enum class Kind {
        Literal,
        Ending, ///< a literal behind data without a count: only hexadecimal frames can have it
        Identity,
        Field, ///< a byte of a variable
        Data,
        Check
    };
    struct Step {
        Kind kind;
        int value = 0;      ///< of a literal; of a field its number
        QString place = {}; ///< of a field
    };

    QList<Step> steps = {};
    int fields = 0;
    /// The fields of these items that come before the data; -1: none does.
    int addressField = -1, countField = -1, functionField = -1;
    bool hasWords = false; ///< whose bytes may have any value

    bool has(Kind kind) const;
    bool isOpen() const { return has(Kind::Data) && countField < 0; } ///< its data have no count
    bool isBareData() const { return has(Kind::Data) && steps.size() == 1; }
};

/// What the other settings of the port say about its frames.
struct FrameRules {
    bool isHexadecimal = false, hasIdentity = false;
    int xon = 0, xoff = 0;
};

/// The table in the row of a direction. Nothing: no frame can be like that.
std::optional<SerialFrame> tableFrame(const PortSettings &settings, int row,
                                      const FrameRules &rules);
SerialFrame freeFrame(bool hasIdentity, bool hasCheck);

/// Figures, behind "received" or "sent": Steps; Kind000, Value000 and Place000 of each; Fields,
/// AddressField, CountField, FunctionField; Identity, Data and Open, 1 when it has such; Check, the
/// bytes of its check, and OpenCheck, the same when it follows data without a count.
void tellFrame(ServicePlan &plan, const QString &direction, const SerialFrame &frame,
               int checkBytes);
