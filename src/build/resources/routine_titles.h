#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

#include <QString>

// The page of special configurations has 24 slots that a chip library gives a meaning, and the
// program may give it another. Their titles are captions: "<861> / <862>= RUTINA".

/// Takes the titles from the section of the chip library, one a line behind the section's title.
void readRoutineTitles(Sistema61 &sistema, const QString &lines);

/// Takes the titles that came with the program; each ends with ">>".
void unpackRoutineTitles(Sistema61 &sistema, const QString &titles);
QString packedRoutineTitles(const Sistema61 &sistema);

/// Lists the names of the program's first 16 assembler routines, those of its software ports first.
void Armarutinas(Sistema61 &sistema, const Programa61 &programa);
