#pragma once

#include <QStringView>

/// What a click on a cell opens.
enum class Picker {
    None,
    Slots, ///< nothing: they are worked out
    OnlineProgramming,
    TracedVariable,
    Ports,
    InputPorts,
    StateForms,
    SerialPorts,
    Sampler,
    Timing,
    Display,
    Flash,
    ConstantForm,
    Character,
    FrameItem,
    ConverterFormat,
    PinCode,
    PinNature,
    I2cAddressing,
    DataSheet,
    TerminalFormat,
    Firmware
};

Picker pickerOf(QStringView key, int row, int column);
