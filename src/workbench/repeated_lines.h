#pragma once

struct BlocksOfProgram;
struct Workbench;

/// Some of the new blocks are lines that the program already has, too, so these work twice: a piece
/// counts as two, and a lamp that is switched over twice stays dark. Names all that such lines of a
/// sheet change, and the sheet: the user is to delete every one that came. Where they just give the
/// same again they do no harm.
QString textOnRepeatedLines(const Workbench &workbench, const BlocksOfProgram &own,
                            const BlocksOfProgram &brought);
