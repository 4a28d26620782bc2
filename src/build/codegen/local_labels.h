#pragma once

#include "build/codegen/block.h"
#include "build/codegen/generator_state.h"

// Routines write marks where labels belong: "<_1_>", or "<_*_>" and others for labels that a later
// block defines. The labels are named after the block's row, so that no two are alike.

/// "LI00121_" is label 1 of the block in row 12.
QString localLabel(int row, QChar suffix);

/// Where a block goes that is not enabled: past the blocks behind it on its line as well.
QString skipLabel(const Block &block, GeneratorState &state);

/// The labels at the end of a block.
QString blockEnd(Block &block, GeneratorState &state);

/// Null when the block has opened none.
OpenStructure *structureOpenedBy(const Block &block, GeneratorState &state);

/// Puts the label in the place of a line's first mark, and opens or closes what the mark stands
/// for. What has no beginning becomes the message of the block.
void resolveLabel(QString &line, Block &block, GeneratorState &state);

/// The innermost structure around the block in work that is never reached, if there is one.
const OpenStructure *unreachableStructure(const GeneratorState &state);
