#pragma once

#include <QList>
#include <QStringList>

class Programa61;
class Sistema61;

/// Whoever clears, copies or compares a variable does so with all its flags. The uses of this kind
/// by which some rows, whose blocks worked with the configuration `before`, now reach other flags:
/// "ALARMAS con Todas sus Banderas, que ...: FUEGO, HUMO".
QStringList usesOfOtherFlags(const Programa61 &programa, const QList<int> &rows,
                             const Sistema61 &before, const Sistema61 &sistema);
