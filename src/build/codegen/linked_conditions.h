#pragma once

#include "build/resources/prepared.h"
#include "model/program/programa61.h"

/// The block is a condition that can be linked with others behind it on its line, or a plain one
/// that has another behind it.
bool isLinked(const Programa61 &programa, int row);
/// The block adds its condition to those in front of it.
bool isFurtherCondition(const Programa61 &programa, int row);
/// It does, but in front of it there is none.
bool lacksFirstCondition(const Programa61 &programa, int row);

/// Another device stands behind a condition, on the line that it should end. The sheet shows no
/// structure there.
bool opensWithinLine(const Programa61 &programa, int row);

enum class Chain { GoesOn, Ended };

/// Gathers linked conditions in one block, which is compiled in their place once the chain has
/// ended. Some operands are others in the code.
Chain Enlazacondiciones(Programa61 &programa, int row, const OperandNames &inCode = {});

/// Every compile begins with this: a program may end, or have been saved, within a chain.
void discardOpenChain(Programa61 &programa);
