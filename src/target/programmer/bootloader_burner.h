#pragma once

#include "target/programmer/burn_run.h"

class Image;

/// Burns through the bootloader in the chip, directly or through a board, and starts the program.
/// The state page is erased first and written last, so whatever ends a burn leaves a chip that
/// waits for the next one.
BurnResult Quemarflash(Grabacion61 &link, const Image &image, BurnPages pages);
