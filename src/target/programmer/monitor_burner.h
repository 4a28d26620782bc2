#pragma once

#include "target/programmer/burn_run.h"

class Image;
struct BurnScript;

/// Erases the whole chip and burns the image in monitor mode, as the script says. The link is an
/// old board, or else a plain adapter on the monitor's pin.
BurnResult burnInMonitorMode(Grabacion61 &link, const BurnScript &script, const Image &image);

/// Runs the script only as far as it takes to see that the chip answers; nothing is erased.
BurnResult testMonitorMode(Grabacion61 &link, const BurnScript &script);
