#pragma once

#include <QStringList>

/// What stands between this computer and the program; its name begins with its number.
enum class FirmwareType { None, External, Integrated, Serial, Direct };

QStringList Listafirmware();
QString firmwareName(FirmwareType type);
FirmwareType firmwareTypeOf(const QString &name);
