#pragma once

#include "build/resources/prepared.h"
#include "model/configuration/grid_page.h"
#include "model/configuration/sistema61.h"

// A data sheet is a list of variables that the display shows together: a display format with the
// number of its items, and behind it the items, each with the way it is shown. Page "F7" of the
// grid has them in pairs of columns, 32 entries in each: types on the left, names on the right.

struct DataSheetItem {
    QString variable;
    bool isWord = false; ///< it is shown with both bytes
    bool isHexadecimal = false;

    QString type() const; ///< "DF", as its page has it
};
struct DataSheet {
    int format;                 ///< -1: it names none
    QList<DataSheetItem> items; ///< for the first fields of the format
};
/// What the display shows by itself, as blocks do with PRESENTACION. None: it works without them.
QList<DataSheet> shownDataSheets(const Sistema61 &sistema);
/// The items of all of them.
QList<DataSheetItem> shownItems(const Sistema61 &sistema);

/// For who asks what else uses a variable: they only show it.
Sistema61 withoutDataSheets(Sistema61 sistema);

/// What they show, entry by entry, whichever numbers the formats have: "02 PESO (###)", "DFPESO".
QStringList dataSheetTexts(const Sistema61 &sistema);

/// Whether the display works with data sheets.
bool showsDataSheets(const Sistema61 &sistema);

/// Each has to have as many items as it says, or others are taken for headings, and a format that
/// is still there. Answers what is wrong, or an empty text.
QString checkDataSheets(const Sistema61 &sistema);

/// The data sheets as assembler text.
QString dataSheetCode(const Sistema61 &sistema, const AliasTable &aliases);

void showDataSheets(const Sistema61 &sistema, GridPage &page);
void storeDataSheets(Sistema61 &sistema, const GridPage &page);

/// What the user has to choose for an entry.
enum class Referenciapendiente { None, Format, Variable };

/// Does what a click into the current cell asks for. A type takes its next value; for a name the
/// answer tells which menu to open.
Referenciapendiente editDataSheet(Sistema61 &sistema, GridPage &page);

/// Gives the entry whose name was just pasted into this cell a type that goes with it, and stores
/// the page.
void completeDataSheetEntry(Sistema61 &sistema, GridPage &page, int row, int column,
                            Referenciapendiente pasted);
