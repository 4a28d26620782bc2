#pragma once

#include <QString>

class Programa61;
class Sistema61;

// Timing, display, flash and I2C blocks work only when their resource is set up.

/// Code of the dialog that sets up what a block of this instruction lacks; empty: it lacks nothing.
QString dialogOfMissingResource(const Sistema61 &sistema, const QString &instruction);

/// The block uses the I2C bus, and no block calls the routine that drives it.
bool lacksBusRoutine(const Programa61 &programa, const QString &instruction);
