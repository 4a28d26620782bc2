#pragma once

#include "build/codegen/assembly_line.h"

// One instruction of which an operand carries the mark of those beyond the direct page.

/// The instruction reads or writes beyond the direct page. An address that is only a value is none
/// of its business.
bool reachesBeyond(const AssemblyLine &line);

/// A branch to the next instruction, whatever the bit is, copies it into the carry.
bool copiesBit(const AssemblyLine &line);

/// Whether routines of the user's may come between two instructions.
enum class Interrupts { None, Served };

/// The line without marks, and with other instructions if its own cannot reach so far. `target` is
/// a label that it needs: in place of a number of bytes, or of the next line.
QString rewritten(const AssemblyLine &line, const QString &target, Interrupts interrupts);
