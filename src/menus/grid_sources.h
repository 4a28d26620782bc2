#pragma once

#include "platform/prompts.h"

struct Workbench;

// Menus that fetch the value of the grid's current cell from elsewhere.

/// An item that shows another page, to paste a name from it.
Prompts::Item sourceItem(Workbench &workbench, const QString &text, QStringView source,
                         const QString &prefix = {});

/// "Agregar Desde": for the data of a flash field, a word of a table, and a byte of one.
QList<Prompts::Item> Tipocadenas(Workbench &workbench, const QString &clipboard);
QList<Prompts::Item> Tipoindices(Workbench &workbench, const QString &clipboard);
QList<Prompts::Item> Tiposimples(Workbench &workbench, const QString &clipboard);

/// Turns the type of an entry of the data sheets to the next one, or offers names for it.
void clickDataSheet(Workbench &workbench);
