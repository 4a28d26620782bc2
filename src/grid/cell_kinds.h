#pragma once

#include "grid/page_layout.h"

enum class CellKind {
    Plain,
    Label,  ///< a caption or a spacer: it takes no value
    Button, ///< beside the value of a constant: opens the menu of its forms
    Name,   ///< heads a sequence or a table
    Choice, ///< its value is picked
    Shown,  ///< not meant to be typed into
    // References: they take a name that another page defines.
    Variable,
    Flag,
    RamField,
    Constant,
    Routine,
    Component,
    FlashField
};

CellKind kindOfCell(const Sistema61 &sistema, const Paginaconfiguracion &layout, int row,
                    int column);
CellKind currentKind(const Sistema61 &sistema, const GridPage &page);

/// The page that defines the names of a kind of references; empty for the other kinds.
QStringView sourceOf(CellKind kind);

/// What a cell of the kind `Label` says.
QString labelAt(const Sistema61 &sistema, const Paginaconfiguracion &layout, int row, int column);
