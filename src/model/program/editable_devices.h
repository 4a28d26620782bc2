#pragma once

#include <QStringList>

class Folders;
class Programa61;
class Prompts;
class QSettings;
class Sistema61;

// Devices of the user's own: templates in assembler, kept with the program and in library files,
// one after the other in one text:
//
//     [[NAME]]
//     lines of the template
//     [[FIN_DISPOSITIVOS]]

/// The text of a device, its title line included; empty when there is none. The device is called by
/// its name or by its title line.
QString findDevice(const QString &devices, const QString &name);

/// All that have this name: the first one is meant.
QStringList devicesNamed(const QString &devices, const QString &name);
/// The names, "[[MAYOR]]", that mean one device here and another one there.
QStringList namesOfOtherDevices(const QString &devices, const QString &others);
/// Only those whose titles are among the lines of `wanted`.
QStringList namesOfOtherDevices(const QString &devices, const QString &others,
                                const QString &wanted);

/// What the user's assembly names, as operands have it: "[<:(TOPE)>]".
QStringList namesInAssembly(const QString &assembly);
/// The same for the texts of devices, without what stands behind their end.
QStringList namesInDevices(const QString &devices);

/// Gives a program without devices of the user's own those of the library, and publishes the names
/// of the first ones in the configuration.
void Dispositivosvariables(Programa61 &programa, Sistema61 &sistema, const Folders &folders,
                           Prompts &prompts);

/// Whoever has a delivered device, and has left it as it was, gets the text that it has today.
void renewDeliveredDevices(QString &devices);

/// Adds all devices that the program lacks.
void Pegaeditables(Programa61 &programa, const QString &devices);

/// Lets the user choose a library file, and what to exchange with it. `editedText`: the program's
/// devices as they stand in the document editor, which become those of the program unless the user
/// drops his changes. True: the editor has to show the program's devices anew.
bool Asignaeditables(Programa61 &programa, const QString &editedText, const Folders &folders,
                     QSettings &settings, Prompts &prompts);
