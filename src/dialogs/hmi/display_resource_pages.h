#pragma once

class CellDraft;
class DialogPage;
class Sistema61;

// The pages of the display's dialog that are the same for all kinds. They work on the cells.

void describeDisplayResources(DialogPage &page, const Sistema61 &sistema, CellDraft &cells);
void describeDisplayEffects(DialogPage &page, const Sistema61 &sistema, CellDraft &cells);
/// Grey for a display that has none.
void describeDecimalPoints(DialogPage &page, CellDraft &cells, bool hasPoints);
