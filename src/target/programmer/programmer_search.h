#pragma once

#include "target/programmer/timer1.h"

#include <QString>

class Grabacion61;
class Sistema61;
class SerialPorts;

/// The two words that the port option holds in the place of a number.
namespace portChoice {
inline constexpr QStringView automatic = u"AUTO", none = u"NO_COM";
} // namespace portChoice

/// "3 (/dev/ttyUSB0)"
QString portName(const SerialPorts &ports, int number);

/// Looks for a programmer on the chosen port, or on each one of the list, and leaves open the port
/// where one answers. A port chosen by its number is kept although nobody does.
void searchProgrammer(Grabacion61 &link);
/// Asks the port that is open, with nothing but harmless bytes.
bool probe(Grabacion61 &link);
/// Nobody has answered; the port stays the link's.
void forgetProgrammer(Grabacion61 &link);
/// The next operation searches again.
void forgetPort(Grabacion61 &link);

/// The options ask for the bootloader on the chip's own serial port.
bool searchesChipItself(const Sistema61 &sistema);
/// No board stands between this computer and the chip.
bool isDirect(const Grabacion61 &link);
/// A program that uses the serial port itself listens to this computer only behind a break. The
/// chip may run another program than the one that is open, so there always is one.
void callProgram(Grabacion61 &link, Timer1::Time leastBreak = std::chrono::milliseconds(20));

/// The status query: model and speed factor. False: no such reply.
bool Consultafrecuencia(Grabacion61 &link);

/// Brings the firmware type into line with the programmer. Answers its model for messages,
/// "  (Serial)", or nothing.
QString Newfirmware(Grabacion61 &link);
/// Port, kind of adapter and model, to follow "COM" in a message.
QString linkDescription(Grabacion61 &link);
