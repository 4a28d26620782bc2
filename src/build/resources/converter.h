#pragma once

#include "build/resources/build_context.h"
#include "build/resources/converter_channel.h"
#include "model/configuration/grid_page.h"

/// Works out what the chip template reads of the converter, the tables and the keypad.
void Armaparametrosadc(BuildContext &context);

// A channel of the converter averages some conversions, and scales between two points: what was
// measured, and what to present for it. The converter and the format of the channel limit them.

/// Keeps the values of a program that was just read within their limits, and fills what older
/// versions did not store.
void completeConverterValues(Sistema61 &sistema);
/// The same for one channel. Answers what it had to cut: "200 Queda en 127".
QStringList completeConverterChannel(Sistema61 &sistema, ConverterChannel &channel);
/// Tells the user, when there are any.
void tellCuts(Prompts &prompts, const QStringList &cut);

/// What somebody has set on page "E5" and the channels do not keep.
struct ConverterCorrections {
    QStringList cut = {};       ///< as `completeConverterChannel` answers it
    bool resetsChannel = false; ///< one without its variable
};
/// The same as `completeConverterValues` for page "E5" of the grid. The tables still have the
/// channels as they were.
ConverterCorrections completeConverterPage(Sistema61 &sistema, GridPage &page);
/// Corrects the value that is being typed on page "E5".
void limitTypedConverterValue(Sistema61 &sistema, GridPage &page);
