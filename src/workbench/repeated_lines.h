#pragma once

struct BlocksOfProgram;
struct Workbench;

/// Some of the new blocks are lines that the program already has, too, so these work twice: a piece
/// counts as two, and a lamp that is switched over twice stays dark. Names what such lines go
/// on from, and where they stand. A line that gives the same result again does no harm.
void tellRepeatedLines(Workbench &workbench, const BlocksOfProgram &own,
                       const BlocksOfProgram &brought);
