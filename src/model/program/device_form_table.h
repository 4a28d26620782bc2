#pragma once

#include <QList>
#include <QStringView>

/// One step from a form of a device to the next. In `when`, `code` and `propertyClass` a point
/// stands for whatever is there, and so does all behind their end. What is not given stays.
struct FormStep {
    struct Operand {
        QStringView type; ///< begins with the operand's digit
        QStringView value = {};
    };

    QStringView when; ///< the instruction code before the step ...
    QStringView code; ///< ... and after it
    QStringView name;
    QStringView propertyClass = {};
    QStringView glyphs = {};
    QList<Operand> operands = {};
    QStringView usage = {}; ///< tells the build which shared routines the block calls
    QStringView keys = u"1234";
};

/// Devices and their steps, of which a key takes the first that fits.
struct DeviceFamily {
    QList<int> devices;
    QList<FormStep> steps;
};
const QList<DeviceFamily> &deviceFamilies();
