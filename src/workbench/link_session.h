#pragma once

#include <functional>

class Grabacion61;
class QString;
class Sistema61;
struct Workbench;
enum class FirmwareType;
enum class PortOwner;

/// False: somebody else has the port, which the user is told.
bool claimPort(Workbench &workbench, PortOwner owner);

/// Runs work with the programmer as a long command that owns the port. False: it did not run,
/// because another command does, or because somebody else has the port, which the user is told.
bool withLink(Workbench &workbench, const std::function<void(Grabacion61 &)> &work);

/// Start-up: looks for the programmer, and offers the connection assistant when none answers.
void startLink(Workbench &workbench);
void openConnectionAssistant(Workbench &workbench);

/// For a program that is new or just opened: its mode of programming in line says whether the chip
/// itself is looked for on the port, or a programmer board.
void chooseBurningMethod(Sistema61 &sistema);

/// Before the tools are offered or used: the ways to the chip are those that clock and programmer
/// allow.
void settleTarget(Workbench &workbench);

/// "AUTO", a number or "NO_COM". A port that cannot be opened leaves the choice at "AUTO".
void choosePort(Workbench &workbench, const QString &choice);
/// The user's choice. The two types of the chip's own serial port bring their speed with them.
void chooseFirmwareType(Workbench &workbench, FirmwareType type);
/// The speed of the bootloader on the chip's own serial port.
void chooseBootloaderBaud(Workbench &workbench, const QString &baud);
