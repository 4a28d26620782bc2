#pragma once

#include "build/resources/converter_channel.h"

#include <QList>
#include <QMap>

class Programa61;

/// The settings with which each variable was last on a channel, or that were typed for it.
using ConverterScales = QMap<QString, ConverterChannel>;

struct ConverterSettings {
    int group = 0;
    QString scalingFlag = {};
    QList<ConverterChannel> channels = {}; ///< eight, four, or none: those that the chip has
    QList<ConverterChannel> given = {};    ///< before anything was typed
    ConverterScales scales = {};
};

/// `former`: of variables that have no channel any more, and may get one again.
ConverterSettings readConverter(const Sistema61 &sistema, const ConverterScales &former);
/// Without a group, it only leaves the one that it had. Answers what the formats cut, see
/// `completeConverterChannel`.
QStringList writeConverter(Sistema61 &sistema, const ConverterSettings &converter);

/// Why building the program, or opening it again, would replace the points of a channel's scale.
/// Empty: they stay.
QString objectionToScale(const Sistema61 &sistema, const ConverterChannel &channel);

/// A frame, another channel or whatever else is configured fills NIVEL_BAJO, and not NIVEL: it is
/// no low byte, but a limit or another tank.
bool fillsLowByteApart(Sistema61 sistema, const QString &variable);

/// A variable keeps its scale wherever it goes, and what was typed for it. A new one takes over
/// what the channel had for another, or gets plain settings where that was free, and when it has
/// two bytes, a format that fills it. Blocks that write NIVEL_BAJO have two variables.
void chooseConverterVariable(const Sistema61 &sistema, const Programa61 &programa,
                             ConverterSettings &converter, int number, const QString &variable);
