#pragma once

#include "build/resources/build_context.h"
#include "model/configuration/grid_page.h"

// A cell that refers to a name waits while the grid shows the page that defines such names; the
// name that the user clicks there comes back in the form that the cell needs.

/// Lets the current cell wait, and shows the source. What was being typed is dropped.
void startPaste(BuildContext &build, GridPage &page, QStringView source,
                const QString &prefix = {});

/// The same by the kind of the current cell, where there is something to choose for it. False: it
/// is no reference.
bool Pegarvariable(BuildContext &build, GridPage &page);

/// Whether the current cell of the source can be taken at all; an empty one gives the paste up.
bool endsPaste(const GridPage &page);
/// What the waiting cell gets for the current one. Nothing: that is empty.
std::optional<QString> pastedText(BuildContext &build, const GridPage &page);

/// Shows the page of the waiting cell again, with the cursor on that cell.
void returnFromSource(BuildContext &build, GridPage &page);
/// Writes into that cell, and completes what goes with it. The page is left to be stored.
void writeReference(Sistema61 &sistema, GridPage &page, const QString &text);

/// What stands in front of the next constant of a calculation: "OP(A) + (". `sign`: " + ", or one
/// that starts anew, "HI(".
QString Pegaoperaciones(const QString &value, const QString &sign);
