#pragma once

#include "platform/rich_text.h"
#include "tree/nodosarbol.h"

/// The notes on a sheet stand under its title. They follow the sheets that have another one than in
/// the tree before, unless that now names another sheet.
void followSheetTitles(RichText &documentation, const Nodosarbol &before, const Nodosarbol &now);
