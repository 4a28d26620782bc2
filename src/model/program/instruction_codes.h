#pragma once

#include <QMap>
#include <QString>

/// Number of the device that a block's instruction code belongs to, 0 when there is none. Numbers
/// from 232 up are further forms of a device: its number plus 200, 201 or 202. `position` is the
/// block's position string.
int Buscadevice(const QString &instruction, QStringView position);

/// Every instruction code that a block can have, with its device as Buscadevice() answers it.
const QMap<QString, int> &instructionCodes();
