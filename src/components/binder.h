#pragma once

#include "components/pasting.h"

/// Finds or declares in the program what each record of the component stands for. A question that
/// the user leaves unanswered takes what the component proposes, so every record ends up bound.
void Enlazaoperandos(Pasting &paste);
