#pragma once

#include "build/codegen/extended_instruction.h"
#include "build/resources/build_context.h"

// The HC08 has many instructions for the direct page only, its first 256 bytes. Routines are
// written as if all variables lay there. With unified memory some don't: their operands carry a
// mark, and the instructions that reach for them are written anew once the whole text is there.

/// Marks the variables of the template's variable block that lie beyond the direct page.
void Marcaextendidas(BuildContext &context, const QString &block);

/// Rewrites the instructions of a generated text that reach for marked operands. They may then
/// change A and the flags.
QString Reemplazaextendidos(const QString &code, Interrupts interrupts = Interrupts::None);
