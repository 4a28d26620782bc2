#pragma once

#include "model/configuration/sistema61.h"
#include "platform/prompts.h"

/// Works out the register value for a baud rate and stores it. Answers "9600    :    0 %", the rate
/// and its error, or "1" when there is no such value. Works the clocks out first when there is no
/// bus frequency yet, which may ask for the oscillator.
QString Calculabaudios(Sistema61 &sistema, const QString &rate, Cell registerValue,
                       Prompts &prompts);

/// Tells every communication port the task group that serves it.
void Organizaseriales(Sistema61 &sistema);
