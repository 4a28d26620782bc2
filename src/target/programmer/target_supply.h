#pragma once

class Grabacion61;

enum class CardState { Run, On, Off, Reset };

/// Switches the target through the programmer, which is looked for when none has answered yet. A
/// chip on the direct road has its own supply: "off" leaves it waiting in its bootloader. False:
/// nobody answered.
bool Cardstate(Grabacion61 &link, CardState state);

/// The link at start-up. It never stops a program that runs.
void Iniciapuerto(Grabacion61 &link);

/// Tells an old board the time of a bit on the chip's pin; the others need not be told.
bool Ajustafrecuencia(Grabacion61 &link, int microseconds);
inline constexpr int bootloaderBitTime = 104; ///< microseconds

/// Off for the link time of the options, and on again.
bool resetPulse(Grabacion61 &link);
