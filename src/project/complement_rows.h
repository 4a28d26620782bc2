#pragma once

class Sistema61;

/// Fills what is empty in these rows of a program with what another one has there. A name that the
/// program has is left out, and what belongs together comes together.
void complementRows(Sistema61 &sistema, const Sistema61 &other, int firstRow, int count);
