#pragma once

#include <QStringList>

class Programa61;
class Sistema61;
struct ProgramDocument;

/// Names the variables that these rows of blocks use, and that only the program has in which they
/// worked before, `origin`. With their lengths, and with those that a block uses as one together,
/// as they have to be declared. The flags, too: their byte may have no free bit for them. In a
/// register each has its own.
QStringList textsOnMissingVariables(const Sistema61 &sistema, const Programa61 &programa,
                                    const QList<int> &rows, const ProgramDocument &origin);
