#pragma once

#include "build/resources/build_context.h"
#include "model/configuration/grid_page.h"

/// What the user picks on a page of tables, display formats or converter parameters, as the fill
/// string of a flash field: "2:\01\02", or "1::\01\02" for words. Empty for any other page.
QString Cadenavalores(BuildContext &context, const GridPage &page);
