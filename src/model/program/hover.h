#pragma once

#include <QString>

class Alambrado61;
class Programa61;

/// What to tell about a place of the sheet, in twips: the operand on whose wire it lies, or the
/// comment of the block there. Empty: nothing.
QString Detectavariables(int x, int y, const Alambrado61 &alambrado, const Programa61 &programa);
